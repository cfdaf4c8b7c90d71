/**
 * Makes a font file's outlines known to scripts, for texts that are drawn as shapes:
 *
 *     import letters from '@fontsource/nunito/files/nunito-latin-700-normal.woff?typeface'
 *
 * The result is laid out as the drawing toolkit reads typefaces.
 */
import { readFileSync } from 'node:fs'
import opentype, { type Font, type PathCommand } from 'opentype.js'
import type { Plugin } from 'vite'

const query = '?typeface'

export function typefaces(): Plugin {
  return {
    name: 'typefaces',
    enforce: 'pre',
    load(id) {
      if (!id.endsWith(query)) return
      const { buffer, byteOffset, byteLength } = readFileSync(id.slice(0, -query.length))
      const font = opentype.parse(buffer.slice(byteOffset, byteOffset + byteLength) as ArrayBuffer)
      return `export default JSON.parse(${JSON.stringify(JSON.stringify(typefaceOf(font)))})`
    },
  }
}

function typefaceOf(font: Font) {
  const { xMin, yMin, xMax, yMax } = font.tables['head']!
  const { underlinePosition, underlineThickness } = font.tables['post']!
  return {
    familyName: font.names.fontFamily?.['en'],
    resolution: font.unitsPerEm,
    ascender: font.ascender,
    descender: font.descender,
    underlinePosition,
    underlineThickness,
    boundingBox: { xMin, yMin, xMax, yMax },
    glyphs: glyphsOf(font),
  }
}

function glyphsOf(font: Font) {
  const glyphs: Record<string, { ha: number; o: string }> = {}
  for (let index = 0; index < font.glyphs.length; index++) {
    const glyph = font.glyphs.get(index)
    const shape = { ha: glyph.advanceWidth ?? 0, o: outlineOf(glyph.path.commands) }
    for (const character of glyph.unicodes) glyphs[String.fromCodePoint(character)] = shape
  }
  return glyphs
}

/** The end of a curve stands before its control points. */
function outlineOf(commands: readonly PathCommand[]): string {
  const parts: string[] = []
  let place = ''
  for (const command of commands) {
    if (command.type === 'Z') continue
    const end = pointOf(command.x, command.y)
    // The font has many lines that lead from a point to itself.
    if (command.type === 'L' && end === place) continue
    place = end
    parts.push(command.type === 'C' ? 'b' : command.type.toLowerCase(), end)
    if (command.type === 'Q' || command.type === 'C') parts.push(pointOf(command.x1, command.y1))
    if (command.type === 'C') parts.push(pointOf(command.x2, command.y2))
  }
  return parts.join(' ')
}

const pointOf = (x: number, y: number) => `${Math.round(x)} ${Math.round(y)}`
