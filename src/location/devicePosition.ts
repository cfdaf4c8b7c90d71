/** Shows the device's position on the map: a dot within a circle whose radius is the accuracy. */
import type { MapView } from './map/mapView.ts'
import dotImage from './mapicon_mylocation.svg'

const dotIcon = { url: dotImage, size: 16 }
const circleStyle = { fillColor: 'var(--accent)', fillOpacity: 0.3, color: 'var(--surface)', opacity: 0.5, weight: 2 }

/**
 * Shows the device's position and keeps it up to date until the map is removed. Shows nothing, not even an error,
 * if the user or the device refuses.
 */
export function showDevicePosition(view: MapView, signal: AbortSignal): void {
  navigator.geolocation?.getCurrentPosition(({ coords }) => {
    if (!signal.aborted) followDevice(view, coords, signal)
  })
}

/** Adds the dot and the circle at the first known position, and moves them whenever the device has moved. */
function followDevice(view: MapView, firstPosition: GeolocationCoordinates, signal: AbortSignal): void {
  const dot = view.addMarker({ position: firstPosition, icon: dotIcon, title: 'Current position', zIndex: 999 })
  const circle = view.addCircle({ ...circleStyle, center: firstPosition, radius: firstPosition.accuracy })
  const watchId = navigator.geolocation.watchPosition(({ coords }) => {
    dot.moveTo(coords)
    circle.moveTo(coords, coords.accuracy)
  })
  signal.addEventListener('abort', () => navigator.geolocation.clearWatch(watchId))
}
