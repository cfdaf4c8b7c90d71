/** All icons, by the names that `data-icon` gives in the markup. They take the colour of the text around them. */
import './icons.css'
import { trustedTypesPolicy } from '../core/trustedTypes.ts'

/** Each file of `icons/` is a drawing; styles use the same files as masks. */
const drawings = import.meta.glob<string>('./icons/*.svg', { query: '?raw', import: 'default', eager: true })

/** Names that show another name's drawing. */
const sameDrawing: Record<string, string> = {
  chair: 'component',
  close: 'cancel',
  floor_dark: 'floor',
  list_dark: 'list',
}

const parsed = new Map<string, Element>()

/** A new icon; a name that nobody has drawn gives an empty one. */
export function newIcon(name: string | null): Element {
  const file = name && Object.hasOwn(sameDrawing, name) ? sameDrawing[name] : name
  let drawing = parsed.get(file ?? '')
  if (!drawing) {
    const source = drawings[`./icons/${file}.svg`] ?? '<svg xmlns="http://www.w3.org/2000/svg"/>'
    drawing = new DOMParser().parseFromString(trustedTypesPolicy.createHTML(source), 'image/svg+xml').documentElement
    drawing.setAttribute('class', 'icon')
    drawing.setAttribute('aria-hidden', 'true')
    parsed.set(file ?? '', drawing)
  }
  return document.importNode(drawing, true)
}
