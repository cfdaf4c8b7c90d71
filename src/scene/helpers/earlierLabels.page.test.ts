/*
 * Checks how labels look in framework 2.0, and which circle functions scripts get there.
 * `labelBehaviour` is computed once, on import, so the version set on the page applies to the
 * whole file.
 */
import { expect, test, vi } from 'vitest'

// Before the imports, which read the page's version.
vi.hoisted(() => {
  document.documentElement.dataset['framework'] = '2.0'
})

import { type CanvasTexture, LinearFilter, type Mesh, type MeshBasicMaterial } from 'three'
import { circleFunctionsForScripts } from './labelCanvas.ts'
import { makeCircleNumber, makeComponentTextPlane, makeTextPlane } from './labels.ts'

const textureOf = (label: Mesh) => (label.material as MeshBasicMaterial).map as CanvasTexture

const sizeOf = (label: Mesh) => {
  const { width, height } = textureOf(label).image as HTMLCanvasElement
  return { width, height }
}

test('in framework 2.0, the lines of a label are closer to each other', () => {
  // The narrow layout gives 6 + 42 * 2 = 90 pixels. The wide one of 2.5 would give 32 + 40 * 2 =
  // 112.
  expect(sizeOf(makeTextPlane(['A', 'B'])).height).toBe(90)
})

test('in framework 2.0, all circles with numbers have the same size', () => {
  const shortNumber = makeCircleNumber('1', '#000000')
  const longNumber = makeCircleNumber('West 12', '#000000')
  expect(sizeOf(shortNumber)).toEqual({ width: 144, height: 144 })
  expect(sizeOf(longNumber).width).toBe(sizeOf(longNumber).height)
  expect(sizeOf(longNumber).width).toBeGreaterThan(144)
  for (const { geometry } of [shortNumber, longNumber]) {
    // The bounding sphere is null until it is computed.
    geometry.computeBoundingSphere()
    expect(geometry.boundingSphere!.radius).toBeCloseTo(108)
  }
})

test('in framework 2.0, labels have smooth textures', () => {
  const labels = [makeTextPlane(['A']), makeComponentTextPlane(['A']), makeCircleNumber('1', '#000000')]
  // Only `minFilter` is set for smooth textures; `LinearFilter` is already the default of
  // `magFilter` in three.js.
  for (const { magFilter, minFilter } of labels.map(textureOf)) {
    expect([magFilter, minFilter]).toEqual([LinearFilter, LinearFilter])
  }
})

test('in framework 2.0, scripts find two functions that draw circles', () => {
  const context = document.createElement('canvas').getContext('2d')!
  const arc = vi.spyOn(context, 'arc')
  // The middle is (29.5, 29.5). Shifted by 3 and 5 it becomes (32.5, 34.5), and the radius is 1.5
  // * 32 = 48. The second function changes neither.
  circleFunctionsForScripts.roundCircle!(context, 5, 5, 54, 54, 32)
  circleFunctionsForScripts.roundCircleNoPadding!(context, 0, 0, 144, 144, 56)
  expect(arc.mock.calls.map(call => call.slice(0, 3))).toEqual([
    [32.5, 34.5, 48],
    [72, 72, 56],
  ])
})
