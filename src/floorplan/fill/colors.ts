/**
 * Reads the colours of workspaces as the server sends them: as CSS colours, or as JSON that also names a pattern, such
 * as `{"fillPatternName": "…", "color": "#ff0000"}`. Only the building scene draws patterns.
 */

export const white = '#ffffff'

/**
 * Returns the colour for use in CSS, or an empty string if the text isn't a colour. Without this check, a server's text
 * could set `fill` to the URL of a picture.
 */
export function toCssColor(color: string): string {
  const isJson = color.trimStart().startsWith('{')
  const cssColor = isJson ? readJsonColor(color) : color
  return CSS.supports('color', cssColor) ? cssColor : ''
}

export const toCssColorOrWhite = (color: string) => toCssColor(color) || white

function readJsonColor(json: string): string {
  try {
    return String(JSON.parse(json).color ?? '')
  } catch {
    return ''
  }
}

/** Splits a list of colours at its commas, except at those within brackets. Returns each colour only once. */
export function splitColorList(list: string): string[] {
  const colors = new Set<string>()
  let currentColor = ''
  let openBrackets = 0
  for (const character of list) {
    if ('([{'.includes(character)) openBrackets++
    if (')]}'.includes(character)) openBrackets--
    const isSeparator = character === ',' && openBrackets === 0
    if (isSeparator) {
      colors.add(currentColor)
      currentColor = ''
    } else {
      currentColor += character
    }
  }
  colors.add(currentColor)
  return [...colors]
}
