/*
 * Checks the outer and inner radii of selection rings, whose width depends on the framework
 * version.
 */
import type { Vector2Like } from 'three'
import { expect, test } from 'vitest'
import { setFrameworkVersion } from '../../../test/frameworkVersion.ts'
import { blockBehaviour } from './blockBehaviour.ts'
import { createSelectionRing } from './selectionRing.ts'

// The radii are outer x, inner x, outer y, inner y. In the second row, both sizes are raised to 1,
// hence 0.5.
test.each([
  ['1.30', 4, 2, [2, 1.9, 1, 0.95]],
  ['1.30', 0.4, undefined, [0.5, 0.475, 0.5, 0.475]],
  ['1.21', 10, 1, [5, 4.6, 0.5, 0.3]],
])('in framework %s, draws a ring of the right width around an object of %s by %s metres', (version, x, y, radii) => {
  setFrameworkVersion(version)
  const { outer, inner } = createSelectionRing({ x: 0, y: 0 }, x, y, blockBehaviour().ringWidth)
  // Works only for rings around the origin.
  const radiusOf = (edge: Vector2Like[], axis: 'x' | 'y') => Math.max(...edge.map(point => point[axis]))
  expect([radiusOf(outer, 'x'), radiusOf(inner, 'x'), radiusOf(outer, 'y'), radiusOf(inner, 'y')]).toEqual(
    radii.map(radius => expect.closeTo(radius)),
  )
})
