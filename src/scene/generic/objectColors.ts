/**
 * The colours of a scene's things, at two levels: a fill that lasts, and a colour on top of it such as a selection's.
 * The highest level that has a colour shows; without any, the thing looks as the model has it.
 */
import {
  BufferAttribute,
  type BufferGeometry,
  Color,
  type Material,
  type MeshPhongMaterial,
  type Object3D,
} from 'three'
import { type Drawable, isDrawable } from '../core/batch.ts'
import {
  checkAndCorrectFillColor,
  type FillColor,
  type LevelColor,
  type PatternColor,
  readColorTriples,
} from '../core/fillColor.ts'
import { findFillPattern } from '../core/fillPattern.ts'
import { createStripesMaterial } from '../core/stripes.ts'
import { type Extra, type FaceRecord, gModelType, type RgbTriple, type SegmentRecord } from '../model/gModelInst.ts'
import { findEntry, type GSceneContext, invalidateTree, requestRender } from './context.ts'
import { sceneForm } from './sceneForm.ts'

/** What a scene makes for its colours: each once, however many things show it. */
type Materials = Map<string, Material>

declare module './context.ts' {
  interface GSceneContext {
    readonly materials: Materials
  }
}

export function setObjLevelColor(
  context: GSceneContext,
  objType: number,
  objId: number,
  level: number,
  color: FillColor,
): void {
  const entry = findEntry(context, objType, objId)
  if (!entry) return
  const value = checkAndCorrectFillColor(sceneForm.colorsAreLists ? readColorTriples(color) : color)
  if (entry.mT === gModelType.FACES || entry.mT === gModelType.LINESEGMENTS) {
    const shown = Array.isArray(value) ? (sceneForm.partsTakeFirstColor ? value[0] : null) : value
    const triple = shown ? tripleOf(shown.color) : null
    for (const record of entry.m) colourRecord(record, level === 0 ? 'f' : 't', triple)
    updateObjColor(context, objType, objId)
    requestRender(context)
    return
  }
  entry[level === 0 ? 'fC' : 'tC'] = value
  const shown = entry.tC ?? entry.fC
  const drawables = entry.mT === gModelType.MESH ? [entry.m as Drawable] : ownDrawables(entry.m)
  const before = drawables.map(({ material, geometry }) => ({ material, geometry }))
  for (const drawable of drawables) paint(context, drawable, shown)
  const isOther = ({ material, geometry }: Drawable, index: number) =>
    material !== before[index]!.material || geometry !== before[index]!.geometry
  if (drawables.some(isOther)) invalidateTree(context)
  requestRender(context)
}

const tripleOf = ({ r, g, b }: Color): RgbTriple => [r, g, b]

function colourRecord(record: SegmentRecord | FaceRecord, level: 'f' | 't', color: RgbTriple | null): void {
  record[`${level}CA`] = color
  record[`${level}CB`] = color
  if ('iC' in record) record[`${level}CC`] = color
}

/** An object's own shapes. What hangs on it, and the templates that stand on it, keep their colours. */
function ownDrawables(object: Object3D): Drawable[] {
  if (isDrawable(object)) return [object]
  const isOwn = (child: Object3D) => !(child as Extra).isExtra && !('isTemplate' in child)
  return object.children.filter(isOwn).flatMap(ownDrawables)
}

const magenta: RgbTriple = [1, 0, 1]

/** Writes the colours of some triangles or lines into the geometry that holds them. */
export function updateObjColor(context: GSceneContext, objType: number, objId: number): void {
  const entry = findEntry(context, objType, objId)
  if (entry?.mT !== gModelType.FACES && entry?.mT !== gModelType.LINESEGMENTS) return
  const geometry = drawableAtIndex(context, entry.iM)?.geometry
  if (!geometry) return
  const colors = colorsOf(geometry)
  const write = (vertex: number, color: RgbTriple | null) => {
    colors.setXYZ(vertex, ...(color ?? magenta))
    colors.addUpdateRange(vertex * 3, 3)
  }
  for (const record of entry.m) {
    write(record.iA, record.tCA ?? record.fCA ?? record.bCA)
    write(record.iB, record.tCB ?? record.fCB ?? record.bCB)
    if ('iC' in record) write(record.iC, record.tCC ?? record.fCC ?? record.bCC)
  }
  colors.needsUpdate = true
}

/** The shape that holds the triangles or lines with this index. */
export function drawableAtIndex({ gModel }: GSceneContext, index: number): Drawable | null {
  const entry = gModel.objTable[gModel.idxTable[index]!]
  return entry?.mT === gModelType.MESH ? (entry.m as Drawable) : null
}

/**
 * What a shape looked like before it was coloured. Shapes of templates share their geometry, and get one of their own.
 */
interface Original {
  colors: Float32Array | null
  material: Material
  geometry: BufferGeometry
}

const originals = new WeakMap<Drawable, Original>()

function paint(context: GSceneContext, drawable: Drawable, shown: LevelColor): void {
  if (drawable.material === context.gModel.textMaterial) return
  const original = originals.get(drawable) ?? originalOf(context, drawable)
  const isShared = drawable.userData['oX'] === undefined
  if (!shown) {
    if (isShared && drawable.geometry !== original.geometry) drawable.geometry.dispose()
    drawable.geometry = original.geometry
    drawable.material = original.material
    if (!isShared && original.colors) writeColors(drawable.geometry, original.colors)
    return
  }
  const colors = Array.isArray(shown) ? shown : [shown]
  // Lines have no surface for a pattern: they take its first colour.
  if ('isMesh' in drawable && (colors.length > 1 || findFillPattern(colors[0]!.fillPatternName))) {
    drawable.material = patternMaterial(context.materials, colors)
    return
  }
  if (isShared && drawable.geometry === original.geometry) drawable.geometry = original.geometry.clone()
  drawable.material = showingColors(context.materials, original.material)
  writeColors(drawable.geometry, tripleOf(colors[0]!.color))
}

function originalOf({ gModel }: GSceneContext, drawable: Drawable): Original {
  const entry = gModel.objTable[drawable.userData['oN']]
  const original = {
    colors: entry?.mT === gModelType.MESH ? entry.oC : null,
    material: drawable.material,
    geometry: drawable.geometry,
  }
  originals.set(drawable, original)
  return original
}

function patternMaterial(materials: Materials, colors: readonly PatternColor[]): Material {
  const names = colors.map(({ color, fillPatternName }) => [color.getHexString(), fillPatternName])
  return once(materials, `multi_${JSON.stringify(names)}`, () => createStripesMaterial(colors, sceneForm.stripes))
}

/**
 * A material that shows the colours of vertices shows them pure: neither its own colour nor its picture would do that.
 */
function showingColors(materials: Materials, material: Material): Material {
  if (material.vertexColors) return material
  return once(materials, `plain_${material.uuid}`, () => {
    const pure = material.clone() as MeshPhongMaterial
    return Object.assign(pure, { vertexColors: true, color: new Color(1, 1, 1), map: null })
  })
}

function once(materials: Materials, key: string, make: () => Material): Material {
  const material = materials.get(key) ?? make()
  materials.set(key, material)
  return material
}

/** A model can leave out colours; then they begin white. */
function colorsOf(geometry: BufferGeometry): BufferAttribute {
  const known = geometry.getAttribute('color') as BufferAttribute | undefined
  if (known) return known
  const white = new Float32Array(geometry.getAttribute('position').count * 3).fill(1)
  const colors = new BufferAttribute(white, 3)
  geometry.setAttribute('color', colors)
  return colors
}

/** One colour for all vertices, or each vertex's own. */
function writeColors(geometry: BufferGeometry, values: Float32Array | RgbTriple): void {
  const colors = colorsOf(geometry)
  for (let at = 0; at < colors.array.length; at += values.length) colors.array.set(values, at)
  colors.addUpdateRange(0, colors.array.length)
  colors.needsUpdate = true
}
