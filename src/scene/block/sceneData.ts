/**
 * The description of a building that scripts get from `getData`. It has all fields that scripts may read, even those
 * that are always empty here.
 */

import { Group, Vector3 } from 'three'
import type { BlockFloor } from './state.ts'

export type SceneData = ReturnType<typeof newSceneData>

export function newSceneData(buildingId: number, floors: readonly BlockFloor[]) {
  const floorsGroup = new Group()
  const building = {
    id: buildingId,
    originalPosition: new Vector3(),
    floors: floors.map(({ id, height, referenceHeight, group }) => ({
      id,
      initialized: false,
      group,
      height,
      originalPosition: new Vector3(0, 0, referenceHeight),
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
