/**
 * What a scene holds of its graph models: everything by its type and id, with the scene objects that stand for it. Scripts
 * read these records through `getGModel`, so they are the truth. What is merged to be drawn quickly follows them.
 */
import type {
  BufferGeometry,
  Group,
  LineSegments,
  Material,
  Mesh,
  MeshPhongMaterial,
  Object3D,
  Texture,
  Vector3Like,
} from 'three'
import type { Font } from 'three/examples/jsm/loaders/FontLoader.js'
import type { LevelColor } from '../core/fillColor.ts'
import type { GText } from './graphModel.ts'

export const gModelType = {
  /** An object with all that it holds, or a placed template. */
  GROUP: 0,
  /** One geometry. */
  MESH: 1,
  /** Some triangles of a geometry. */
  FACES: 2,
  /** Some lines of a geometry. */
  LINESEGMENTS: 3,
} as const

/** Names things by their type. Without an id it means all of them. */
export interface Hoverable {
  objType: number
  objId?: number | null
}

export interface GModelInst {
  textures: Record<string, Texture>
  materials: Record<string, Material>
  /** By type and id, joined by an underscore. */
  templates: Record<string, PreparedTemplate>
  /** Holds all models. */
  group: Group
  /** The indices of the scene objects that a tap can hit. */
  hoverableMeshesIdxs: number[]
  hoverableExtras: Record<string, Object3D>
  hoverables: Hoverable[]
  /** By key: "3_17", or "-7" for what has the index 7 and no name. In the order in which the keys came. */
  objTable: Record<string, ObjectEntry>
  /** The key of each index. */
  idxTable: Record<number, string>
  _objIdxCounter: number
  font?: Font
  /** The material of all texts. */
  textMaterial?: MeshPhongMaterial
  /** Draws the scene anew: for pictures that arrive after the model was built. The scene sets it. */
  requestRender(): void
}

/** A shape as its instances share it, by the names of its materials. */
export interface PreparedTemplate {
  faceGeometriesPerMaterialName: Record<string, BufferGeometry> | null
  lineGeometriesPerMaterialName: Record<string, BufferGeometry> | null
  fbxModel: Object3D | null
  texts: GText[]
}

interface Placed<Drawn extends Object3D> {
  /** The index of the object that it belongs to. */
  iG: number
  /** Where the model puts it, and the places that scripts have named. */
  oP: Vector3Like
  nP: Record<string, Partial<Vector3Like>>
  /** Its fill colour and the colour on top. */
  fC: LevelColor
  tC: LevelColor
  m: Drawn
}

export interface GroupEntry extends Placed<Object3D> {
  mT: typeof gModelType.GROUP
}

export interface MeshEntry extends Placed<Mesh | LineSegments> {
  mT: typeof gModelType.MESH
  iM: number
  /** The colours of its vertices and the name of its material, as the model has them. */
  oC: Float32Array | null
  oM: string
}

export interface FacesEntry {
  mT: typeof gModelType.FACES
  iG: number
  /** The index of the mesh that holds the triangles. */
  iM: number
  iF: number
  m: FaceRecord[]
}

export interface SegmentsEntry {
  mT: typeof gModelType.LINESEGMENTS
  iG: number
  iM: number
  iL: number
  m: SegmentRecord[]
}

export type ObjectEntry = GroupEntry | MeshEntry | FacesEntry | SegmentsEntry

/** Red, green and blue from 0 to 1. */
export type RgbTriple = readonly [number, number, number]

/** Two vertices of the mesh with their colours: the model's own, the fill and the top one. */
export interface SegmentRecord {
  iA: number
  iB: number
  bCA: RgbTriple
  bCB: RgbTriple
  fCA: RgbTriple | null
  fCB: RgbTriple | null
  tCA: RgbTriple | null
  tCB: RgbTriple | null
}

export interface FaceRecord extends SegmentRecord {
  iC: number
  bCC: RgbTriple
  fCC: RgbTriple | null
  tCC: RgbTriple | null
}

/** The `userData` of a scene object that has an index. */
export interface ObjectUserData {
  /** Its key and its index. */
  oN: string
  oX: number
  oT?: number | null | undefined
  oI?: number | null | undefined
  /** What scripts have hung on a model's object, by name. */
  extras?: Record<string, Object3D>
}

/** The marks of what hangs on an object as an extra. */
export interface Extra extends Object3D {
  isExtra?: true
  parentObjType?: number | null
  parentObjId?: number | null
  extraName?: string
}
