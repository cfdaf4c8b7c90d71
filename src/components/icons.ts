/** The app's icons. The markup refers to them by name, in `data-icon`. An icon has the colour of the text around it. */
import './icons.css'
import { trustedTypesPolicy } from '../core/trustedTypes.ts'

/** The source of every icon in `icons/`, by file name. Style sheets use the same files as masks. */
const iconSources = import.meta.glob<string>('./icons/*.svg', { query: '?raw', import: 'default', eager: true })

/** Additional names for some icons, each with the name of the icon's file. */
const aliases = new Map([
  ['chair', 'component'],
  ['close', 'cancel'],
  ['floor_dark', 'floor'],
  ['list_dark', 'list'],
])

const parsedIcons = new Map<string, Element>()

/** Creates the icon with this name. If the name is unknown, the icon is empty. */
export function newIcon(name: string | null): Element {
  const iconName = name ?? ''
  const fileName = aliases.get(iconName) ?? iconName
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
