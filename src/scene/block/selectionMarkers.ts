/** Draws red rings around selected components, and around other objects that scripts mark. */

import type { Id } from '../../core/ids.ts'
import { addPolygon, newTriangles } from '../geometry/triangles.ts'
import { newBorder, segmentsAlong } from '../helpers/borders.ts'
import { blockForm } from './blockForm.ts'
import { findComponent } from './components.ts'
import { addLabel } from './labels.ts'
import { materials } from './materials.ts'
import { createMesh, subtractOrigin } from './meshes.ts'
import { createSelectionRing } from './selectionRing.ts'
import { type BlockFloor, type BlockView, findVisibleFloor, redrawAll, visibleFloorsOf } from './state.ts'
import { toList } from './toList.ts'

const markerKey = (type: string, id: Id) => `${type}:${id}`

/**
 * Adds a ring to a visible floor. It replaces the ring with the same `referenceType` and `referenceId`. The position
 * and the size are in metres.
 */
export function addFloorSelectionMarker(
  view: BlockView,
  floorId: Id,
  x: number,
  y: number,
  z: number,
  sizeX: number | undefined,
  sizeY: number | undefined,
  referenceType: string,
  referenceId: Id,
): void {
  const floor = findVisibleFloor(view, floorId)
  if (!floor) return
  const ring = createSelectionRing({ x, y }, sizeX, sizeY, blockForm().ringWidth)
  floor.markers.set(markerKey(referenceType, referenceId), { ...ring, height: z })
  drawMarkers(view, floor)
}

/** Without `referenceId`, all markers of the type are removed. */
export function removeFloorSelectionMarker(
  view: BlockView,
  floorId: Id,
  referenceType: string,
  referenceId?: Id | null,
): void {
  const floor = findVisibleFloor(view, floorId)
  if (!floor) return
  const isRemoved = (key: string) =>
    referenceId == null ? key.startsWith(markerKey(referenceType, '')) : key === markerKey(referenceType, referenceId)
  for (const key of floor.markers.keys()) {
    if (isRemoved(key)) floor.markers.delete(key)
  }
  drawMarkers(view, floor)
}

/** The height of the rings around components above the floor, in metres. */
const componentMarkerHeight = 0.2

export function addComponentSelectionMarker(view: BlockView, ids: Id | readonly Id[]): void {
  const changedFloors = new Set<BlockFloor>()
  for (const id of toList(ids)) {
    const component = findComponent(view, id)
    if (!component) continue
    const { floor, location } = component
    const size = Math.max(location.width, location.height)
    const ring = createSelectionRing(location.centre, size, size, blockForm().ringWidth)
    floor.markers.set(markerKey('component', id), { ...ring, height: componentMarkerHeight })
    changedFloors.add(floor)
  }
  for (const floor of changedFloors) drawMarkers(view, floor)
}

export function removeAllComponentSelectionMarkers(view: BlockView): void {
  for (const { id } of visibleFloorsOf(view)) removeFloorSelectionMarker(view, id, 'component')
}

/** Replaces the objects that show the floor's markers: a mesh with all rings, and an object with all their outlines. */
function drawMarkers(view: BlockView, floor: BlockFloor): void {
  for (const object of floor.markerObjects) {
    object.removeFromParent()
    object.geometry.dispose()
  }
  const newObjects = floor.markers.size > 0 ? createMarkerObjects(floor) : []
  // In 2D, the markers are above the walls, like labels.
  floor.markerObjects = newObjects.map(object => Object.assign(object, { zPos3d: 0, zPos2d: floor.height }))
  for (const object of floor.markerObjects) addLabel(view, floor.shapes, object, 0, 0)
  redrawAll(view)
}

function createMarkerObjects({ markers, shapes }: BlockFloor) {
  const rings = newTriangles()
  const outlines: number[] = []
  for (const { outer, inner, height } of markers.values()) {
    addPolygon(rings, outer, [inner], height)
    const closedOutline = [...outer, outer[0]!]
    outlines.push(...segmentsAlong(closedOutline, height))
  }
  const origin = shapes.position
  return [
    createMesh(rings, origin, materials.marker),
    // From afar, the rings are thinner than a pixel. The outlines have a fixed width on the screen.
    newBorder(subtractOrigin(outlines, origin), materials.markerLine),
  ]
}
