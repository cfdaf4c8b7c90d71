/**
 * The types of the server's graph models. A graph model describes a building or a floor in 3D, as a tree of objects
 * with geometries, template instances and lights.
 *
 * Lengths are in metres, angles in radians, and colour components go from 0 to 1. The z axis points up. An object's
 * position is relative to its parent, and everything in the object is relative to the object.
 *
 * `objType` and `objId` together identify an entity, such as a room or a door. In objects, geometries and triangles
 * that belong to no entity, they are 0 or missing.
 *
 * Textures, materials and templates are shared by all models of a scene. If one is defined twice, the first definition
 * counts.
 *
 * Servers may leave out lists and vectors. `completeModel` adds them.
 */

export interface GModel extends GObject {
  textures: GTexture[]
  materials: GMaterial[]
  templates: GTemplate[]
}

export interface GObject extends EntityReference {
  position: GVector3
  geometries: GGeometry[]
  templateInstances: GTemplateInstance[]
  lights: GLight[]
  children: GObject[]
}

export interface EntityReference {
  objType?: number | null | undefined
  objId?: number | null | undefined
}

export interface GVector3 {
  x: number
  y: number
  z: number
}

export interface GColor {
  r: number
  g: number
  b: number
}

export interface GTexture {
  name: string
  /** The image file in base64. */
  image: string
  imageMimeType: string
}

export interface GMaterial {
  name: string
  /** `MESH` draws triangles with lighting, `LINE` draws lines without. */
  type: 'MESH' | 'LINE'
  vertexColors: boolean
  color: GColor | null
  transparent: boolean
  /** The opacity from 0 to 1. Null means 1. */
  opacity: number | null
  /** The side of the triangles that is drawn. Null means the front. */
  side: 'FRONT' | 'BACK' | 'DOUBLE' | null
  /** The name of the texture. */
  texture: string | null
}

export type GGeometry = GFaceGeometry | GLineGeometry

interface GGeometryHead extends EntityReference {
  materialName: string
  /** The cameras that show the geometry: a value of `gViewMode`. */
  viewMode?: number
}

export interface GFaceGeometry extends GGeometryHead {
  type: 'FACE_GEOMETRY'
  vertices: GVertex[]
  faces: GFace[]
}

export interface GLineGeometry extends GGeometryHead {
  type: 'LINE_GEOMETRY'
  /** The vertices have no normals, and each has a colour. */
  vertices: GVertex[]
  segments: GSegment[]
}

/** The cameras that show a geometry. The values are three.js layers, the same as in `cameraLayer`. */
export const gViewMode = {
  ANY: 0,
  /** Visible only in the 2D view. */
  V2D: 1,
  /** Visible only in the 3D and first-person views. */
  V3D: 2,
} as const

/** A vertex. In a geometry, either all vertices have texture coordinates or none; the same applies to colours. */
export interface GVertex {
  /** The position. */
  p: GVector3
  /** The normal. */
  n?: GVector3
  /** The texture coordinates. Without them, the texture is projected onto the triangles. */
  u?: { x: number; y: number } | null
  /** The colour. */
  c?: GColor | null
  /** The `objType` of the entity that a tap on the triangle selects. */
  t?: number
  /** The `objId` of the entity that a tap on the triangle selects. */
  i?: number
}

/**
 * A triangle. `a`, `b` and `c` are indices of the geometry's vertices. `objType` and `objId` identify the entity that
 * the triangle belongs to. All triangles of an entity are coloured together.
 */
export interface GFace extends EntityReference {
  a: number
  b: number
  c: number
}

/** A line segment. `a` and `b` are indices of the geometry's vertices. */
export interface GSegment extends EntityReference {
  a: number
  b: number
}

/** A shape that any number of instances share, such as a type of chair. A type or id of 0 is valid here. */
export interface GTemplate {
  objType: number
  objId: number
  /** Servers may send other types, too. Instances of such templates show only their texts. */
  templateType: 'GEOMETRY' | 'FBX_MODEL'
  geometries: GGeometry[]
  /** The content of an FBX file in the ASCII format. */
  modelData?: string | null
  /** The matrix that is applied to the FBX model: 16 numbers in JSON, in column-major order. */
  modelMatrix?: string | null
  /** The texts that every instance of the template shows. */
  texts: GText[]
}

export interface GTemplateInstance extends EntityReference {
  templateObjType: number
  templateObjId: number
  scale: GVector3
  flip: { x: boolean; y: boolean; z: boolean }
  translation: GVector3
  rotation: GVector3
  position: GVector3
  texts: GText[]
}

export interface GText {
  outputValue: string
  /** The scale of the text. At 1, the font size is 1.2 metres. */
  scale: GVector3
  rotation: GVector3
  position: GVector3
  /** The part of the text that is at `position`. Unknown values count as `LEFT`. */
  halign: 'LEFT' | 'CENTER' | 'RIGHT'
  /** The part of the text that is at `position`. Unknown values count as `BOTTOM`. */
  valign: 'BOTTOM' | 'MIDDLE' | 'TOP'
  color: GColor
}

export interface GLight {
  /** Only ambient and directional lights are shown. */
  type: 'AMBIENT' | 'DIRECTIONAL' | 'SPOT'
  color: GColor
  intensity: number
  /** The position of a directional light. */
  position: GVector3
  /** The point that a directional light shines at. */
  target: GVector3
}

/** The values of `objType`: the kind of entity that an object, a geometry or a triangle belongs to. */
export const gBuildingSceneModelObjType = {
  UNSET: 0,
  BUILDING: 1,
  /** The root object of a floor's model. Its z position is the elevation of the floor in the building. */
  FLOOR: 2,
  WORKSPACE: 3,
  COMPONENT_TYPE: 4,
  COMPONENT_TYPE_PRESSURE_PLATE: 5,
  COMPONENT: 6,
  /** The area around a component that can be tapped like the component itself. It has the component's id. */
  COMPONENT_PRESSURE_PLATE: 7,
  WORKSPACES_FLOOR: 8,
  /** The outlines of all workspaces of a floor. They have the floor's id. */
  WORKSPACES_OUTLINE: 9,
  FLOOR_AREA: 10,
  ROOM: 11,
  COMPONENT_POINTER: 12,
  /** A door in the 3D view. The next two types are the door's symbol in the 2D view. All three have the door's id. */
  DOOR: 13,
  DOOR_2D_LINE: 14,
  DOOR_2D_MESH: 15,
  WINDOW: 16,
  WINDOW_2D_LINE: 17,
  WINDOW_2D_MESH: 18,
  /** The shape in a door's opening that receives the taps on the door. It has the door's id. */
  DOOR_TRIGGER: 19,
  /** The shape that receives the taps on a window. It has the window's id. */
  WINDOW_TRIGGER: 20,
  COMPONENT_SPACE_GRAPHICS: 21,
  COMPONENT_SPACE_GRAPHICS_PRESSURE_PLATE: 22,
  COMPONENT_SPACE_GRAPHICS_INSTANCE: 23,
} as const
