import { afterEach, expect, test, vi } from 'vitest'
import { generateElementId, moveDown, moveUp } from './siblings.ts'

afterEach(() => {
  document.body.replaceChildren()
  vi.restoreAllMocks()
})

const byId = (id: string) => document.getElementById(id)!

test('generates an id that no element has', () => {
  document.body.innerHTML = '<div id="modal__5"></div>'
  const random = vi.spyOn(Math, 'random')
  for (const number of [0.00005, 0.99999, 0.99999, 0.5]) random.mockReturnValueOnce(number)
  expect(generateElementId('modal__')).toBe('modal__99999')
  // The element with the first id may not be in the document yet.
  expect(generateElementId('modal__')).toBe('modal__50000')
})

test('can generate more ids than there are random numbers', () => {
  const ids = Array.from({ length: 100_001 }, () => generateElementId())
  expect(ids.filter(id => !/^\d{1,5}$/.test(id))).toEqual([])
  expect(new Set(ids.slice(-10_000)).size).toBe(10_000)
})

test('moves elements among their siblings, and skips hidden ones on request', () => {
  document.body.innerHTML = '<p id="a">a</p><p id="b" hidden>b</p><p id="c">c</p>'
  const order = () => document.body.textContent
  moveUp(byId('c'), true)
  expect(order()).toBe('cab')
  moveDown(byId('c'))
  expect(order()).toBe('acb')
  moveDown(byId('c'), true)
  moveUp(byId('a'))
  expect(order()).toBe('acb')
})
