/**
 * The records of the three.js objects that a scene has built from its graph models. `objTable` finds them by type and
 * id. Scripts get these records from `getGModel`, so the short field names must stay.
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
import type { ColorOrStripes } from '../core/fillColor.ts'
import type { GText } from './graphModel.ts'

/** The kinds of entries in `objTable`: the values of their field `mT`. */
export const gModelType = {
  /** An object of the model with everything in it, or an instance of a template. */
  GROUP: 0,
  /** A geometry of an object. */
  MESH: 1,
  /** The triangles of a geometry that belong to one entity, such as a room. */
  FACES: 2,
  /** The line segments of a geometry that belong to one entity. */
  LINESEGMENTS: 3,
} as const

/** Identifies the entities that raise pointer events: one entity, or without `objId` all entities of a type. */
export interface Hoverable {
  objType: number
  objId?: number | null
}

export interface GModelInst {
  textures: Record<string, Texture>
  materials: Record<string, Material>
  /** The keys are the type and id of the template, joined by an underscore. */
  templates: Record<string, PreparedTemplate>
  /** The parent of all models. */
  group: Group
  /** The indices of the objects that receive pointer events. */
  hoverableMeshesIdxs: number[]
  hoverableExtras: Record<string, Object3D>
  hoverables: Hoverable[]
  /**
   * The entries of all objects, in the order in which they were added. The keys are type and id, such as "3_17".
   * Objects without a type or an id have their index with a minus sign, such as "-7".
   */
  objTable: Record<string, ObjectEntry>
  /** The key in `objTable` for each index. */
  idxTable: Record<number, string>
  _objIdxCounter: number
  font?: Font
  /** The material of all texts. */
  textMaterial?: MeshPhongMaterial
  /** Draws the scene again when a texture has been decoded after the model was built. The scene sets this function. */
  requestRender(): void
}

/** A template whose geometries have been merged by material. All instances of the template share them. */
export interface PreparedTemplate {
  faceGeometriesPerMaterialName: Record<string, BufferGeometry> | null
  lineGeometriesPerMaterialName: Record<string, BufferGeometry> | null
  fbxModel: Object3D | null
  texts: GText[]
}

/**
 * The common fields of groups and meshes, which have a three.js object each. Faces and segments are parts of a mesh.
 */
interface EntryWithObject<ThreeObject extends Object3D> {
  /**
   * The index of a group. Meshes and template instances have the index of the group that contains them. All other
   * groups have their own index.
   */
  iG: number
  /** The original position from the model. */
  oP: Vector3Like
  /** The positions that scripts have saved under a name. */
  nP: Record<string, Partial<Vector3Like>>
  /** The fill colour. */
  fC: ColorOrStripes | null
  /** The top colour, which hides the fill colour. Selected objects have one. */
  tC: ColorOrStripes | null
  m: ThreeObject
}

export interface GroupEntry extends EntryWithObject<Object3D> {
  mT: typeof gModelType.GROUP
}

export interface MeshEntry extends EntryWithObject<Mesh | LineSegments> {
  mT: typeof gModelType.MESH
  /** The index of this entry in `idxTable`. */
  iM: number
  /** The original vertex colours from the model. */
  oC: Float32Array | null
  /** The name of the original material. */
  oM: string
}

export interface FacesEntry {
  mT: typeof gModelType.FACES
  /** The index of the group that contains the mesh. */
  iG: number
  /** The index of the mesh that contains the triangles. */
  iM: number
  /** The index of this entry in `idxTable`. */
  iF: number
  m: FaceRecord[]
}

export interface SegmentsEntry {
  mT: typeof gModelType.LINESEGMENTS
  /** The index of the group that contains the `LineSegments` object. */
  iG: number
  /** The index of the `LineSegments` object that contains the segments. */
  iM: number
  /** The index of this entry in `idxTable`. */
  iL: number
  m: SegmentRecord[]
}

export type ObjectEntry = GroupEntry | MeshEntry | FacesEntry | SegmentsEntry

/** Red, green and blue from 0 to 1. */
export type RgbTriple = readonly [number, number, number]

/**
 * A line segment and its colours. `iA` and `iB` are the indices of its vertices. Each vertex has three colours: `bC…`
 * is the base colour from the model, `fC…` the fill colour and `tC…` the top colour.
 */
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

/**
 * A triangle and its colours. The inherited fields describe the vertices A and B. The fields of this interface describe
 * the vertex C.
 */
export interface FaceRecord extends SegmentRecord {
  iC: number
  bCC: RgbTriple
  fCC: RgbTriple | null
  tCC: RgbTriple | null
}

/** The `userData` of a three.js object that has an entry in `objTable`. */
export interface ObjectUserData {
  /** The key of the object's entry in `objTable`. */
  oN: string
  /** The index of the object's entry in `idxTable`. */
  oX: number
  /** The `objType` from the model. */
  oT?: number | null | undefined
  /** The `objId` from the model. */
  oI?: number | null | undefined
  /**
   * The objects that were attached with `addExtra`, by name. Missing for meshes and template instances, to which
   * nothing can be attached.
   */
  extras?: Record<string, Object3D>
}

/** A three.js object that was attached with `addExtra`. Its fields name the extra and the object that it belongs to. */
export interface Extra extends Object3D {
  isExtra?: true
  parentObjType?: number | null
  parentObjId?: number | null
  extraName?: string
}
