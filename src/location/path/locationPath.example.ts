import { newElementWithRole } from '../../components/elements.ts'
import { pageHeader } from '../../components/frame/pageHeader.ts'
import type { Example } from '../../core/example.ts'
import './locationPath.ts'
import { type PathItem, showPath } from './locationPathItem.ts'

const createPathItem = ([icon, label]: string[]): PathItem => ({ icon, label: label!, entity: {} })
const path = [
  ['navigation', 'By town'],
  ['navigationFolder', 'North shore'],
  ['navigationFolder', 'Fjordvik'],
  ['building', 'Harbour House'],
  ['floor', 'Floor 2'],
].map(createPathItem)

export default {
  title: "The path in a page's header",
  show(container) {
    const strip = newElementWithRole('locationPath')
    const header = newElementWithRole('pageHeader')
    header.append(strip)
    container.append(header)
    pageHeader(header, 'init')
    showPath(strip, path)
  },
} satisfies Example
