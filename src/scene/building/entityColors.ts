/** Sets the colours of workspaces, doors and windows. A top colour, such as a selection's, hides the fill colour. */

import type { Color } from 'three'
import type { Id } from '../../core/ids.ts'
import type { FillColor } from '../core/fillColor.ts'
import { gScene } from '../generic/gScene.ts'
import { checkAndConvertHexColorToSceneColor, isColorList, sceneColorToHexColor } from '../generic/sceneColors.ts'
import { gBuildingSceneModelObjType as types } from '../model/graphModel.ts'
import { buildingForm } from './buildingForm.ts'
import { type OneOrMore, toIdList } from './idList.ts'
import { gSceneOf, stateOf } from './state.ts'

/** Without a colour, the fill colour is removed. */
export function setWorkspaceFillColor(element: HTMLElement, ids: OneOrMore<number>, color?: FillColor): void {
  const { workspacesFillColors } = stateOf(element)
  const fillColor = convertColor(color)
  for (const id of toIdList(ids)) {
    gScene(gSceneOf(element), 'setObjFillColor', types.WORKSPACE, id, fillColor)
    if (fillColor) workspacesFillColors.set(String(id), isColorList(fillColor) ? [...fillColor] : [fillColor])
    else workspacesFillColors.delete(String(id))
  }
}

/** Returns a list, because a workspace can have several colours. `asHex` only has an effect before framework 2.5. */
export function getWorkspaceFillColor(element: Element, id: Id, asHex?: boolean): FillColor[] {
  const colors = stateOf(element).workspacesFillColors.get(String(id)) ?? []
  const mustConvertToHex = buildingForm.convertsColors && asHex === true
  return mustConvertToHex ? colors.map(color => sceneColorToHexColor(color as Color)) : colors
}

/** Without a colour, the top colour is removed. */
export function setWorkspaceTopColor(element: HTMLElement, ids: OneOrMore<number>, color?: FillColor): void {
  const topColor = convertColor(color)
  for (const id of toIdList(ids)) gScene(gSceneOf(element), 'setObjTopColor', types.WORKSPACE, id, topColor)
}

function convertColor(color: FillColor): FillColor {
  return buildingForm.convertsColors ? checkAndConvertHexColorToSceneColor(color) : color
}

/** The objects of a door or window: its shape in 3D, and the lines and the surface of its plan symbol. */
const openingObjTypes = {
  door: { shape: types.DOOR, planLines: types.DOOR_2D_LINE, planSurface: types.DOOR_2D_MESH },
  window: { shape: types.WINDOW, planLines: types.WINDOW_2D_LINE, planSurface: types.WINDOW_2D_MESH },
}

/** Colours doors or windows. Without colours, the fill or top colour is removed. */
export function setOpeningColor(
  element: HTMLElement,
  opening: keyof typeof openingObjTypes,
  level: 'Fill' | 'Top',
  ids: OneOrMore<number>,
  meshColor?: FillColor,
  lineColor?: FillColor,
): void {
  const { shape, planLines, planSurface } = openingObjTypes[opening]
  const scene = gSceneOf(element)
  for (const id of toIdList(ids)) {
    gScene(scene, `setObj${level}Color`, shape, id, meshColor)
    gScene(scene, `setObj${level}Color`, planLines, id, lineColor)
    gScene(scene, `setObj${level}Color`, planSurface, id, meshColor)
  }
}
