import { expect, test } from 'vitest'
import { getPageTransition } from './pageTransition.ts'

test.each([
  [undefined, 'map', undefined],
  ['map', 'floor', 'fade'],
  ['floorplan', 'map', 'fade'],
  ['map', 'person', 'fromRight'],
  ['information', 'floor', 'fromLeft'],
  ['search', 'information', 'fromLeft'],
  ['search', 'user', 'fromRight'],
  ['information', 'selection', 'fromRight'],
  ['person', 'map', 'fromLeft'],
  ['person', 'organisation', 'fromRight'],
  ['person', 'selection', 'fromLeft'],
  ['selection', 'person', 'fromLeft'],
  ['errorReport', 'map', undefined],
])('from %s to %s: %s', (from, to, transition) => {
  expect(getPageTransition(from, to)).toBe(transition)
})
