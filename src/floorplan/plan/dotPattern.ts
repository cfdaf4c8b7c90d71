/** Creates the pattern for workspaces with several colours: diagonal rows of dots, each row in the next colour. */
import { generateElementId } from '../../core/siblings.ts'
import { newSvgElement } from './drawing.ts'

/** The distance between the centres of two dots, and their diameter, in units of the drawing. */
const dotSize = 0.4

/** Adds the pattern to the drawing's definitions, and returns its id. */
export function createSVGColorPatternElement(definitions: Element, colors: readonly string[]): string {
  const id = generateElementId('svgPattern_')
  const patternSize = dotSize * colors.length
  const pattern = newSvgElement('pattern', {
    id,
    x: 0,
    y: 0,
    width: patternSize,
    height: patternSize,
    patternUnits: 'userSpaceOnUse',
    patternTransform: 'rotate(45)',
  })
  for (const column of colors.keys()) {
    for (const [row, color] of colors.entries()) pattern.append(createDot(column, row, color))
  }
  definitions.append(pattern)
  return id
}

const createDot = (column: number, row: number, color: string) =>
  newSvgElement('circle', {
    cx: dotSize * (column + 0.5),
    cy: dotSize * (row + 0.5),
    r: dotSize / 2,
    stroke: 'none',
    fill: color,
  })
