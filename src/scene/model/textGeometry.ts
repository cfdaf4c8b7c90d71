/**
 * Creates the geometries of texts: flat triangles in the xy plane, which are sharp at any distance. The triangles of
 * each glyph are calculated only once and then copied, so that a floor can have thousands of names.
 */

import { BufferAttribute, BufferGeometry, ShapeGeometry } from 'three'
import type { Font } from 'three/examples/jsm/loaders/FontLoader.js'
import type { RgbTriple } from './gModelInst.ts'

/** A line of text with its position. */
export interface PlacedText {
  text: string
  /** The font size in metres. */
  size: number
  /** The position of the start of the baseline. */
  x: number
  y: number
  z: number
  color: RgbTriple
  /** Only for texts that are drawn with `createReadableTextMaterial`. */
  scaling?: TextScaling
}

/** How far a text can be enlarged when it is too small to be read. */
export interface TextScaling {
  /** The point about which the text is scaled and rotated. */
  pivotX: number
  pivotY: number
  maxScale: number
  /** The largest size of the other lines in the same block of text, in metres. */
  neighbourSize?: number
}

export interface TextBounds {
  left: number
  right: number
  bottom: number
  top: number
}

/** The triangles of a character at font size 1. */
interface Glyph {
  /** The x and y coordinates of the vertices. */
  vertices: Float32Array
  /** For each vertex, the direction away from the glyph: x and y, encoded with `toSignedByte`. */
  outlineDirections: Int8Array
  index: Uint16Array
  /** The distance from the start of this glyph to the start of the next one. */
  advance: number
  /** Null for spaces. */
  bounds: TextBounds | null
}

/** A text with its glyphs, and the number of vertices and indices that they have together. */
interface GlyphRun {
  text: PlacedText
  glyphs: Glyph[]
  vertexCount: number
  indexCount: number
}

/** The height of capital letters at font size 1. */
export const capitalHeight = 0.7

/**
 * The number of straight lines for each curve. With three.js's default of 12, a floor's names would have millions of
 * vertices.
 */
const curveSegments = 3

/**
 * Creates a single geometry for all texts, with a group for each text. It has no normals, so its material must use flat
 * shading.
 */
export function createTextGeometry(font: Font, texts: readonly PlacedText[]): BufferGeometry {
  const runs = texts.map(text => createGlyphRun(font, text))
  const geometry = new BufferGeometry()
  geometry.setIndex(createIndex(runs))
  geometry.setAttribute('position', createPositions(runs))
  geometry.setAttribute('color', createColors(runs))
  if (texts.some(({ scaling }) => scaling)) {
    geometry.setAttribute('scaling', createScalingAttribute(runs))
    geometry.setAttribute('outline', createOutlineAttribute(runs))
  }
  let start = 0
  for (const { indexCount } of runs) {
    geometry.addGroup(start, indexCount)
    start += indexCount
  }
  return geometry
}

function createGlyphRun(font: Font, text: PlacedText): GlyphRun {
  const glyphs = glyphsOf(font, text.text)
  return {
    text,
    glyphs,
    vertexCount: glyphs.reduce((count, { vertices }) => count + vertices.length / 2, 0),
    indexCount: glyphs.reduce((count, { index }) => count + index.length, 0),
  }
}

function countVertices(runs: readonly GlyphRun[]): number {
  return runs.reduce((total, { vertexCount }) => total + vertexCount, 0)
}

function createIndex(runs: readonly GlyphRun[]): BufferAttribute {
  const indexCount = runs.reduce((total, run) => total + run.indexCount, 0)
  const array = new Uint32Array(indexCount)
  let position = 0
  let firstVertex = 0
  for (const { vertices, index } of runs.flatMap(({ glyphs }) => glyphs)) {
    for (const vertex of index) array[position++] = firstVertex + vertex
    firstVertex += vertices.length / 2
  }
  return new BufferAttribute(array, 1)
}

function createPositions(runs: readonly GlyphRun[]): BufferAttribute {
  const array = new Float32Array(countVertices(runs) * 3)
  let position = 0
  for (const { text, glyphs } of runs) {
    const { size, y, z } = text
    let { x } = text
    for (const { vertices, advance } of glyphs) {
      for (let index = 0; index < vertices.length; index += 2) {
        array[position++] = x + vertices[index]! * size
        array[position++] = y + vertices[index + 1]! * size
        array[position++] = z
      }
      x += advance * size
    }
  }
  return new BufferAttribute(array, 3)
}

/** Creates the vertex colours: four bytes for red, green, blue and an alpha of 1. */
function createColors(runs: readonly GlyphRun[]): BufferAttribute {
  const array = new Uint32Array(countVertices(runs))
  let firstVertex = 0
  for (const { text, vertexCount } of runs) {
    const [red, green, blue] = text.color
    const bytes = new Uint8Array([Math.round(red * 255), Math.round(green * 255), Math.round(blue * 255), 255])
    const [rgba] = new Uint32Array(bytes.buffer)
    array.fill(rgba!, firstVertex, firstVertex + vertexCount)
    firstVertex += vertexCount
  }
  return new BufferAttribute(new Uint8Array(array.buffer), 4, true)
}

const withoutScaling: TextScaling = { pivotX: 0, pivotY: 0, maxScale: 1 }

/** For each vertex: the x and y coordinates of the pivot, the font size and the maximum scale of the text. */
function createScalingAttribute(runs: readonly GlyphRun[]): BufferAttribute {
  const array = new Float32Array(countVertices(runs) * 4)
  let position = 0
  for (const { text, vertexCount } of runs) {
    const { pivotX, pivotY, maxScale } = text.scaling ?? withoutScaling
    for (let vertex = 0; vertex < vertexCount; vertex++) {
      array[position++] = pivotX
      array[position++] = pivotY
      array[position++] = text.size
      array[position++] = maxScale
    }
  }
  return new BufferAttribute(array, 4)
}

/**
 * For each vertex: the x and y components of its outline direction, the height of the text's middle above the pivot,
 * and the size of the neighbouring lines. The last two are relative to the font size. All are encoded with
 * `toSignedByte`.
 */
function createOutlineAttribute(runs: readonly GlyphRun[]): BufferAttribute {
  const array = new Int8Array(countVertices(runs) * 4)
  let position = 0
  for (const { text, glyphs } of runs) {
    const { pivotY, neighbourSize = 0 } = text.scaling ?? withoutScaling
    const middleHeight = toSignedByte((text.y - pivotY) / text.size + capitalHeight / 2)
    const relativeNeighbourSize = toSignedByte(neighbourSize / text.size)
    for (const { outlineDirections } of glyphs) {
      for (let index = 0; index < outlineDirections.length; index += 2) {
        array[position++] = outlineDirections[index]!
        array[position++] = outlineDirections[index + 1]!
        array[position++] = middleHeight
        array[position++] = relativeNeighbourSize
      }
    }
  }
  return new BufferAttribute(array, 4, true)
}

/** Encodes a number from -2 to 2. In a normalized attribute, the shader reads it as a number from -1 to 1. */
const toSignedByte = (value: number) => Math.round(Math.min(Math.max(value / 2, -1), 1) * 127)

/** Returns the bounds of a text that starts at (0, 0), or null if nothing of it is visible. */
export function measureText(font: Font, text: string, size: number): TextBounds | null {
  let x = 0
  let textBounds: TextBounds | null = null
  for (const { bounds, advance } of glyphsOf(font, text)) {
    if (bounds) {
      const glyphBounds = {
        left: x + bounds.left * size,
        right: x + bounds.right * size,
        bottom: bounds.bottom * size,
        top: bounds.top * size,
      }
      textBounds = mergeBounds(textBounds, glyphBounds)
    }
    x += advance * size
  }
  return textBounds
}

/** Returns the bounds that contain both. */
export function mergeBounds(first: TextBounds | null, second: TextBounds): TextBounds {
  if (!first) return second
  return {
    left: Math.min(first.left, second.left),
    right: Math.max(first.right, second.right),
    bottom: Math.min(first.bottom, second.bottom),
    top: Math.max(first.top, second.top),
  }
}

const glyphCaches = new WeakMap<Font, Map<string, Glyph>>()

function glyphsOf(font: Font, text: string): Glyph[] {
  const cache = glyphCaches.get(font) ?? new Map<string, Glyph>()
  glyphCaches.set(font, cache)
  return Array.from(text, character => findOrCreateGlyph(font, cache, character))
}

function findOrCreateGlyph(font: Font, cache: Map<string, Glyph>, character: string): Glyph {
  // Missing characters are drawn as question marks. They have another key, because their glyphs may be loaded later.
  const key = font.data.glyphs[character] ? character : `missing ${character}`
  const glyph = cache.get(key) ?? createGlyph(font, character)
  cache.set(key, glyph)
  return glyph
}

function createGlyph(font: Font, character: string): Glyph {
  const geometry = new ShapeGeometry(font.generateShapes(character, 1), curveSegments)
  const position = geometry.getAttribute('position')
  const vertices = new Float32Array(position.count * 2)
  let bounds: TextBounds | null = null
  for (let vertex = 0; vertex < position.count; vertex++) {
    const x = position.getX(vertex)
    const y = position.getY(vertex)
    vertices.set([x, y], vertex * 2)
    bounds = mergeBounds(bounds, { left: x, right: x, bottom: y, top: y })
  }
  const index = new Uint16Array(geometry.getIndex()!.array)
  const outlineDirections = calculateOutlineDirections(vertices, index)
  return { vertices, outlineDirections, index, advance: advanceOf(font, character), bounds }
}

function advanceOf({ data: { glyphs, resolution } }: Font, character: string): number {
  const glyph = glyphs[character] ?? glyphs['?']
  return (glyph?.ha ?? 0) / resolution
}

/** The limit for sharp corners. Otherwise, their outlines would become long spikes. */
const maxDirectionLength = 2

/**
 * Calculates the direction in which each vertex moves when the outline of the glyph gets wider. At corners, it is
 * longer than 1, so that the outline has the same width everywhere.
 */
function calculateOutlineDirections(vertices: Float32Array, index: Uint16Array): Int8Array {
  const normals = sumEdgeNormals(vertices, findOutlineEdges(index))
  const directions = new Int8Array(vertices.length)
  for (let position = 0; position < normals.length; position += 2) {
    const x = normals[position]!
    const y = normals[position + 1]!
    const normalLength = Math.hypot(x, y)
    if (normalLength === 0) continue
    // The sum of two normals is shorter at sharper corners, where the outline has to move further.
    const directionLength = Math.min(2 / normalLength, maxDirectionLength)
    directions[position] = toSignedByte((x / normalLength) * directionLength)
    directions[position + 1] = toSignedByte((y / normalLength) * directionLength)
  }
  return directions
}

type Edge = readonly [start: number, end: number]

/** Returns the edges on the outline of a glyph: those that belong to only one triangle. */
function findOutlineEdges(index: Uint16Array): Edge[] {
  const edges: Edge[] = []
  for (let first = 0; first < index.length; first += 3) {
    const a = index[first]!
    const b = index[first + 1]!
    const c = index[first + 2]!
    edges.push([a, b], [b, c], [c, a])
  }
  const edgeKeys = new Set(edges.map(edge => edge.join()))
  return edges.filter(([start, end]) => !edgeKeys.has(`${end},${start}`))
}

/** Returns the sum of the normals of the edges at each vertex. All vertices of a glyph are on its outline. */
function sumEdgeNormals(vertices: Float32Array, edges: readonly Edge[]): Float32Array {
  const normals = new Float32Array(vertices.length)
  for (const [start, end] of edges) {
    const x = vertices[end * 2]! - vertices[start * 2]!
    const y = vertices[end * 2 + 1]! - vertices[start * 2 + 1]!
    const length = Math.hypot(x, y)
    for (const vertex of [start, end]) {
      normals[vertex * 2]! += y / length
      normals[vertex * 2 + 1]! -= x / length
    }
  }
  return normals
}
