/** The colours of workspaces, doors and windows, and the lines around the workspaces. */
import type { Color } from 'three'
import type { Id } from '../../core/ids.ts'
import type { FillColor } from '../core/fillColor.ts'
import { gScene } from '../generic/gScene.ts'
import { checkAndConvertHexColorToSceneColor, isColorList, sceneColorToHexColor } from '../generic/sceneColors.ts'
import { gModel } from '../model/gModel.ts'
import { gBuildingSceneModelObjType } from '../model/graphModel.ts'
import { buildingForm } from './buildingForm.ts'
import { gSceneOf, modelsOf, stateOf } from './state.ts'

const types = gBuildingSceneModelObjType

export type Ids = number | readonly number[]
type Level = 'Fill' | 'Top'

const colorOf = (given: FillColor) => (buildingForm.convertsColors ? checkAndConvertHexColorToSceneColor(given) : given)

export function setWorkspaceFillColor(element: HTMLElement, ids: Ids, given?: FillColor): void {
  const { workspacesFillColors } = stateOf(element)
  const color = colorOf(given)
  for (const id of [ids].flat()) {
    gScene(gSceneOf(element), 'setObjFillColor', types.WORKSPACE, id, color)
    if (color) workspacesFillColors.set(String(id), isColorList(color) ? [...color] : [color])
    else workspacesFillColors.delete(String(id))
  }
}

/** As texts for who asks an earlier scene for them. */
export function getWorkspaceFillColor(element: Element, id: Id, asHex?: boolean): FillColor[] {
  const colors = stateOf(element).workspacesFillColors.get(String(id)) ?? []
  return buildingForm.convertsColors && asHex === true
    ? colors.map(color => sceneColorToHexColor(color as Color))
    : colors
}

export function setWorkspaceTopColor(element: HTMLElement, ids: Ids, given?: FillColor): void {
  const color = colorOf(given)
  for (const id of [ids].flat()) gScene(gSceneOf(element), 'setObjTopColor', types.WORKSPACE, id, color)
}

/** A door or window upright, and its plan symbol's lines and surface. */
const openings = {
  door: { body: types.DOOR, line: types.DOOR_2D_LINE, surface: types.DOOR_2D_MESH },
  window: { body: types.WINDOW, line: types.WINDOW_2D_LINE, surface: types.WINDOW_2D_MESH },
}

/** Without colours the level is cleared. */
export function colourOpenings(
  element: HTMLElement,
  kind: keyof typeof openings,
  level: Level,
  ids: Ids,
  meshColor?: FillColor,
  lineColor?: FillColor,
): void {
  const { body, line, surface } = openings[kind]
  for (const id of [ids].flat()) {
    gScene(gSceneOf(element), `setObj${level}Color`, body, id, meshColor)
    gScene(gSceneOf(element), `setObj${level}Color`, line, id, lineColor)
    gScene(gSceneOf(element), `setObj${level}Color`, surface, id, meshColor)
  }
}

export function showWorkspacesOutlines(element: HTMLElement, shows: boolean): void {
  const state = stateOf(element)
  if (state.showWorkspacesOutlines === shows) return
  state.showWorkspacesOutlines = shows
  updateWorkspacesOutlinesVisibility(element)
}

/** Floors that have joined since follow too. */
export function updateWorkspacesOutlinesVisibility(element: HTMLElement): void {
  const { scene, showWorkspacesOutlines } = stateOf(element)
  for (const id of gModel.getObjIdsOfObjType(modelsOf(element), types.FLOOR)) {
    gScene(scene, showWorkspacesOutlines ? 'showObj' : 'hideObj', types.WORKSPACES_OUTLINE, id)
  }
}
