/** The rooms of a block scene: their colours at numbered levels, their borders, and what is written on them. */
import { framework } from '../../core/framework.ts'
import type { Id } from '../../core/ids.ts'
import { locale } from '../../core/locale.ts'
import { workspaceOutput } from '../../core/names.ts'
import { settings as frameworkSettings } from '../../core/settings.ts'
import { cameraType } from '../core/cameras.ts'
import { hasCoordinates, outlinesOf } from '../geometry/outlines.ts'
import { newBorder, newBorderMaterial, segmentsAlong } from '../helpers/borders.ts'
import { disposeLabel, makeCircleNumber, makeTextPlane } from '../helpers/labels.ts'
import { cachedMaterialType, getCachedMaterial } from '../helpers/materialCache.ts'
import { blockForm } from './blockForm.ts'
import { asLabel, putLabel } from './components.ts'
import { materials, onGround } from './shapes.ts'
import { type BlockState, type BlockView, type Label, type Room, redrawAll, shownFloors } from './state.ts'

const form = blockForm(framework)

export type Ids = Id | readonly Id[]
export type Colors = string | readonly string[] | null | undefined
export type Labels = string | readonly string[] | undefined

export const getVisibleWorkspaceIds = ({ view }: BlockState): number[] =>
  view ? shownFloors(view).flatMap(({ rooms }) => rooms.map(({ id }) => id)) : []

const roomsOf = (view: BlockView, ids: Ids) => [ids].flat().flatMap(id => view.rooms.get(id) ?? [])

export function setWorkspaceColor(
  element: Element,
  { settings, view }: BlockState,
  level: number,
  ids: Ids,
  color: Colors,
  label?: Labels,
): void {
  if (!view) return
  const colors = [color ?? '#ffffff'].flat() as string[]
  const { DOUBLE_SIDED, DOUBLE_SIDED_MULTI_COLOR } = cachedMaterialType
  const material =
    colors.length > 1
      ? getCachedMaterial(element, DOUBLE_SIDED_MULTI_COLOR, colors)
      : getCachedMaterial(element, DOUBLE_SIDED, colors[0] ?? '#ffffff')
  for (const room of roomsOf(view, ids)) {
    room.levels.set(level, { material, colors, labels: [label].flat() as string[] })
    showHighest(room, settings.workspaceColorLevels)
  }
  redrawAll(view)
}

export function resetWorkspaceColor({ settings, view }: BlockState, level: number, ids: Ids): void {
  if (!view) return
  for (const room of roomsOf(view, ids)) {
    room.levels.delete(level)
    showHighest(room, settings.workspaceColorLevels)
  }
  redrawAll(view)
}

/** When the last colour goes, it stays on the floor. */
function showHighest({ levels, mesh }: Room, levelCount: number): void {
  const set = [...levels.keys()].filter(level => level < levelCount)
  if (set.length > 0) mesh.material = levels.get(Math.max(...set))!.material
}

export const allIds = ({ view }: BlockState) => [...(view?.rooms.keys() ?? [])]

export function levelValues<Name extends 'colors' | 'labels'>({ view }: BlockState, level: number, name: Name) {
  const rooms = [...(view?.rooms.values() ?? [])].filter(({ levels }) => levels.has(level))
  return Object.fromEntries(rooms.map(({ id, levels }) => [id, levels.get(level)![name]]))
}

export function setWorkspaceBorder(view: BlockView, ids: Ids, shows: boolean): void {
  for (const { border } of roomsOf(view, ids))
    Object.assign(border, { material: shows ? materials.border : materials.noBorder })
  redrawAll(view)
}

export function clearWorkspaceBorderSelections(view: BlockView): void {
  view.borderQuestions++
  dropBorders(view)
  redrawAll(view)
}

function dropBorders(view: BlockView): void {
  for (const border of view.borderSelections) {
    border.removeFromParent()
    border.geometry.dispose()
    border.material.dispose()
  }
  view.borderSelections = []
}

/** Draws the outlines of the workspaces that the page names. All those of a floor are one shape. */
export function updateWorkspaceBorderSelections({ settings, life }: BlockState, view: BlockView): void {
  const question = ++view.borderQuestions
  if (!settings.fnGetWorkspaceBorderSelections) {
    clearWorkspaceBorderSelections(view)
    return
  }
  settings.fnGetWorkspaceBorderSelections((ids, style) => {
    if (life.aborted || question !== view.borderQuestions) return
    dropBorders(view)
    const selected = new Set(ids)
    const material = newBorderMaterial(view.cameraType === cameraType.CT2D, style)
    for (const floor of view.floors) {
      // Half their width above the walls, which would hide them or cut into them.
      const ends = floor.rooms
        .filter(({ id }) => selected.has(id))
        .flatMap(({ info }) => outlinesOf(info))
        .flatMap(corners => segmentsAlong(corners, floor.height + 0.2))
      if (ends.length === 0) continue
      const border = newBorder(onGround(floor.ground, ends), material)
      floor.ground.add(border)
      view.borderSelections.push(border)
    }
    redrawAll(view)
  })
}

/** Shows and hides what is drawn already. */
export function showBorderSelections(view: BlockView, shows: boolean): void {
  if (view.borderSelections.every(({ visible }) => visible === shows)) return
  for (const border of view.borderSelections) border.visible = shows
  redrawAll(view)
}

function clearLabels(labels: Map<number, Label>): void {
  for (const label of labels.values()) disposeLabel(label)
  labels.clear()
}

export function clearWorkspaceCircleNumbers(view: BlockView): void {
  clearLabels(view.circles)
  redrawAll(view)
}

export function updateWorkspaceCircleNumbers({ settings, life }: BlockState, view: BlockView): void {
  if (!settings.fnGetWorkspaceCircleNumbers) {
    clearWorkspaceCircleNumbers(view)
    return
  }
  settings.fnGetWorkspaceCircleNumbers(numbers => {
    if (life.aborted) return
    clearLabels(view.circles)
    writeOnRooms(view, view.circles, ({ id }) => {
      const entry = numbers[id]
      return entry && makeCircleNumber((form.hasLetters && entry.letterAndNumber) || entry.number, entry.color)
    })
  })
}

function writeOnRooms(
  view: BlockView,
  labels: Map<number, Label>,
  write: (room: Room) => ReturnType<typeof makeTextPlane> | null | undefined,
): void {
  for (const floor of view.floors) {
    for (const room of floor.rooms) {
      const { utilityCoord } = room.info
      const plane = hasCoordinates(utilityCoord) && write(room)
      if (!plane) continue
      const label = asLabel(plane, floor.height)
      putLabel(view, floor.group, label, utilityCoord.x, utilityCoord.y)
      labels.set(room.id, label)
    }
  }
  redrawAll(view)
}

/** Writes on the rooms what the three flags ask for. */
export function updateWorkspaceTexts(state: BlockState): void {
  const { view, flags } = state
  if (!view) return
  clearLabels(view.workspaceLabels)
  const { grossareaShort, netareaShort } = locale.msgMobileCommon
  const unit = frameworkSettings.unitSettings.defaultLengthUnit
  const area = (name: string, value: number) => `${name}: ${form.writeArea(value)}${unit}2`
  writeOnRooms(view, view.workspaceLabels, ({ info, levels }) => {
    const searched = levels.get(1)?.labels.filter(Boolean) ?? []
    const texts = [
      flags.showWorkspaceIdLabels && workspaceOutput(info.name, info.popularName ?? undefined),
      flags.showWorkspaceAreaLabels && area(grossareaShort, info.grossarea),
      flags.showWorkspaceAreaLabels && area(netareaShort, info.netarea),
      flags.showWorkspaceGraphicalSearchLabels && searched.join(', '),
    ].filter((text): text is string => Boolean(text))
    return texts.length > 0 ? makeTextPlane(texts) : null
  })
}
