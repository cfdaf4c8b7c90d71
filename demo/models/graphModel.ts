/**
 * The format of graph models: the 3D models of buildings and floors that the data manager returns. Lengths are in
 * metres, angles in radians, and z points upwards. Colours are from 0 to 1.
 */

export interface Vector3 {
  x: number
  y: number
  z: number
}

export interface Color {
  r: number
  g: number
  b: number
}

/** The types of objects. Scenes identify an object by its type and its id. */
export const objectType = {
  building: 1,
  floor: 2,
  workspace: 3,
  componentType: 4,
  componentTypePlate: 5,
  component: 6,
  componentPlate: 7,
  outlines: 9,
  pointer: 12,
  door: 13,
  doorLine: 14,
  doorSurface: 15,
  window: 16,
  windowLine: 17,
  windowSurface: 18,
  doorTrigger: 19,
  windowTrigger: 20,
} as const

/** In which views a geometry is visible. The 2D view looks at the floor from above. */
export const viewModes = { all: 0, only2D: 1, only3D: 2 } as const

/** The type and id of an object. */
export interface Identity {
  objType: number
  objId: number
}

export interface Vertex {
  /** The position. */
  p: Vector3
  /** The normal. Lines have no normals. */
  n?: Vector3
  /** The texture coordinates. */
  u?: { x: number; y: number } | null
  /** The colour. */
  c?: Color | undefined
  /** The type of the object that the user selects by tapping here. */
  t?: number | undefined
  /** The id of that object. */
  i?: number | undefined
}

/** A line between two vertices. `a` and `b` are their indices. */
interface Segment {
  a: number
  b: number
  /** The type and id of the object that the line belongs to, if scenes can colour that object by itself. */
  objType?: number | undefined
  objId?: number | undefined
}

/** A triangle. `a`, `b` and `c` are the indices of its vertices. */
interface Face extends Segment {
  c: number
}

export interface Geometry extends Partial<Identity> {
  type: 'FACE_GEOMETRY' | 'LINE_GEOMETRY'
  materialName: string
  viewMode: number
  vertices: Vertex[]
  faces: Face[]
  segments: Segment[]
}

export interface Texture {
  name: string
  /** The image file in Base64. */
  image: string
  imageMimeType: string
}

export interface Material {
  name: string
  type: 'MESH' | 'LINE'
  /** Whether the material shows the colours of the vertices. */
  vertexColors: boolean
  color: Color | null
  transparent: boolean
  opacity: number | null
  side: 'BACK' | 'DOUBLE' | null
  /** The name of the texture. */
  texture: string | null
}

export interface Text {
  outputValue: string
  scale: Vector3
  rotation: Vector3
  position: Vector3
  halign: string
  valign: string
  color: Color
}

/** A shape that is described once and shown in many places. */
export interface Template extends Identity {
  templateType: 'GEOMETRY' | 'FBX_MODEL'
  geometries: Geometry[]
  /** The content of an FBX file, for the type "FBX_MODEL". */
  modelData?: string
  /** The transformation of that model as a JSON list of 16 numbers, column by column. */
  modelMatrix?: string
  texts: Text[]
}

/** A place where a template is shown. */
export interface TemplateInstance extends Identity {
  templateObjType: number
  templateObjId: number
  scale: Vector3
  flip: { x: boolean; y: boolean; z: boolean }
  translation: Vector3
  rotation: Vector3
  position: Vector3
  texts: Text[]
}

export interface Light {
  type: 'AMBIENT' | 'DIRECTIONAL'
  color: Color
  intensity: number
  position: Vector3
  target: Vector3
}

export interface GraphObject extends Identity {
  position: Vector3
  geometries: Geometry[]
  templateInstances: TemplateInstance[]
  lights: Light[]
  children: GraphObject[]
}

/** The object at the top of the model, with everything that its geometries refer to by name. */
export interface GraphModel extends GraphObject {
  textures: Texture[]
  materials: Material[]
  templates: Template[]
}

/** Converts a colour such as "#ff8000". */
export function parseColor(hexColor: string): Color {
  const parseChannel = (start: number) => {
    const channel = Number.parseInt(hexColor.slice(start, start + 2), 16)
    return Math.round((channel / 255) * 1000) / 1000
  }
  return { r: parseChannel(1), g: parseChannel(3), b: parseChannel(5) }
}
