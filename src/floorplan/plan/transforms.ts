/** Reads how the parts of a drawing are moved, turned and scaled by their `transform` attributes. */

/** Returns the matrix of an element's own `transform` attribute. */
export function readTransform(element: SVGGraphicsElement): DOMMatrix {
  const parsedMatrix = parseMatrix(element.getAttribute('transform') ?? '')
  // `multiplyTransforms` lets the browser parse the attribute. That works for all transforms, but is less exact.
  return parsedMatrix ?? multiplyTransforms(element)
}

/** Parses an attribute such as `matrix(1 0 0 1 5 5)`. Returns undefined for anything else. */
function parseMatrix(transform: string): DOMMatrix | undefined {
  const numberList = /^matrix\(([^()]+)\)$/.exec(transform)?.[1]
  const numbers = numberList?.trim().split(/[\s,]+/)
  const values = numbers?.map(Number)
  const isMatrix = values?.length === 6 && !values.some(Number.isNaN)
  return isMatrix ? new DOMMatrix(values) : undefined
}

/** Returns the product of all transforms in an attribute such as `translate(5 5) rotate(90)`. */
function multiplyTransforms(element: SVGGraphicsElement): DOMMatrix {
  // `baseVal.consolidate()` would do the same, but also change the attribute.
  const matrices = Array.from(element.transform.baseVal, ({ matrix }) => matrix)
  return matrices.reduce((product, matrix) => product.multiply(matrix), new DOMMatrix())
}

/**
 * Returns the matrix that converts an element's own coordinates to those of the drawing's group. If the element is
 * outside that group, the matrix converts to the coordinates of the whole drawing.
 */
export const getMatrixToDrawingGroup = (element: Element) => combineTransforms(element, 'svgDrawingGroup')

/** Returns the matrix that converts an element's own coordinates to those of the whole drawing. */
export const getMatrixToSvg = (element: Element) => combineTransforms(element)

/** Combines the transforms of an element and its ancestors. Stops before the ancestor with the id `endId`. */
function combineTransforms(element: Element, endId?: string): DOMMatrix {
  let matrix = new DOMMatrix()
  let current: Element | null = element
  while (current instanceof SVGGraphicsElement && current.id !== endId) {
    if (current.hasAttribute('transform')) matrix = readTransform(current).multiply(matrix)
    current = current.parentElement
  }
  return matrix
}
