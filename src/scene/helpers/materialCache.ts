/** Materials that the shapes of one scene share: one for each colour, or set of colours. */
import { DoubleSide, type Material, MeshLambertMaterial } from 'three'
import { getRecord, putRecord } from '../../core/records.ts'
import { checkAndCorrectFillColor, type PatternColor } from '../core/fillColor.ts'
import { createStripesMaterial, type StripesSettings } from '../core/stripes.ts'

export const cachedMaterialType = {
  SINGLE_SIDED: 0,
  DOUBLE_SIDED: 1,
  /** Striped in two or more colours. */
  DOUBLE_SIDED_MULTI_COLOR: 2,
} as const

type Cache = Map<string, Material>

declare module '../../core/records.ts' {
  interface ElementRecords {
    __materialcache_singlesided: Cache
    __materialcache_doublesided: Cache
    __materialcache_doublesidedmulticolor: Cache
  }
}

const straightStripes: StripesSettings = { textureSize: 256, repeat: () => 1, rotation: 0, side: DoubleSide }

const kinds = [
  { key: '__materialcache_singlesided', make: (color: string) => new MeshLambertMaterial({ color }) },
  {
    key: '__materialcache_doublesided',
    make: (color: string) => new MeshLambertMaterial({ color, side: DoubleSide }),
  },
  {
    key: '__materialcache_doublesidedmulticolor',
    make: (colors: string[]) =>
      createStripesMaterial(checkAndCorrectFillColor(colors) as PatternColor[], straightStripes),
  },
] as const

/** The same colours in another order have the same material, striped in the order of the first request. */
export function getCachedMaterial(owner: Element, kind: 0 | 1, color: string): Material
export function getCachedMaterial(owner: Element, kind: 2, colors: string[]): Material
export function getCachedMaterial(owner: Element, kind: 0 | 1 | 2, color: string | string[]): Material | undefined {
  const known = kinds[kind]
  if (!known) {
    console.error('Unknown cached material type!:', kind)
    return undefined
  }
  const cache: Cache = getRecord(owner, known.key) ?? new Map()
  putRecord(owner, known.key, cache)
  const key = Array.isArray(color) ? color.toSorted().join(',') : color
  const material = cache.get(key) ?? (known.make as (color: string | string[]) => Material)(color)
  cache.set(key, material)
  return material
}

/** All that were made for the owner, also those that nothing shows any more. */
export const cachedMaterialsOf = (owner: Element): Material[] =>
  kinds.flatMap(({ key }) => [...(getRecord(owner, key)?.values() ?? [])])
