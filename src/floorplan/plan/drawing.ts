/**
 * Finds the parts of the floor's drawing, and creates new ones. The server gives the parts fixed ids, which scripts
 * use, too. So a page can only show one drawing at a time.
 */

export interface Drawing {
  readonly svg: SVGSVGElement
  /** The group that contains the whole floor, and that moves when the user drags or zooms the drawing. */
  readonly group: SVGGraphicsElement
}

export const findById = <Part extends Element = SVGGraphicsElement>(id: string) =>
  document.getElementById(id) as Part | null

/** Returns undefined if no drawing is shown. */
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
    // A page's security policy may make the browser ignore `style` attributes, but not styles that a script sets.
    if (attribute === 'style') element.style.cssText = String(value)
    else element.setAttribute(attribute, String(value))
  }
  return element
}
