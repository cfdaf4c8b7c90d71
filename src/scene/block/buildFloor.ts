/** Builds the three.js objects of a floor: its walls, doors and windows, and its rooms with their ceilings. */

import { Group, type Vector2Like } from 'three'
import type { FloorInfo, FloorWorkspaceInfo } from '../../catalogue/records.ts'
import { cameraLayer } from '../core/cameras.ts'
import { cornersOf } from '../geometry/outlines.ts'
import { newTriangles, type Triangles } from '../geometry/triangles.ts'
import { segmentsAlong } from '../helpers/borders.ts'
import { createStandardEdgesHelperForMesh } from '../helpers/shapes.ts'
import { filterCompleteRecords } from './filterCompleteRecords.ts'
import { materials, structureMaterials } from './materials.ts'
import { createLines, createMesh, createTexturedMesh } from './meshes.ts'
import type { BlockFloor, BlockView, Room } from './state.ts'
import { addRoomPolygon, buildStructure, type StructurePart } from './structure.ts'

/**
 * Builds the walls and rooms from the server's records, and adds them to `floor.shapes`. The furniture is only stored
 * in `floor.components`: `drawComponents` draws it, and does so again whenever scripts hide or show components.
 */
export function buildFloor(
  view: BlockView,
  floor: BlockFloor,
  info: FloorInfo,
  workspaces: readonly FloorWorkspaceInfo[],
): void {
  const { x, y } = findCorner(info, workspaces)
  floor.shapes.position.set(x, y, 0)
  addStructure(floor, info)
  listComponents(floor, info)
  addRooms(floor, workspaces)
  for (const room of floor.rooms) view.rooms.set(room.id, room)
  addCeilings(floor, workspaces)
}

/**
 * Returns a corner of any room, or of a wall if there are no rooms. The floor's vertices are relative to this corner.
 */
function findCorner({ wallInfos }: FloorInfo, workspaces: readonly FloorWorkspaceInfo[]): Vector2Like {
  const [corner] = workspaces.flatMap(({ outline }) => cornersOf(outline))
  const wall = wallInfos?.[0]
  return corner ?? { x: wall?.endX ?? 0, y: wall?.endY ?? 0 }
}

const outlineColor = '#1e3e5e'

/** Adds the walls, doors and windows. In 2D, these have outlines, and the walls above doors and windows are hidden. */
function addStructure({ shapes, height }: BlockFloor, info: FloorInfo): void {
  const origin = shapes.position
  const { parts, wallsAboveOpenings, doorSwings } = buildStructure(info, height)
  for (const [part, triangles] of Object.entries(parts)) {
    shapes.add(createMesh(triangles, origin, structureMaterials[part as StructurePart]))
  }
  const topFaces = createMesh(upwardTriangles(Object.values(parts)), origin, materials.plain)
  const outlines = createStandardEdgesHelperForMesh(topFaces, outlineColor)
  const upperWalls = createMesh(wallsAboveOpenings, origin, structureMaterials.wall)
  const doorSwingLines = createLines(doorSwings, origin, materials.doorSwing)
  outlines.layers.set(cameraLayer.only2D)
  upperWalls.layers.set(cameraLayer.only3D)
  doorSwingLines.layers.set(cameraLayer.only2D)
  shapes.add(outlines, upperWalls, doorSwingLines)
}

/**
 * Returns the triangles that face up. In 2D, the camera looks straight down, so the outlines consist of their edges.
 */
function upwardTriangles(parts: readonly Triangles[]): Triangles {
  const upwards = newTriangles()
  const numbersPerTriangle = 9
  for (const { positions, normals } of parts) {
    for (let start = 0; start < positions.length; start += numbersPerTriangle) {
      const end = start + numbersPerTriangle
      const normalZ = normals[start + 2]
      if (normalZ !== 1) continue
      upwards.positions.push(...positions.slice(start, end))
      upwards.normals.push(...normals.slice(start, end))
    }
  }
  return upwards
}

/** Lists the components of a floor. Those without a position are left out. */
function listComponents(floor: BlockFloor, { floorComponentInfos, workspaceComponentInfos }: FloorInfo): void {
  const components = [...(floorComponentInfos ?? []), ...(workspaceComponentInfos ?? [])]
  floor.components = filterCompleteRecords(components, 'x', 'y')
  for (const component of floor.components) floor.componentsById.set(component.id, component)
}

/** The height of the rooms' meshes above the floor, and of the borders above these meshes, in metres. */
const roomHeight = 0.0025
const borderHeight = 0.01

function addRooms(floor: BlockFloor, workspaces: readonly FloorWorkspaceInfo[]): void {
  // All rooms are in one group, because the draw list merges only objects with the same parent.
  const group = new Group()
  group.position.z = roomHeight
  floor.shapes.add(group)
  for (const info of workspaces) {
    const room = createRoom(info, floor.shapes.position)
    group.add(room.mesh, room.border)
    floor.rooms.push(room)
  }
}

function createRoom(info: FloorWorkspaceInfo, origin: Vector2Like): Room {
  const triangles = newTriangles()
  addRoomPolygon(triangles, info, 'up')
  const mesh = createTexturedMesh(triangles, origin, materials.plain)
  return {
    id: info.id,
    info,
    mesh: Object.assign(mesh, { workspaceId: info.id }),
    border: createLines(segmentsAlong(cornersOf(info.outline), borderHeight), origin, materials.invisibleBorder),
    fills: new Map(),
  }
}

/** Adds the ceilings of all rooms as one mesh. The triangles face down, so they are visible only from below. */
function addCeilings({ shapes, height }: BlockFloor, workspaces: readonly FloorWorkspaceInfo[]): void {
  const triangles = newTriangles()
  for (const info of workspaces) addRoomPolygon(triangles, info, 'down')
  const ceilings = createMesh(triangles, shapes.position, materials.plain)
  ceilings.position.z = height - 0.01
  shapes.add(ceilings)
}
