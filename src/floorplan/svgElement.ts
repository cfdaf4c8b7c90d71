/** A new SVG element, with its attributes. */
export function newSvgElement<Name extends keyof SVGElementTagNameMap>(
  name: Name,
  attributes: Record<string, string | number> = {},
): SVGElementTagNameMap[Name] {
  const shape = document.createElementNS('http://www.w3.org/2000/svg', name)
  for (const [attribute, value] of Object.entries(attributes)) {
    // A strict page takes no style from an attribute.
    if (attribute === 'style') shape.style.cssText = String(value)
    else shape.setAttribute(attribute, String(value))
  }
  return shape
}
