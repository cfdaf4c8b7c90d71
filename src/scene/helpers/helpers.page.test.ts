/*
 * Checks the sizes of labels, the callbacks of icons and rings, and the sharing of cached
 * materials, in the page's own framework version. Labels and materials are judged by the canvas
 * behind their texture, so nothing has to be rendered.
 */
import type { CanvasTexture, Mesh, MeshBasicMaterial, MeshLambertMaterial } from 'three'
import { afterEach, expect, test, vi } from 'vitest'
import {
  makeCircleNumber,
  makeComponentIcon,
  makeComponentIconHitBox,
  makeComponentTextPlane,
  makeTextPlane,
} from './labels.ts'
import { cachedMaterialType, getCachedMaterial } from './materialCache.ts'

afterEach(() => vi.restoreAllMocks())

const pictureOf = (mesh: Mesh) => ((mesh.material as MeshBasicMaterial).map as CanvasTexture).image as HTMLCanvasElement

test('labels are as high as their lines ask for, and signs as wide as their text', () => {
  // These heights match the wide layout: 32 + 40 * 1 = 72 and 32 + 40 * 3 = 152.
  expect([1, 3].map(lines => pictureOf(makeTextPlane(Array(lines).fill('Room'))).height)).toEqual([72, 152])
  expect(pictureOf(makeTextPlane([])).width).toBe(32)
  // Component texts match the narrow layout instead: 6 + 42 * 3 = 132.
  expect(pictureOf(makeComponentTextPlane(['A', 'B', 'C'])).height).toBe(132)
  const [one, four] = ['1', '1234'].map(text => makeCircleNumber(text, '#000000'))
  expect([pictureOf(one!).height, pictureOf(four!).height]).toEqual([144, 144])
  expect(pictureOf(four!).width).toBeGreaterThan(pictureOf(one!).width)
})

test('every icon calls back once, also when its picture is missing or broken', async () => {
  const sources = [null, 'data:image/png;base64,broken', undefined]
  // An icon that never called back would leave `Promise.all` pending until the test times out.
  const icons = await Promise.all(
    sources.map(source => new Promise<Mesh>(resolve => makeComponentIcon(7, '#ff0000', source, resolve))),
  )
  expect(icons.map(icon => icon)).toMatchObject(sources.map(() => ({ componentId: 7, isHitbox: false })))
  const ring = vi.fn()
  makeComponentIconHitBox(7, '#ff0000', ring)
  expect(ring.mock.calls).toMatchObject([[{ componentId: 7, isHitbox: true }]])
})

test('shapes of one scene share a material for each colour, or set of colours', () => {
  // The elements stand for two scenes; the same colour must give each its own material.
  const [one, other] = [document.createElement('div'), document.createElement('div')]
  const { DOUBLE_SIDED, DOUBLE_SIDED_MULTI_COLOR } = cachedMaterialType
  const red = getCachedMaterial(one, DOUBLE_SIDED, '#ff0000')
  expect(getCachedMaterial(one, DOUBLE_SIDED, '#ff0000')).toBe(red)
  expect(getCachedMaterial(other, DOUBLE_SIDED, '#ff0000')).not.toBe(red)
  const striped = getCachedMaterial(one, DOUBLE_SIDED_MULTI_COLOR, ['#ff0000', '#0000ff']) as MeshLambertMaterial
  // The order of the colours must not matter, so the reversed list finds the same material.
  expect(getCachedMaterial(one, DOUBLE_SIDED_MULTI_COLOR, ['#0000ff', '#ff0000'])).toBe(striped)
  const context = (striped.map!.image as HTMLCanvasElement).getContext('2d')!
  const colourAt = (x: number, y: number) => [...context.getImageData(x, y, 1, 1).data.slice(0, 3)]
  // Going 130 pixels to the right changes the colour, and 130 down changes it back, so the pattern
  // varies along both axes.
  expect([colourAt(10, 10), colourAt(140, 10), colourAt(140, 140)]).toEqual([
    [255, 0, 0],
    [0, 0, 255],
    [255, 0, 0],
  ])
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {})
  // The cast lets an unknown type past the compiler. Such a type is logged and gives undefined
  // instead of throwing.
  expect(getCachedMaterial(one, 3 as 0, '#ff0000')).toBeUndefined()
  expect(logged).toHaveBeenCalledWith('Unknown cached material type!:', 3)
})
