/**
 * The colours that the server gives the values of workspaces: CSS colours, or JSON texts that name a pattern too, such as
 * `{"fillPatternName": "…", "color": "#ff0000"}`. Only the building scene draws patterns.
 */

/** The colour as a style takes it; empty where the text is none, since a style would also take an address. */
export function toCssColor(color: string): string {
  const plain = color.trimStart().startsWith('{') ? colorWithin(color) : color
  return CSS.supports('color', plain) ? plain : ''
}

export const white = '#ffffff'

/** The colour of a room: white where the server gives none. */
export const toCssColorOrWhite = (color: string) => toCssColor(color) || white

function colorWithin(json: string): string {
  try {
    return String(JSON.parse(json).color ?? '')
  } catch {
    return ''
  }
}

/** The different colours of a list joined by commas, whose colours may hold commas in brackets. */
export function splitColorList(list: string): string[] {
  const colors = ['']
  let depth = 0
  for (const character of list) {
    if ('([{'.includes(character)) depth++
    if (')]}'.includes(character)) depth--
    if (character === ',' && depth === 0) colors.push('')
    else colors[colors.length - 1] += character
  }
  return [...new Set(colors)]
}
