/** Builds a graph model's objects, with all that they hold, and lists them. */
import {
  AmbientLight,
  type BufferGeometry,
  DirectionalLight,
  Group,
  type LineSegments,
  type Mesh,
  type Object3D,
} from 'three'
import { faceGeometry, isFaces, isLines, lineGeometry, newDrawable } from './drawables.ts'
import { type GGeometry, type GIdentity, type GLight, type GObject, gViewMode } from './graphModel.ts'
import { type FacesEntry, type GModelInst, gModelType, type SegmentsEntry, type Triple } from './instance.ts'
import { colorOf } from './materials.ts'
import { indexObject, isHoverable, keyOf, takeIndex } from './objIndex.ts'
import { addTemplateInstance } from './templates.ts'

/**
 * The group is registered before anything is put into it, because `addGeometry` reads the group's
 * index from `userData['oX']`. Children are added to this group by recursion, so their positions
 * are relative to it.
 */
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
  // Passed on to the object's own geometries. Children don't inherit it: each is checked by its
  // own type and id.
  const isTappable = isHoverable(inst, object)
  for (const geometry of geometries) addGeometry(inst, group, geometry, isTappable)
  for (const instance of templateInstances) addTemplateInstance(inst, group, instance)
  for (const light of lights) addLight(group, light)
  parent.add(group)
  for (const child of children) addObject(inst, group, child)
}

function addGeometry(inst: GModelInst, group: Object3D, geometry: GGeometry, isTappable: boolean): void {
  // Taken before the mesh is built, since the entries of its faces or segments store it as `iM`. A
  // geometry of an unknown type uses up an index too, so the numbers can have gaps.
  const index = takeIndex(inst)
  const { materialName, viewMode } = geometry
  const drawable = drawableOf(inst, geometry)
  if (!drawable) {
    console.error(`A geometry of the unknown type "${geometry.type}" isn't drawn.`)
    return
  }
  const isNamedTappable = addParts(inst, geometry, drawable, group.userData['oX'], index)
  drawable.layers.set(viewMode ?? gViewMode.ANY)
  const color = drawable.geometry.getAttribute('color')
  // `oC` is a copy, so recolouring the buffer later leaves the model's own colours intact. It is
  // null if the geometry has no colours.
  indexObject(inst, drawable, geometry, index, {
    mT: gModelType.MESH,
    iG: group.userData['oX'],
    iM: index,
    oP: { x: 0, y: 0, z: 0 },
    nP: {},
    oC: color ? (color.array.slice() as Float32Array) : null,
    oM: materialName,
    fC: null,
    tC: null,
    m: drawable,
  })
  group.add(drawable)
  // The object, one of the parts or the geometry itself can make the mesh tappable. A single
  // condition lists it once, even if several apply.
  if (isTappable || isNamedTappable || isHoverable(inst, geometry)) inst.hoverableMeshesIdxs.push(index)
}

function drawableOf(inst: GModelInst, geometry: GGeometry): Mesh | LineSegments | null {
  // With a single geometry in the list, a face's corner numbers are also vertex numbers in the
  // buffers, as `addParts` needs.
  if (isFaces(geometry)) return newDrawable(inst, faceGeometry([geometry]), geometry.materialName, 'mesh')
  if (isLines(geometry)) return newDrawable(inst, lineGeometry([geometry]), geometry.materialName, 'line')
  return null
}

/**
 * Triangles and lines that name a thing are coloured with it. Answers whether a tap can mean one of them. A floor has tens
 * of thousands, so their records are written out.
 */
function addParts(
  inst: GModelInst,
  geometry: GGeometry,
  { geometry: buffers }: Mesh | LineSegments,
  iG: number,
  iM: number,
): boolean {
  const colorAt = colorsOf(buffers)
  let isTappable = false
  let last: { part: GIdentity; entry: FacesEntry | SegmentsEntry | null } | undefined

  /** The entry that the part joins; null where it has no name, or one that means something else already. */
  function entryOf<Entry extends FacesEntry | SegmentsEntry>(part: GIdentity, newEntry: (index: number) => Entry) {
    if (!part.objType || !part.objId) return null
    // The last result is kept, even null, so a run of parts with one name needs one lookup. If the
    // names 3/7, 3/7, 3/8, 3/7 are new, `find` runs three times: it creates two entries, and the
    // last part joins the first of them.
    if (last?.part.objId !== part.objId || last.part.objType !== part.objType)
      last = { part, entry: find(part, newEntry) }
    return last.entry as Entry | null
  }

  function find(part: GIdentity, newEntry: (index: number) => FacesEntry | SegmentsEntry) {
    const known = inst.objTable[keyOf(part.objType, part.objId, -1)]
    // Parts can only join an entry for faces or segments of this same mesh. If a group or another
    // mesh already holds the name, the result is null and the part gets no record. Mesh entries
    // have an `iM` too, hence the check of `mT`.
    if (known) return 'iM' in known && known.iM === iM && known.mT !== gModelType.MESH ? known : null
    const index = takeIndex(inst)
    const entry = newEntry(index)
    indexObject(inst, null, part, index, entry)
    isTappable ||= isHoverable(inst, part)
    return entry
  }

  if (isFaces(geometry)) {
    for (const face of geometry.faces) {
      const entry = entryOf<FacesEntry>(face, iF => ({ mT: gModelType.FACES, iG, iM, iF, m: [] }))
      entry?.m.push({
        iA: face.a,
        iB: face.b,
        iC: face.c,
        bCA: colorAt(face.a),
        bCB: colorAt(face.b),
        bCC: colorAt(face.c),
        fCA: null,
        fCB: null,
        fCC: null,
        tCA: null,
        tCB: null,
        tCC: null,
      })
    }
  }
  if (isLines(geometry)) {
    for (const segment of geometry.segments) {
      const entry = entryOf<SegmentsEntry>(segment, iL => ({ mT: gModelType.LINESEGMENTS, iG, iM, iL, m: [] }))
      entry?.m.push({
        iA: segment.a,
        iB: segment.b,
        bCA: colorAt(segment.a),
        bCB: colorAt(segment.b),
        fCA: null,
        fCB: null,
        tCA: null,
        tCB: null,
      })
    }
  }
  return isTappable
}

/** A vertex's colour. Neighbours mostly have the same one, and share it. */
function colorsOf(geometry: BufferGeometry): (vertex: number) => Triple {
  const colors = geometry.getAttribute('color')
  // Without a colour attribute, this white is the answer for each vertex.
  let last: Triple = [1, 1, 1]
  return vertex => {
    if (!colors) return last
    const [r, g, b] = [colors.getX(vertex), colors.getY(vertex), colors.getZ(vertex)]
    // Records share these arrays, so a colour must be replaced as a whole, not changed in place.
    // Red, red, blue makes two arrays, but red, blue, red makes three.
    if (r !== last[0] || g !== last[1] || b !== last[2]) last = [r, g, b]
    return last
  }
}

/** The toolkit counts light in other units than the models do. */
const lightUnit = Math.PI

function addLight(group: Object3D, { type, color, intensity, position, target }: GLight): void {
  // An intensity of 0.5 becomes about 1.57. Types other than the two handled here add nothing.
  if (type === 'AMBIENT') group.add(new AmbientLight(colorOf(color), intensity * lightUnit))
  if (type !== 'DIRECTIONAL') return
  const light = new DirectionalLight(colorOf(color), intensity * lightUnit)
  light.position.set(position.x, position.y, position.z)
  // Both positions are relative to the group, so the light keeps its direction wherever the group
  // is.
  light.target.position.set(target.x, target.y, target.z)
  // A target outside would stay at the scene's origin.
  group.add(light, light.target)
}
