/*
 * Compares chunked parsing with `JSON.parse` for texts and for files. Both helpers return a
 * promise, which lets the first test run the same long lists through each parser. The remaining
 * tests pin down the synchronous callbacks for short texts and the results for small files.
 */
import { expect, test, vi } from 'vitest'
import { parseFile, parseText } from './parseResponse.ts'

const parseTextAsync = (text: string) =>
  new Promise((resolve, reject) => parseText(text, resolve, () => reject(new Error('not JSON'))))
const parseTextAsFile = (text: string) => parseFile(new Blob([text]))

test.each([
  ['text', parseTextAsync],
  ['file', parseTextAsFile],
])('parses a long list from a %s like `JSON.parse`, whatever characters its strings have', async (_source, parse) => {
  const names = ['plain', 'a "quoted" one', 'ends with \\', '], [', '{"id":1},', 'å 😀 \\" ,']
  const list = Array.from({ length: 3000 }, (_, id) => ({
    id,
    name: names[id % names.length]!.repeat(40),
    parts: [[id], {}],
  }))
  for (const text of [JSON.stringify(list), ` ${JSON.stringify(list, null, 1)}\n`]) {
    expect(text.length).toBeGreaterThan(500_000)
    // Comparing to a boolean keeps a failed test from printing two texts of more than 500,000
    // characters.
    expect(JSON.stringify(await parse(text)) === JSON.stringify(list)).toBe(true)
  }
  // The cut falls inside the last record, which stays unparsed until the end, so the final
  // `JSON.parse` throws.
  await expect(parse(JSON.stringify(list).slice(0, -20))).rejects.toThrow()
  for (const invalidEnd of [']', '<p>Gateway</p>']) {
    await expect(parse(JSON.stringify(list) + invalidEnd)).rejects.toThrow()
  }
})

test('calls back synchronously for a short text', () => {
  const onSuccess = vi.fn()
  const onFailure = vi.fn()
  parseText('{"id":7}', onSuccess, onFailure)
  parseText('', onSuccess, onFailure)
  expect([onSuccess.mock.calls, onFailure.mock.calls.length]).toEqual([[[{ id: 7 }]], 1])
})

test('parses files that are short or have no list', async () => {
  // None of these has a comma between records, so each is parsed whole at the end.
  for (const content of [[], [7], { id: 7, parts: [1, 2] }, null]) {
    expect(await parseTextAsFile(JSON.stringify(content))).toEqual(content)
  }
  for (const text of ['', '<p>Gateway</p>', '[{"id":7}']) await expect(parseTextAsFile(text)).rejects.toThrow()
})
