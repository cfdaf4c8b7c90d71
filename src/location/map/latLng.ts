/** Converts the app's positions to the type that Leaflet, the map library, uses. */
import { type LatLng, latLng } from 'leaflet'
import type { Position } from './position.ts'

export const toLatLng = ({ latitude, longitude }: Position): LatLng => latLng(latitude, longitude)
