/**
 * A map for any page. It stores the markers and polygons that scripts add, and can move the view to them. Importing
 * this file loads the map library.
 */
import { registerComponent } from '../core/component.ts'
import { componentState } from '../core/componentState.ts'
import {
  createMapView,
  defaultMapOptions,
  type MapMarker,
  type MapOptions,
  type MapPolygon,
  type MapView,
  type MarkerOptions,
  maxTileZoom,
  type PolygonOptions,
} from './map/mapView.ts'
import { isValidPosition, type Position } from './map/position.ts'

export interface GMapOptions {
  /** Used instead of `defaultMapOptions`, not merged with them: missing fields have the defaults of `createMapView`. */
  mapOptions?: MapOptions
}

interface TargetMap {
  /** The map on which the marker or polygon is shown. The default is the element's own map. */
  map?: MapView
}

interface Contents {
  map: MapView
  markers: MapMarker[]
  polygons: MapPolygon[]
}

/** Zoom levels at which the map shows roughly a district, or only a neighbourhood. */
const districtZoom = 14
const neighbourhoodZoom = 15

const { initState, stateOf: contentsOf } = componentState<Contents>('gMap')

/**
 * Returns the valid positions of the visible markers. Only `visible: true` counts as visible, not other truthy values.
 */
function visiblePositionsOf(markers: MapMarker[]): Position[] {
  const visibleMarkers = markers.filter(marker => marker.visible === true)
  return visibleMarkers.map(marker => marker.position).filter(isValidPosition)
}

/** The first path of a polygon is its outline. The others are holes in it. */
const outlinePositionsOf = (polygons: MapPolygon[]) => polygons.flatMap(({ paths }) => paths?.[0] ?? [])

const setZoomWhenIdle = (map: MapView, zoom: number) => map.once('idle', () => map.setZoom(zoom))

export const gMap = registerComponent(
  'gMap',
  {
    init(element, { mapOptions = defaultMapOptions }: GMapOptions = {}) {
      element.setAttribute('data-role', 'gMap')
      initState(element, signal => {
        const map = createMapView(element, mapOptions)
        signal.addEventListener('abort', () => map.destroy())
        return { map, markers: [], polygons: [] }
      })
    },
    centerAndZoom(element, position?: Position, zoom?: number) {
      const { map } = contentsOf(element)
      if (isValidPosition(position)) map.setView(position, zoom ?? map.getZoom())
      else if (zoom !== undefined && zoom !== map.getZoom()) map.setZoom(zoom)
    },
    addMarker(element, { map, ...settings }: MarkerOptions & TargetMap, callback?: (marker: MapMarker) => void) {
      const contents = contentsOf(element)
      const marker = (map ?? contents.map).addMarker(settings)
      contents.markers.push(marker)
      if (typeof callback === 'function') callback(marker)
    },
    addPolygon(element, { map, ...settings }: PolygonOptions & TargetMap, callback?: (polygon: MapPolygon) => void) {
      const contents = contentsOf(element)
      const polygon = (map ?? contents.map).addPolygon(settings)
      contents.polygons.push(polygon)
      if (typeof callback === 'function') callback(polygon)
    },
    /** Removes everything from the map. Lists that `getMarkers` and `getPolygons` returned earlier don't change. */
    clearMarkersAndPolygons(element) {
      const contents = contentsOf(element)
      for (const markerOrPolygon of [...contents.markers, ...contents.polygons]) markerOrPolygon.remove()
      contents.markers = []
      contents.polygons = []
    },
    fitMarker(element, marker: MapMarker, dontChangeZoomLevel?: boolean) {
      const { map } = contentsOf(element)
      const zoom = map.getZoom()
      map.fit(visiblePositionsOf([marker]))
      if (dontChangeZoomLevel === true) setZoomWhenIdle(map, zoom)
    },
    /** Shows all markers. Without `dontChangeZoomLevel`, the view isn't closer than `districtZoom`. */
    fitAllMarkers(element, dontChangeZoomLevel?: boolean) {
      const { map, markers } = contentsOf(element)
      if (markers.length === 0) return
      const zoom = map.getZoom()
      map.fit(visiblePositionsOf(markers))
      if (dontChangeZoomLevel === true) setZoomWhenIdle(map, zoom)
      else if (map.getZoom() > districtZoom) setZoomWhenIdle(map, districtZoom)
    },
    /**
     * Shows all markers and polygons. If there are only markers, and they are so close together that the tiles would be
     * enlarged, the map shows the whole neighbourhood instead.
     */
    zoomToAll(element, dontChangeZoomLevel?: boolean) {
      const { map, markers, polygons } = contentsOf(element)
      const zoom = map.getZoom()
      if (markers.length > 0 || polygons.length > 0) {
        map.fit([...visiblePositionsOf(markers), ...outlinePositionsOf(polygons)])
        if (dontChangeZoomLevel === true) setZoomWhenIdle(map, zoom)
      }
      const isTooClose = map.getZoom() > maxTileZoom && polygons.length === 0
      if (isTooClose) map.once('boundsChanged', () => map.setZoom(neighbourhoodZoom))
    },
  },
  {
    getMapObject: element => contentsOf(element).map,
    getMarkers: element => contentsOf(element).markers,
    getPolygons: element => contentsOf(element).polygons,
  },
  { runInit: 'always', destroy: false },
)

/** Adds a map in a new element at the end of the parent. The page's styles have to give the element a size. */
export function newGMap(parent: HTMLElement, options?: GMapOptions): HTMLElement {
  const element = document.createElement('div')
  parent.append(element)
  gMap(element, 'init', options)
  return element
}
