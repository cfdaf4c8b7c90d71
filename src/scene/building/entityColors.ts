/**
 * Sets the colours of workspaces, doors and windows. Each has a fill colour and a top colour, which hides the fill
 * colour. Selected entities have a top colour.
 */

import type { Color } from 'three'
import type { Id } from '../../core/ids.ts'
import { toList } from '../../core/toList.ts'
import type { FillColor } from '../core/fillColor.ts'
import { gScene } from '../generic/gScene.ts'
import { checkAndConvertHexColorToSceneColor, isColorList, sceneColorToHexColor } from '../generic/sceneColors.ts'
import { gBuildingSceneModelObjType as types } from '../model/graphModel.ts'
import { buildingBehaviour } from './buildingBehaviour.ts'
import type { OneOrMore } from './oneOrMore.ts'
import { gSceneOf, stateOf } from './state.ts'

/** Sets the fill colour of workspaces. If `color` is missing, removes the fill colour. */
export function setWorkspaceFillColor(element: HTMLElement, ids: OneOrMore<number>, color?: FillColor): void {
  const { workspacesFillColors } = stateOf(element)
  const fillColor = convertColor(color)
  for (const id of toList(ids)) {
    gScene(gSceneOf(element), 'setObjFillColor', types.WORKSPACE, id, fillColor)
    if (fillColor) workspacesFillColors.set(String(id), toColorList(fillColor))
    else workspacesFillColors.delete(String(id))
  }
}

const toColorList = (color: FillColor): FillColor[] => (isColorList(color) ? [...color] : [color])

/** Returns the fill colours of a workspace, which can be several. `asHex` has an effect only before framework 2.5. */
export function getWorkspaceFillColor(element: Element, id: Id, asHex?: boolean): FillColor[] {
  const colors = stateOf(element).workspacesFillColors.get(String(id)) ?? []
  const mustConvertToHex = buildingBehaviour.convertsColors && asHex === true
  return mustConvertToHex ? colors.map(color => sceneColorToHexColor(color as Color)) : colors
}

/** Sets the top colour of workspaces. If `color` is missing, removes the top colour. */
export function setWorkspaceTopColor(element: HTMLElement, ids: OneOrMore<number>, color?: FillColor): void {
  const topColor = convertColor(color)
  for (const id of toList(ids)) gScene(gSceneOf(element), 'setObjTopColor', types.WORKSPACE, id, topColor)
}

function convertColor(color: FillColor): FillColor {
  return buildingBehaviour.convertsColors ? checkAndConvertHexColorToSceneColor(color) : color
}

/**
 * The types of the objects that show a door or window: its shape in 3D, and the lines and the surface of its 2D symbol.
 */
const openingObjTypes = {
  door: { shape: types.DOOR, planLines: types.DOOR_2D_LINE, planSurface: types.DOOR_2D_MESH },
  window: { shape: types.WINDOW, planLines: types.WINDOW_2D_LINE, planSurface: types.WINDOW_2D_MESH },
}

/** Sets the fill or top colours of doors or windows. If the colours are missing, removes them. */
export function setOpeningColor(
  element: HTMLElement,
  openingKind: 'door' | 'window',
  level: 'Fill' | 'Top',
  ids: OneOrMore<number>,
  meshColor?: FillColor,
  lineColor?: FillColor,
): void {
  const { shape, planLines, planSurface } = openingObjTypes[openingKind]
  const scene = gSceneOf(element)
  for (const id of toList(ids)) {
    gScene(scene, `setObj${level}Color`, shape, id, meshColor)
    gScene(scene, `setObj${level}Color`, planLines, id, lineColor)
    gScene(scene, `setObj${level}Color`, planSurface, id, meshColor)
  }
}
