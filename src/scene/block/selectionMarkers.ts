/** Draws red rings around selected components, and around other objects that scripts mark. */

import type { Id } from '../../core/ids.ts'
import { toList } from '../../core/toList.ts'
import { addPolygon, newTriangles } from '../geometry/triangles.ts'
import { newBorder, segmentsAlong } from '../helpers/borders.ts'
import { blockBehaviour } from './blockBehaviour.ts'
import { findVisibleComponent } from './components.ts'
import { addAtHeightForCurrentCamera, setHeightPerCamera } from './labels.ts'
import { materials } from './materials.ts'
import { createMesh, subtractOrigin } from './meshes.ts'
import { createSelectionRing } from './selectionRing.ts'
import { type BlockFloor, type BlockView, findVisibleFloor, redrawAll, visibleFloorsOf } from './state.ts'

const markerKey = (type: string, id: Id) => `${type}:${id}`

/**
 * Draws a ring on a visible floor, around an object that `referenceType` and `referenceId` identify. An earlier ring
 * around the same object is removed. The position and the size are in metres.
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
  const ring = createSelectionRing({ x, y }, sizeX, sizeY, blockBehaviour().ringWidth)
  floor.markers.set(markerKey(referenceType, referenceId), { ...ring, height: z })
  drawMarkers(view, floor)
}

/** Removes the ring around an object, or without `referenceId` the rings around all objects of the type. */
export function removeFloorSelectionMarker(
  view: BlockView,
  floorId: Id,
  referenceType: string,
  referenceId?: Id | null,
): void {
  const floor = findVisibleFloor(view, floorId)
  if (!floor) return
  if (referenceId == null) deleteMarkersOfType(floor, referenceType)
  else floor.markers.delete(markerKey(referenceType, referenceId))
  drawMarkers(view, floor)
}

function deleteMarkersOfType({ markers }: BlockFloor, referenceType: string): void {
  const prefix = markerKey(referenceType, '')
  for (const key of markers.keys()) {
    if (key.startsWith(prefix)) markers.delete(key)
  }
}

/** The height of the rings around components above the floor, in metres. */
const componentMarkerHeight = 0.2

export function addComponentSelectionMarker(view: BlockView, ids: Id | readonly Id[]): void {
  const changedFloors = new Set<BlockFloor>()
  for (const id of toList(ids)) {
    const component = findVisibleComponent(view, id)
    if (!component) continue
    const { floor, location } = component
    const size = Math.max(location.width, location.height)
    const ring = createSelectionRing(location.centre, size, size, blockBehaviour().ringWidth)
    floor.markers.set(markerKey('component', id), { ...ring, height: componentMarkerHeight })
    changedFloors.add(floor)
  }
  for (const floor of changedFloors) drawMarkers(view, floor)
}

export function removeAllComponentSelectionMarkers(view: BlockView): void {
  for (const { id } of visibleFloorsOf(view)) removeFloorSelectionMarker(view, id, 'component')
}

/** Draws the markers of a floor again: one mesh with all rings, and one object with the outlines of all rings. */
function drawMarkers(view: BlockView, floor: BlockFloor): void {
  for (const object of floor.markerObjects) {
    object.removeFromParent()
    object.geometry.dispose()
  }
  const newObjects = floor.markers.size > 0 ? createMarkerObjects(floor) : []
  // In 2D, the markers are above the walls, like labels.
  floor.markerObjects = newObjects.map(object => setHeightPerCamera(object, { in2D: floor.height, in3D: 0 }))
  for (const object of floor.markerObjects) addAtHeightForCurrentCamera(view, floor.shapes, object)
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
    // The outlines have a fixed width in pixels, because the rings are invisibly thin from far away.
    newBorder(subtractOrigin(outlines, origin), materials.markerLine),
  ]
}
