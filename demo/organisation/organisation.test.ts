import { expect, test } from 'vitest'
import { describeOrganisation } from './describe.ts'
import { area, isWithin, type Point } from './geometry.ts'
import type { FloorPlan, Room } from './plan/floorPlan.ts'
import type { Organisation } from './records.ts'

const organisation = describeOrganisation('small')

function bounds(outline: readonly Point[]) {
  const xs = outline.map(({ x }) => x)
  const ys = outline.map(({ y }) => y)
  return { left: Math.min(...xs), right: Math.max(...xs), bottom: Math.min(...ys), top: Math.max(...ys) }
}

function overlap(one: Room, other: Room) {
  const a = bounds(one.outline)
  const b = bounds(other.outline)
  return a.left < b.right && b.left < a.right && a.bottom < b.top && b.bottom < a.top
}

function faultsOf({ outline, rooms, walls, furniture }: FloorPlan) {
  const [corridor, ...others] = rooms as [Room, ...Room[]]
  const roomArea = rooms.reduce((sum, { outline, holes }) => {
    return sum + area(outline) - holes.reduce((total, hole) => total + area(hole), 0)
  }, 0)
  const doors = walls.flatMap(wall => wall.doors).length
  return [
    Math.abs(roomArea - area(outline)) > 0.01 && 'the rooms do not fill the floor',
    others.some((room, index) => others.slice(index + 1).some(other => overlap(room, other))) && 'two rooms overlap',
    others.some(({ label }) => {
      return isWithin(corridor.outline, label) && !corridor.holes.some(hole => isWithin(hole, label))
    }) && 'a room lies in the corridor',
    doors !== rooms.filter(({ door }) => door).length && 'a room cannot be entered',
    furniture.some(({ at, room }) => !isWithin(rooms[room]!.outline, at)) && 'a piece stands outside its room',
  ].filter(Boolean)
}

test('the rooms of every floor fill it without overlapping, and have their doors and furniture', () => {
  const faulty = [...organisation.plans].flatMap(([id, plan]) => faultsOf(plan).map(fault => `floor ${id}: ${fault}`))
  expect(faulty).toEqual([])
})

test('two starts give the same organisation', () => {
  const written = ({ plans, ...tables }: Organisation) => JSON.stringify([tables, ...plans])
  expect(written(describeOrganisation('small'))).toBe(written(organisation))
})

test('the large organisation has the numbers to measure with', () => {
  const { buildings, persons, floors, workspaces, components } = describeOrganisation('large')
  const storage = floors.find(({ buildingId }) => buildings[buildingId - 1]!.name === 'Central Storage')!
  const onFloor = (list: { floorId: number }[]) => list.filter(({ floorId }) => floorId === storage.id).length
  expect([buildings.length, persons.length]).toEqual([5000, 20_000])
  expect([onFloor(workspaces), onFloor(components)]).toEqual([2001, 3000])
})
