/*
 * Holds the reader to the results of `JSON.parse` by both ways in. `parseText` turns the two
 * callbacks into a promise and `parseBlob` wraps the text in a `Blob`, so one set of long-list
 * cases runs on each. The other tests cover short answers.
 */
import { expect, test, vi } from 'vitest'
import { parseAnswer, parseFile } from './parseAnswer.ts'

const parseText = (text: string) =>
  new Promise((resolve, reject) => parseAnswer(text, resolve, () => reject(new Error('no JSON'))))
const parseBlob = (text: string) => parseFile(new Blob([text]))

test.each([
  ['in the page', parseText],
  ['outside of it', parseBlob],
])('a long list %s is the same as one read in one go, whatever its texts hold', async (_place, parse) => {
  // Inside strings, brackets, commas and escaped quotes must not count as structure. The third
  // name ends in `\\"` as JSON, where the quote does close the string.
  const names = ['plain', 'a "quoted" one', 'ends with \\', '], [', '{"id":1},', 'å 😀 \\" ,']
  const list = Array.from({ length: 3000 }, (_, id) => ({
    id,
    name: names[id % names.length]!.repeat(40),
    parts: [[id], {}],
  }))
  for (const text of [JSON.stringify(list), ` ${JSON.stringify(list, null, 1)}\n`]) {
    // A shorter text would make `parseAnswer` read it in one go, and the reading in bits would go
    // untested.
    expect(text.length).toBeGreaterThan(500_000)
    expect(JSON.stringify(await parse(text)) === JSON.stringify(list)).toBe(true)
  }
  await expect(parse(JSON.stringify(list).slice(0, -20))).rejects.toThrow()
  for (const rest of [']', '<p>Gateway</p>']) await expect(parse(JSON.stringify(list) + rest)).rejects.toThrow()
})

test('a short text is answered before the call returns', () => {
  const onAnswer = vi.fn()
  const onFailure = vi.fn()
  parseAnswer('{"id":7}', onAnswer, onFailure)
  parseAnswer('', onAnswer, onFailure)
  expect([onAnswer.mock.calls, onFailure.mock.calls.length]).toEqual([[[{ id: 7 }]], 1])
})

test('what is kept outside the page may be short, or no list', async () => {
  for (const answer of [[], [7], { id: 7, parts: [1, 2] }, null]) {
    expect(await parseBlob(JSON.stringify(answer))).toEqual(answer)
  }
  for (const text of ['', '<p>Gateway</p>', '[{"id":7}']) await expect(parseBlob(text)).rejects.toThrow()
})
