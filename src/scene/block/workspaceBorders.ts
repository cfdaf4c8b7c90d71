/** Draws the borders of workspaces: thin borders that scripts can show, and wide borders around selected workspaces. */

import { cameraType } from '../core/cameras.ts'
import { outlinesOf } from '../geometry/outlines.ts'
import { type BorderStyle, newBorder, newBorderMaterial, segmentsAlong } from '../helpers/borders.ts'
import { materials } from './materials.ts'
import { subtractOrigin } from './meshes.ts'
import { type BlockFloor, type BlockState, type BlockView, redrawAll } from './state.ts'
import { findRooms, type Ids } from './workspaceColors.ts'

export function setWorkspaceBorder(view: BlockView, ids: Ids, isVisible: boolean): void {
  for (const { border } of findRooms(view, ids)) {
    border.material = isVisible ? materials.visibleBorder : materials.invisibleBorder
  }
  redrawAll(view)
}

/** Requests the ids of the selected workspaces from the host, and replaces their borders. */
export function updateWorkspaceBorderSelections({ settings, signal }: BlockState, view: BlockView): void {
  if (!settings.fnGetWorkspaceBorderSelections) {
    clearWorkspaceBorderSelections(view)
    return
  }
  const selectionLoad = view.selectionBorderLoads.start()
  settings.fnGetWorkspaceBorderSelections((ids, style) => {
    if (signal.aborted || selectionLoad.isOutdated) return
    removeSelectionBorders(view)
    addSelectionBorders(view, new Set(ids), style)
    redrawAll(view)
  })
}

function addSelectionBorders(view: BlockView, selectedIds: ReadonlySet<number>, style?: BorderStyle): void {
  const is2D = view.cameraType === cameraType.CT2D
  const material = newBorderMaterial(is2D, style)
  for (const floor of view.floors) {
    const endPoints = selectedOutlinesOf(floor, selectedIds)
    if (endPoints.length === 0) continue
    const border = newBorder(subtractOrigin(endPoints, floor.shapes.position), material)
    floor.shapes.add(border)
    view.selectionBorders.push(border)
  }
}

/**
 * The height of the borders above the walls, in metres. In 3D, borders are normally 0.4 metres thick. If they were
 * lower, the walls would hide a part of them.
 */
const heightAboveWalls = 0.2

/**
 * Returns the outlines of the selected rooms, above the walls. The list contains the positions of both ends of each
 * line.
 */
function selectedOutlinesOf({ rooms, height }: BlockFloor, selectedIds: ReadonlySet<number>): number[] {
  return rooms
    .filter(({ id }) => selectedIds.has(id))
    .flatMap(({ info }) => outlinesOf(info))
    .flatMap(outline => segmentsAlong(outline, height + heightAboveWalls))
}

export function clearWorkspaceBorderSelections(view: BlockView): void {
  view.selectionBorderLoads.ignoreAll()
  removeSelectionBorders(view)
  redrawAll(view)
}

function removeSelectionBorders(view: BlockView): void {
  for (const border of view.selectionBorders) {
    border.removeFromParent()
    border.geometry.dispose()
    border.material.dispose()
  }
  view.selectionBorders = []
}

/** Shows or hides the borders around selected workspaces without removing them, for example to make them blink. */
export function showWorkspaceBorderSelections(view: BlockView, isVisible: boolean): void {
  if (view.selectionBorders.every(({ visible }) => visible === isVisible)) return
  for (const border of view.selectionBorders) border.visible = isVisible
  redrawAll(view)
}
