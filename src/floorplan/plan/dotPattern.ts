/** Several colours of one workspace: rows of dots that run across it, each row in the next colour. */
import { generateElementId } from '../../core/siblings.ts'
import { newSvgElement } from '../svgElement.ts'

/** From dot to dot, in the drawing's units. Neighbours touch. */
const spacing = 0.4

/** Adds the pattern to the drawing's definitions and answers its id. */
export function createSVGColorPatternElement(definitions: Element, colors: readonly string[]): string {
  const id = generateElementId('svgPattern_')
  const size = spacing * colors.length
  const pattern = newSvgElement('pattern', {
    id,
    x: 0,
    y: 0,
    width: size,
    height: size,
    patternUnits: 'userSpaceOnUse',
    patternTransform: 'rotate(45)',
  })
  for (const column of colors.keys()) {
    colors.forEach((color, row) => {
      const dot = newSvgElement('circle', {
        cx: spacing * (column + 0.5),
        cy: spacing * (row + 0.5),
        r: spacing / 2,
        stroke: 'none',
      })
      dot.setAttribute('fill', color)
      pattern.append(dot)
    })
  }
  definitions.append(pattern)
  return id
}
