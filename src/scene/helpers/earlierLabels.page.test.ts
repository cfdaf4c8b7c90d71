import { expect, test, vi } from 'vitest'

// Before the imports, which read the page's version.
vi.hoisted(() => {
  document.documentElement.dataset['framework'] = '2.0'
})

import { type CanvasTexture, LinearFilter, type Mesh, type MeshBasicMaterial } from 'three'
import { circleFunctionsForScripts, makeCircleNumber, makeComponentTextPlane, makeTextPlane } from './labels.ts'

const pictureOf = (mesh: Mesh) => (mesh.material as MeshBasicMaterial).map as CanvasTexture

const sizeOf = (mesh: Mesh) => {
  const { width, height } = pictureOf(mesh).image as HTMLCanvasElement
  return { width, height }
}

test('lines stand closer, and numbers in even circles of one size', () => {
  expect(sizeOf(makeTextPlane(['A', 'B'])).height).toBe(90)
  const [short, long] = ['1', 'West 12'].map(text => makeCircleNumber(text, '#000000')) as [Mesh, Mesh]
  expect(sizeOf(short)).toEqual({ width: 144, height: 144 })
  expect(sizeOf(long).width).toBe(sizeOf(long).height)
  expect(sizeOf(long).width).toBeGreaterThan(144)
  for (const { geometry } of [short, long]) {
    geometry.computeBoundingSphere()
    expect(geometry.boundingSphere!.radius).toBeCloseTo(108)
  }
})

test('labels have smooth pictures', () => {
  const labels = [makeTextPlane(['A']), makeComponentTextPlane(['A']), makeCircleNumber('1', '#000000')]
  for (const { magFilter, minFilter } of labels.map(pictureOf)) {
    expect([magFilter, minFilter]).toEqual([LinearFilter, LinearFilter])
  }
})

test('scripts find both ways to draw a circle', () => {
  const context = document.createElement('canvas').getContext('2d')!
  const arc = vi.spyOn(context, 'arc')
  circleFunctionsForScripts.roundCircle!(context, 5, 5, 54, 54, 32)
  circleFunctionsForScripts.roundCircleNoPadding!(context, 0, 0, 144, 144, 56)
  expect(arc.mock.calls.map(call => call.slice(0, 3))).toEqual([
    [32.5, 34.5, 48],
    [72, 72, 56],
  ])
})
