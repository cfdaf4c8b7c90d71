/** Shows the device's position on the map: a dot within a circle whose radius is the accuracy. */
import type { MapView } from './map/mapView.ts'
import dotImage from './mapicon_mylocation.svg'

const icon = { url: dotImage, size: 16 }
const circleStyle = { fillColor: 'var(--accent)', fillOpacity: 0.3, color: 'var(--surface)', opacity: 0.5, weight: 2 }

/**
 * Shows the device's position and keeps it up to date until the map's lifetime ends. Shows nothing, not even an error,
 * if the user or the device refuses.
 */
export function showDevicePosition(view: MapView, signal: AbortSignal): void {
  const { geolocation } = navigator
  geolocation?.getCurrentPosition(({ coords }) => {
    if (signal.aborted) return
    const marker = view.addMarker({ position: coords, icon, title: 'Current position', zIndex: 999 })
    const accuracyCircle = view.addCircle({ ...circleStyle, center: coords, radius: coords.accuracy })
    const watchId = geolocation.watchPosition(({ coords: newCoords }) => {
      marker.moveTo(newCoords)
      accuracyCircle.moveTo(newCoords, newCoords.accuracy)
    })
    signal.addEventListener('abort', () => geolocation.clearWatch(watchId))
  })
}
