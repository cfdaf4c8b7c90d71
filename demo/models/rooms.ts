/** The floors of the workspaces and the lines around them. */
import { edges, type Point } from '../organisation/geometry.ts'
import type { FloorPlan, Room } from '../organisation/plan/floorPlan.ts'
import { type RoomCategory, type RoomType, roomTypes } from '../organisation/plan/roomTypes.ts'
import { around, faceGeometry, type Line, lineGeometry } from './geometries.ts'
import { type Geometry, objectType } from './graphModel.ts'
import { grown, rectangles } from './outlines.ts'
import { flat, type Surface, up, vector } from './surfaces.ts'

export interface PlacedWorkspace {
  id: number
  room: Room
}

const floorColors: Record<RoomCategory, string> = {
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

const special: Partial<Record<RoomType, string>> = { Shaft: '#c3c8cc', Lift: '#d3d7da', Terrace: '#dccbb0' }

/** From how many workspaces on they share one geometry. */
const many = 300

export const isVast = ({ rooms }: FloorPlan) => rooms.length >= many

export function workspaceGeometries(workspaces: readonly PlacedWorkspace[], plan: FloorPlan): Geometry[] {
  const head = { materialName: 'painted', painted: true }
  const parts = workspaces.map(({ id, room }) => ({
    identity: { objType: objectType.workspace, objId: id },
    of: floorOf(room),
  }))
  if (isVast(plan)) return [faceGeometry(head, parts)]
  return parts.map(({ identity, of }) => faceGeometry({ ...head, identity }, [{ of }]))
}

function floorOf({ type, outline, holes }: Room): Surface[] {
  const color = special[type] ?? floorColors[roomTypes[type].category]
  return rectangles(outline, holes).map(({ left, bottom, right, top }) => {
    const corners = [vector(left, bottom, 0), vector(right, bottom, 0), vector(right, top, 0), vector(left, top, 0)]
    return flat(color, corners, up)
  })
}

const outlineColor = '#9aa4ab'

/** Follows the feet of the walls around each room. */
export function outlineGeometry(floorId: number, plan: FloorPlan): Geometry {
  const identity = { objType: objectType.outlines, objId: floorId }
  const outer = plan.walls.filter(wall => wall.outer)
  const isOuter = (from: Point, to: Point) => {
    const [x, y] = [(from.x + to.x) / 2, (from.y + to.y) / 2]
    return outer.some(({ from: start, to: end }) =>
      start.y === end.y
        ? start.y === y && from.y === to.y && start.x < x && x < end.x
        : start.x === x && from.x === to.x && start.y < y && y < end.y,
    )
  }
  const inset = (from: Point, to: Point) => (isOuter(from, to) ? -0.17 : -0.08)
  const lines = plan.rooms.flatMap(({ outline, holes }): Line[] => [
    around(grown(outline, inset), 0.01, outlineColor),
    ...holes.map(hole =>
      around(
        grown(hole, (from, to) => -inset(from, to)),
        0.01,
        outlineColor,
      ),
    ),
  ])
  return lineGeometry({ materialName: 'lines', identity }, [{ of: lines }])
}

/** The slab that the floor stands on. It reaches a little beyond the walls, and one sees from outside where a storey begins. */
export function slabGeometry({ outline }: FloorPlan, thickness: number): Geometry {
  const rim = grown(outline, () => 0.2)
  const sides = edges(rim).map(([from, to]) =>
    flat('', [
      vector(from.x, from.y, -thickness),
      vector(to.x, to.y, -thickness),
      vector(to.x, to.y, -0.01),
      vector(from.x, from.y, -0.01),
    ]),
  )
  const tops = rectangles(rim).map(({ left, bottom, right, top }) =>
    flat('', [
      vector(left, bottom, -0.01),
      vector(right, bottom, -0.01),
      vector(right, top, -0.01),
      vector(left, top, -0.01),
    ]),
  )
  return faceGeometry({ materialName: 'base' }, [{ of: [...sides, ...tops] }])
}
