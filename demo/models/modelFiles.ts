/** The 3D model files of furniture types. Scenes show the types without a file by their symbols. */

import type { FurnitureType } from '../organisation/plan/furniture.ts'
import { createFbx } from './fbx.ts'
import { createFurnitureShape } from './furnitureShapes.ts'

interface ModelFile {
  unitsPerMetre: number
  state?: 'broken' | 'missing'
}

const modelFiles: Partial<Record<FurnitureType, ModelFile>> = {
  Desk: { unitsPerMetre: 1 },
  'Office chair': { unitsPerMetre: 1 },
  'Meeting table': { unitsPerMetre: 1 },
  Chair: { unitsPerMetre: 1 },
  Sofa: { unitsPerMetre: 1 },
  Toilet: { unitsPerMetre: 1 },
  Bed: { unitsPerMetre: 100 },
  'Hand dryer': { unitsPerMetre: 1, state: 'broken' },
  Switchboard: { unitsPerMetre: 1, state: 'missing' },
}

const fileContentCache = new Map<FurnitureType, string>()

/** Whether the type has a model file. This is also true if the server has lost the file. */
export const hasModelFile = (type: FurnitureType) => modelFiles[type] !== undefined

/** Returns the content of the type's model file, or null if there is none. A broken file is only half as long. */
export function modelFile(type: FurnitureType): string | null {
  const file = modelFiles[type]
  if (!file || file.state === 'missing') return null
  const content = fileContentCache.get(type) ?? createFbx(type, createFurnitureShape(type), file.unitsPerMetre)
  fileContentCache.set(type, content)
  return file.state === 'broken' ? content.slice(0, content.length / 2) : content
}

/** Returns the matrix that scales the type's model to metres, or undefined if its file already uses metres. */
export function modelMatrix(type: FurnitureType): string | undefined {
  const unitsPerMetre = modelFiles[type]?.unitsPerMetre ?? 1
  return unitsPerMetre === 1 ? undefined : scaleMatrix(1 / unitsPerMetre)
}

/** Returns a matrix as the server stores it: a JSON list of 16 numbers, column by column. */
export function scaleMatrix(scale: number): string {
  return JSON.stringify([scale, 0, 0, 0, 0, scale, 0, 0, 0, 0, scale, 0, 0, 0, 0, 1])
}
