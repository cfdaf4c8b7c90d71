/** Positions as Leaflet takes them. */
import { type LatLng, latLng } from 'leaflet'
import type { Position } from './position.ts'

export const placeOf = ({ latitude, longitude }: Position): LatLng => latLng(latitude, longitude)
