/**
 * A map with markers, shapes and an info box. Only this folder uses Leaflet, the library that draws the map. Importing
 * this file loads Leaflet's scripts and styles, so pages that may not need a map import it dynamically.
 */
import { openOutsideApp } from '../../components/markup.ts'
import { prefersReducedMotion } from '../../core/browser.ts'
import { locale } from '../../core/locale.ts'
import './libraryMarkup.ts'
import 'leaflet/dist/leaflet.css'
import './mapView.css'
import {
  circle,
  control,
  type LatLng,
  type Map as LeafletMap,
  latLngBounds,
  map as newMap,
  type PathOptions,
  point,
  polygon,
  tileLayer,
} from 'leaflet'
import { buildSettings } from '../../platform/buildSettings.ts'
import { toLatLng } from './latLng.ts'
import { createMapMover } from './mapMover.ts'
import { createMarkerCanvas, type Marker, type MarkerCanvas } from './markerCanvas.ts'
import type { MarkerIcon } from './markerSprites.ts'
import pinImage from './pin.svg'
import { createPlaceBox } from './placeBox.ts'
import type { Position } from './position.ts'

export interface MapOptions {
  center?: Position
  zoom?: number
  /** Whether the map has zoom buttons if `zoomControl` isn't set. The default is true. */
  defaultControls?: boolean
  zoomControl?: boolean
  scaleControl?: boolean
  // The following options are accepted, but have no effect: Leaflet has no such features.
  mapType?: 'road'
  panControl?: boolean
  mapTypeControl?: boolean
  streetViewControl?: boolean
  overviewMapControl?: boolean
}

/** The options of the map of buildings, and of maps that scripts create without options. */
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

type ShapeStyle = Pick<PathOptions, 'color' | 'weight' | 'opacity' | 'fillColor' | 'fillOpacity'>

export interface PolygonOptions extends ShapeStyle {
  /** The outline, followed by the outlines of the holes. */
  paths?: Position[][]
}

export interface MapPolygon extends PolygonOptions {
  remove(): void
}

export interface CircleOptions extends ShapeStyle {
  center: Position
  /** The radius in metres. */
  radius: number
}

/** The closest zoom level that has tiles of its own. Closer views enlarge these tiles. */
export const maxTileZoom = 19
const maxMapZoom = 22

/** The margin in pixels around positions that are brought into view. Makes markers at the edges completely visible. */
const fitPadding = 28
const totalFitPadding = point(2 * fitPadding, 2 * fitPadding)

const defaultIcon: MarkerIcon = { url: pinImage, size: 32 }

export type MapView = ReturnType<typeof createMapView>

export function createMapView(element: HTMLElement, options: MapOptions = {}) {
  const map = createMap(element, options)
  const markerCanvas = createMarkerCanvas(map)
  handleMarkerTaps(map, markerCanvas)
  showMarkerTooltips(map, markerCanvas)
  const { getZoom, moveTo, whenNotZooming, once, scheduleEvents } = createMapMover(map)
  // Adds the tiles after callers have moved the new map, so that it doesn't load the tiles of its initial view.
  once('idle', () => addTileLayer(map))
  scheduleEvents()
  const lifetime = new AbortController()
  map.on('unload', () => lifetime.abort())
  window.addEventListener('online', reloadFailedTiles, { signal: lifetime.signal })
  window.addEventListener('visibilitychange', reloadFailedTiles, { signal: lifetime.signal })

  /** Repeats failed requests for tiles, which Leaflet never does. Does nothing while the page is hidden. */
  function reloadFailedTiles() {
    if (document.hidden) return
    for (const tile of element.querySelectorAll<HTMLImageElement>('.leaflet-tile')) {
      const hasFailed = tile.complete && tile.naturalWidth === 0
      if (hasFailed) tile.setAttribute('src', tile.src)
    }
  }

  return {
    getZoom,
    once,
    reloadFailedTiles,
    setZoom: (zoom: number) => whenNotZooming(() => moveTo(map.getCenter(), zoom)),
    setView: (position: Position, zoom: number) => whenNotZooming(() => moveTo(toLatLng(position), zoom)),

    /** Returns a function that tells whether a position is in the area that the map shows now. */
    createInViewTest(): (position: Position) => boolean {
      const visibleArea = map.getBounds()
      return position => visibleArea.contains(toLatLng(position))
    },

    /** Moves the view so that it shows all positions. Without positions, the view doesn't change. */
    fit(positions: Position[], { maxZoom = maxMapZoom } = {}) {
      if (positions.length === 0) return scheduleEvents()
      whenNotZooming(() => {
        // Measures the element again: the page may just have changed its size.
        map.invalidateSize()
        const { center, zoom } = viewThatFits(map, positions, maxZoom)
        moveTo(center, zoom)
      })
    },

    addMarker(options: MarkerOptions): MapMarker {
      const marker: MapMarker = {
        icon: defaultIcon,
        visible: true,
        ...options,
        moveTo(position) {
          marker.position = position
          markerCanvas.addOrUpdate(marker)
        },
        remove: () => markerCanvas.remove(marker),
      }
      markerCanvas.addOrUpdate(marker)
      return marker
    },

    addPolygon(options: PolygonOptions): MapPolygon {
      const { paths = [], ...style } = options
      const outlines = paths.map(path => path.map(toLatLng))
      const shape = polygon(outlines, { ...style, interactive: false }).addTo(map)
      return { ...options, remove: () => shape.remove() }
    },

    addCircle({ center, radius, ...style }: CircleOptions) {
      const shape = circle(toLatLng(center), { ...style, radius, interactive: false }).addTo(map)
      return {
        moveTo: (position: Position, newRadius: number) => shape.setLatLng(toLatLng(position)).setRadius(newRadius),
      }
    },

    createPlaceBox: () => createPlaceBox(map, whenNotZooming),

    destroy() {
      // Marks a running zoom as ended. Otherwise, Leaflet would finish it on the removed map.
      Object.assign(map, { _animatingZoom: false })
      map.remove()
    },
  }
}

function createMap(element: HTMLElement, options: MapOptions): LeafletMap {
  const { center = { latitude: 0, longitude: 0 }, zoom = 0, defaultControls = true } = options
  const map = newMap(element, {
    center: toLatLng(center),
    zoom,
    maxZoom: maxMapZoom,
    zoomAnimation: !prefersReducedMotion(),
    zoomControl: false,
    // Leaflet itself would only notice when the window's size changes. `followElementSize` also reports other changes.
    trackResize: false,
  })
  const labels = locale.msgMobileCommon.screenReader
  element.role = 'region'
  element.ariaLabel = labels.map
  map.attributionControl.setPrefix(false)
  const hasZoomButtons = options.zoomControl ?? defaultControls
  if (hasZoomButtons) control.zoom({ zoomInTitle: labels.zoomIn, zoomOutTitle: labels.zoomOut }).addTo(map)
  if (options.scaleControl) control.scale().addTo(map)
  followElementSize(map)
  return map
}

/** Notifies Leaflet when the size of the map's element has changed. */
function followElementSize(map: LeafletMap): void {
  const resizes = new ResizeObserver(() => map.invalidateSize())
  resizes.observe(map.getContainer())
  map.on('unload', () => resizes.disconnect())
}

/** Calls `onTap` of the tapped marker, which is the nearest one with this callback. */
function handleMarkerTaps(map: LeafletMap, markerCanvas: MarkerCanvas): void {
  map.on('click', event => {
    const tappedMarker = markerCanvas.markersNear(event.containerPoint).find(marker => marker.onTap)
    tappedMarker?.onTap?.()
  })
}

/** Shows the tooltip of the marker under the mouse, and a pointer as the cursor if the marker can be tapped. */
function showMarkerTooltips(map: LeafletMap, markerCanvas: MarkerCanvas): void {
  const element = map.getContainer()
  map.on('mousemove', event => {
    const [nearestMarker] = markerCanvas.markersNear(event.containerPoint)
    element.style.cursor = nearestMarker?.onTap ? 'pointer' : ''
    element.title = nearestMarker?.title ?? ''
  })
}

/** Returns the centre and the closest zoom level at which the map shows all positions. */
function viewThatFits(map: LeafletMap, positions: Position[], maxZoom: number): { center: LatLng; zoom: number } {
  const area = latLngBounds(positions.map(toLatLng))
  const zoom = Math.min(map.getBoundsZoom(area, false, totalFitPadding), maxZoom)
  const topLeft = map.project(area.getNorthWest(), zoom)
  const bottomRight = map.project(area.getSouthEast(), zoom)
  return { center: map.unproject(topLeft.add(bottomRight).divideBy(2), zoom), zoom }
}

function addTileLayer(map: LeafletMap): void {
  const { mapTiles, mapAttribution: attribution } = buildSettings
  tileLayer(mapTiles, { attribution, maxNativeZoom: maxTileZoom, maxZoom: maxMapZoom }).addTo(map)
  map.attributionControl.getContainer()!.querySelectorAll('a').forEach(openOutsideApp)
}
