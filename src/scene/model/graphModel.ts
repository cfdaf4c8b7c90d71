/**
 * The server's description of a building or a floor in three dimensions: a tree of objects with triangles and lines of
 * their own, placed copies of templates, and lights.
 *
 * Lengths are metres, z points up, angles are radians, and colours run from 0 to 1. An object stands where its position
 * says within its parent; its vertices, instances and lights stand within the object.
 *
 * A thing is named by its type and id together. Where either is 0 or missing, it has no name. A texture, material or
 * template whose name is known already, also from another model of the same scene, is passed over.
 *
 * Servers may leave out lists and places: `completeModel` fills them in.
 */
export interface GModel extends GObject {
  textures: GTexture[]
  materials: GMaterial[]
  templates: GTemplate[]
}

export interface GObject extends GIdentity {
  position: GVector3
  geometries: GGeometry[]
  templateInstances: GTemplateInstance[]
  lights: GLight[]
  children: GObject[]
}

export interface GIdentity {
  objType?: number | null
  objId?: number | null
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
  /** The picture's file in base64. */
  image: string
  imageMimeType: string
}

export interface GMaterial {
  name: string
  /** A lit surface, or plain lines. */
  type: 'MESH' | 'LINE'
  vertexColors: boolean
  color: GColor | null
  transparent: boolean
  /** Null is opaque. */
  opacity: number | null
  /** Which side of a triangle is drawn; null is the front. */
  side: 'FRONT' | 'BACK' | 'DOUBLE' | null
  /** The name of a texture. */
  texture: string | null
}

export type GGeometry = GFaceGeometry | GLineGeometry

interface GGeometryHead extends GIdentity {
  materialName: string
  /** Which cameras see it; see `gViewMode`. */
  viewMode?: number
}

export interface GFaceGeometry extends GGeometryHead {
  type: 'FACE_GEOMETRY'
  vertices: GVertex[]
  faces: GFace[]
}

export interface GLineGeometry extends GGeometryHead {
  type: 'LINE_GEOMETRY'
  /** Each has a colour. */
  vertices: GVertex[]
  segments: GSegment[]
}

export const gViewMode = {
  ANY: 0,
  /** Only the camera that looks straight down. */
  V2D: 1,
  /** Only the cameras that see in three dimensions. */
  V3D: 2,
} as const

/** Within a geometry, and within the geometries of a template that share a material, all have a `u` or none, and so `c`. */
export interface GVertex {
  p: GVector3
  /** The normal; lines have none. */
  n?: GVector3
  /** The place in the texture. Without one, the texture is projected from the nearest side, 4 metres wide. */
  u?: { x: number; y: number } | null
  c?: GColor | null
  /** Type and id of what a tap on the triangle means. */
  t?: number
  i?: number
}

/** A triangle by the places of its corners among the vertices. Its type and id say with what it is coloured. */
export interface GFace extends GIdentity {
  a: number
  b: number
  c: number
}

export interface GSegment extends GIdentity {
  a: number
  b: number
}

/** A shape that instances place, named by type and id also where one is 0. */
export interface GTemplate {
  objType: number
  objId: number
  /** With any other type, the instances show only texts. */
  templateType: 'GEOMETRY' | 'FBX_MODEL'
  geometries: GGeometry[]
  /** An FBX file in its text form. */
  modelData?: string | null
  /** 16 numbers in JSON, column by column: places the file's model in the template. */
  modelMatrix?: string | null
  /** Every instance shows them. */
  texts: GText[]
}

export interface GTemplateInstance extends GIdentity {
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
  /** On letters of 1.2 metres. */
  scale: GVector3
  rotation: GVector3
  position: GVector3
  /** Anything else starts at the position. */
  halign: 'LEFT' | 'CENTER' | 'RIGHT'
  /** Anything else stands on the position. */
  valign: 'BOTTOM' | 'MIDDLE' | 'TOP'
  color: GColor
}

export interface GLight {
  /** Others give no light. */
  type: 'AMBIENT' | 'DIRECTIONAL' | 'SPOT'
  color: GColor
  intensity: number
  /** Where a directional light stands, and the point that it shines at. */
  position: GVector3
  target: GVector3
}

/** What the types of a model's things stand for. */
export const gBuildingSceneModelObjType = {
  UNSET: 0,
  BUILDING: 1,
  /** The root of a floor's model; its z is the floor's height within the building. */
  FLOOR: 2,
  WORKSPACE: 3,
  COMPONENT_TYPE: 4,
  COMPONENT_TYPE_PRESSURE_PLATE: 5,
  COMPONENT: 6,
  /** Takes the taps around a component; has the component's id. */
  COMPONENT_PRESSURE_PLATE: 7,
  WORKSPACES_FLOOR: 8,
  /** The lines around a floor's workspaces; has the floor's id. */
  WORKSPACES_OUTLINE: 9,
  FLOOR_AREA: 10,
  ROOM: 11,
  COMPONENT_POINTER: 12,
  /** A door stands upright in three dimensions, and is drawn as lines and a surface from above. All have the door's id. */
  DOOR: 13,
  DOOR_2D_LINE: 14,
  DOOR_2D_MESH: 15,
  WINDOW: 16,
  WINDOW_2D_LINE: 17,
  WINDOW_2D_MESH: 18,
  /** What a tap on the door or window hits. */
  DOOR_TRIGGER: 19,
  WINDOW_TRIGGER: 20,
  COMPONENT_SPACE_GRAPHICS: 21,
  COMPONENT_SPACE_GRAPHICS_PRESSURE_PLATE: 22,
  COMPONENT_SPACE_GRAPHICS_INSTANCE: 23,
} as const
