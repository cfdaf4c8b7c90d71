/** Where the device is: a dot on the map, in a circle that tells how exactly that is known. */
import type { MapView } from './map/mapView.ts'
import picture from './mapicon_mylocation.svg'

const icon = { url: picture, size: 16 }
const circleLook = { fillColor: 'var(--accent)', fillOpacity: 0.3, color: 'var(--surface)', opacity: 0.5, weight: 2 }

/** Follows the device for as long as the map lives. When the user or the device refuses, nothing is shown and nothing said. */
export function followOwnPosition(view: MapView, life: AbortSignal): void {
  const device = navigator.geolocation
  device?.getCurrentPosition(({ coords }) => {
    if (life.aborted) return
    const marker = view.addMarker({ position: coords, icon, title: 'Current position', zIndex: 999 })
    const circle = view.addCircle({ ...circleLook, center: coords, radius: coords.accuracy })
    const watch = device.watchPosition(({ coords }) => {
      marker.moveTo(coords)
      circle.moveTo(coords, coords.accuracy)
    })
    life.addEventListener('abort', () => device.clearWatch(watch))
  })
}
