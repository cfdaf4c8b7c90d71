/** Shows labels on workspaces, with their names, areas and search results, and numbers in circles. */

import type { Mesh } from 'three'
import { locale } from '../../core/locale.ts'
import { workspaceOutput } from '../../core/names.ts'
import { settings as frameworkSettings } from '../../core/settings.ts'
import { hasCoordinates } from '../geometry/outlines.ts'
import { makeCircleNumber, makeTextPlane } from '../helpers/labels.ts'
import { blockBehaviour } from './blockBehaviour.ts'
import type { CircleNumber } from './hostData.ts'
import { addAtHeightForCurrentCamera, createLabel, disposeLabels } from './labels.ts'
import { type BlockState, type BlockView, type MeshWithHeights, type Room, redrawAll } from './state.ts'

/**
 * Draws the labels of all workspaces again. Needed after their search results or one of the `labelFlags` have changed.
 */
export function updateWorkspaceTexts({ view, labelFlags }: BlockState): void {
  if (!view) return
  replaceLabels(view, view.workspaceLabels, room => {
    const textLines = textLinesOf(room, labelFlags)
    return textLines.length > 0 ? makeTextPlane(textLines) : null
  })
}

/**
 * A workspace can have a colour at each of several levels. This level is for the graphical search: the labels of its
 * colours are the search results.
 */
const searchLevel = 1

function textLinesOf({ info, fills }: Room, flags: BlockState['labelFlags']): string[] {
  const textLines: string[] = []
  if (flags.showWorkspaceIdLabels) {
    const fullName = workspaceOutput(info.name, info.popularName ?? undefined)
    textLines.push(fullName)
  }
  if (flags.showWorkspaceAreaLabels) {
    const { grossareaShort, netareaShort } = locale.msgMobileCommon
    textLines.push(areaText(grossareaShort, info.grossarea), areaText(netareaShort, info.netarea))
  }
  if (flags.showWorkspaceGraphicalSearchLabels) {
    const searchFill = fills.get(searchLevel)
    const searchResults = searchFill?.labels.filter(Boolean) ?? []
    textLines.push(searchResults.join(', '))
  }
  return textLines.filter(Boolean)
}

function areaText(name: string, area: number): string {
  const unit = frameworkSettings.unitSettings.defaultLengthUnit
  return `${name}: ${blockBehaviour().formatArea(area)}${unit}2`
}

/** Requests the numbers from the host, and shows each of them in a circle on its workspace. */
export function updateWorkspaceCircleNumbers({ settings, signal }: BlockState, view: BlockView): void {
  if (!settings.fnGetWorkspaceCircleNumbers) {
    clearWorkspaceCircleNumbers(view)
    return
  }
  settings.fnGetWorkspaceCircleNumbers(circlesById => {
    if (signal.aborted) return
    replaceLabels(view, view.workspaceCircles, ({ id }) => {
      const circle = circlesById[id]
      return circle ? makeCircleNumber(circleTextOf(circle), circle.color) : null
    })
  })
}

const circleTextOf = ({ letterAndNumber, number }: CircleNumber) =>
  (blockBehaviour().showsLetters && letterAndNumber) || number

export function clearWorkspaceCircleNumbers(view: BlockView): void {
  disposeLabels(view.workspaceCircles)
  redrawAll(view)
}

/** Removes all `labels` and adds a new label for each room. If `createMesh` returns null, the room gets no label. */
function replaceLabels(
  view: BlockView,
  labels: Map<number, MeshWithHeights>,
  createMesh: (room: Room) => Mesh | null,
): void {
  disposeLabels(labels)
  for (const { group, height, rooms } of view.floors) {
    for (const room of rooms) {
      const position = room.info.utilityCoord
      if (!hasCoordinates(position)) continue
      const mesh = createMesh(room)
      if (!mesh) continue
      const label = createLabel(mesh, position, height)
      addAtHeightForCurrentCamera(view, group, label)
      labels.set(room.id, label)
    }
  }
  redrawAll(view)
}
