/** The app's icons. `data-icon` in the markup gives their names, and each takes the colour of the text around it. */
import './icons.css'
import { trustedTypesPolicy } from '../core/trustedTypes.ts'

/** The source of every icon in `icons/`, by file name. Style sheets use the same files as masks. */
const iconSources = import.meta.glob<string>('./icons/*.svg', { query: '?raw', import: 'default', eager: true })

/** Icons that look the same as another one, and the name of that one. */
const aliases = new Map([
  ['chair', 'component'],
  ['close', 'cancel'],
  ['floor_dark', 'floor'],
  ['list_dark', 'list'],
])

const parsedIcons = new Map<string, Element>()

/** Creates the icon with this name. For an unknown name, it is empty. */
export function newIcon(name: string | null): Element {
  const fileName = aliases.get(name ?? '') ?? name ?? ''
  let parsedIcon = parsedIcons.get(fileName)
  if (!parsedIcon) {
    parsedIcon = parseIcon(fileName)
    parsedIcons.set(fileName, parsedIcon)
  }
  return document.importNode(parsedIcon, true)
}

function parseIcon(fileName: string): Element {
  const source = iconSources[`./icons/${fileName}.svg`] ?? '<svg xmlns="http://www.w3.org/2000/svg"/>'
  const svg = new DOMParser().parseFromString(trustedTypesPolicy.createHTML(source), 'image/svg+xml').documentElement
  svg.setAttribute('class', 'icon')
  svg.setAttribute('aria-hidden', 'true')
  return svg
}
