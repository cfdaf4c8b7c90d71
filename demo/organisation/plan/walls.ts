/** Creates the walls of a floor from the outlines of its rooms. */

import { edgesOf, type Point, roundToCentimetres } from '../geometry.ts'
import type { Room, Wall } from './floorPlan.ts'

const outerWallThickness = 0.3
const innerWallThickness = 0.12

/** A line that contains edges of rooms. All edges run along the x axis or along the y axis. */
interface WallLine {
  runsAlongX: boolean
  /** The coordinate that all points of the line share: y if the line runs along the x axis, otherwise x. */
  offset: number
  /** By position along the line: how many more rooms have an edge after this position than before it. */
  roomCountChanges: Map<number, number>
}

/** Creates an inner wall wherever two rooms meet, and an outer wall wherever there is a room on one side only. */
export function createWalls(rooms: readonly Room[]): Wall[] {
  const lines = new Map<string, WallLine>()
  for (const room of rooms) {
    for (const polygon of [room.outline, ...room.holes]) {
      for (const [start, end] of edgesOf(polygon)) addRoomEdge(lines, start, end)
    }
  }
  return [...lines.values()].flatMap(createWallsOnLine)
}

function addRoomEdge(lines: Map<string, WallLine>, start: Point, end: Point) {
  const runsAlongX = start.x !== end.x
  const offset = runsAlongX ? start.y : start.x
  const positions = runsAlongX ? [start.x, end.x] : [start.y, end.y]
  const line = getOrAddLine(lines, runsAlongX, offset)
  changeRoomCount(line, Math.min(...positions), 1)
  changeRoomCount(line, Math.max(...positions), -1)
}

function getOrAddLine(lines: Map<string, WallLine>, runsAlongX: boolean, offset: number): WallLine {
  const key = `${runsAlongX ? 'y' : 'x'}=${offset}`
  const existingLine = lines.get(key)
  if (existingLine) return existingLine
  const newLine: WallLine = { runsAlongX, offset, roomCountChanges: new Map() }
  lines.set(key, newLine)
  return newLine
}

function changeRoomCount({ roomCountChanges }: WallLine, position: number, change: number) {
  roomCountChanges.set(position, (roomCountChanges.get(position) ?? 0) + change)
}

/** Walks along the line and counts the rooms beside it. A new wall begins wherever their number changes. */
function createWallsOnLine(line: WallLine): Wall[] {
  const walls: Wall[] = []
  const changes = [...line.roomCountChanges].sort(([positionA], [positionB]) => positionA - positionB)
  let wallStart = 0
  let roomCount = 0
  for (const [position, change] of changes) {
    if (change === 0) continue
    const isOuter = roomCount === 1
    if (roomCount > 0) walls.push(createWall(line, wallStart, position, isOuter))
    wallStart = position
    roomCount += change
  }
  return walls
}

function createWall({ runsAlongX, offset }: WallLine, start: number, end: number, isOuter: boolean): Wall {
  // Where two outer walls meet, the one along the x axis fills the corner.
  const extension = isOuter && runsAlongX ? outerWallThickness / 2 : 0
  const pointAt = (position: number): Point =>
    runsAlongX ? { x: roundToCentimetres(position), y: offset } : { x: offset, y: position }
  return {
    start: pointAt(start - extension),
    end: pointAt(end + extension),
    thickness: isOuter ? outerWallThickness : innerWallThickness,
    isOuter,
    doors: [],
    windows: [],
  }
}

/** Whether the wall runs along the x axis. All other walls run along the y axis. */
export function runsAlongX({ start, end }: Wall): boolean {
  return start.y === end.y
}

/** Returns the wall that contains the point, but not a wall that only starts or ends there. */
export function findWallAt(walls: readonly Wall[], { x, y }: Point): Wall | undefined {
  return walls.find(wall => {
    const { start, end } = wall
    if (runsAlongX(wall)) return start.y === y && start.x < x && x < end.x
    return start.x === x && start.y < y && y < end.y
  })
}

/** Returns on which side of the wall the point is, as seen from the wall's start towards its end. */
export function sideOfWall({ start, end }: Wall, { x, y }: Point): 'LEFT' | 'RIGHT' {
  const isLeft = (end.x - start.x) * (y - start.y) > (end.y - start.y) * (x - start.x)
  return isLeft ? 'LEFT' : 'RIGHT'
}
