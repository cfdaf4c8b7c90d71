/** Moves a Leaflet map by script, and notifies callers when the map has moved. */
import type { LatLng, Map as LeafletMap } from 'leaflet'

export type MapNotice = 'boundsChanged' | 'idle'

export interface MapMover {
  /** Returns the zoom level. During a zoom, this is the level at which the zoom will end. */
  getZoom(): number
  /** Sets the centre and the zoom level together: with two separate moves, the second would interrupt the first. */
  moveTo(center: LatLng, zoom: number): void
  /** Runs a move at once, or at the end of a running zoom, because Leaflet ignores all moves during a zoom. */
  whenNotZooming(move: () => void): void
  /** Calls the listener once, after the next move. Both notices are raised together. */
  once(notice: MapNotice, listener: () => void): void
  /** Raises `boundsChanged` and `idle` asynchronously, so that callers can subscribe after moving the map. */
  notifySoon(): void
}

export function createMapMover(map: LeafletMap): MapMover {
  /** The level at which the running zoom will end. Undefined if the map isn't zooming. */
  let targetZoom: number | undefined
  const pendingMoves: (() => void)[] = []
  const listeners: Record<MapNotice, (() => void)[]> = { boundsChanged: [], idle: [] }
  let notifyTimer: number | undefined

  function runPendingMoves() {
    while (targetZoom === undefined && pendingMoves.length > 0) pendingMoves.shift()!()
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
    once(notice, listener) {
      listeners[notice].push(listener)
    },
    notifySoon() {
      clearTimeout(notifyTimer)
      notifyTimer = window.setTimeout(() => {
        for (const listener of [...listeners.boundsChanged.splice(0), ...listeners.idle.splice(0)]) listener()
      })
    },
  }

  // Leaflet's zoom buttons and keys call `setZoom`, which does nothing during a zoom. This version queues the steps, so
  // that each quick tap counts.
  map.setZoom = zoom => {
    const step = zoom - map.getZoom()
    mover.whenNotZooming(() => mover.moveTo(map.getCenter(), map.getZoom() + step))
    return map
  }
  // Keeps the repeated events of a held key from Leaflet's listener on the document during a zoom. Otherwise their
  // steps would be queued, and the map would continue to zoom long after the key was released.
  map.on('keydown', ({ originalEvent }) => {
    if (originalEvent.repeat && targetZoom !== undefined) originalEvent.stopPropagation()
  })

  map.on('zoomanim', event => {
    targetZoom = event.zoom
  })
  map.on('zoomend', () => {
    targetZoom = undefined
  })
  map.on('moveend', () => {
    mover.notifySoon()
    runPendingMoves()
  })
  map.on('unload', () => clearTimeout(notifyTimer))
  return mover
}
