/** Geographic positions, and the check whether they are valid. */

/** A position on earth, in degrees. */
export interface Position {
  latitude: number
  longitude: number
}

/** Whether latitude and longitude are numbers in the valid range. Servers and scripts may pass anything. */
export function isValidPosition(position: Position | null | undefined): position is Position {
  const isInRange = (degrees: number, limit: number) => Number.isFinite(degrees) && Math.abs(degrees) <= limit
  return position != null && isInRange(position.latitude, 90) && isInRange(position.longitude, 180)
}
