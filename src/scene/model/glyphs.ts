/** Creates the triangles of letters and other characters. They are calculated once for each font and then cached. */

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
  /** For each vertex, the direction away from the glyph: x and y, encoded with `toSignedByte`. */
  outlineDirections: Int8Array
  index: Uint16Array
  /** The distance from the start of this glyph to the start of the next one. */
  advance: number
  /** Null for spaces. */
  bounds: TextBounds | null
}

/** The height of capital letters at font size 1. */
export const capitalHeight = 0.7

/** The number of straight lines per curve. With the default of 12, the names of a floor have millions of vertices. */
const curveSegments = 3

const glyphCaches = new WeakMap<Font, Map<string, Glyph>>()

/** Returns the glyphs of a text's characters. */
export function glyphsOf(font: Font, text: string): Glyph[] {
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

/** Encodes a number from -2 to 2. In a normalized attribute, the shader reads it as a number from -1 to 1. */
export const toSignedByte = (value: number) => Math.round(Math.min(Math.max(value / 2, -1), 1) * 127)
