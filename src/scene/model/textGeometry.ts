/**
 * Texts as flat triangles in the xy plane, crisp at any distance. Each letter is cut into triangles once, and a text is
 * made of copies: thousands of names take no longer than writing down their corners.
 */
import { BufferAttribute, BufferGeometry, ShapeGeometry } from 'three'
import type { Font } from 'three/examples/jsm/loaders/FontLoader.js'

export interface PlacedText {
  text: string
  /** The typeface's size, in metres. */
  size: number
  /** Where the text begins, on the line on which its letters stand. */
  x: number
  y: number
  z: number
  /** Red, green and blue from 0 to 1. */
  color: readonly [number, number, number]
  /**
   * For texts that are seen from afar and from any side: the point that they turn about, how many times they may grow, and
   * how large the lines beside them become.
   */
  growth?: { x: number; y: number; most: number; beside?: number }
}

export interface TextBounds {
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
  /** Four bytes for each corner: x and y of its way when the letter's outline moves outwards by 1. */
  outwards: Int8Array
  advance: number
  /** Blanks have none. */
  extent: TextBounds | null
}

/** How high capitals are, at the size 1. */
export const capitalHeight = 0.7

/** In how many straight pieces each curve is drawn. At the usual 12, the names of one floor take millions of corners. */
const curveSegments = 3

/**
 * All the lines as one geometry, with a group for each. It has no normals: the material works them out.
 */
export function createTextGeometry(font: Font, lines: readonly PlacedText[]): BufferGeometry {
  const spelled = lines.map(line => ({ line, letters: lettersOf(font, line.text) }))
  const all = spelled.flatMap(({ letters }) => letters)
  const cornerCount = all.reduce((sum, { corners }) => sum + corners.length / 2, 0)
  const position = new Float32Array(cornerCount * 3)
  /** Red, green, blue and a full opacity, in four bytes. */
  const color = new Uint32Array(cornerCount)
  const index = new Uint32Array(all.reduce((sum, letter) => sum + letter.index.length, 0))
  const turns = lines.some(({ growth }) => growth)
  /** For each corner: the point that its text turns about, the text's size, and how many times it may grow. */
  const growth = new Float32Array(turns ? cornerCount * 4 : 0)
  /**
   * For each corner: the way out of its letter, how high above that point the text's middle lies, and how large the lines
   * beside it are, both in sizes.
   */
  const outline = new Int8Array(growth.length)
  const geometry = new BufferGeometry()
  let corner = 0
  let indexOffset = 0
  for (const { line, letters } of spelled) {
    const { size, y, z } = line
    const start = indexOffset
    const firstCorner = corner
    let { x } = line
    for (const { corners, index: ownIndex, outwards, advance } of letters) {
      for (let at = 0; at < ownIndex.length; at++) index[indexOffset++] = corner + ownIndex[at]!
      if (turns) outline.set(outwards, corner * 4)
      for (let at = 0; at < corners.length; at += 2, corner++) {
        position[corner * 3] = x + corners[at]! * size
        position[corner * 3 + 1] = y + corners[at + 1]! * size
        position[corner * 3 + 2] = z
      }
      x += advance * size
    }
    const [red, green, blue] = line.color.map(part => Math.round(part * 255)) as [number, number, number]
    color.fill(red + (green << 8) + (blue << 16) + 0xff * 2 ** 24, firstCorner, corner)
    const about = line.growth ?? { x: 0, y: 0, most: 1 }
    const rise = asByte((y - about.y) / size + capitalHeight / 2)
    const beside = asByte((line.growth?.beside ?? 0) / size)
    for (let at = firstCorner * 4; turns && at < corner * 4; at += 4) {
      growth.set([about.x, about.y, size, about.most], at)
      outline[at + 2] = rise
      outline[at + 3] = beside
    }
    geometry.addGroup(start, indexOffset - start)
  }
  geometry.setAttribute('position', new BufferAttribute(position, 3))
  geometry.setAttribute('color', new BufferAttribute(new Uint8Array(color.buffer), 4, true))
  if (turns) {
    geometry.setAttribute('growth', new BufferAttribute(growth, 4))
    geometry.setAttribute('outline', new BufferAttribute(outline, 4, true))
  }
  geometry.setIndex(new BufferAttribute(index, 1))
  return geometry
}

/** Shaders read it as a half of the value, which may be up to 2. */
const asByte = (value: number) => Math.round(Math.min(Math.max(value / 2, -1), 1) * 127)

/** The box around a text that begins at 0, 0; null where nothing of it shows. */
export function measureText(font: Font, text: string, size: number): TextBounds | null {
  let x = 0
  let whole: TextBounds | null = null
  for (const { extent, advance } of lettersOf(font, text)) {
    if (extent) {
      const { left, right, bottom, top } = extent
      whole = mergeBounds(whole, {
        left: x + left * size,
        right: x + right * size,
        bottom: bottom * size,
        top: top * size,
      })
    }
    x += advance * size
  }
  return whole
}

export function mergeBounds(one: TextBounds | null, other: TextBounds): TextBounds {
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
    // Where the typeface still lacks it, a question mark stands for it.
    const key = font.data.glyphs[character] ? character : `lacks ${character}`
    const letter = known.get(key) ?? cutLetter(font, character)
    known.set(key, letter)
    return letter
  })
}

function cutLetter(font: Font, character: string): Letter {
  const { glyphs, resolution } = font.data
  const geometry = new ShapeGeometry(font.generateShapes(character, 1), curveSegments)
  const position = geometry.getAttribute('position')
  const corners = new Float32Array(position.count * 2)
  let extent: TextBounds | null = null
  for (let corner = 0; corner < position.count; corner++) {
    const x = position.getX(corner)
    const y = position.getY(corner)
    corners.set([x, y], corner * 2)
    extent = mergeBounds(extent, { left: x, right: x, bottom: y, top: y })
  }
  // What the typeface lacks is drawn as a question mark.
  const advance = (glyphs[character] ?? glyphs['?'])?.ha ?? 0
  const index = new Uint16Array(geometry.getIndex()!.array)
  return { corners, index, outwards: outwardsOf(corners, index), advance: advance / resolution, extent }
}

/** All corners lie on the letter's outline. Its lines are those that only one triangle has. */
function outwardsOf(corners: Float32Array, index: Uint16Array): Int8Array {
  const lines = new Set<string>()
  const lineAt = (at: number) => [index[at]!, index[at % 3 === 2 ? at - 2 : at + 1]!] as const
  index.forEach((_, at) => void lines.add(lineAt(at).join()))
  const ways = new Float32Array(corners.length)
  index.forEach((_, at) => {
    const [start, end] = lineAt(at)
    if (lines.has(`${end},${start}`)) return
    const x = corners[end * 2]! - corners[start * 2]!
    const y = corners[end * 2 + 1]! - corners[start * 2 + 1]!
    const length = Math.hypot(x, y)
    for (const corner of [start, end]) {
      ways[corner * 2]! += y / length
      ways[corner * 2 + 1]! -= x / length
    }
  })
  const outwards = new Int8Array(corners.length * 2)
  for (let at = 0; at < ways.length; at += 2) {
    const [x, y] = [ways[at]!, ways[at + 1]!]
    const length = Math.hypot(x, y)
    // A sharp corner moves no further than two lines would.
    const share = 2 / (length * Math.max(length, 1) || 1)
    outwards.set([asByte(x * share), asByte(y * share)], at * 2)
  }
  return outwards
}
