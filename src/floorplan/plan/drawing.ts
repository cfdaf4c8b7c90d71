/**
 * Finds the elements of a floor's drawing, and creates new ones. The drawings of all floors use the same ids, which
 * scripts also rely on. Therefore, a page can only contain one drawing at a time.
 */

export interface Drawing {
  readonly svg: SVGSVGElement
  /** The group that contains the whole floor. It is moved and scaled when the user drags or zooms the drawing. */
  readonly group: SVGGraphicsElement
}

export const findById = <Part extends Element = SVGGraphicsElement>(id: string) =>
  document.getElementById(id) as Part | null

export function findDrawing(): Drawing | undefined {
  const svg = findById<SVGSVGElement>('svgDrawing')
  const group = findById('svgDrawingGroup')
  return svg && group ? { svg, group } : undefined
}

export function setGroupVisible(id: string, isVisible: boolean): void {
  findById(id)?.style.setProperty('display', isVisible ? '' : 'none')
}

export function newSvgElement<Name extends keyof SVGElementTagNameMap>(
  name: Name,
  attributes: Record<string, string | number> = {},
): SVGElementTagNameMap[Name] {
  const element = document.createElementNS('http://www.w3.org/2000/svg', name)
  for (const [attribute, value] of Object.entries(attributes)) {
    // The page's content security policy may forbid `style` attributes, but always allows scripts to set styles.
    if (attribute === 'style') element.style.cssText = String(value)
    else element.setAttribute(attribute, String(value))
  }
  return element
}
