/**
 * The graph model: a building or a floor in three dimensions, as the data manager describes it to the scenes. Metres,
 * z upwards; angles in radians; colours from 0 to 1. A type and an id together name a thing.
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

/** Which cameras see a geometry: every one, the one that looks straight down, or those that see in three dimensions. */
export const seenIn = { all: 0, plan: 1, space: 2 } as const

export interface Identity {
  objType: number
  objId: number
}

export interface Vertex {
  p: Vector3
  /** The normal; lines have none. */
  n?: Vector3
  /** The place in the texture. */
  u?: { x: number; y: number } | null
  c?: Color | undefined
  /** Type and id of what a tap hits. */
  t?: number | undefined
  i?: number | undefined
}

/** A triangle or a segment, by the places of its vertices; named where it is coloured by itself. */
interface Piece {
  a: number
  b: number
  objType?: number | undefined
  objId?: number | undefined
}

export interface Geometry extends Partial<Identity> {
  type: 'FACE_GEOMETRY' | 'LINE_GEOMETRY'
  materialName: string
  viewMode: number
  vertices: Vertex[]
  faces: (Piece & { c: number })[]
  segments: Piece[]
}

export interface Texture {
  name: string
  image: string
  imageMimeType: string
}

export interface Material {
  name: string
  type: 'MESH' | 'LINE'
  vertexColors: boolean
  color: Color | null
  transparent: boolean
  opacity: number | null
  side: 'BACK' | 'DOUBLE' | null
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

export interface Template extends Identity {
  templateType: 'GEOMETRY' | 'FBX_MODEL'
  geometries: Geometry[]
  modelData?: string
  modelMatrix?: string
  texts: Text[]
}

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

export interface GraphModel extends GraphObject {
  textures: Texture[]
  materials: Material[]
  templates: Template[]
}

export function colorOf(hex: string): Color {
  const part = (at: number) => Math.round((Number.parseInt(hex.slice(at, at + 2), 16) / 255) * 1000) / 1000
  return { r: part(1), g: part(3), b: part(5) }
}
