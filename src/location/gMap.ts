/**
 * A map for any page that wants one: it keeps the markers and polygons that the page adds, and brings them into view. The
 * map's own scripts come with this file: import it late.
 */
import { registerComponent } from '../core/component.ts'
import { kept } from '../core/kept.ts'
import {
  createMapView,
  defaultMapOptions,
  type MapMarker,
  type MapOptions,
  type MapPolygon,
  type MapView,
  type MarkerOptions,
  type PolygonOptions,
} from './map/mapView.ts'
import { isOnEarth, type Position } from './map/position.ts'

export interface GMapOptions {
  /** Takes the place of all usual settings: what it leaves out is as the map itself has it. */
  mapOptions?: MapOptions
}

/** Puts a marker or polygon on another map than the element's own. */
interface Elsewhere {
  map?: MapView
}

interface Contents {
  map: MapView
  markers: MapMarker[]
  polygons: MapPolygon[]
}

const { start, of: contentsOf } = kept<Contents>('gMap')

/** Markers that are not plainly visible don't count. */
function positionsOf(markers: MapMarker[]): Position[] {
  const visible = markers.filter(marker => marker.visible === true)
  return visible.map(marker => marker.position).filter(isOnEarth)
}

const keepZoom = (map: MapView, zoom: number) => map.once('idle', () => map.setZoom(zoom))

export const gMap = registerComponent(
  'gMap',
  {
    init(element, { mapOptions = defaultMapOptions }: GMapOptions = {}) {
      element.setAttribute('data-role', 'gMap')
      start(element, life => {
        const map = createMapView(element, mapOptions)
        life.addEventListener('abort', () => map.destroy())
        return { map, markers: [], polygons: [] }
      })
    },
    centerAndZoom(element, position?: Position, zoom?: number) {
      const { map } = contentsOf(element)
      if (isOnEarth(position)) map.setView(position, zoom ?? map.getZoom())
      else if (zoom !== undefined && zoom !== map.getZoom()) map.setZoom(zoom)
    },
    addMarker(element, { map, ...settings }: MarkerOptions & Elsewhere, callback?: (marker: MapMarker) => void) {
      const own = contentsOf(element)
      const marker = (map ?? own.map).addMarker(settings)
      own.markers.push(marker)
      if (typeof callback === 'function') callback(marker)
    },
    addPolygon(element, { map, ...settings }: PolygonOptions & Elsewhere, callback?: (polygon: MapPolygon) => void) {
      const own = contentsOf(element)
      const polygon = (map ?? own.map).addPolygon(settings)
      own.polygons.push(polygon)
      if (typeof callback === 'function') callback(polygon)
    },
    /** Lists that were handed out before keep what they hold. */
    clearMarkersAndPolygons(element) {
      const own = contentsOf(element)
      for (const shown of [...own.markers, ...own.polygons]) shown.remove()
      Object.assign(own, { markers: [], polygons: [] })
    },
    fitMarker(element, marker: MapMarker, dontChangeZoomLevel?: boolean) {
      const { map } = contentsOf(element)
      const zoom = map.getZoom()
      map.fit(positionsOf([marker]))
      if (dontChangeZoomLevel === true) keepZoom(map, zoom)
    },
    /** Shows all markers, from no nearer than a district. */
    fitAllMarkers(element, dontChangeZoomLevel?: boolean) {
      const { map, markers } = contentsOf(element)
      if (markers.length === 0) return
      const zoom = map.getZoom()
      map.fit(positionsOf(markers))
      if (dontChangeZoomLevel === true) keepZoom(map, zoom)
      else if (map.getZoom() > 14) keepZoom(map, 14)
    },
    /** Shows all markers and polygons. Markers alone are never seen from nearer than the map's pictures go. */
    zoomToAll(element, dontChangeZoomLevel?: boolean) {
      const { map, markers, polygons } = contentsOf(element)
      const zoom = map.getZoom()
      if (markers.length > 0 || polygons.length > 0) {
        map.fit([...positionsOf(markers), ...polygons.flatMap(({ paths }) => paths?.[0] ?? [])])
        if (dontChangeZoomLevel === true) keepZoom(map, zoom)
      }
      if (map.getZoom() > 19 && polygons.length === 0) map.once('boundsChanged', () => map.setZoom(15))
    },
  },
  {
    getMapObject: element => contentsOf(element).map,
    getMarkers: element => contentsOf(element).markers,
    getPolygons: element => contentsOf(element).polygons,
  },
  { setUp: 'always', destroy: false },
)

/** A map in a new element at the end of the parent. The page's styles give it its size. */
export function newGMap(parent: HTMLElement, options?: GMapOptions): HTMLElement {
  const element = document.createElement('div')
  parent.append(element)
  gMap(element, options)
  return element
}
