/** Creates the materials of rooms. The rooms of a scene share one material for each colour, or set of colours. */

import { DoubleSide, type Material, MeshLambertMaterial } from 'three'
import { getRecord, putRecord } from '../../core/records.ts'
import { checkAndCorrectFillColor, type PatternColor } from '../core/fillColor.ts'
import { createStripesMaterial, type StripesSettings } from '../core/stripes.ts'

export const cachedMaterialType = {
  SINGLE_SIDED: 0,
  DOUBLE_SIDED: 1,
  /** Materials with stripes in two or more colours. */
  DOUBLE_SIDED_MULTI_COLOR: 2,
} as const

type MaterialType = (typeof cachedMaterialType)[keyof typeof cachedMaterialType]
type MultiColorType = typeof cachedMaterialType.DOUBLE_SIDED_MULTI_COLOR
type SingleColorType = Exclude<MaterialType, MultiColorType>

type Cache = Map<string, Material>

declare module '../../core/records.ts' {
  interface ElementRecords {
    __materialcache_singlesided: Cache
    __materialcache_doublesided: Cache
    __materialcache_doublesidedmulticolor: Cache
  }
}

/**
 * The names under which the caches are stored for the scene's element. The index is the type of the cached materials, a
 * `cachedMaterialType`.
 */
const cacheKeys = [
  '__materialcache_singlesided',
  '__materialcache_doublesided',
  '__materialcache_doublesidedmulticolor',
] as const

const straightStripes: StripesSettings = { textureSize: 256, repeat: () => 1, rotation: 0, side: DoubleSide }

/**
 * Returns the scene's material for one colour or several colours, and creates it if necessary. `type` is a
 * `cachedMaterialType`. The order of the colours makes no difference: red and blue have the same material as blue and
 * red.
 */
export function getCachedMaterial(scene: Element, type: SingleColorType, color: string): Material
export function getCachedMaterial(scene: Element, type: MultiColorType, colors: string[]): Material
export function getCachedMaterial(
  scene: Element,
  type: MaterialType,
  colorOrColors: string | string[],
): Material | undefined {
  const cacheKey = cacheKeys[type]
  if (!cacheKey) {
    console.error('Unknown cached material type!:', type)
    return undefined
  }
  const cache: Cache = getRecord(scene, cacheKey) ?? new Map()
  putRecord(scene, cacheKey, cache)
  const colorKey = Array.isArray(colorOrColors) ? colorOrColors.toSorted().join(',') : colorOrColors
  // Scripts may pass the type as a string.
  const material = cache.get(colorKey) ?? createMaterial(Number(type) as MaterialType, colorOrColors)
  cache.set(colorKey, material)
  return material
}

function createMaterial(type: MaterialType, colorOrColors: string | string[]): Material {
  if (type === cachedMaterialType.DOUBLE_SIDED_MULTI_COLOR) {
    return createStripesMaterial(checkAndCorrectFillColor(colorOrColors) as PatternColor[], straightStripes)
  }
  const material = new MeshLambertMaterial({ color: colorOrColors as string })
  if (type === cachedMaterialType.DOUBLE_SIDED) material.side = DoubleSide
  return material
}

/** Returns all materials that were created for a scene, including those that aren't used any more. */
export const cachedMaterialsOf = (scene: Element): Material[] =>
  cacheKeys.flatMap(key => [...(getRecord(scene, key)?.values() ?? [])])
