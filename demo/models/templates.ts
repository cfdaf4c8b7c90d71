/** The furniture's templates: one for the shape of each type, and one for the plate that a thumb hits. */
import { type FurnitureType, furnitureTypes } from '../organisation/plan/furniture.ts'
import { fbx } from './fbx.ts'
import { shapes } from './furniture/shapes.ts'
import { faceGeometry } from './geometries.ts'
import { objectType, type Template, type TemplateInstance, type Vector3 } from './graphModel.ts'
import { pointerTemplate } from './pointers.ts'
import { box, flat, mirrored, roundRectangle, type Surface, up, vector } from './surfaces.ts'

interface Placed {
  id: number
  at: Vector3
  /** Degrees, counter-clockwise. */
  turn: number
  scale?: { x: number; y: number }
}

export interface PlacedComponent extends Placed {
  typeId: number
  isMirrored: boolean
}

const smallestPlate = 0.6

/** Comes as a file, and so is fetched and placed as the organisations' own models are. */
const fromFile: FurnitureType = 'Examination couch'

/** Scenes don't agree on how an instance is mirrored, so a mirrored piece is a template of its own. */
const mirroredFrom = 1000

export function furnitureTemplates(typeId: number, type: FurnitureType, hasMirrored: boolean): Template[] {
  const surfaces = shapes[type]()
  const template = { objId: typeId, templateType: 'GEOMETRY' as const, texts: [] }
  const plate = faceGeometry({ materialName: 'unseen' }, [{ of: plateOf(type) }])
  return [
    type === fromFile
      ? { ...template, ...fileOf(type, surfaces), objType: objectType.componentType }
      : {
          ...template,
          objType: objectType.componentType,
          geometries: [...bodyOf(surfaces), ...shadowsOf(typeId, type)],
        },
    { ...template, objType: objectType.componentTypePlate, geometries: [plate] },
    ...(hasMirrored
      ? [
          {
            ...template,
            objType: objectType.componentType,
            objId: typeId + mirroredFrom,
            geometries: [...bodyOf(surfaces.map(mirrored)), ...shadowsOf(typeId, type)],
          },
        ]
      : []),
  ]
}

function bodyOf(surfaces: Surface[]) {
  const isTextured = ({ corners }: Surface) => corners[0]?.texture !== undefined
  const painted = surfaces.filter(surface => !isTextured(surface))
  const grained = surfaces.filter(isTextured)
  return [
    faceGeometry({ materialName: 'painted', painted: true }, [{ of: painted }]),
    ...(grained.length > 0 ? [faceGeometry({ materialName: 'grain' }, [{ of: grained }])] : []),
  ]
}

/** The file counts in centimetres. */
function fileOf(type: FurnitureType, surfaces: Surface[]) {
  const modelMatrix = JSON.stringify([0.01, 0, 0, 0, 0, 0.01, 0, 0, 0, 0, 0.01, 0, 0, 0, 0, 1])
  return { templateType: 'FBX_MODEL' as const, geometries: [], modelData: fbx(type, surfaces, 100), modelMatrix }
}

/** What stands on the floor darkens it a little. */
function shadowsOf(typeId: number, type: FurnitureType) {
  const { width, depth, elevation } = furnitureTypes[type]
  if (elevation) return []
  const outline = roundRectangle(width + 0.08, depth + 0.08, [0, 0], 0.08)
  // where the shadows of two types meet, one lies clearly over the other
  const height = 0.01 + typeId * 0.0015
  const shadow = flat(
    '',
    outline.map(({ x, y }) => vector(x, y, height)),
    up,
  )
  return [faceGeometry({ materialName: 'shadow' }, [{ of: [shadow] }])]
}

/** Grows to the front, since behind a piece may be the wall, and behind that another room. */
function plateOf(type: FurnitureType) {
  const { width, depth, height } = furnitureTypes[type]
  const [wide, deep] = [Math.max(width, smallestPlate), Math.max(depth, smallestPlate)]
  return box('', [wide, deep, height], [0, (deep - depth) / 2, 0])
}

/** Turns about the upright axis only: that is what all scenes do alike. */
function instance(template: number, templateId: number, objType: number, { id, at, turn, scale }: Placed) {
  const none = { x: 0, y: 0, z: 0 }
  const placed: TemplateInstance = {
    templateObjType: template,
    templateObjId: templateId,
    objType,
    objId: id,
    scale: { x: 1, y: 1, ...scale, z: 1 },
    flip: { x: false, y: false, z: false },
    translation: none,
    rotation: { x: 0, y: 0, z: Math.round(((turn * Math.PI) / 180) * 1e6) / 1e6 },
    position: at,
    texts: [],
  }
  return placed
}

export function componentInstances(component: PlacedComponent): TemplateInstance[] {
  const { typeId, isMirrored } = component
  const shape = isMirrored ? typeId + mirroredFrom : typeId
  return [
    instance(objectType.componentType, shape, objectType.component, component),
    instance(objectType.componentTypePlate, typeId, objectType.componentPlate, component),
  ]
}

export function pointerInstance(pointer: Placed): TemplateInstance {
  return instance(pointerTemplate.objType, pointerTemplate.objId, objectType.pointer, pointer)
}
