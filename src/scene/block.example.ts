/**
 * Shows a block scene with the floors of a demo building. The URL can contain the id of a `building`, and the id of a
 * `floor` or "all": `?building=1&floor=3`.
 */

import { dataSources } from '../catalogue/dataSources.ts'
import { expectContent, expectList } from '../catalogue/responseContent.ts'
import { listen } from '../core/events.ts'
import type { Bench, Example } from '../core/example.ts'
import { blockBehaviour } from './block/blockBehaviour.ts'
import { blockScene, newBlockScene } from './block/blockScene.ts'
import { floorLayoutType } from './block/floors.ts'
import type { DataProvider } from './block/hostData.ts'
import { cameraType } from './core/cameras.ts'
import { createSceneExamplePage, type SceneExamplePage } from './examplePage.ts'

const query = new URLSearchParams(location.search)
const buildingId = Number(query.get('building') ?? 1)
const floorId = query.get('floor') ?? '3'

const { missingMethods } = blockBehaviour()

const { building, floor } = dataSources
const floorQuery = {
  includeWallInfos: true,
  includeWallDoorInfos: true,
  includeWallWindowInfos: true,
  includeColumnInfos: true,
  includeColumnOutlines: true,
  includeFloorComponentInfos: true,
  includeWorkspaceComponentInfos: true,
  invertY: false,
}
const workspaceQuery = { includeOutline: true, includeOutlineHoles: true, includeUtilityCoord: true, invertY: false }

const hostData: DataProvider = {
  fnGetBuildingInfo: onData => onData({ id: buildingId }),
  fnGetFloors: onData => building.floors.get(buildingId, { orderBy: 'referenceHeight' }, expectList(onData)),
  fnGetFloorInfo: (id, onData) => floor.info.get(id, floorQuery, expectContent(onData)),
  fnGetFloorWorkspaceInfos: (id, onData) => floor.workspaces.infos.get(id, workspaceQuery, expectList(onData)),
  fnGetAllComponentTypesWithGraphicsInFloor: (id, _loadedFloorIds, onData) =>
    floor.componentTypesWithGraphics.used.all.get(id, { polygonReductionTolerance: 0.1 }, expectList(onData)),
}

export default {
  title: 'Block scene',
  show(body, bench) {
    const page = createSceneExamplePage(body)
    const scene = createScene(page.container, bench)
    addCameraButtons(scene, page)
    addColorButtons(scene, page)
    addLabelButtons(scene, page, bench)
    const initialCamera = query.get('mode') === '3d' ? cameraType.CT3D : cameraType.CT2D
    blockScene(scene, 'start', initialCamera, () => showFloor(scene, bench))
  },
} satisfies Example

/** Creates a scene in which taps select workspaces and components. */
function createScene(container: HTMLElement, { print }: Bench): HTMLElement {
  const selectedWorkspaceIds = new Set<number>()
  const scene = newBlockScene(container, {
    ...hostData,
    holdsGround: query.has('holdsGround'),
    fnGetWorkspaceBorderSelections: onData => onData([...selectedWorkspaceIds]),
    fnGetWorkspaceCircleNumbers(onData) {
      const circles = getVisibleWorkspaceIds(scene).map((id, index) => [id, { color: '#225588', number: index + 1 }])
      onData(Object.fromEntries(circles))
    },
    // In the demo, a component type and its icon have the same id.
    fnGetComponentTypeIconData: (id, onData) => onData({ id }),
  })
  const events = ['workspaceClicked', 'componentClicked', 'componentTypeIconClicked', 'workspaceHovered'] as const
  for (const name of events) listen(scene, name, ({ detail }) => print(name, detail))
  listen(scene, 'workspaceClicked', ({ detail: { workspaceId } }) => {
    const wasSelected = selectedWorkspaceIds.delete(workspaceId)
    if (!wasSelected) selectedWorkspaceIds.add(workspaceId)
    updateSelection(scene)
  })
  listen(scene, 'componentClicked', ({ detail: { componentId } }) => {
    blockScene(scene, 'removeAllComponentSelectionMarkers')
    blockScene(scene, 'addComponentSelectionMarker', componentId)
  })
  return scene
}

const getVisibleWorkspaceIds = (scene: HTMLElement) => blockScene(scene, 'getVisibleWorkspaceIds') ?? []

function updateSelection(scene: HTMLElement): void {
  const isSupported = !missingMethods.includes('updateWorkspaceBorderSelections')
  if (isSupported) blockScene(scene, 'updateWorkspaceBorderSelections')
}

function showFloor(scene: HTMLElement, { print }: Bench): void {
  blockScene(scene, 'setVisibleFloor', floorId, () => {
    blockScene(scene, 'setAllWorkspaceColors', 0, '#ffffff')
    resetCamera(scene)
    print(`Ready with ${getVisibleWorkspaceIds(scene).length} workspaces`)
  })
}

function resetCamera(scene: HTMLElement): void {
  if (floorId === 'all') blockScene(scene, 'resetCameraToBuilding', buildingId)
  else blockScene(scene, 'resetCameraToFloor', floorId)
}

function addCameraButtons(scene: HTMLElement, { addButton }: SceneExamplePage): void {
  function switchView(layout: number, camera: 0 | 1): void {
    blockScene(scene, 'setFloorLayoutType', layout)
    blockScene(scene, 'setCameraType', camera)
    resetCamera(scene)
    updateSelection(scene)
  }
  addButton('2D', () => switchView(floorLayoutType.FLATFIT, cameraType.CT2D))
  addButton('3D', () => switchView(floorLayoutType.ORIGINAL, cameraType.CT3D))
  addButton('From the side', () => {
    const box = blockScene(scene, 'getBox', 'floor', Number(floorId))
    if (box) blockScene(scene, 'approachBox', box, 0.05)
  })
  addButton('Walk', () => {
    const [startWorkspaceId] = getVisibleWorkspaceIds(scene)
    blockScene(scene, 'setCameraType', cameraType.FPS, false, startWorkspaceId)
  })
}

function addColorButtons(scene: HTMLElement, { addButton }: SceneExamplePage): void {
  const colors = ['#7aa6d1', '#e8b04a', ['#7aa6d1', '#e8b04a']]
  addButton('Colours', () => {
    for (const [index, id] of getVisibleWorkspaceIds(scene).entries()) {
      blockScene(scene, 'setWorkspaceColor', 2, id, colors[index % colors.length])
    }
  })
  addButton('No colours', () => blockScene(scene, 'resetAllWorkspaceColors', 2))
}

function addLabelButtons(scene: HTMLElement, { addButton }: SceneExamplePage, { print }: Bench): void {
  addButton('Numbers', () => blockScene(scene, 'updateWorkspaceCircleNumbers'))
  addButton('Names and areas', () => blockScene(scene, 'showWorkspaceAreaLabels', true))
  if (!missingMethods.includes('createComponentIcons')) {
    addButton('Icons', () => {
      const typeIds = (blockScene(scene, 'getComponentInfos') ?? []).map(({ typeId }) => typeId)
      blockScene(scene, 'createComponentIcons', typeIds, null, null, '#7aa6d1', () => print('All icons are visible'))
    })
  }
  addButton('Paper', () => blockScene(scene, 'setPaper', floorId, 12, 8))
}
