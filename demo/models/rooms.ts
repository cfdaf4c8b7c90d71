/** Creates the floors of the rooms, the lines around them, and the slab below them. */

import { edgesOf, type Point, rectangleCorners } from '../organisation/geometry.ts'
import type { FloorPlan, Room } from '../organisation/plan/floorPlan.ts'
import { type RoomCategory, type RoomType, roomTypes } from '../organisation/plan/roomTypes.ts'
import { findWallAt } from '../organisation/plan/walls.ts'
import { createFaceGeometry, createLineGeometry, createOutline, type Line } from './geometries.ts'
import { type Geometry, objectType } from './graphModel.ts'
import { divideIntoRectangles, offsetPolygon } from './polygons.ts'
import { atHeight, flatSurface, materialColor, type Surface, up } from './surfaces.ts'

export interface PlacedWorkspace {
  id: number
  room: Room
}

const floorColorsByCategory: Record<RoomCategory, string> = {
  Work: '#f4efe6',
  Meeting: '#e6eef0',
  Care: '#e9f0ea',
  Teaching: '#f3ecdc',
  Living: '#f3e9dc',
  Storage: '#e9e8e4',
  Service: '#e4e6e7',
  Sanitary: '#dfeaec',
  Traffic: '#ecebe7',
}
const floorColorsByType: Partial<Record<RoomType, string>> = { Shaft: '#c3c8cc', Lift: '#d3d7da', Terrace: '#dccbb0' }

const minRoomsOfLargeFloor = 300

/** Whether the floor has so many rooms that its model must be simplified. */
export const isLargeFloor = ({ rooms }: FloorPlan) => rooms.length >= minRoomsOfLargeFloor

/** Creates a geometry for each workspace. On large floors, all workspaces share one geometry. */
export function createWorkspaceGeometries(workspaces: readonly PlacedWorkspace[], plan: FloorPlan): Geometry[] {
  const options = { materialName: 'painted', hasVertexColors: true }
  const parts = workspaces.map(({ id, room }) => ({
    identity: { objType: objectType.workspace, objId: id },
    shapes: createRoomFloor(room),
  }))
  if (isLargeFloor(plan)) return [createFaceGeometry(options, parts)]
  return parts.map(({ identity, shapes }) => createFaceGeometry({ ...options, identity }, [{ shapes }]))
}

function createRoomFloor({ type, outline, holes }: Room): Surface[] {
  const color = floorColorsByType[type] ?? floorColorsByCategory[roomTypes[type].category]
  return createHorizontalSurfaces(color, outline, holes, 0)
}

function createHorizontalSurfaces(
  color: string,
  outline: readonly Point[],
  holes: readonly (readonly Point[])[],
  height: number,
): Surface[] {
  return divideIntoRectangles(outline, holes).map(rectangle =>
    flatSurface(color, atHeight(rectangleCorners(rectangle), height), up),
  )
}

/** Creates a line around each room, at the bottom of its walls. */
export function createRoomOutlines(floorId: number, { rooms, walls }: FloorPlan): Geometry {
  const identity = { objType: objectType.outlines, objId: floorId }
  const outerWalls = walls.filter(({ isOuter }) => isOuter)
  // The outlines of rooms are in the middle of the walls. The lines are just in front of the walls.
  const distanceFromWallMiddle = (start: Point, end: Point) => {
    const middle = { x: (start.x + end.x) / 2, y: (start.y + end.y) / 2 }
    return findWallAt(outerWalls, middle) ? 0.17 : 0.08
  }
  const createLine = (outline: readonly Point[]): Line => createOutline(outline, 0.01, '#9aa4ab')
  const lines = rooms.flatMap(({ outline, holes }) => [
    createLine(offsetPolygon(outline, (start, end) => -distanceFromWallMiddle(start, end))),
    ...holes.map(hole => createLine(offsetPolygon(hole, distanceFromWallMiddle))),
  ])
  return createLineGeometry({ materialName: 'lines', identity }, [{ shapes: lines }])
}

/**
 * Creates the slab below the floor. It is larger than the floor, so that the storeys can be told apart from outside.
 */
export function createSlab({ outline }: FloorPlan, thickness: number): Geometry {
  const slabOutline = offsetPolygon(outline, () => 0.2)
  // The top is slightly lower than the floors of the rooms, so that it never covers them.
  const top = -0.01
  const sides = edgesOf(slabOutline).map(([start, end]) =>
    flatSurface(materialColor, [...atHeight([start, end], -thickness), ...atHeight([end, start], top)]),
  )
  const topSurfaces = createHorizontalSurfaces(materialColor, slabOutline, [], top)
  return createFaceGeometry({ materialName: 'base' }, [{ shapes: [...sides, ...topSurfaces] }])
}
