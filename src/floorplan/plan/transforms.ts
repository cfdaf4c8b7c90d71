/** Reads how the parts of a drawing are moved, turned and scaled by their `transform` attributes. */

/** Returns the matrix of an element's own `transform` attribute. */
export function readTransform(element: SVGGraphicsElement): DOMMatrix {
  // The browser's own matrices are less exact. They are only used for other transforms than a single matrix.
  return parseMatrix(element.getAttribute('transform') ?? '') ?? multiplyTransforms(element)
}

/** Parses an attribute such as `matrix(1 0 0 1 5 5)`. Returns undefined for anything else. */
function parseMatrix(transform: string): DOMMatrix | undefined {
  const numberList = /^matrix\(([^()]+)\)$/.exec(transform)?.[1]
  const numbers = numberList?.trim().split(/[\s,]+/)
  const values = numbers?.map(Number)
  const isMatrix = values?.length === 6 && !values.some(Number.isNaN)
  return isMatrix ? new DOMMatrix(values) : undefined
}

function multiplyTransforms(element: SVGGraphicsElement): DOMMatrix {
  // `baseVal.consolidate()` would do the same, but also change the attribute.
  const matrices = Array.from(element.transform.baseVal, ({ matrix }) => matrix)
  return matrices.reduce((product, matrix) => product.multiply(matrix), new DOMMatrix())
}

/**
 * Returns the matrix from an element's own coordinates to those of the drawing's group, including the transforms of all
 * groups between them. For an element outside that group, returns the matrix to the coordinates of the drawing.
 */
export function matrixToDrawingGroup(element: Element): DOMMatrix {
  let matrix = new DOMMatrix()
  let current: Element | null = element
  while (current instanceof SVGGraphicsElement && current.id !== 'svgDrawingGroup') {
    if (current.hasAttribute('transform')) matrix = readTransform(current).multiply(matrix)
    current = current.parentElement
  }
  return matrix
}
