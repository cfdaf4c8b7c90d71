/** A place on earth, in degrees. */
export interface Position {
  latitude: number
  longitude: number
}

/** Servers and scripts may give anything: all else is no position. */
export function isOnEarth(position: Position | null | undefined): position is Position {
  const isWithin = (degrees: number, limit: number) => Number.isFinite(degrees) && Math.abs(degrees) <= limit
  return position != null && isWithin(position.latitude, 90) && isWithin(position.longitude, 180)
}
