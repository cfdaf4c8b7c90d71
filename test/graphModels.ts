/**
 * Graph models for tests of scenes. They are flat squares in fully lit, pure colours, so that tests can predict the
 * colour of each pixel.
 */
import {
  type EntityReference,
  type GFace,
  type GFaceGeometry,
  type GGeometry,
  type GLight,
  type GModel,
  type GObject,
  type GTemplateInstance,
  type GVertex,
  gBuildingSceneModelObjType as types,
} from '../src/scene/model/graphModel.ts'

export const vector = (x: number, y: number, z = 0) => ({ x, y, z })

export interface Square {
  /** The position of the lower left corner. */
  x: number
  y?: number
  z?: number
  /** The length of each side: 10 by default. */
  side?: number
  /** Red, green and blue from 0 to 1. The default is blue. */
  color?: readonly [number, number, number]
}

/** Returns one geometry of several squares. `objType` and `objId` identify single squares or the whole geometry. */
export function createSquareGeometry(
  squares: (Square & EntityReference)[],
  fields: Partial<GFaceGeometry> = {},
): GFaceGeometry {
  return {
    type: 'FACE_GEOMETRY',
    materialName: 'surface',
    vertices: squares.flatMap(square => createVertices(square, fields)),
    faces: squares.flatMap((square, index) => createFaces(square, index * 4)),
    ...fields,
  }
}

function createVertices(square: Square & EntityReference, geometryIdentity: EntityReference): GVertex[] {
  const { x, y = 0, z = 0, side = 10, color: [r, g, b] = [0, 0, 1] } = square
  const corners = [vector(x, y, z), vector(x + side, y, z), vector(x + side, y + side, z), vector(x, y + side, z)]
  return corners.map(corner => ({
    p: corner,
    n: vector(0, 0, 1),
    c: { r, g, b },
    t: square.objType ?? geometryIdentity.objType ?? 0,
    i: square.objId ?? geometryIdentity.objId ?? 0,
  }))
}

/** Returns the two triangles of a square. */
function createFaces({ objType, objId }: EntityReference, firstVertex: number): GFace[] {
  const identity = objType && objId ? { objType, objId } : {}
  return [
    { a: firstVertex, b: firstVertex + 1, c: firstVertex + 2, ...identity },
    { a: firstVertex, b: firstVertex + 2, c: firstVertex + 3, ...identity },
  ]
}

export function createGraphObject(fields: Partial<GObject> = {}): GObject {
  return { position: vector(0, 0), geometries: [], templateInstances: [], lights: [], children: [], ...fields }
}

const plainMaterial = {
  vertexColors: true,
  color: null,
  transparent: false,
  opacity: null,
  side: null,
  texture: null,
}

/** Returns a model with light and the materials "surface", "line" and "invisible". */
export function createGraphModel(geometries: GGeometry[], fields: Partial<GModel> = {}): GModel {
  const fullLight: GLight = {
    type: 'AMBIENT',
    color: { r: 1, g: 1, b: 1 },
    intensity: 1,
    position: vector(0, 0),
    target: vector(0, 0),
  }
  return {
    ...createGraphObject({ objType: 1, objId: 1, geometries, lights: [fullLight] }),
    textures: [],
    materials: [
      { ...plainMaterial, name: 'surface', type: 'MESH' },
      { ...plainMaterial, name: 'line', type: 'LINE' },
      { ...plainMaterial, name: 'invisible', type: 'MESH', transparent: true, opacity: 0 },
    ],
    templates: [],
    ...fields,
  }
}

export function createTemplateInstance(fields: Partial<GTemplateInstance> = {}): GTemplateInstance {
  return {
    templateObjType: types.COMPONENT_TYPE,
    templateObjId: 9,
    scale: vector(1, 1, 1),
    flip: { x: false, y: false, z: false },
    translation: vector(0, 0),
    rotation: vector(0, 0),
    position: vector(0, 0),
    texts: [],
    ...fields,
  }
}

/** Returns an empty building whose position isn't the origin of the scene. */
export const createBuildingModel = (): GModel =>
  createGraphModel([], { objType: types.BUILDING, objId: 1, position: vector(100, 0) })

/**
 * Returns a floor with two rooms side by side, each 10 metres wide. On floor 1, the left room is 17 and has the chair
 * 15 in it. The right room is 18 and has the door 13.
 */
export function createFloorModel(id: number): GModel {
  const chairShape = createSquareGeometry([{ x: -0.5, y: -0.5, side: 1 }])
  const doorSquare: Square = { x: 14, y: 4, z: 1, side: 2 }
  const doorId = id * 10 + 3
  return createGraphModel(
    [
      createSquareGeometry([{ x: 0 }], { objType: types.WORKSPACE, objId: id * 10 + 7 }),
      createSquareGeometry([{ x: 10 }], { objType: types.WORKSPACE, objId: id * 10 + 8 }),
      createSquareGeometry([{ ...doorSquare, objType: types.DOOR_TRIGGER, objId: doorId }], {
        materialName: 'invisible',
      }),
      createSquareGeometry([{ ...doorSquare, objType: types.DOOR, objId: doorId }]),
      createSquareGeometry([{ x: 0, z: -1 }], { objType: types.WORKSPACES_OUTLINE, objId: id }),
    ],
    {
      objType: types.FLOOR,
      objId: id,
      position: vector(0, 0, id * 3),
      lights: [],
      templates: [
        { objType: types.COMPONENT_TYPE, objId: 9, templateType: 'GEOMETRY', geometries: [chairShape], texts: [] },
      ],
      templateInstances: [types.COMPONENT, types.COMPONENT_PRESSURE_PLATE].map(objType =>
        createTemplateInstance({ objType, objId: id * 10 + 5, position: vector(5, 5, 1) }),
      ),
    },
  )
}
