/*
 * Checks that the rooms, doors and furniture of generated floor plans fit together, and that the
 * generated data is repeatable and has the expected size. One small organisation is generated
 * while the module loads, and the first two tests share it without changing it. The first passes
 * each plan to `findErrors`, which collects messages instead of asserting, so one failure lists
 * the problems of all floors. The second generates a small organisation again and compares the two
 * as JSON. The third generates a large organisation of its own and counts its rows.
 */
import { expect, test } from 'vitest'
import { areaOf, boundsOf, isInsidePolygon } from './geometry.ts'
import { generateOrganisation } from './organisation.ts'
import type { FloorPlan, Room } from './plan/floorPlan.ts'
import type { Organisation } from './records.ts'

const organisation = generateOrganisation('small')

const areaWithoutHoles = ({ outline, holes }: Room) =>
  areaOf(outline) - holes.reduce((sum, hole) => sum + areaOf(hole), 0)

/**
 * Compares bounding boxes, which is exact only for rectangles parallel to the axes. The
 * comparisons are strict, so rooms that merely share an edge don't overlap: with one room from x =
 * 0 to 3 and the next from 3 to 5, `b.left < a.right` is 3 < 3.
 */
function overlap(firstRoom: Room, secondRoom: Room) {
  const a = boundsOf(firstRoom.outline)
  const b = boundsOf(secondRoom.outline)
  return a.left < b.right && b.left < a.right && a.bottom < b.top && b.bottom < a.top
}

const isInside = ({ outline, holes }: Room, { labelPosition }: Room) =>
  isInsidePolygon(outline, labelPosition) && !holes.some(hole => isInsidePolygon(hole, labelPosition))

function findErrors({ outline, rooms, walls, furniture }: FloorPlan): string[] {
  // The corridor must be the first room of a plan. It is left out of the overlap check because its
  // bounding box also spans the rooms in its holes.
  const [corridor, ...otherRooms] = rooms as [Room, ...Room[]]
  const totalRoomArea = rooms.reduce((sum, room) => sum + areaWithoutHoles(room), 0)
  const doors = walls.flatMap(wall => wall.doors)
  const roomsWithDoor = rooms.filter(({ doorPosition }) => doorPosition)
  const hasOverlap = otherRooms.some((room, index) => {
    return otherRooms.slice(index + 1).some(laterRoom => overlap(room, laterRoom))
  })
  const errors: string[] = []
  // The sum alone isn't enough: an overlap and a gap of 2 m² each would cancel out, which is why
  // overlaps are also checked separately.
  if (Math.abs(totalRoomArea - areaOf(outline)) > 0.01) errors.push("the rooms don't fill the floor")
  if (hasOverlap) errors.push('two rooms overlap')
  if (otherRooms.some(room => isInside(corridor, room))) errors.push('a room is in the corridor')
  if (doors.length !== roomsWithDoor.length) errors.push('a room has no door')
  if (furniture.some(({ center, roomIndex }) => !isInsidePolygon(rooms[roomIndex]!.outline, center))) {
    errors.push('a piece of furniture is outside its room')
  }
  return errors
}

test('fills every floor with rooms that have doors and furniture, and that do not overlap', () => {
  const errors = [...organisation.plans].flatMap(([floorId, plan]) => {
    return findErrors(plan).map(error => `floor ${floorId}: ${error}`)
  })
  expect(errors).toEqual([])
})

test('generates the same organisation each time', () => {
  // `JSON.stringify` writes a Map as `{}`, so the plans are spread into entries. Otherwise,
  // differences between plans would go unnoticed.
  const toJson = ({ plans, ...tables }: Organisation) => JSON.stringify([tables, ...plans])
  expect(toJson(generateOrganisation('small'))).toBe(toJson(organisation))
})

test('generates the large organisation in the size that performance tests need', () => {
  const { buildings, persons, floors, workspaces, components } = generateOrganisation('large')
  const storageBuilding = buildings.find(({ name }) => name === 'Central Storage')!
  const storageFloor = floors.find(({ buildingId }) => buildingId === storageBuilding.id)!
  const countOnFloor = (rows: { floorId: number }[]) => rows.filter(({ floorId }) => floorId === storageFloor.id).length
  expect([buildings.length, persons.length]).toEqual([5000, 20_000])
  expect([countOnFloor(workspaces), countOnFloor(components)]).toEqual([2001, 3000])
})
