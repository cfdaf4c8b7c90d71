/** The model files that belong to types of furniture. The other types are drawn by their symbols. */
import type { FurnitureType } from '../organisation/plan/furniture.ts'
import { fbx } from './fbx.ts'
import { shapes } from './furniture/shapes.ts'

interface ModelFile {
  /** How many of the file's lengths make a metre. */
  unit: number
  state?: 'broken' | 'missing'
}

const files: Partial<Record<FurnitureType, ModelFile>> = {
  Desk: { unit: 1 },
  'Office chair': { unit: 1 },
  'Meeting table': { unit: 1 },
  Chair: { unit: 1 },
  Sofa: { unit: 1 },
  Toilet: { unit: 1 },
  Bed: { unit: 100 },
  'Hand dryer': { unit: 1, state: 'broken' },
  Switchboard: { unit: 1, state: 'missing' },
}

const texts = new Map<FurnitureType, string>()

export const hasModelFile = (type: FurnitureType) => files[type] !== undefined

/** The file as it was uploaded; a missing one was lost since. */
export function modelFile(type: FurnitureType): string | null {
  const file = files[type]
  if (!file || file.state === 'missing') return null
  const text = texts.get(type) ?? fbx(type, shapes[type](), file.unit)
  texts.set(type, text)
  return file.state === 'broken' ? text.slice(0, text.length / 2) : text
}

/** Brings a file that doesn't count in metres to its size: 16 numbers, column by column. */
export function modelMatrix(type: FurnitureType): string | undefined {
  const { unit } = files[type] ?? { unit: 1 }
  const scale = 1 / unit
  return unit === 1 ? undefined : JSON.stringify([scale, 0, 0, 0, 0, scale, 0, 0, 0, 0, scale, 0, 0, 0, 0, 1])
}
