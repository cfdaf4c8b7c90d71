/** How a building is looked at: with which camera, and with its floors on top of each other or side by side. */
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

/** An unknown view mode is reported here alone: its floors are laid out anew with each one that comes. */
export function cameraOf(viewMode: number): CameraType | undefined {
  if (!viewModes[viewMode]) console.error('Unknown viewMode: ', viewMode)
  return viewModes[viewMode]?.camera
}

export const layoutOf = (viewMode: number): ViewMode['layout'] | undefined => viewModes[viewMode]?.layout

/** A floor where its model puts it, with what it takes up of the ground there. */
export interface PlacedFloor {
  id: number
  position: Vector3Like
  area: { min: { x: number; y: number }; max: { x: number; y: number } }
}

/** The floors' places, the lowest first. `separation` comes on top of the usual space between them. */
export function placeFloors(
  floors: readonly PlacedFloor[],
  layout: ViewMode['layout'],
  separation: number,
): { id: number; position: Vector3Like }[] {
  const byHeight = [...floors].sort((one, other) => one.position.z - other.position.z)
  if (layout === 'stacked') {
    return byHeight.map(({ id, position }, index) => ({
      id,
      position: { ...position, z: position.z + index * separation },
    }))
  }
  const sides = (axis: 'x' | 'y') =>
    Math.max(
      0,
      Math.max(...floors.map(({ area }) => area.max[axis])) - Math.min(...floors.map(({ area }) => area.min[axis])),
    )
  const [width, height] = [sides('x'), sides('y')]
  const space = 0.1 * Math.max(width, height) + separation
  const cell = { width: width + space, height: height + space }
  return byHeight.map(({ id }, index) => ({
    id,
    position: { ...positionInLayout(layout, index, floors.length, cell), z: 0 },
  }))
}
