import { expect, test, vi } from 'vitest'
import { parseAnswer } from './parseAnswer.ts'

const parse = (text: string) =>
  new Promise((resolve, reject) => parseAnswer(text, resolve, () => reject(new Error('no JSON'))))

test('a long list is the same as one read in one go, whatever its texts hold', async () => {
  const names = ['plain', 'a "quoted" one', 'ends with \\', '], [', '{"id":1},', 'å 😀 \\" ,']
  const list = Array.from({ length: 3000 }, (_, id) => ({
    id,
    name: names[id % names.length]!.repeat(40),
    parts: [[id], {}],
  }))
  for (const text of [JSON.stringify(list), ` ${JSON.stringify(list, null, 1)}\n`]) {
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
