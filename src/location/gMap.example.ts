import type { Example } from '../core/example.ts'
import { gMap, newGMap } from './gMap.ts'

const office = { latitude: 59.9124, longitude: 10.7389 }
const corners = [office, { latitude: 59.9068, longitude: 10.7335 }, { latitude: 59.9079, longitude: 10.7472 }]

export default {
  title: 'A map for any page',
  show(container) {
    const map = newGMap(container)
    map.style.height = '100%'
    for (const position of corners) gMap(map, 'addMarker', { position })
    gMap(map, 'addPolygon', { paths: [corners], color: '#336699' })
    gMap(map, 'zoomToAll')
  },
} satisfies Example
