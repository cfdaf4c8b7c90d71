/** Creates wide lines, such as the borders around selected rooms. All borders of a floor are one object. */

import { Color, type Vector2Like } from 'three'
import { LineMaterial } from 'three/examples/jsm/lines/LineMaterial.js'
import { LineSegments2 } from 'three/examples/jsm/lines/LineSegments2.js'
import { LineSegmentsGeometry } from 'three/examples/jsm/lines/LineSegmentsGeometry.js'
import '../core/threeSetup.ts'

export interface BorderStyle {
  color?: string
  transparent?: boolean
  opacity?: number
  /** The width of the lines in units of 3 pixels, or of 40 centimetres in 3D. */
  linewidth?: number
}

/** In 2D, borders have a fixed width on the screen. In 3D, they have a fixed width in the scene. */
export function newBorderMaterial(is2D: boolean, style: BorderStyle = {}): LineMaterial {
  const { color = '#000', transparent = false, opacity = 1, linewidth = 1 } = style
  return new LineMaterial({
    color: new Color(color).getHex(),
    transparent,
    opacity,
    linewidth: linewidth * (is2D ? 3 : 0.4),
    worldUnits: !is2D,
  })
}

/** `endPoints` has the x, y and z coordinates of both ends of each line. */
export function newBorder(endPoints: number[], material: LineMaterial): LineSegments2 {
  return new LineSegments2(new LineSegmentsGeometry().setPositions(endPoints), material)
}

/**
 * Returns lines from each point to the next one, as the x, y and z coordinates of both ends. The outline is only closed
 * if its last point repeats the first one.
 */
export function segmentsAlong(points: readonly Vector2Like[], height: number): number[] {
  return points.slice(1).flatMap((end, index) => {
    const start = points[index]!
    return [start.x, start.y, height, end.x, end.y, height]
  })
}
