/** Moves a Leaflet map by script, and tells when it has come to rest. */
import type { LatLng, Map as LeafletMap } from 'leaflet'

export type Notice = 'boundsChanged' | 'idle'

export interface Moves {
  /** The zoom level; while the map zooms, the one that it goes to. */
  getZoom(): number
  /** Centre and zoom level in one: the second of two moves would stop the first half-way. */
  show(center: LatLng, zoom: number): void
  /** Runs a move at once, or after a zoom that is on its way: Leaflet ignores all others until that ends. */
  whenStill(move: () => void): void
  /** Calls back once, when the map next shows another part of the earth, or has next come to rest. */
  once(notice: Notice, listener: () => void): void
  /** Tells of the map's rest later, so that who has moved it can ask for the notice afterwards. */
  announceRest(): void
}

export function movesOf(map: LeafletMap): Moves {
  let zoomAhead: number | undefined
  const waiting: (() => void)[] = []
  const listeners: Record<Notice, (() => void)[]> = { boundsChanged: [], idle: [] }
  let announcement: number | undefined

  function goOn() {
    while (zoomAhead === undefined && waiting.length > 0) waiting.shift()!()
  }

  const moves: Moves = {
    getZoom: () => zoomAhead ?? map.getZoom(),
    show(center, wantedZoom) {
      const zoom = Math.round(Math.min(Math.max(wantedZoom, map.getMinZoom()), map.getMaxZoom()))
      map.setView(center, zoom)
      // A zoom that is shown on its way begins with the next frame.
      if (map.getZoom() !== zoom) zoomAhead = zoom
    },
    whenStill(move) {
      waiting.push(move)
      goOn()
    },
    once(notice, listener) {
      listeners[notice].push(listener)
    },
    announceRest() {
      clearTimeout(announcement)
      announcement = window.setTimeout(() => {
        for (const listener of [...listeners.boundsChanged.splice(0), ...listeners.idle.splice(0)]) listener()
      })
    },
  }

  // For the library's own buttons and keys, whose every step counts. It would forget those that come while the map zooms.
  map.setZoom = zoom => {
    const step = zoom - map.getZoom()
    moves.whenStill(() => moves.show(map.getCenter(), map.getZoom() + step))
    return map
  }
  // A held key would pile up steps, and the map would zoom on long after its release.
  map.on('keydown', ({ originalEvent }) => {
    if (originalEvent.repeat && zoomAhead !== undefined) originalEvent.stopPropagation()
  })

  map.on('zoomanim', event => {
    zoomAhead = event.zoom
  })
  map.on('zoomend', () => {
    zoomAhead = undefined
  })
  map.on('moveend', () => {
    moves.announceRest()
    goOn()
  })
  map.on('unload', () => clearTimeout(announcement))
  return moves
}
