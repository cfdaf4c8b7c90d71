/**
 * What scripts are told of a building before anything of it is built. The record has all the fields that they may know; the
 * scene itself keeps what it draws in its state.
 */
import { Group, Vector3 } from 'three'
import type { BlockFloor } from './state.ts'

export type SceneData = ReturnType<typeof newSceneData>

export function newSceneData(buildingId: number, floors: readonly BlockFloor[]) {
  const floorsGroup = new Group()
  const building = {
    id: buildingId,
    originalPosition: new Vector3(),
    floors: floors.map(({ id, height, originalHeight, group }) => ({
      id,
      initialized: false,
      group,
      height,
      originalPosition: new Vector3(0, 0, originalHeight),
    })),
    group: new Group().add(floorsGroup),
    floorsGroup,
    componentTypes: {},
  }
  const buildingsGroup = new Group().add(building.group)
  return {
    buildings: [building],
    group: new Group().add(buildingsGroup),
    buildingsGroup,
    workspaceInfos: {},
    workspaceMeshes: {},
    workspaceBorders: {},
    workspaceBorderSelections: {},
    wallsHolesTopMeshes: [],
    wallsMeshesOutlines: [],
    openingBladeLines: [],
    workspaceTextPlanes: {},
    componentTextPlanes: {},
    paperX: 0,
    paperY: 0,
  }
}
