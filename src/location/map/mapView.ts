/**
 * A map with markers, shapes and an info box. Leaflet stays behind this folder: pages import it when they show a map, and
 * its style sheet comes with it.
 */
import 'leaflet/dist/leaflet.css'
import './mapView.css'
import {
  circle,
  control,
  type LatLng,
  latLngBounds,
  map as newMap,
  type PathOptions,
  point,
  polygon,
  tileLayer,
} from 'leaflet'
import { built } from '../../platform/built.ts'
import { createInfoBox } from './infoBox.ts'
import { createMarkerCanvas, type Marker, type MarkerIcon } from './markerCanvas.ts'
import pin from './pin.svg'
import { type Position, placeOf } from './position.ts'

export interface MapOptions {
  center?: Position
  zoom?: number
  /** Whether the controls are shown that have no setting of their own. */
  defaultControls?: boolean
  zoomControl?: boolean
  scaleControl?: boolean
  // No free map offers what the rest asks for: it stays without effect.
  mapType?: 'road'
  panControl?: boolean
  mapTypeControl?: boolean
  streetViewControl?: boolean
  overviewMapControl?: boolean
}

/** How the app's maps start. */
export const defaultMapOptions: MapOptions = {
  center: { latitude: 0, longitude: 0 },
  zoom: 9,
  mapType: 'road',
  defaultControls: false,
  panControl: true,
  zoomControl: true,
  mapTypeControl: true,
  scaleControl: false,
  streetViewControl: true,
  overviewMapControl: true,
}

export type MarkerOptions = Partial<Marker> & { position: Position }

export interface MapMarker extends Marker {
  moveTo(position: Position): void
  remove(): void
}

type Look = Pick<PathOptions, 'color' | 'weight' | 'opacity' | 'fillColor' | 'fillOpacity'>

export interface PolygonOptions extends Look {
  /** The outline, then the holes. */
  paths?: Position[][]
}

export interface MapPolygon extends PolygonOptions {
  remove(): void
}

export interface CircleOptions extends Look {
  center: Position
  /** In metres. */
  radius: number
}

/** The map's pictures end at this zoom level; closer views stretch them. */
export const closestPictures = 19
const closestZoom = 22

/** Room around what is brought into view, so that markers at its edges are seen whole. */
const fitPadding = 28
const bothPaddings = point(2 * fitPadding, 2 * fitPadding)

const pinIcon: MarkerIcon = { url: pin, size: 32 }

export type MapView = ReturnType<typeof createMapView>

export function createMapView(element: HTMLElement, options: MapOptions = {}) {
  const { center = { latitude: 0, longitude: 0 }, zoom = 0, defaultControls = true } = options
  const map = newMap(element, {
    center: placeOf(center),
    zoom,
    maxZoom: closestZoom,
    // The element's size is watched below.
    trackResize: false,
    zoomControl: options.zoomControl ?? defaultControls,
  })
  map.attributionControl.setPrefix(false)
  if (options.scaleControl) control.scale().addTo(map)
  const { mapTiles, mapAttribution: attribution } = built
  tileLayer(mapTiles, { attribution, maxNativeZoom: closestPictures, maxZoom: closestZoom }).addTo(map)

  const resizes = new ResizeObserver(() => map.invalidateSize())
  resizes.observe(element)

  // While a zoom is on its way, Leaflet ignores every other move: those wait for its end.
  let zoomAhead: number | undefined
  const waiting: (() => void)[] = []
  function whenStill(move: () => void) {
    waiting.push(move)
    goOn()
  }
  function goOn() {
    while (zoomAhead === undefined && waiting.length > 0) waiting.shift()!()
  }
  map.on('zoomanim', event => {
    zoomAhead = event.zoom
  })
  map.on('zoomend', () => {
    zoomAhead = undefined
  })
  map.on('moveend', goOn)

  function show(position: LatLng, wantedZoom: number) {
    const zoom = Math.round(Math.min(Math.max(wantedZoom, 0), closestZoom))
    map.setView(position, zoom)
    // A zoom that is shown on its way begins with the next frame.
    if (map.getZoom() !== zoom) zoomAhead = zoom
  }

  const listeners: Record<'boundsChanged' | 'idle', (() => void)[]> = { boundsChanged: [], idle: [] }
  let announcement: number | undefined
  /** Tells later that the map has come to rest, so that whoever moves it can ask for the notice afterwards. */
  function announceRest() {
    clearTimeout(announcement)
    announcement = window.setTimeout(() => {
      for (const listener of [...listeners.boundsChanged.splice(0), ...listeners.idle.splice(0)]) listener()
    })
  }
  map.on('moveend', announceRest)

  const markers = createMarkerCanvas(map)
  map.on('click', event => markers.find(event.containerPoint)?.onTap?.())
  map.on('mousemove', event => {
    const marker = markers.find(event.containerPoint)
    element.style.cursor = marker ? 'pointer' : ''
    element.title = marker?.title ?? ''
  })

  return {
    getZoom: () => zoomAhead ?? map.getZoom(),
    setZoom: (zoom: number) => whenStill(() => show(map.getCenter(), zoom)),
    setCenter: (position: Position) => whenStill(() => show(placeOf(position), map.getZoom())),
    /** Centre and zoom level in one move: a second one would stop the first half-way. */
    setView: (position: Position, zoom: number) => whenStill(() => show(placeOf(position), zoom)),

    /** Shows the area that holds all positions. Without any the view stays. */
    fit(positions: Position[], { maxZoom = closestZoom } = {}) {
      if (positions.length === 0) return announceRest()
      whenStill(() => {
        const area = latLngBounds(positions.map(placeOf))
        const zoom = Math.min(map.getBoundsZoom(area, false, bothPaddings), maxZoom)
        const [corner, oppositeCorner] = [
          map.project(area.getNorthWest(), zoom),
          map.project(area.getSouthEast(), zoom),
        ]
        show(map.unproject(corner.add(oppositeCorner).divideBy(2), zoom), zoom)
      })
    },

    /** Calls back once, when the map next shows another part of the earth, or has next come to rest. */
    once(notice: keyof typeof listeners, listener: () => void) {
      listeners[notice].push(listener)
    },

    addMarker(options: MarkerOptions): MapMarker {
      const marker: MapMarker = {
        icon: pinIcon,
        visible: true,
        ...options,
        moveTo(position) {
          marker.position = position
          markers.put(marker)
        },
        remove: () => markers.remove(marker),
      }
      markers.put(marker)
      return marker
    },

    addPolygon(options: PolygonOptions): MapPolygon {
      const { paths = [], ...look } = options
      const rings = paths.map(path => path.map(placeOf))
      const shape = polygon(rings, { ...look, interactive: false }).addTo(map)
      return { ...options, remove: () => shape.remove() }
    },

    addCircle({ center, radius, ...look }: CircleOptions) {
      const shape = circle(placeOf(center), { ...look, radius, interactive: false }).addTo(map)
      return {
        moveTo: (position: Position, radius: number) => shape.setLatLng(placeOf(position)).setRadius(radius),
      }
    },

    createInfoBox: () => createInfoBox(map, whenStill),

    destroy() {
      resizes.disconnect()
      clearTimeout(announcement)
      map.remove()
    },
  }
}
