/**
 * Colours workspaces. A workspace can have a colour at each of several levels, for example white at the lowest level
 * and the colour of its category at a higher one. The colour at the highest level is visible.
 */

import type { Material } from 'three'
import type { Id } from '../../core/ids.ts'
import { toList } from '../../core/toList.ts'
import { cachedMaterialType, getCachedMaterial } from '../helpers/materialCache.ts'
import { type BlockState, type BlockView, type Room, redrawAll, visibleFloorsOf, type WorkspaceFill } from './state.ts'

export type Ids = Id | readonly Id[]

/** A single colour, or several colours that are shown as stripes. Null and undefined stand for white. */
export type Colors = string | readonly string[] | null | undefined

export type ColorLabels = string | readonly string[] | undefined

export function setWorkspaceColor(
  element: Element,
  { settings, view }: BlockState,
  level: number,
  ids: Ids,
  color: Colors,
  label?: ColorLabels,
): void {
  if (!view) return
  const colors = [...toList(color ?? white)]
  const fill: WorkspaceFill = { colors, labels: [...toList(label)], material: getMaterial(element, colors) }
  for (const room of findRooms(view, ids)) {
    room.fills.set(level, fill)
    showHighestFill(room, settings.workspaceColorLevels)
  }
  redrawAll(view)
}

const white = '#ffffff'

function getMaterial(element: Element, colors: string[]): Material {
  return colors.length > 1
    ? getCachedMaterial(element, cachedMaterialType.DOUBLE_SIDED_MULTI_COLOR, colors)
    : getCachedMaterial(element, cachedMaterialType.DOUBLE_SIDED, colors[0] ?? white)
}

export function resetWorkspaceColor({ settings, view }: BlockState, level: number, ids: Ids): void {
  if (!view) return
  for (const room of findRooms(view, ids)) {
    room.fills.delete(level)
    showHighestFill(room, settings.workspaceColorLevels)
  }
  redrawAll(view)
}

/**
 * Shows the room's fill with the highest level below `levelCount`. A room without such a fill keeps its current
 * material.
 */
function showHighestFill({ fills, mesh }: Room, levelCount: number): void {
  const visibleLevels = [...fills.keys()].filter(level => level < levelCount)
  const highestFill = fills.get(Math.max(...visibleLevels))
  if (highestFill) mesh.material = highestFill.material
}

/** Returns the rooms with these ids. Ids of rooms that aren't loaded are ignored. */
export function findRooms(view: BlockView, ids: Ids): Room[] {
  return toList(ids).flatMap(id => view.rooms.get(id) ?? [])
}

export const getVisibleWorkspaceIds = ({ view }: BlockState): number[] =>
  view ? visibleFloorsOf(view).flatMap(({ rooms }) => rooms.map(({ id }) => id)) : []

/** Returns the ids of the workspaces on all loaded floors. */
export const getLoadedWorkspaceIds = ({ view }: BlockState): Id[] => [...(view?.rooms.keys() ?? [])]

/**
 * Returns the colours that `setWorkspaceColor` has set at this level, by workspace id. Colours at other levels are left
 * out, even if they are visible.
 */
export function getWorkspaceColors(state: BlockState, level: number): Record<number, WorkspaceFill['colors']> {
  return Object.fromEntries(findFillsAtLevel(state, level).map(([workspaceId, { colors }]) => [workspaceId, colors]))
}

/** Returns the labels that `setWorkspaceColor` has set together with the colours at this level, by workspace id. */
export function getWorkspaceColorLabels(state: BlockState, level: number): Record<number, WorkspaceFill['labels']> {
  return Object.fromEntries(findFillsAtLevel(state, level).map(([workspaceId, { labels }]) => [workspaceId, labels]))
}

function findFillsAtLevel({ view }: BlockState, level: number): [workspaceId: number, fill: WorkspaceFill][] {
  const fills: [number, WorkspaceFill][] = []
  for (const room of view?.rooms.values() ?? []) {
    const fill = room.fills.get(level)
    if (fill) fills.push([room.id, fill])
  }
  return fills
}
