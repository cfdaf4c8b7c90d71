/** The furniture's templates: one for the shape of each type, and one for the plate that a thumb hits. */
import { type FurnitureType, furnitureTypes } from '../organisation/plan/furniture.ts'
import { shapes } from './furniture/shapes.ts'
import { faceGeometry } from './geometries.ts'
import { objectType, type Template, type TemplateInstance, type Vector3 } from './graphModel.ts'
import { box } from './surfaces.ts'

export interface PlacedComponent {
  id: number
  typeId: number
  at: Vector3
  /** Degrees, counter-clockwise. */
  turn: number
}

const smallestPlate = 0.6

export function furnitureTemplates(typeId: number, type: FurnitureType): Template[] {
  const body = faceGeometry({ materialName: 'painted', painted: true }, [{ of: shapes[type]() }])
  const plate = faceGeometry({ materialName: 'unseen' }, [{ of: plateOf(type) }])
  const template = { objId: typeId, templateType: 'GEOMETRY' as const, texts: [] }
  return [
    { ...template, objType: objectType.componentType, geometries: [body] },
    { ...template, objType: objectType.componentTypePlate, geometries: [plate] },
  ]
}

/** Grows to the front, since behind a piece may be the wall, and behind that another room. */
function plateOf(type: FurnitureType) {
  const { width, depth, height } = furnitureTypes[type]
  const [wide, deep] = [Math.max(width, smallestPlate), Math.max(depth, smallestPlate)]
  return box('', [wide, deep, height], [0, (deep - depth) / 2, 0])
}

/** Turns about the upright axis only: that is what all scenes do alike. */
export function instance(template: number, typeId: number, objType: number, { id, at, turn }: PlacedComponent) {
  const none = { x: 0, y: 0, z: 0 }
  const placed: TemplateInstance = {
    templateObjType: template,
    templateObjId: typeId,
    objType,
    objId: id,
    scale: { x: 1, y: 1, z: 1 },
    flip: { x: false, y: false, z: false },
    translation: none,
    rotation: { x: 0, y: 0, z: Math.round(((turn * Math.PI) / 180) * 1e6) / 1e6 },
    position: at,
    texts: [],
  }
  return placed
}

export function componentInstances(component: PlacedComponent): TemplateInstance[] {
  return [
    instance(objectType.componentType, component.typeId, objectType.component, component),
    instance(objectType.componentTypePlate, component.typeId, objectType.componentPlate, component),
  ]
}
