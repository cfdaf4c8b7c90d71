/** Creates the triangles of characters. They are calculated once for each character of a font and then cached. */

import { ShapeGeometry } from 'three'
import type { Font } from 'three/examples/jsm/loaders/FontLoader.js'

export interface TextBounds {
  left: number
  right: number
  bottom: number
  top: number
}

/** The triangles of a character at font size 1. */
export interface Glyph {
  /** The x and y coordinates of the vertices. */
  vertices: Float32Array
  /** How far each vertex moves to draw an outline with a width of 1: x and y as `toSignedByte` encodes them. */
  outlineOffsets: Int8Array
  index: Uint16Array
  /** The distance from the start of this glyph to the start of the next one. */
  advance: number
  /** The bounds of the visible shape. Null for spaces. */
  bounds: TextBounds | null
}

/** The height of capital letters at font size 1. */
export const capitalHeight = 0.7

/** The number of straight lines per curve. With the default of 12, the names of a floor have millions of vertices. */
const curveSegments = 3

const glyphCaches = new WeakMap<Font, Map<string, Glyph>>()

export function glyphsOf(font: Font, text: string): Glyph[] {
  const cache = glyphCaches.get(font) ?? new Map<string, Glyph>()
  glyphCaches.set(font, cache)
  return Array.from(text, character => findOrCreateGlyph(font, cache, character))
}

function findOrCreateGlyph(font: Font, cache: Map<string, Glyph>, character: string): Glyph {
  // Missing characters are drawn as question marks. The key differs, because the right glyph may be loaded later.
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
  const outlineOffsets = calculateOutlineOffsets(vertices, index)
  return { vertices, outlineOffsets, index, advance: advanceOf(font, character), bounds }
}

function advanceOf({ data: { glyphs, resolution } }: Font, character: string): number {
  const glyph = glyphs[character] ?? glyphs['?']
  return (glyph?.ha ?? 0) / resolution
}

/**
 * The limit for the length of an outline offset. Otherwise, the outlines of sharp corners would become long spikes.
 */
const maxMiterLength = 2

/**
 * Calculates how far each vertex moves to draw an outline with a width of 1 around the glyph. At corners, vertices
 * move further than elsewhere, so that the outline has the same width everywhere, as with mitred line joins.
 */
function calculateOutlineOffsets(vertices: Float32Array, index: Uint16Array): Int8Array {
  const normals = sumEdgeNormals(vertices, findOutlineEdges(index))
  const offsets = new Int8Array(vertices.length)
  for (let position = 0; position < normals.length; position += 2) {
    const x = normals[position]!
    const y = normals[position + 1]!
    const normalLength = Math.hypot(x, y)
    if (normalLength === 0) continue
    // The sharper a corner is, the shorter is the sum of its two normals, and the further the vertex has to move.
    const miterLength = Math.min(2 / normalLength, maxMiterLength)
    offsets[position] = toSignedByte((x / normalLength) * miterLength)
    offsets[position + 1] = toSignedByte((y / normalLength) * miterLength)
  }
  return offsets
}

type Edge = readonly [start: number, end: number]

/** Returns the edges on the outline of a glyph. They belong to a single triangle, and all other edges to two. */
function findOutlineEdges(index: Uint16Array): Edge[] {
  const edges: Edge[] = []
  for (let first = 0; first < index.length; first += 3) {
    const a = index[first]!
    const b = index[first + 1]!
    const c = index[first + 2]!
    edges.push([a, b], [b, c], [c, a])
  }
  const edgeKeys = new Set(edges.map(([start, end]) => `${start},${end}`))
  const isSharedByTwoTriangles = ([start, end]: Edge) => edgeKeys.has(`${end},${start}`)
  return edges.filter(edge => !isSharedByTwoTriangles(edge))
}

/**
 * Returns for each vertex the sum of the normals of its two outline edges. All vertices of a glyph are on its outline.
 */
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

/** Returns the smallest bounds that contain both given bounds. */
export function mergeBounds(first: TextBounds | null, second: TextBounds): TextBounds {
  if (!first) return second
  return {
    left: Math.min(first.left, second.left),
    right: Math.max(first.right, second.right),
    bottom: Math.min(first.bottom, second.bottom),
    top: Math.max(first.top, second.top),
  }
}

/** Encodes a number from -2 to 2 as a signed byte. In a normalized attribute, the shader reads it as -1 to 1. */
export const toSignedByte = (value: number) => Math.round(Math.min(Math.max(value / 2, -1), 1) * 127)
