/** Shows and hides the outlines of the workspaces. */

import { gScene } from '../generic/gScene.ts'
import { gModel } from '../model/gModel.ts'
import { gBuildingSceneModelObjType } from '../model/graphModel.ts'
import { modelsOf, stateOf } from './state.ts'

const { FLOOR, WORKSPACES_OUTLINE } = gBuildingSceneModelObjType

export function setWorkspaceOutlinesVisible(element: HTMLElement, isVisible: boolean): void {
  const state = stateOf(element)
  if (state.showWorkspacesOutlines === isVisible) return
  state.showWorkspacesOutlines = isVisible
  updateWorkspacesOutlinesVisibility(element)
}

/** Shows or hides the workspace outlines on all floors. Floors that are added later need another call. */
export function updateWorkspacesOutlinesVisibility(element: HTMLElement): void {
  const { scene, showWorkspacesOutlines } = stateOf(element)
  for (const floorId of gModel.getObjIdsOfObjType(modelsOf(element), FLOOR)) {
    gScene(scene, showWorkspacesOutlines ? 'showObj' : 'hideObj', WORKSPACES_OUTLINE, floorId)
  }
}
