/**
 * Creates the geometries of texts: flat triangles in the xy plane, which are sharp at any distance. The triangles of
 * each glyph are calculated only once and then copied, because a floor can have thousands of names.
 */

import { BufferAttribute, BufferGeometry } from 'three'
import type { Font } from 'three/examples/jsm/loaders/FontLoader.js'
import { capitalHeight, type Glyph, glyphsOf, mergeBounds, type TextBounds, toSignedByte } from './glyphs.ts'
import type { RgbTriple } from './gModelInst.ts'

/** A line of text, where it is drawn, and how. */
export interface PlacedText {
  text: string
  /** The font size in metres. */
  size: number
  /** The position of the left end of the baseline. */
  x: number
  y: number
  z: number
  color: RgbTriple
  /** Lets the material from `createReadableTextMaterial` enlarge the text. Other materials ignore this. */
  scaling?: TextScaling
}

/** How a text is enlarged when it would be too small to be read. */
export interface TextScaling {
  /** The point about which the text is scaled and rotated. */
  pivotX: number
  pivotY: number
  maxScale: number
  /** The largest font size to which other lines of the same block can be enlarged, in metres. */
  maxSizeOfOtherLines?: number
}

/** A text with its glyphs, and the total number of vertices and indices in these glyphs. */
interface GlyphRun {
  text: PlacedText
  glyphs: Glyph[]
  vertexCount: number
  indexCount: number
}

/** Creates one geometry with a group for each text. There are no normals, so the material must use flat shading. */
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

/** Creates the attribute with the colour of each vertex: one byte each for red, green, blue and alpha. */
function createColors(runs: readonly GlyphRun[]): BufferAttribute {
  const array = new Uint8Array(countVertices(runs) * 4)
  let position = 0
  for (const { text, vertexCount } of runs) {
    const [red, green, blue] = text.color.map(component => Math.round(component * 255)) as [number, number, number]
    for (let vertex = 0; vertex < vertexCount; vertex++) {
      array[position++] = red
      array[position++] = green
      array[position++] = blue
      array[position++] = 255
    }
  }
  return new BufferAttribute(array, 4, true)
}

const withoutScaling: TextScaling = { pivotX: 0, pivotY: 0, maxScale: 1 }

/** Creates an attribute with the pivot's x and y coordinates, the font size and the maximum scale of the text. */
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
 * Creates an attribute with four numbers for each vertex: the x and y components of its outline offset, the height of
 * the text's middle above the pivot, and `maxSizeOfOtherLines`. The last two are relative to the font size. All numbers
 * are encoded with `toSignedByte`.
 */
function createOutlineAttribute(runs: readonly GlyphRun[]): BufferAttribute {
  const array = new Int8Array(countVertices(runs) * 4)
  const middleAboveBaseline = capitalHeight / 2
  let position = 0
  for (const { text, glyphs } of runs) {
    const { pivotY, maxSizeOfOtherLines = 0 } = text.scaling ?? withoutScaling
    const baselineAbovePivot = (text.y - pivotY) / text.size
    const middleAbovePivot = toSignedByte(baselineAbovePivot + middleAboveBaseline)
    const relativeSizeOfOtherLines = toSignedByte(maxSizeOfOtherLines / text.size)
    for (const { outlineOffsets } of glyphs) {
      for (let index = 0; index < outlineOffsets.length; index += 2) {
        array[position++] = outlineOffsets[index]!
        array[position++] = outlineOffsets[index + 1]!
        array[position++] = middleAbovePivot
        array[position++] = relativeSizeOfOtherLines
      }
    }
  }
  return new BufferAttribute(array, 4, true)
}

/** Returns the bounds of a text whose baseline starts at (0, 0), or null if the text consists of spaces. */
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
