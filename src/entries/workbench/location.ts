/** Examples of the breadcrumb, and of the map that any page can have. */
import '../../location/path/locationPath.ts'
import { type PathItem, showPath } from '../../location/path/locationPathItem.ts'

const itemOf = ([icon, label]: string[]): PathItem => ({ icon, label: label!, entity: {} })
const path = [
  ['navigation', 'By town'],
  ['navigationFolder', 'North shore'],
  ['navigationFolder', 'Fjordvik'],
  ['building', 'Harbour House'],
  ['floor', 'Floor 2'],
].map(itemOf)

const house = { latitude: 59.9124, longitude: 10.7389 }
const quay = [house, { latitude: 59.9068, longitude: 10.7335 }, { latitude: 59.9079, longitude: 10.7472 }]

export async function showLocation(strip: HTMLElement, map: HTMLElement): Promise<void> {
  showPath(strip, path)
  const { gMap } = await import('../../location/gMap.ts')
  gMap(map)
  for (const position of quay) gMap(map, 'addMarker', { position })
  gMap(map, 'addPolygon', { paths: [quay], color: '#336699' })
  gMap(map, 'zoomToAll')
}
