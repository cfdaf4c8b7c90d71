/** Wide lines around what is selected. All those of a floor are one shape. */
import { Color, type Vector2Like } from 'three'
import { LineMaterial } from 'three/examples/jsm/lines/LineMaterial.js'
import { LineSegments2 } from 'three/examples/jsm/lines/LineSegments2.js'
import { LineSegmentsGeometry } from 'three/examples/jsm/lines/LineSegmentsGeometry.js'

export interface BorderStyle {
  color?: string
  transparent?: boolean
  opacity?: number
  /** In pixels from above, where 1 is 3 of them, and in steps of 40 centimetres from the side. */
  linewidth?: number
}

/** As wide on the screen wherever a plan is looked at, and as wide on the floor from the side. */
export function newBorderMaterial(isPlan: boolean, style: BorderStyle = {}): LineMaterial {
  const { color = '#000', transparent = false, opacity = 1, linewidth = 1 } = style
  return new LineMaterial({
    color: new Color(color).getHex(),
    transparent,
    opacity,
    linewidth: linewidth * (isPlan ? 3 : 0.4),
    worldUnits: !isPlan,
  })
}

/** Given both ends of each line. */
export function newBorder(ends: number[], material: LineMaterial): LineSegments2 {
  return new LineSegments2(new LineSegmentsGeometry().setPositions(ends), material)
}

/** From point to point, as both ends of each line; closed where the last point repeats the first. */
export function segmentsAlong(points: readonly Vector2Like[], height: number): number[] {
  return points.slice(1).flatMap((end, index) => [points[index]!.x, points[index]!.y, height, end.x, end.y, height])
}
