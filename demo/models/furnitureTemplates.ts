/** The templates of furniture, and the instances that place them on a floor. */

import { type FurnitureType, furnitureTypes } from '../organisation/plan/furniture.ts'
import { createFbx } from './fbx.ts'
import { createFurnitureShape } from './furnitureShapes.ts'
import { createFaceGeometry } from './geometries.ts'
import { type Geometry, objectType, type Template, type TemplateInstance, type Vector3 } from './graphModel.ts'
import { scaleMatrix } from './modelFiles.ts'
import {
  atHeight,
  box,
  flatSurface,
  materialColor,
  mirror,
  roundedRectangleOutline,
  type Surface,
  up,
} from './surfaces.ts'

/** The template of this type contains an FBX file, as the templates of real organisations do. */
const typeWithFbxTemplate: FurnitureType = 'Examination couch'

/**
 * The id of a type's mirrored template is the id of the type plus this number. Mirrored furniture needs a template of
 * its own, because scenes mirror instances in different ways.
 */
const mirroredTemplateOffset = 1000

/** Creates the templates of a type: its shape, its tap area, and its mirrored shape if the floor needs that, too. */
export function createFurnitureTemplates(
  typeId: number,
  type: FurnitureType,
  needsMirroredTemplate: boolean,
): Template[] {
  const surfaces = createFurnitureShape(type)
  const shadows = createShadows(typeId, type)
  const createShapeTemplate = (templateId: number, shape: Surface[]) =>
    createTemplate(objectType.componentType, templateId, [...createShapeGeometries(shape), ...shadows])

  const hasFbxFile = type === typeWithFbxTemplate
  const templates = [
    hasFbxFile ? createFbxTemplate(typeId, type, surfaces) : createShapeTemplate(typeId, surfaces),
    createTemplate(objectType.componentTypePlate, typeId, [createTapArea(type)]),
  ]
  if (needsMirroredTemplate) templates.push(createShapeTemplate(typeId + mirroredTemplateOffset, surfaces.map(mirror)))
  return templates
}

function createTemplate(objType: number, objId: number, geometries: Geometry[]): Template {
  return { objId, templateType: 'GEOMETRY', texts: [], objType, geometries }
}

/**
 * Creates a template with an FBX file. Lengths in the file are in centimetres, and the matrix converts them to metres.
 */
function createFbxTemplate(typeId: number, type: FurnitureType, surfaces: Surface[]): Template {
  return {
    objId: typeId,
    templateType: 'FBX_MODEL',
    texts: [],
    geometries: [],
    modelData: createFbx(type, surfaces, 100),
    modelMatrix: scaleMatrix(0.01),
    objType: objectType.componentType,
  }
}

/** Creates a geometry for the coloured surfaces, and another one for the surfaces with a texture if there are any. */
function createShapeGeometries(surfaces: Surface[]): Geometry[] {
  const hasTexture = ({ corners }: Surface) => corners[0]?.texture !== undefined
  const texturedSurfaces = surfaces.filter(hasTexture)
  const coloredSurfaces = surfaces.filter(surface => !hasTexture(surface))
  const geometries = [
    createFaceGeometry({ materialName: 'painted', hasVertexColors: true }, [{ shapes: coloredSurfaces }]),
  ]
  if (texturedSurfaces.length > 0) {
    geometries.push(createFaceGeometry({ materialName: 'grain' }, [{ shapes: texturedSurfaces }]))
  }
  return geometries
}

/** Creates the shadow below furniture that stands on the floor. Furniture on a wall has none. */
function createShadows(typeId: number, type: FurnitureType): Geometry[] {
  const { width, depth, elevation } = furnitureTypes[type]
  const isOnWall = elevation !== undefined
  if (isOnWall) return []
  const margin = 0.08
  const cornerRadius = 0.08
  const outline = roundedRectangleOutline(width + margin, depth + margin, [0, 0], cornerRadius)
  // Each type has its own height, because overlapping shadows at the same height would flicker.
  const uniqueHeight = 0.01 + typeId * 0.0015
  const shadow = flatSurface(materialColor, atHeight(outline, uniqueHeight), up)
  return [createFaceGeometry({ materialName: 'shadow' }, [{ shapes: [shadow] }])]
}

/**
 * Creates the invisible box that reacts to taps. It is larger than small furniture. It only extends to the front,
 * because the wall and the next room can be behind the furniture.
 */
function createTapArea(type: FurnitureType): Geometry {
  const minSize = 0.6
  const { width, depth, height } = furnitureTypes[type]
  const tapWidth = Math.max(width, minSize)
  const tapDepth = Math.max(depth, minSize)
  const surfaces = box(materialColor, [tapWidth, tapDepth, height], [0, (tapDepth - depth) / 2, 0])
  return createFaceGeometry({ materialName: 'unseen' }, [{ shapes: surfaces }])
}

/** The position of an object on the floor. */
export interface ObjectPlacement {
  id: number
  position: Vector3
  /** The angle in degrees, counter-clockwise. */
  rotation: number
  scale?: { x: number; y: number }
}

export interface PlacedComponent extends ObjectPlacement {
  typeId: number
  isMirrored: boolean
}

/** Returns the instances of a component's shape and of its tap area. */
export function createComponentInstances(component: PlacedComponent): TemplateInstance[] {
  const { typeId, isMirrored } = component
  const shapeId = isMirrored ? typeId + mirroredTemplateOffset : typeId
  return [
    createInstance({ objType: objectType.componentType, objId: shapeId }, objectType.component, component),
    createInstance({ objType: objectType.componentTypePlate, objId: typeId }, objectType.componentPlate, component),
  ]
}

/**
 * Creates an instance of a template. Instances only rotate around the vertical axis, because scenes apply other
 * rotations in different ways.
 */
export function createInstance(
  template: Pick<Template, 'objType' | 'objId'>,
  objType: number,
  { id, position, rotation, scale }: ObjectPlacement,
): TemplateInstance {
  const radians = (rotation * Math.PI) / 180
  return {
    templateObjType: template.objType,
    templateObjId: template.objId,
    objType,
    objId: id,
    scale: { x: 1, y: 1, ...scale, z: 1 },
    flip: { x: false, y: false, z: false },
    translation: { x: 0, y: 0, z: 0 },
    rotation: { x: 0, y: 0, z: Math.round(radians * 1e6) / 1e6 },
    position,
    texts: [],
  }
}
