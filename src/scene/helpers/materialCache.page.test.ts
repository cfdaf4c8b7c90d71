import type { MeshLambertMaterial } from 'three'
import { afterEach, expect, test, vi } from 'vitest'
import { cachedMaterialType, getCachedMaterial } from './materialCache.ts'

const { DOUBLE_SIDED, DOUBLE_SIDED_MULTI_COLOR } = cachedMaterialType

afterEach(() => vi.restoreAllMocks())

test('each scene has one material for a colour', () => {
  const scene = document.createElement('div')
  const otherScene = document.createElement('div')
  const red = getCachedMaterial(scene, DOUBLE_SIDED, '#ff0000')
  expect(getCachedMaterial(scene, DOUBLE_SIDED, '#ff0000')).toBe(red)
  expect(getCachedMaterial(otherScene, DOUBLE_SIDED, '#ff0000')).not.toBe(red)
})

test('the order of several colours makes no difference', () => {
  const scene = document.createElement('div')
  const material = getCachedMaterial(scene, DOUBLE_SIDED_MULTI_COLOR, ['#ff0000', '#0000ff']) as MeshLambertMaterial
  expect(getCachedMaterial(scene, DOUBLE_SIDED_MULTI_COLOR, ['#0000ff', '#ff0000'])).toBe(material)
  const context = (material.map!.image as HTMLCanvasElement).getContext('2d')!
  const colorAt = (x: number, y: number) => [...context.getImageData(x, y, 1, 1).data.slice(0, 3)]
  const red = [255, 0, 0]
  const blue = [0, 0, 255]
  expect([colorAt(10, 10), colorAt(140, 10), colorAt(140, 140)]).toEqual([red, blue, red])
})

test('reports an unknown material type', () => {
  const error = vi.spyOn(console, 'error').mockImplementation(() => {})
  expect(getCachedMaterial(document.createElement('div'), 3 as 0, '#ff0000')).toBeUndefined()
  expect(error).toHaveBeenCalledWith('Unknown cached material type!:', 3)
})
