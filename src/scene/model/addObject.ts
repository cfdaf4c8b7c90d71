/** Builds a graph model's objects, with all that they hold, and lists them. */
import { AmbientLight, DirectionalLight, Group, type LineSegments, type Mesh, type Object3D } from 'three'
import { lightUnit } from '../core/threeSetup.ts'
import { createDrawable, createFaceGeometry, createLineGeometry, isFaceGeometry, isLineGeometry } from './drawables.ts'
import {
  type FaceRecord,
  type FacesEntry,
  type GModelInst,
  gModelType,
  type RgbTriple,
  type SegmentRecord,
  type SegmentsEntry,
} from './gModelInst.ts'
import { type GGeometry, type GIdentity, type GLight, type GObject, gViewMode } from './graphModel.ts'
import { colorOf } from './materials.ts'
import { indexObject, isHoverable, keyOf, takeIndex } from './objectIndex.ts'
import { addTemplateInstance } from './templates.ts'

export function addObject(inst: GModelInst, parent: Object3D, object: GObject): void {
  const { position, geometries, templateInstances, lights, children } = object
  const index = takeIndex(inst)
  const group = new Group()
  group.position.set(position.x, position.y, position.z)
  indexObject(inst, group, object, index, {
    mT: gModelType.GROUP,
    iG: index,
    oP: { ...position },
    nP: {},
    fC: null,
    tC: null,
    m: group,
  })
  group.userData['extras'] = {}
  const isTappable = isHoverable(inst, object)
  for (const geometry of geometries) addGeometry(inst, group, geometry, isTappable)
  for (const instance of templateInstances) addTemplateInstance(inst, group, instance)
  for (const light of lights) addLight(group, light)
  parent.add(group)
  for (const child of children) addObject(inst, group, child)
}

function addGeometry(inst: GModelInst, group: Object3D, geometry: GGeometry, isTappable: boolean): void {
  const index = takeIndex(inst)
  const { materialName, viewMode } = geometry
  const drawable = drawableOf(inst, geometry)
  if (!drawable) {
    console.error(`A geometry of the unknown type "${geometry.type}" isn't drawn.`)
    return
  }
  const colors = (drawable.geometry.getAttribute('color')?.array.slice() as Float32Array | undefined) ?? null
  const shape = { index: drawable.geometry.index!.array, colors }
  const isNamedTappable = addParts(inst, geometry, shape, group.userData['oX'], index)
  drawable.layers.set(viewMode ?? gViewMode.ANY)
  indexObject(inst, drawable, geometry, index, {
    mT: gModelType.MESH,
    iG: group.userData['oX'],
    iM: index,
    oP: { x: 0, y: 0, z: 0 },
    nP: {},
    oC: colors,
    oM: materialName,
    fC: null,
    tC: null,
    m: drawable,
  })
  group.add(drawable)
  if (isTappable || isNamedTappable || isHoverable(inst, geometry)) inst.hoverableMeshesIdxs.push(index)
}

function drawableOf(inst: GModelInst, geometry: GGeometry): Mesh | LineSegments | null {
  if (isFaceGeometry(geometry))
    return createDrawable(inst, createFaceGeometry([geometry]), geometry.materialName, 'mesh')
  if (isLineGeometry(geometry))
    return createDrawable(inst, createLineGeometry([geometry]), geometry.materialName, 'line')
  return null
}

/** Triangles and lines that name a thing are coloured with it. Answers whether a tap can mean one of them. */
function addParts(inst: GModelInst, geometry: GGeometry, shape: Shape, iG: number, iM: number): boolean {
  const parts = isFaceGeometry(geometry) ? geometry.faces : geometry.segments
  const indicesByKey = new Map<string, number[]>()
  let last: { part: GIdentity; indices: number[] } | undefined
  parts.forEach((part, index) => {
    if (!part.objType || !part.objId) return
    if (last?.part.objId !== part.objId || last.part.objType !== part.objType) {
      const key = keyOf(part.objType, part.objId, -1)
      last = { part, indices: indicesByKey.get(key) ?? [] }
      indicesByKey.set(key, last.indices)
    }
    last.indices.push(index)
  })
  let isTappable = false
  for (const [key, partIndices] of indicesByKey) {
    // The name means something else already.
    if (inst.objTable[key]) continue
    const part = parts[partIndices[0]!]!
    const index = takeIndex(inst)
    const entry = isFaceGeometry(geometry)
      ? withRecords<FacesEntry>({ mT: gModelType.FACES, iG, iM, iF: index }, () => faceRecords(shape, partIndices))
      : withRecords<SegmentsEntry>({ mT: gModelType.LINESEGMENTS, iG, iM, iL: index }, () =>
          lineRecords(shape, partIndices),
        )
    indexObject(inst, null, part, index, entry)
    isTappable ||= isHoverable(inst, part)
  }
  return isTappable
}

/** A floor has tens of thousands of records: those of a thing are written when somebody first reads them. */
function withRecords<Entry extends FacesEntry | SegmentsEntry>(
  entry: Omit<Entry, 'm'>,
  write: () => Entry['m'],
): Entry {
  let records: Entry['m'] | undefined
  return Object.defineProperty(entry, 'm', {
    enumerable: true,
    get() {
      records ??= write()
      return records
    },
  }) as Entry
}

/** A geometry's corners, and the colours that its vertices have at first. */
interface Shape {
  index: ArrayLike<number>
  colors: Float32Array | null
}

function faceRecords({ index, colors }: Shape, faces: readonly number[]): FaceRecord[] {
  return faces.map(face => {
    const [iA, iB, iC] = [index[face * 3]!, index[face * 3 + 1]!, index[face * 3 + 2]!]
    const [bCA, bCB, bCC] = [colorAt(colors, iA), colorAt(colors, iB), colorAt(colors, iC)]
    return { iA, iB, iC, bCA, bCB, bCC, fCA: null, fCB: null, fCC: null, tCA: null, tCB: null, tCC: null }
  })
}

function lineRecords({ index, colors }: Shape, lines: readonly number[]): SegmentRecord[] {
  return lines.map(line => {
    const [iA, iB] = [index[line * 2]!, index[line * 2 + 1]!]
    return { iA, iB, bCA: colorAt(colors, iA), bCB: colorAt(colors, iB), fCA: null, fCB: null, tCA: null, tCB: null }
  })
}

function colorAt(colors: Float32Array | null, vertex: number): RgbTriple {
  return colors ? [colors[vertex * 3]!, colors[vertex * 3 + 1]!, colors[vertex * 3 + 2]!] : [1, 1, 1]
}

function addLight(group: Object3D, { type, color, intensity, position, target }: GLight): void {
  if (type === 'AMBIENT') group.add(new AmbientLight(colorOf(color), intensity * lightUnit))
  if (type !== 'DIRECTIONAL') return
  const light = new DirectionalLight(colorOf(color), intensity * lightUnit)
  light.position.set(position.x, position.y, position.z)
  light.target.position.set(target.x, target.y, target.z)
  // A target outside would stay at the scene's origin.
  group.add(light, light.target)
}
