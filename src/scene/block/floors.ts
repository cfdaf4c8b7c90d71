/** Shows and hides the floors of a block scene, and arranges them. */

import { Group } from 'three'
import type { Floor } from '../../catalogue/records.ts'
import { runIfFunction } from '../../core/callbacks.ts'
import { allResults } from '../../core/deferred.ts'
import type { Id } from '../../core/ids.ts'
import { positionInLayout } from '../core/floorLayout.ts'
import { boundsOf } from './cameras.ts'
import { drawComponents } from './components.ts'
import { IdMap } from './idMap.ts'
import { loadFloor } from './loadFloor.ts'
import { type BlockFloor, type BlockView, isRequested, redrawAll, stateOf, viewOf } from './state.ts'

const defaultFloorHeight = 3

/** Creates the state of a floor that hasn't been loaded yet. */
export function newFloor({
  id,
  height,
  referenceHeight,
}: Pick<Floor, 'id' | 'height' | 'referenceHeight'>): BlockFloor {
  const shapes = new Group()
  const group = new Group().add(shapes)
  group.position.z = referenceHeight ?? 0
  return {
    id,
    height: height && height > 0 ? height : defaultFloorHeight,
    referenceHeight: referenceHeight ?? 0,
    group,
    shapes,
    loading: null,
    isLoaded: false,
    rooms: [],
    components: [],
    componentsById: new IdMap(),
    furniture: null,
    hitMesh: null,
    componentLocations: new IdMap(),
    markers: new Map(),
    markerObjects: [],
  }
}

/**
 * Shows one floor, or all floors if `floorId` is "all". `onComplete` is called when they are loaded. If another floor
 * has been requested by then, only the newly requested floor is shown.
 */
export function setVisibleFloor(element: HTMLElement, floorId: Id | 'all', onComplete?: () => void): void {
  const state = stateOf(element)
  const view = viewOf(element)
  if (!view) return
  view.requestedFloorId = floorId
  const requestedFloors = view.floors.filter(floor => isRequested(view, floor))
  allResults(requestedFloors.map(floor => loadFloor(state, view, floor))).done(() => {
    for (const floor of view.floors) {
      if (floor.isLoaded) floor.group.visible = isRequested(view, floor)
    }
    drawComponents(state, view)
    runIfFunction(onComplete)
  })
}

export const floorLayoutType = {
  /** The floors are above each other, as in the building. */
  ORIGINAL: 0,
  /** The floors are side by side on the ground. */
  FLATFIT: 1,
} as const

export function setFloorLayoutType(view: BlockView, layoutType: number): void {
  if (layoutType === floorLayoutType.ORIGINAL) {
    for (const { group, referenceHeight } of view.floors) group.position.set(0, 0, referenceHeight)
  }
  if (layoutType === floorLayoutType.FLATFIT) arrangeInGrid(view.floors)
  redrawAll(view)
}

/** The size of a grid cell, relative to the largest floor. */
const cellScale = 1.1

function arrangeInGrid(floors: readonly BlockFloor[]): void {
  const largestFloor = { width: 0, height: 0 }
  for (const { group } of floors) {
    const { min, max } = boundsOf(group)
    largestFloor.width = Math.max(largestFloor.width, max.x - min.x)
    largestFloor.height = Math.max(largestFloor.height, max.y - min.y)
  }
  const cell = { width: cellScale * largestFloor.width, height: cellScale * largestFloor.height }
  const downwards = -1
  floors.forEach(({ group }, index) => {
    const { x, y } = positionInLayout('grid', index, floors.length, cell, downwards)
    group.position.set(x, y, 0)
  })
}

/** Moves the floors apart along the x, y or z axis (0, 1 or 2). The middle of the building stays where it is. */
export function setFloorSeparation(view: BlockView, axis: number, separation: number): void {
  const axisName = (['x', 'y', 'z'] as const)[axis]
  if (!axisName) return
  const middleIndex = (view.floors.length - 1) / 2
  view.floors.forEach(({ group, referenceHeight }, index) => {
    const originalPosition = axisName === 'z' ? referenceHeight : 0
    group.position[axisName] = originalPosition + (index - middleIndex) * separation
  })
  redrawAll(view)
}
