/** Converts positions to Leaflet's type. */
import { type LatLng, latLng } from 'leaflet'
import type { Position } from './position.ts'

export const toLatLng = ({ latitude, longitude }: Position): LatLng => latLng(latitude, longitude)
