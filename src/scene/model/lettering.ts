/**
 * Texts as flat triangles in the xy plane, crisp at any distance. Each letter is cut into triangles once, and a text is
 * made of copies: thousands of names take no longer than writing down their corners.
 */
import { BufferAttribute, BufferGeometry, ShapeGeometry } from 'three'
import type { Font } from 'three/examples/jsm/loaders/FontLoader.js'

export interface Line {
  text: string
  /** The typeface's size, in metres. */
  size: number
  /** Where the text begins, on the line on which its letters stand. */
  x: number
  y: number
  z: number
  /** Red, green and blue from 0 to 1. */
  color: readonly [number, number, number]
  /** For texts that are enlarged where they would be too small: from which point, and how many times at the most. */
  growth?: { x: number; y: number; most: number }
}

export interface Extent {
  left: number
  right: number
  bottom: number
  top: number
}

/** A letter of the size 1. */
interface Letter {
  /** x and y of each. */
  corners: Float32Array
  index: Uint16Array
  advance: number
  /** Blanks have none. */
  extent: Extent | null
}

/** In how many straight pieces each curve is drawn. At the usual 12, the names of one floor take millions of corners. */
const curveSegments = 3

/**
 * All the lines as one geometry, with a group for each. It has no normals: the material works them out.
 */
export function cutLines(font: Font, lines: readonly Line[]): BufferGeometry {
  const spelled = lines.map(line => ({ line, letters: lettersOf(font, line.text) }))
  const all = spelled.flatMap(({ letters }) => letters)
  const cornerCount = all.reduce((sum, { corners }) => sum + corners.length / 2, 0)
  const position = new Float32Array(cornerCount * 3)
  /** Red, green, blue and a full opacity, in four bytes. */
  const color = new Uint32Array(cornerCount)
  const index = new Uint32Array(all.reduce((sum, letter) => sum + letter.index.length, 0))
  /** For each corner: the point that its text grows from, the text's size, and how many times it may grow. */
  const growth = lines.some(({ growth }) => growth) ? new Float32Array(cornerCount * 4) : null
  const geometry = new BufferGeometry()
  let corner = 0
  let place = 0
  for (const { line, letters } of spelled) {
    const { size, y, z } = line
    const start = place
    const firstCorner = corner
    let { x } = line
    for (const { corners, index: ownIndex, advance } of letters) {
      for (let at = 0; at < ownIndex.length; at++) index[place++] = corner + ownIndex[at]!
      for (let at = 0; at < corners.length; at += 2, corner++) {
        position[corner * 3] = x + corners[at]! * size
        position[corner * 3 + 1] = y + corners[at + 1]! * size
        position[corner * 3 + 2] = z
      }
      x += advance * size
    }
    const [red, green, blue] = line.color.map(part => Math.round(part * 255)) as [number, number, number]
    color.fill(red + (green << 8) + (blue << 16) + 0xff * 2 ** 24, firstCorner, corner)
    const { x: fromX, y: fromY, most } = line.growth ?? { x: 0, y: 0, most: 1 }
    for (let at = firstCorner; growth && at < corner; at++) growth.set([fromX, fromY, size, most], at * 4)
    geometry.addGroup(start, place - start)
  }
  geometry.setAttribute('position', new BufferAttribute(position, 3))
  geometry.setAttribute('color', new BufferAttribute(new Uint8Array(color.buffer), 4, true))
  if (growth) geometry.setAttribute('growth', new BufferAttribute(growth, 4))
  geometry.setIndex(new BufferAttribute(index, 1))
  return geometry
}

/** The box around a text that begins at 0, 0; null where nothing of it shows. */
export function extentOf(font: Font, text: string, size: number): Extent | null {
  let x = 0
  let whole: Extent | null = null
  for (const { extent, advance } of lettersOf(font, text)) {
    if (extent) {
      const { left, right, bottom, top } = extent
      whole = joined(whole, { left: x + left * size, right: x + right * size, bottom: bottom * size, top: top * size })
    }
    x += advance * size
  }
  return whole
}

export function joined(one: Extent | null, other: Extent): Extent {
  if (!one) return other
  return {
    left: Math.min(one.left, other.left),
    right: Math.max(one.right, other.right),
    bottom: Math.min(one.bottom, other.bottom),
    top: Math.max(one.top, other.top),
  }
}

const cutLetters = new WeakMap<Font, Map<string, Letter>>()

function lettersOf(font: Font, text: string): Letter[] {
  const known = cutLetters.get(font) ?? new Map<string, Letter>()
  cutLetters.set(font, known)
  return Array.from(text, character => {
    const letter = known.get(character) ?? cutLetter(font, character)
    known.set(character, letter)
    return letter
  })
}

function cutLetter(font: Font, character: string): Letter {
  const { glyphs, resolution } = font.data
  const geometry = new ShapeGeometry(font.generateShapes(character, 1), curveSegments)
  const position = geometry.getAttribute('position')
  const corners = new Float32Array(position.count * 2)
  let extent: Extent | null = null
  for (let corner = 0; corner < position.count; corner++) {
    const x = position.getX(corner)
    const y = position.getY(corner)
    corners.set([x, y], corner * 2)
    extent = joined(extent, { left: x, right: x, bottom: y, top: y })
  }
  // What the typeface lacks is drawn as a question mark.
  const advance = (glyphs[character] ?? glyphs['?'])?.ha ?? 0
  return { corners, index: new Uint16Array(geometry.getIndex()!.array), advance: advance / resolution, extent }
}
