/**
 * Shows a block scene with the floors of a demo building. The address can name a `building`, and a `floor` or "all" floors:
 * `?building=1&floor=3`.
 */

import './scene.example.css'
import { dataSources } from '../catalogue/dataSources.ts'
import { expectContent, expectList } from '../catalogue/responseContent.ts'
import { listen } from '../core/events.ts'
import type { Example } from '../core/example.ts'
import { blockForm } from './block/blockForm.ts'
import { blockScene, newBlockScene } from './block/blockScene.ts'
import { floorLayoutType } from './block/floors.ts'
import type { HostData } from './block/hostData.ts'
import { cameraType } from './core/cameras.ts'

const query = new URLSearchParams(location.search)
const buildingId = Number(query.get('building') ?? 1)
const floorId = query.get('floor') ?? '3'

const { missingMethods } = blockForm()

const { building, floor } = dataSources
const floorInfoOptions = {
  includeWallInfos: true,
  includeWallDoorInfos: true,
  includeWallWindowInfos: true,
  includeColumnInfos: true,
  includeColumnOutlines: true,
  includeFloorComponentInfos: true,
  includeWorkspaceComponentInfos: true,
  invertY: false,
}
const workspaceOptions = {
  includeOutline: true,
  includeOutlineHoles: true,
  includeUtilityCoord: true,
  invertY: false,
}

const hostData: HostData = {
  fnGetBuildingInfo: onData => onData({ id: buildingId }),
  fnGetFloors: onData => building.floors.get(buildingId, { orderBy: 'referenceHeight' }, expectList(onData)),
  fnGetFloorInfo: (id, onData) => floor.info.get(id, floorInfoOptions, expectContent(onData)),
  fnGetFloorWorkspaceInfos: (id, onData) => floor.workspaces.infos.get(id, workspaceOptions, expectList(onData)),
  fnGetAllComponentTypesWithGraphicsInFloor: (id, _loadedFloorIds, onData) =>
    floor.componentTypesWithGraphics.used.all.get(id, { polygonReductionTolerance: 0.1 }, expectList(onData)),
}

export default {
  title: 'Block scene',
  show(body, { print }) {
    const page = document.createElement('div')
    page.className = 'sceneExample'
    const buttonBar = document.createElement('form')
    const sceneContainer = document.createElement('div')
    page.append(buttonBar, sceneContainer)
    body.append(page)

    const selectedWorkspaceIds = new Set<number>()
    const visibleWorkspaceIds = () => blockScene(scene, 'getVisibleWorkspaceIds') ?? []
    const scene = newBlockScene(sceneContainer, {
      ...hostData,
      holdsGround: query.has('holdsGround'),
      fnGetWorkspaceBorderSelections: onData => onData([...selectedWorkspaceIds]),
      fnGetWorkspaceCircleNumbers(onData) {
        const circles = visibleWorkspaceIds().map((id, index) => [id, { color: '#225588', number: index + 1 }])
        onData(Object.fromEntries(circles))
      },
      // In the demo, each icon has the same id as its component type.
      fnGetComponentTypeIconData: (id, onData) => onData({ id }),
    })

    const printedEvents = [
      'workspaceClicked',
      'componentClicked',
      'componentTypeIconClicked',
      'workspaceHovered',
    ] as const
    for (const name of printedEvents) listen(scene, name, ({ detail }) => print(name, detail))
    listen(scene, 'workspaceClicked', ({ detail: { workspaceId } }) => {
      const wasSelected = selectedWorkspaceIds.delete(workspaceId)
      if (!wasSelected) selectedWorkspaceIds.add(workspaceId)
      updateBorders()
    })
    listen(scene, 'componentClicked', ({ detail: { componentId } }) => {
      blockScene(scene, 'removeAllComponentSelectionMarkers')
      blockScene(scene, 'addComponentSelectionMarker', componentId)
    })

    function updateBorders(): void {
      if (missingMethods.includes('updateWorkspaceBorderSelections')) return
      blockScene(scene, 'updateWorkspaceBorderSelections')
    }

    function showFloor(): void {
      blockScene(scene, 'setVisibleFloor', floorId, () => {
        blockScene(scene, 'setAllWorkspaceColors', 0, '#ffffff')
        fitCamera()
        print(`Ready with ${visibleWorkspaceIds().length} workspaces`)
      })
    }

    function fitCamera(): void {
      if (floorId === 'all') blockScene(scene, 'resetCameraToBuilding', buildingId)
      else blockScene(scene, 'resetCameraToFloor', floorId)
    }

    function addButton(label: string, onClick: () => void): void {
      const button = document.createElement('button')
      button.type = 'button'
      button.append(label)
      button.addEventListener('click', onClick)
      buttonBar.append(button)
    }

    function setView(layout: number, camera: 0 | 1): void {
      blockScene(scene, 'setFloorLayoutType', layout)
      blockScene(scene, 'setCameraType', camera)
      fitCamera()
      updateBorders()
    }

    addButton('2D', () => setView(floorLayoutType.FLATFIT, cameraType.CT2D))
    addButton('3D', () => setView(floorLayoutType.ORIGINAL, cameraType.CT3D))
    addButton('From the side', () => {
      const box = blockScene(scene, 'getBox', 'floor', Number(floorId))
      if (box) blockScene(scene, 'approachBox', box, 0.05)
    })
    addButton('Walk', () => {
      const [firstWorkspaceId] = visibleWorkspaceIds()
      blockScene(scene, 'setCameraType', cameraType.FPS, false, firstWorkspaceId)
    })
    addButton('Colours', () => {
      const fills = ['#7aa6d1', '#e8b04a', ['#7aa6d1', '#e8b04a']]
      visibleWorkspaceIds().forEach((id, index) => {
        blockScene(scene, 'setWorkspaceColor', 2, id, fills[index % fills.length])
      })
    })
    addButton('No colours', () => blockScene(scene, 'resetAllWorkspaceColors', 2))
    addButton('Numbers', () => blockScene(scene, 'updateWorkspaceCircleNumbers'))
    addButton('Names and areas', () => blockScene(scene, 'showWorkspaceAreaLabels', true))
    if (!missingMethods.includes('createComponentIcons')) {
      addButton('Icons', () => {
        const typeIds = (blockScene(scene, 'getComponentInfos') ?? []).map(({ typeId }) => typeId)
        blockScene(scene, 'createComponentIcons', typeIds, null, null, '#7aa6d1', () => print('All icons are visible'))
      })
    }
    addButton('Paper', () => blockScene(scene, 'setPaper', floorId, 12, 8))

    const startCamera = query.get('mode') === '3d' ? cameraType.CT3D : cameraType.CT2D
    blockScene(scene, 'start', startCamera, showFloor)
  },
} satisfies Example
