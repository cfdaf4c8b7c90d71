/**
 * The view modes of a building scene. Each has a camera, and arranges the floors on top of each other or side by side.
 */

import type { Vector3Like } from 'three'
import { type CameraType, cameraType } from '../core/cameras.ts'
import { type FloorLayout, positionInLayout } from '../core/floorLayout.ts'

export const gBuildingSceneViewMode = {
  C3D_STACKED: 100,
  C3D_GRID: 101,
  C3D_SIDEBYSIDEHORIZONTAL: 102,
  C3D_SIDEBYSIDEVERTICAL: 103,
  FPS_STACKED: 200,
  FPS_GRID: 201,
  FPS_SIDEBYSIDEHORIZONTAL: 202,
  FPS_SIDEBYSIDEVERTICAL: 203,
  C2D_GRID: 300,
  C2D_SIDEBYSIDEHORIZONTAL: 301,
  C2D_SIDEBYSIDEVERTICAL: 302,
} as const

export interface ViewMode {
  camera: CameraType
  layout: 'stacked' | FloorLayout
}

const { CT3D, CT2D, FPS } = cameraType

const viewModes: Record<number, ViewMode> = {
  100: { camera: CT3D, layout: 'stacked' },
  101: { camera: CT3D, layout: 'grid' },
  102: { camera: CT3D, layout: 'rowAlongX' },
  103: { camera: CT3D, layout: 'rowAlongY' },
  200: { camera: FPS, layout: 'stacked' },
  201: { camera: FPS, layout: 'grid' },
  202: { camera: FPS, layout: 'rowAlongX' },
  203: { camera: FPS, layout: 'rowAlongY' },
  300: { camera: CT2D, layout: 'grid' },
  301: { camera: CT2D, layout: 'rowAlongX' },
  302: { camera: CT2D, layout: 'rowAlongY' },
}

/** Returns the camera of a view mode. If the view mode is unknown, logs an error and returns undefined. */
export function cameraOf(viewMode: number): CameraType | undefined {
  if (!viewModes[viewMode]) console.error('Unknown viewMode: ', viewMode)
  return viewModes[viewMode]?.camera
}

/**
 * Returns how a view mode arranges the floors, or undefined if the view mode is unknown. Unlike `cameraOf`, this
 * function logs no error: it is called whenever a floor is added, and would repeat the same error each time.
 */
export const layoutOf = (viewMode: number): ViewMode['layout'] | undefined => viewModes[viewMode]?.layout

export interface FloorWithBounds {
  id: number
  /** The original position from the model. */
  position: Vector3Like
  /** The area that the floor covers at its original position. */
  bounds: { min: { x: number; y: number }; max: { x: number; y: number } }
}

/** The gap between floors that are side by side, relative to their size. */
const relativeGap = 0.1

interface FloorPosition {
  id: number
  position: Vector3Like
}

/**
 * Returns the position of each floor, the lowest floor first. `separation` is extra space between floors, in metres.
 */
export function arrangeFloors(
  floors: readonly FloorWithBounds[],
  layout: ViewMode['layout'],
  separation: number,
): FloorPosition[] {
  const sortedFloors = [...floors].sort((a, b) => a.position.z - b.position.z)
  if (layout === 'stacked') return stackFloors(sortedFloors, separation)
  const width = sizeOfAllFloors(floors, 'x')
  const height = sizeOfAllFloors(floors, 'y')
  const gap = relativeGap * Math.max(width, height) + separation
  const cell = { width: width + gap, height: height + gap }
  return sortedFloors.map(({ id }, index) => {
    const { x, y } = positionInLayout(layout, index, floors.length, cell)
    return { id, position: { x, y, z: 0 } }
  })
}

function stackFloors(sortedFloors: readonly FloorWithBounds[], separation: number): FloorPosition[] {
  return sortedFloors.map(({ id, position }, index) => {
    return { id, position: { ...position, z: position.z + index * separation } }
  })
}

/** Returns the width (`x`) or the depth (`y`) of the area that all floors cover together. */
function sizeOfAllFloors(floors: readonly FloorWithBounds[], axis: 'x' | 'y'): number {
  const min = Math.min(...floors.map(({ bounds }) => bounds.min[axis]))
  const max = Math.max(...floors.map(({ bounds }) => bounds.max[axis]))
  // Empty floors have a minimum of Infinity and a maximum of -Infinity.
  return Math.max(0, max - min)
}
