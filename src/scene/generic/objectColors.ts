/**
 * Colours the objects of a scene. Each object has two levels: a fill colour, and a top colour that hides it, for
 * example while the object is selected. Without either, the object has the colours of its model.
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
  type ColorOrStripes,
  checkAndCorrectFillColor,
  type FillColor,
  type PatternColor,
  readColorTriples,
} from '../core/fillColor.ts'
import { findFillPattern } from '../core/fillPattern.ts'
import { createStripesMaterial } from '../core/stripes.ts'
import { hasEntry, isFaceRecord } from '../model/entries.ts'
import type {
  Extra,
  FaceRecord,
  FacesEntry,
  GroupEntry,
  MeshEntry,
  RgbTriple,
  SegmentRecord,
  SegmentsEntry,
} from '../model/gModelInst.ts'
import { findMeshOfParts, isGroupOrMesh, originalVertexColorsOf } from '../model/objectIndex.ts'
import { findEntry, type GSceneContext, invalidateObjects, requestRender } from './context.ts'
import { sceneBehaviour } from './sceneBehaviour.ts'

declare module './context.ts' {
  interface GSceneContext {
    /**
     * The materials that were created to colour objects. The keys describe the colours, so that objects with the same
     * colours share a material.
     */
    readonly materials: Map<string, Material>
  }
}

/**
 * Sets one of the two colours of an object. Level 0 is the fill colour. All other levels are the top colour, which
 * hides the fill colour. Null removes the colour.
 */
export function setObjLevelColor(
  context: GSceneContext,
  objType: number,
  objId: number,
  level: number,
  color: FillColor,
): void {
  const entry = findEntry(context, objType, objId)
  if (!entry) return
  const isTopColor = level !== 0
  const newColor = checkAndCorrectFillColor(sceneBehaviour.hasColorTriples ? readColorTriples(color) : color)
  if (isGroupOrMesh(entry)) {
    storeColorOfObject(entry, isTopColor, newColor)
    paintObject(context, entry)
  } else {
    storeColorOfParts(entry, isTopColor, newColor)
    updateObjColor(context, objType, objId)
  }
  requestRender(context)
}

function storeColorOfObject(
  entry: GroupEntry | MeshEntry,
  isTopColor: boolean,
  colorOrStripes: ColorOrStripes | null,
): void {
  if (isTopColor) entry.tC = colorOrStripes
  else entry.fC = colorOrStripes
}

function storeColorOfParts(
  entry: FacesEntry | SegmentsEntry,
  isTopColor: boolean,
  colorOrStripes: ColorOrStripes | null,
): void {
  const color = singleColorOf(colorOrStripes)
  const triple = color && toTriple(color)
  const { m: parts } = entry
  for (const part of parts) {
    if (isTopColor) storeTopColor(part, triple)
    else storeFillColor(part, triple)
  }
}

/** Returns one colour for faces or line segments, which can't have stripes. */
function singleColorOf(colorOrStripes: ColorOrStripes | null): Color | null {
  const hasStripes = Array.isArray(colorOrStripes)
  if (!hasStripes) return colorOrStripes?.color ?? null
  const [firstColor] = colorOrStripes as [PatternColor]
  return sceneBehaviour.showsFirstColorOfParts ? firstColor.color : null
}

function storeFillColor(part: SegmentRecord | FaceRecord, color: RgbTriple | null): void {
  part.fCA = color
  part.fCB = color
  if (isFaceRecord(part)) part.fCC = color
}

function storeTopColor(part: SegmentRecord | FaceRecord, color: RgbTriple | null): void {
  part.tCA = color
  part.tCB = color
  if (isFaceRecord(part)) part.tCC = color
}

const toTriple = ({ r, g, b }: Color): RgbTriple => [r, g, b]

const magenta: RgbTriple = [1, 0, 1]

/** Writes the current colours of faces or line segments into the geometry of their mesh. */
export function updateObjColor(context: GSceneContext, objType: number, objId: number): void {
  const entry = findEntry(context, objType, objId)
  if (!entry || isGroupOrMesh(entry)) return
  const mesh = findMeshOfParts(context.gModel, entry)
  if (!mesh) return
  const { m: parts } = entry
  const vertexColors = vertexColorsOf(mesh.geometry)
  for (const part of parts) writeColorsOfPart(vertexColors, part)
  vertexColors.needsUpdate = true
}

/** Each vertex shows its top colour, or else its fill colour, or else its base colour. */
function writeColorsOfPart(vertexColors: BufferAttribute, part: SegmentRecord | FaceRecord): void {
  const { iA: vertexA, tCA: topColorA, fCA: fillColorA, bCA: baseColorA } = part
  const { iB: vertexB, tCB: topColorB, fCB: fillColorB, bCB: baseColorB } = part
  setVertexColor(vertexColors, vertexA, topColorA ?? fillColorA ?? baseColorA)
  setVertexColor(vertexColors, vertexB, topColorB ?? fillColorB ?? baseColorB)
  if (isFaceRecord(part)) {
    const { iC: vertexC, tCC: topColorC, fCC: fillColorC, bCC: baseColorC } = part
    setVertexColor(vertexColors, vertexC, topColorC ?? fillColorC ?? baseColorC)
  }
}

function setVertexColor(vertexColors: BufferAttribute, vertex: number, color: RgbTriple | null): void {
  const [red, green, blue] = color ?? magenta
  vertexColors.setXYZ(vertex, red, green, blue)
  vertexColors.addUpdateRange(vertex * 3, 3)
}

/** Colours the meshes and lines of an object with its top colour, or else with its fill colour. */
function paintObject(context: GSceneContext, entry: GroupEntry | MeshEntry): void {
  const { tC: topColor, fC: fillColor, m: object } = entry
  const visibleColor = topColor ?? fillColor
  let needsNewBatches = false
  for (const drawable of findOwnDrawables(object)) {
    const { material, geometry } = drawable
    paint(context, drawable, visibleColor)
    // The draw list renders objects with the same material and geometry together.
    if (drawable.material !== material || drawable.geometry !== geometry) needsNewBatches = true
  }
  if (needsNewBatches) invalidateObjects(context)
}

/** Returns the meshes and lines of an object, without those of its extras and of template instances. */
function findOwnDrawables(object: Object3D): Drawable[] {
  if (isDrawable(object)) return [object]
  const isOwnChild = (child: Object3D) => !(child as Extra).isExtra && !('isTemplate' in child)
  return object.children.filter(isOwnChild).flatMap(findOwnDrawables)
}

/** Colours a mesh or lines. Without a colour, they look as in the model. Texts don't change. */
function paint(context: GSceneContext, drawable: Drawable, colorOrStripes: ColorOrStripes | null): void {
  const isText = drawable.material === context.gModel.textMaterial
  if (isText) return
  const original = originalAppearances.get(drawable) ?? storeOriginalAppearance(context, drawable)
  if (!colorOrStripes) {
    restoreAppearance(drawable, original)
    return
  }
  const colors = Array.isArray(colorOrStripes) ? colorOrStripes : [colorOrStripes]
  const [firstColor] = colors as [PatternColor]
  const hasPattern = colors.length > 1 || findFillPattern(firstColor.fillPatternName) !== undefined
  // Lines have no surface for a pattern, so they get the first colour.
  if (hasPattern && 'isMesh' in drawable) drawable.material = getPatternMaterial(context, colors)
  else paintInOneColor(context, drawable, original, firstColor.color)
}

function paintInOneColor(context: GSceneContext, drawable: Drawable, original: Appearance, color: Color): void {
  // The instances of a template share their geometries, so an instance with its own colour needs a copy.
  const isTemplateGeometry = !hasEntry(drawable) && drawable.geometry === original.geometry
  if (isTemplateGeometry) drawable.geometry = original.geometry.clone()
  drawable.material = getVertexColorMaterial(context, original.material)
  fillVertexColors(drawable.geometry, toTriple(color))
}

/** How an object looked before it was coloured for the first time. */
interface Appearance {
  /** Null if the model has none, and in template instances. */
  vertexColors: Float32Array | null
  material: Material
  geometry: BufferGeometry
}

const originalAppearances = new WeakMap<Drawable, Appearance>()

function storeOriginalAppearance({ gModel: models }: GSceneContext, drawable: Drawable): Appearance {
  const { material, geometry } = drawable
  const appearance = { vertexColors: originalVertexColorsOf(models, drawable), material, geometry }
  originalAppearances.set(drawable, appearance)
  return appearance
}

function restoreAppearance(drawable: Drawable, { vertexColors, material, geometry }: Appearance): void {
  const hasCopiedGeometry = drawable.geometry !== geometry
  if (hasCopiedGeometry) drawable.geometry.dispose()
  else if (vertexColors) fillVertexColors(geometry, vertexColors)
  drawable.geometry = geometry
  drawable.material = material
}

function getPatternMaterial({ materials }: GSceneContext, colors: readonly PatternColor[]): Material {
  const names = colors.map(({ color, fillPatternName }) => [color.getHexString(), fillPatternName])
  const key = `multi_${JSON.stringify(names)}`
  return getOrCreate(materials, key, () => createStripesMaterial(colors, sceneBehaviour.stripes))
}

/** Returns a material that shows vertex colours. Its own colour and texture would change them, so it has none. */
function getVertexColorMaterial({ materials }: GSceneContext, material: Material): Material {
  if (material.vertexColors) return material
  return getOrCreate(materials, `plain_${material.uuid}`, () => {
    const copy = material.clone() as MeshPhongMaterial
    return Object.assign(copy, { vertexColors: true, color: new Color(1, 1, 1), map: null })
  })
}

function getOrCreate(materials: Map<string, Material>, key: string, createMaterial: () => Material): Material {
  const material = materials.get(key) ?? createMaterial()
  materials.set(key, material)
  return material
}

/** Returns the vertex colours of a geometry. If the model has none, adds white ones. */
function vertexColorsOf(geometry: BufferGeometry): BufferAttribute {
  const vertexColors = geometry.getAttribute('color') as BufferAttribute | undefined
  if (vertexColors) return vertexColors
  const white = new Float32Array(geometry.getAttribute('position').count * 3).fill(1)
  const whiteVertices = new BufferAttribute(white, 3)
  geometry.setAttribute('color', whiteVertices)
  return whiteVertices
}

/** Repeats `values` until all vertices have a colour: `values` is one colour, or one for each vertex. */
function fillVertexColors(geometry: BufferGeometry, values: Float32Array | RgbTriple): void {
  const vertexColors = vertexColorsOf(geometry)
  const { array } = vertexColors
  for (let offset = 0; offset < array.length; offset += values.length) array.set(values, offset)
  vertexColors.addUpdateRange(0, array.length)
  vertexColors.needsUpdate = true
}
