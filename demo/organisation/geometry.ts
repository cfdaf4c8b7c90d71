/** Plane geometry of floor plans: metres, x to the right, y upwards. */
export interface Point {
  x: number
  y: number
}

export interface Box {
  left: number
  bottom: number
  right: number
  top: number
}

/** Plans are drawn to the centimetre, so that edges shared by two rooms are equal to the last digit. */
export function toCentimetre(metres: number) {
  return Math.round(metres * 100) / 100
}

export function boxOutline({ left, bottom, right, top }: Box): Point[] {
  return [
    { x: left, y: bottom },
    { x: right, y: bottom },
    { x: right, y: top },
    { x: left, y: top },
  ]
}

export function edges(outline: readonly Point[]): [Point, Point][] {
  return outline.map((point, index) => [point, outline[(index + 1) % outline.length]!])
}

export function area(outline: readonly Point[]) {
  const doubled = edges(outline).reduce((sum, [from, to]) => sum + from.x * to.y - to.x * from.y, 0)
  return Math.abs(doubled) / 2
}

export function perimeter(outline: readonly Point[]) {
  return edges(outline).reduce((sum, [from, to]) => sum + Math.hypot(to.x - from.x, to.y - from.y), 0)
}

export function isWithin(outline: readonly Point[], { x, y }: Point) {
  return edges(outline).reduce((within, [from, to]) => {
    const isCrossed = from.y > y !== to.y > y && x < from.x + ((to.x - from.x) * (y - from.y)) / (to.y - from.y)
    return isCrossed ? !within : within
  }, false)
}
