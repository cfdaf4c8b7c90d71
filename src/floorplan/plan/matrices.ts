/** How the parts of a drawing are moved, turned and scaled, as their `transform` attributes say. */

export function matrixOf(element: SVGGraphicsElement): DOMMatrix {
  // What reads as a matrix is read here: the browser's own ones are less exact.
  const [, text = ''] = /^matrix\(([^()]+)\)$/.exec(element.getAttribute('transform') ?? '') ?? []
  const numbers = text
    .trim()
    .split(/[\s,]+/)
    .map(Number)
  if (numbers.length === 6 && !numbers.some(Number.isNaN)) return new DOMMatrix(numbers)
  // Put together here too: the browser would write what it joins into the drawing.
  const steps = Array.from(element.transform.baseVal, ({ matrix }) => matrix)
  return steps.reduce((whole, step) => whole.multiply(step), new DOMMatrix())
}

/**
 * From an element's own coordinates to those of the group that moves, whatever groups stand between them; from what stands
 * around that group, to the drawing's.
 */
export function matrixWithinGroup(element: Element): DOMMatrix {
  let matrix = new DOMMatrix()
  for (let part: Element | null = element; part instanceof SVGGraphicsElement; part = part.parentElement) {
    if (part.id === 'svgDrawingGroup') break
    if (part.hasAttribute('transform')) matrix = matrixOf(part).multiply(matrix)
  }
  return matrix
}
