/** The floors of a block scene: each is built when it is first shown, and stays. */

import { Group, type Vector2Like } from 'three'
import type { ComponentTypeWithGraphics, Floor, FloorInfo, FloorWorkspaceInfo } from '../../catalogue/records.ts'
import { validRecords } from '../../catalogue/responseContent.ts'
import { runIfFunction } from '../../core/callbacks.ts'
import { allResults, chainResult, deferred, type Result } from '../../core/deferred.ts'
import { type Id, sameId } from '../../core/ids.ts'
import { cameraLayer } from '../core/cameras.ts'
import { positionInLayout } from '../core/floorLayout.ts'
import '../core/visibleBox.ts'
import { cornersOf } from '../geometry/outlines.ts'
import { newTriangles, type Triangles } from '../geometry/triangles.ts'
import { segmentsAlong } from '../helpers/borders.ts'
import { createStandardEdgesHelperForMesh } from '../helpers/shapes.ts'
import { wholeBox } from './cameras.ts'
import { drawComponents } from './components.ts'
import { readComponentType } from './componentTypes.ts'
import { drawable } from './drawable.ts'
import { IdMap } from './idMap.ts'
import { roomCeiling, roomFloor } from './rooms.ts'
import { lines, materials, partMaterials, solid, surface } from './shapes.ts'
import {
  type BlockFloor,
  type BlockState,
  type BlockView,
  type ComponentType,
  type Room,
  redrawAll,
  stateOf,
  viewOf,
} from './state.ts'
import { type BuildingPart, buildStructure } from './structure.ts'

export function newFloor({
  id,
  height,
  referenceHeight,
}: Pick<Floor, 'id' | 'height' | 'referenceHeight'>): BlockFloor {
  const ground = new Group()
  const group = new Group().add(ground)
  const originalHeight = referenceHeight ?? 0
  group.position.z = originalHeight
  return {
    id,
    height: height && height > 0 ? height : 3,
    originalHeight,
    group,
    ground,
    isLoaded: false,
    waiting: null,
    rooms: [],
    components: [],
    infos: new IdMap(),
    furniture: null,
    hits: null,
    locations: new IdMap(),
    markers: new Map(),
    rings: [],
  }
}

/** Shows one floor, or "all". What was asked for last decides, also over floors that come late. */
export function setVisibleFloor(element: HTMLElement, floorId: Id | 'all', onComplete?: () => void): void {
  const state = stateOf(element)
  const view = viewOf(element)
  if (!view) return
  view.wanted = floorId
  const asked = view.floors.filter(floor => isWanted(view, floor))
  let missing = asked.length
  const showWanted = () => {
    for (const floor of view.floors) if (floor.isLoaded) floor.group.visible = isWanted(view, floor)
    drawComponents(state, view)
    redrawAll(view)
    runIfFunction(onComplete)
  }
  if (missing === 0) showWanted()
  for (const floor of asked) {
    load(state, view, floor, () => {
      missing--
      if (missing === 0) showWanted()
    })
  }
}

const isWanted = ({ wanted }: BlockView, { id }: BlockFloor) => wanted === 'all' || sameId(wanted, id)

/** Whoever asks for a floor that is on its way waits for it with the others. */
function load(state: BlockState, view: BlockView, floor: BlockFloor, onComplete: () => void): void {
  if (floor.isLoaded) {
    onComplete()
    return
  }
  if (floor.waiting) {
    floor.waiting.push(onComplete)
    return
  }
  floor.waiting = [onComplete]
  const { life, settings } = state
  /** An answer that comes after the scene's end changes nothing. */
  const told = <Value>(ask: (answer: (value: Value) => void) => void): Result<Value> => {
    const { result, succeed } = deferred<Value>()
    ask(value => {
      if (!life.aborted) succeed(value)
    })
    return result
  }
  const { id } = floor
  const loadedIds = view.floors.filter(({ isLoaded }) => isLoaded).map(({ id }) => id)
  const types = told<ComponentTypeWithGraphics[]>(answer =>
    settings.fnGetAllComponentTypesWithGraphicsInFloor(id, loadedIds, answer),
  )
  const read = chainResult(types, found =>
    allResults(
      validRecords(found).map(type =>
        told<ComponentType>(answer => readComponentType(type, answer)).done(read => view.types.set(type.id, read)),
      ),
    ),
  )
  const info = chainResult(read, () => told<FloorInfo>(answer => settings.fnGetFloorInfo(id, answer)))
  const rooms = chainResult(info, ({ id }) =>
    told<FloorWorkspaceInfo[]>(answer => settings.fnGetFloorWorkspaceInfos(id, answer)),
  )
  allResults([info, rooms]).done(([info, rooms]) => {
    const workspaces = validRecords(rooms)
    const { x, y } = cornerOf(info, workspaces)
    floor.ground.position.set(x, y, 0)
    buildWalls(floor, info)
    buildRooms(view, floor, workspaces)
    finish(view, floor)
  })
}

function finish(view: BlockView, floor: BlockFloor): void {
  // The others may have been laid out since, without knowing how large this one is.
  floor.group.position.set(0, 0, floor.originalHeight)
  floor.group.visible = isWanted(view, floor)
  view.root.add(floor.group)
  floor.isLoaded = true
  const waiting = floor.waiting ?? []
  floor.waiting = null
  for (const onComplete of waiting) onComplete()
}

/** Any corner of the floor. */
function cornerOf({ wallInfos }: FloorInfo, workspaces: readonly FloorWorkspaceInfo[]): Vector2Like {
  const [corner] = workspaces.flatMap(({ outline }) => cornersOf(outline))
  return corner ?? { x: wallInfos?.[0]?.endX ?? 0, y: wallInfos?.[0]?.endY ?? 0 }
}

function buildWalls(floor: BlockFloor, info: FloorInfo): void {
  const { ground } = floor
  const { solids, tops, swings } = buildStructure(info, floor.height)
  for (const [part, triangles] of Object.entries(solids)) {
    ground.add(solid(ground, triangles, partMaterials[part as BuildingPart]))
  }
  const seen = solid(ground, seenFromAbove(Object.values(solids)), materials.roof)
  const edges = createStandardEdgesHelperForMesh(seen, '#1e3e5e')
  edges.layers.set(cameraLayer.only2D)
  // From above, what stands over a door or window would hide it.
  const topMesh = solid(ground, tops, partMaterials.wall)
  topMesh.layers.set(cameraLayer.only3D)
  const swingLines = lines(ground, swings, materials.swing)
  swingLines.layers.set(cameraLayer.only2D)
  ground.add(edges, topMesh, swingLines)
  const components = [...(info.floorComponentInfos ?? []), ...(info.workspaceComponentInfos ?? [])]
  floor.components = drawable(components, 'x', 'y')
  for (const component of floor.components) floor.infos.set(component.id, component)
}

/** What stands upright has all its edges there, and only a plan shows them. */
function seenFromAbove(parts: readonly Triangles[]): Triangles {
  const seen = newTriangles()
  for (const { positions, normals } of parts) {
    for (let at = 0; at < positions.length; at += 9) {
      if (normals[at + 2] !== 1) continue
      for (let value = at; value < at + 9; value++) {
        seen.positions.push(positions[value]!)
        seen.normals.push(normals[value]!)
      }
    }
  }
  return seen
}

function joined(parts: readonly Triangles[]): Triangles {
  const whole = newTriangles()
  for (const { positions, normals } of parts) {
    for (const value of positions) whole.positions.push(value)
    for (const value of normals) whole.normals.push(value)
  }
  return whole
}

const roomHeight = 0.0025

function buildRooms(view: BlockView, floor: BlockFloor, workspaces: readonly FloorWorkspaceInfo[]): void {
  // Rooms that lie in one group are drawn together.
  const group = new Group()
  group.position.z = roomHeight
  floor.ground.add(group)
  for (const info of workspaces) {
    const room = newRoom(floor.ground, info)
    group.add(room.mesh, room.border)
    floor.rooms.push(room)
    view.rooms.set(info.id, room)
  }
  const roof = solid(floor.ground, joined(workspaces.map(roomCeiling)), materials.roof)
  roof.position.z = floor.height - 0.01
  floor.ground.add(roof)
}

function newRoom(ground: Group, info: FloorWorkspaceInfo): Room {
  const mesh = Object.assign(surface(ground, roomFloor(info), materials.roof), { workspaceId: info.id })
  const border = lines(ground, segmentsAlong(cornersOf(info.outline), 0.01), materials.noBorder)
  return { id: info.id, info, mesh, border, levels: new Map() }
}

export const floorLayoutType = { ORIGINAL: 0, FLATFIT: 1 } as const

/** As they are built, or side by side on the ground. */
export function setFloorLayoutType(view: BlockView, layoutType: number): void {
  const { floors } = view
  if (layoutType === floorLayoutType.ORIGINAL) {
    for (const { group, originalHeight } of floors) group.position.set(0, 0, originalHeight)
  }
  if (layoutType === floorLayoutType.FLATFIT) {
    const cell = { width: 0, height: 0 }
    for (const { group } of floors) {
      const { min, max } = wholeBox(group)
      cell.width = Math.max(cell.width, (max.x - min.x) * 1.1)
      cell.height = Math.max(cell.height, (max.y - min.y) * 1.1)
    }
    floors.forEach(({ group }, index) => {
      const { x, y } = positionInLayout('grid', index, floors.length, cell, -1)
      group.position.set(x, y, 0)
    })
  }
  redrawAll(view)
}

/** Spreads the floors along an axis, about where they are built. */
export function setFloorSeparation(view: BlockView, axis: number, separation: number): void {
  const name = (['x', 'y', 'z'] as const)[axis]
  if (!name) return
  view.floors.forEach(({ group, originalHeight }, index) => {
    const original = name === 'z' ? originalHeight : 0
    group.position[name] = original + (index - view.floors.length / 2 + 0.5) * separation
  })
  redrawAll(view)
}
