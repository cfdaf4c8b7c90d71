/** Graph models small enough to know each pixel of: squares in the floor plane, in full light and pure colours. */
import {
  type GFaceGeometry,
  type GGeometry,
  type GModel,
  type GObject,
  type GTemplateInstance,
  gBuildingSceneModelObjType as types,
} from '../src/scene/model/graphModel.ts'

export const at = (x: number, y: number, z = 0) => ({ x, y, z })

export interface Square {
  /** Its lower left corner, and the length of its sides. */
  x: number
  y?: number
  z?: number
  side?: number
  color?: readonly [number, number, number]
}

/** Each square has a name of its own in one geometry, or the geometry has the name. */
export function squares(
  parts: (Square & { objType?: number; objId?: number })[],
  more: Partial<GFaceGeometry> = {},
): GFaceGeometry {
  return {
    type: 'FACE_GEOMETRY',
    materialName: 'surface',
    vertices: parts.flatMap(({ x, y = 0, z = 0, side = 10, color: [r, g, b] = [0, 0, 1], objType, objId }) =>
      [at(x, y, z), at(x + side, y, z), at(x + side, y + side, z), at(x, y + side, z)].map(p => ({
        p,
        n: at(0, 0, 1),
        c: { r, g, b },
        t: objType ?? more.objType ?? 0,
        i: objId ?? more.objId ?? 0,
      })),
    ),
    faces: parts.flatMap(({ objType, objId }, index) =>
      [
        [0, 1, 2],
        [0, 2, 3],
      ].map(corners => {
        const [a, b, c] = corners.map(corner => index * 4 + corner)
        return { a: a!, b: b!, c: c!, ...(objType && objId && { objType, objId }) }
      }),
    ),
    ...more,
  }
}

export function object(more: Partial<GObject> = {}): GObject {
  return { position: at(0, 0), geometries: [], templateInstances: [], lights: [], children: [], ...more }
}

const plain = { vertexColors: true, color: null, transparent: false, opacity: null, side: null, texture: null }

/** A model with light and the materials "surface", "line" and "unseen". */
export function modelOf(geometries: GGeometry[], more: Partial<GModel> = {}): GModel {
  const light = {
    type: 'AMBIENT' as const,
    color: { r: 1, g: 1, b: 1 },
    intensity: 1,
    position: at(0, 0),
    target: at(0, 0),
  }
  return {
    ...object({ objType: 1, objId: 1, geometries, lights: [light] }),
    textures: [],
    materials: [
      { ...plain, name: 'surface', type: 'MESH' },
      { ...plain, name: 'line', type: 'LINE' },
      { ...plain, name: 'unseen', type: 'MESH', transparent: true, opacity: 0 },
    ],
    templates: [],
    ...more,
  }
}

export function instance(more: Partial<GTemplateInstance> = {}): GTemplateInstance {
  return {
    templateObjType: 4,
    templateObjId: 9,
    scale: at(1, 1, 1),
    flip: { x: false, y: false, z: false },
    translation: at(0, 0),
    rotation: at(0, 0),
    position: at(0, 0),
    texts: [],
    ...more,
  }
}

/** A building that doesn't stand at the scene's origin. */
export const smallBuilding = (): GModel => modelOf([], { objType: types.BUILDING, objId: 1, position: at(100, 0) })

/** 20 metres wide: room 17 with a chair in it on the left, room 18 with a door on the right, each 10 metres wide. */
export function smallFloor(id: number): GModel {
  const chair = squares([{ x: -0.5, y: -0.5, side: 1 }])
  return modelOf(
    [
      squares([{ x: 0 }], { objType: types.WORKSPACE, objId: id * 10 + 7 }),
      squares([{ x: 10 }], { objType: types.WORKSPACE, objId: id * 10 + 8 }),
      squares([{ x: 14, y: 4, z: 1, side: 2, objType: types.DOOR_TRIGGER, objId: id * 10 + 3 }], {
        materialName: 'unseen',
      }),
      squares([{ x: 14, y: 4, z: 1, side: 2, objType: types.DOOR, objId: id * 10 + 3 }]),
      squares([{ x: 0, z: -1 }], { objType: types.WORKSPACES_OUTLINE, objId: id }),
    ],
    {
      objType: types.FLOOR,
      objId: id,
      position: at(0, 0, id * 3),
      lights: [],
      templates: [{ objType: 4, objId: 9, templateType: 'GEOMETRY', geometries: [chair], texts: [] }],
      templateInstances: [types.COMPONENT, types.COMPONENT_PRESSURE_PLATE].map(objType =>
        instance({ objType, objId: id * 10 + 5, position: at(5, 5, 1) }),
      ),
    },
  )
}
