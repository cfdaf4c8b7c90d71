/** Creates the windows of a floor: frames and panes for the 3D view, and symbols for the 2D view. */

import type { Opening, Wall } from '../organisation/plan/floorPlan.ts'
import type { Line } from './geometries.ts'
import { type Geometry, objectType } from './graphModel.ts'
import {
  createFrame,
  createFrameBar,
  createOpeningGeometries,
  createOpeningSurface,
  createPaneGeometries,
  lineHeight,
  measureOpening,
  openingLineColor,
  type PlacedOpening,
} from './openings.ts'
import type { Surface } from './surfaces.ts'
import { toVector } from './wallBlocks.ts'

const windowObjectTypes = {
  body: objectType.window,
  line: objectType.windowLine,
  surface: objectType.windowSurface,
  trigger: objectType.windowTrigger,
}

export function createWindowGeometries(windows: readonly PlacedOpening<Opening>[]): Geometry[] {
  const renderer = {
    createBody: createWindowFrame,
    createSurface: (wall: Wall, window: Opening) => createOpeningSurface(wall, window, '#dcebf0'),
    createLines: createWindowLines,
  }
  return [...createOpeningGeometries(windowObjectTypes, windows, renderer), ...createPaneGeometries(windows)]
}

/** Creates the frame, with a bar at the bottom and another one in the middle. */
function createWindowFrame(wall: Wall, window: Opening): Surface[] {
  const frameDepth = 0.04
  const {
    span: [start, end],
    heights: [bottom, top],
  } = measureOpening(wall, window)
  const middle = (start + end) / 2
  return [
    ...createFrame(wall, window, frameDepth),
    ...createFrameBar(wall, frameDepth, [start, end], [bottom, bottom + 0.06], 'top'),
    ...createFrameBar(wall, frameDepth, [middle - 0.02, middle + 0.02], [bottom, top], 'start'),
  ]
}

/** Creates three lines: on both sides of the wall, and in its middle. */
function createWindowLines(wall: Wall, window: Opening): Line[] {
  const {
    coordinates,
    span: [start, end],
    halfThickness,
  } = measureOpening(wall, window)
  return [-halfThickness, 0, halfThickness].map(across => ({
    color: openingLineColor,
    points: [toVector(coordinates, start, across, lineHeight), toVector(coordinates, end, across, lineHeight)],
  }))
}
