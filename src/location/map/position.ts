/** A place on earth, in degrees. */
import { type LatLng, latLng } from 'leaflet'

export interface Position {
  latitude: number
  longitude: number
}

export const placeOf = ({ latitude, longitude }: Position): LatLng => latLng(latitude, longitude)
