/** Moves a Leaflet map by script, and notifies callers when the map has moved. */
import type { LatLng, Map as LeafletMap } from 'leaflet'

export type MapEventName = 'boundsChanged' | 'idle'

export interface MapMover {
  /** Returns the zoom level. During a zoom, this is the level at which the zoom will end. */
  getZoom(): number
  /** Sets the centre and the zoom level together: with two separate moves, the second would interrupt the first. */
  moveTo(center: LatLng, zoom: number): void
  /** Runs a move at once, or at the end of a running zoom, because Leaflet ignores all moves during a zoom. */
  whenNotZooming(move: () => void): void
  /** Calls the listener once, after the next move. `boundsChanged` and `idle` are raised together. */
  once(eventName: MapEventName, listener: () => void): void
  /** Raises `boundsChanged` and `idle` asynchronously, so that callers can first move the map and then call `once`. */
  scheduleEvents(): void
}

export function createMapMover(map: LeafletMap): MapMover {
  /** The level at which the running zoom will end. Undefined if the map isn't zooming. */
  let targetZoom: number | undefined
  /** The moves that wait for the end of the running zoom. */
  const pendingMoves: (() => void)[] = []
  const listeners: Record<MapEventName, (() => void)[]> = { boundsChanged: [], idle: [] }
  let eventTimer: number | undefined

  const isZooming = () => targetZoom !== undefined

  function runPendingMoves() {
    while (!isZooming() && pendingMoves.length > 0) {
      const move = pendingMoves.shift()!
      move()
    }
  }

  function callListeners() {
    const currentListeners = [...listeners.boundsChanged, ...listeners.idle]
    listeners.boundsChanged = []
    listeners.idle = []
    for (const listener of currentListeners) listener()
  }

  const mover: MapMover = {
    getZoom: () => targetZoom ?? map.getZoom(),
    moveTo(center, requestedZoom) {
      const zoom = Math.round(Math.min(Math.max(requestedZoom, map.getMinZoom()), map.getMaxZoom()))
      map.setView(center, zoom)
      // An animated zoom starts only in the next frame: the map still has the previous level.
      if (map.getZoom() !== zoom) targetZoom = zoom
    },
    whenNotZooming(move) {
      pendingMoves.push(move)
      runPendingMoves()
    },
    once(eventName, listener) {
      listeners[eventName].push(listener)
    },
    scheduleEvents() {
      clearTimeout(eventTimer)
      eventTimer = window.setTimeout(callListeners)
    },
  }
  queueZoomSteps(map, mover)
  ignoreRepeatedKeysDuringZoom(map, isZooming)

  map.on('zoomanim', event => {
    targetZoom = event.zoom
  })
  map.on('zoomend', () => {
    targetZoom = undefined
  })
  map.on('moveend', () => {
    mover.scheduleEvents()
    runPendingMoves()
  })
  map.on('unload', () => clearTimeout(eventTimer))
  return mover
}

/**
 * Replaces Leaflet's `setZoom`, which ignores calls during a zoom. Leaflet calls it for its zoom buttons and zoom keys.
 * With this version, several quick taps or key presses zoom by as many levels.
 */
function queueZoomSteps(map: LeafletMap, { whenNotZooming, moveTo }: MapMover): void {
  map.setZoom = requestedZoom => {
    const step = requestedZoom - map.getZoom()
    whenNotZooming(() => moveTo(map.getCenter(), map.getZoom() + step))
    return map
  }
}

/**
 * Makes Leaflet ignore the repeated events of a held key during a zoom. Otherwise, the zoom steps would be queued, and
 * the map would continue to zoom long after the key was released.
 */
function ignoreRepeatedKeysDuringZoom(map: LeafletMap, isZooming: () => boolean): void {
  map.on('keydown', ({ originalEvent }) => {
    // Leaflet's own listener for keys is on the document, and doesn't receive events that are stopped here.
    if (originalEvent.repeat && isZooming()) originalEvent.stopPropagation()
  })
}
