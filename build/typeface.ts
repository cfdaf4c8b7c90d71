/**
 * Converts font files to outlines, for text that is drawn as shapes in scenes:
 *
 *     import typeface from '@fontsource/nunito/files/nunito-latin-700-normal.woff?typeface'
 *
 * The result has the JSON format for typefaces that three.js reads.
 */
import { readFileSync } from 'node:fs'
import opentype, { type Font, type PathCommand } from 'opentype.js'
import type { Plugin } from 'vite'

const importSuffix = '?typeface'

export function typefaces(): Plugin {
  return {
    name: 'typefaces',
    enforce: 'pre',
    load(id) {
      if (!id.endsWith(importSuffix)) return
      const { buffer, byteOffset, byteLength } = readFileSync(id.slice(0, -importSuffix.length))
      const font = opentype.parse(buffer.slice(byteOffset, byteOffset + byteLength) as ArrayBuffer)
      const typefaceJson = JSON.stringify(typefaceOf(font))
      // Browsers parse a string with JSON faster than the same data as code.
      return `export default JSON.parse(${JSON.stringify(typefaceJson)})`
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

/** Returns the width (`ha`) and the outline (`o`) of each character. */
function glyphsOf(font: Font) {
  const glyphs: Record<string, { ha: number; o: string }> = {}
  for (let index = 0; index < font.glyphs.length; index++) {
    const glyph = font.glyphs.get(index)
    const widthAndOutline = { ha: glyph.advanceWidth ?? 0, o: outlineOf(glyph.path.commands) }
    for (const unicode of glyph.unicodes) glyphs[String.fromCodePoint(unicode)] = widthAndOutline
  }
  return glyphs
}

const commandLetters = { M: 'm', L: 'l', Q: 'q', C: 'b' }

/** Writes an outline as text. For a curve, the format has the end point before the control points. */
function outlineOf(commands: readonly PathCommand[]): string {
  const parts: string[] = []
  let currentPoint = ''
  for (const command of commands) {
    if (command.type === 'Z') continue
    const endPoint = formatPoint(command.x, command.y)
    // The font contains many lines with the length 0. They are invisible, and would only make the text longer.
    const isEmptyLine = command.type === 'L' && endPoint === currentPoint
    if (isEmptyLine) continue
    parts.push(commandLetters[command.type], endPoint)
    if (command.type === 'Q' || command.type === 'C') parts.push(formatPoint(command.x1, command.y1))
    if (command.type === 'C') parts.push(formatPoint(command.x2, command.y2))
    currentPoint = endPoint
  }
  return parts.join(' ')
}

const formatPoint = (x: number, y: number) => `${Math.round(x)} ${Math.round(y)}`
