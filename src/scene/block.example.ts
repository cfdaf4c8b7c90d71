/**
 * The scene that builds floors from the server's records of them. The address can name the `building` and a `floor`, or
 * "all".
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
const wholeInfo = {
  includeWallInfos: true,
  includeWallDoorInfos: true,
  includeWallWindowInfos: true,
  includeColumnInfos: true,
  includeColumnOutlines: true,
  includeFloorComponentInfos: true,
  includeWorkspaceComponentInfos: true,
  invertY: false,
}
const outlines = { includeOutline: true, includeOutlineHoles: true, includeUtilityCoord: true, invertY: false }

const data: HostData = {
  fnGetBuildingInfo: answer => answer({ id: buildingId }),
  fnGetFloors: answer => building.floors.get(buildingId, { orderBy: 'referenceHeight' }, expectList(answer)),
  fnGetFloorInfo: (id, answer) => floor.info.get(id, wholeInfo, expectContent(answer)),
  fnGetFloorWorkspaceInfos: (id, answer) => floor.workspaces.infos.get(id, outlines, expectList(answer)),
  fnGetAllComponentTypesWithGraphicsInFloor: (id, _loaded, answer) =>
    floor.componentTypesWithGraphics.used.all.get(id, { polygonReductionTolerance: 0.1 }, expectList(answer)),
}

export default {
  title: 'Block scene',
  show(body, { print }) {
    const page = document.createElement('div')
    page.className = 'sceneExample'
    const bar = document.createElement('form')
    const frame = document.createElement('div')
    page.append(bar, frame)
    body.append(page)

    const selected = new Set<number>()
    const scene = newBlockScene(frame, {
      ...data,
      holdsGround: query.has('holdsGround'),
      fnGetWorkspaceBorderSelections: answer => answer([...selected]),
      fnGetWorkspaceCircleNumbers(answer) {
        const ids = blockScene(scene, 'getVisibleWorkspaceIds') ?? []
        answer(Object.fromEntries(ids.map((id, index) => [id, { color: '#225588', number: index + 1 }])))
      },
      // The demo's kinds of furniture and their icons have the same ids.
      fnGetComponentTypeIconData: (id, answer) => answer({ id }),
    })
    const events = ['workspaceClicked', 'componentClicked', 'componentTypeIconClicked', 'workspaceHovered'] as const
    for (const name of events) listen(scene, name, ({ detail }) => print(name, detail))
    listen(scene, 'workspaceClicked', ({ detail: { workspaceId } }) => {
      if (!selected.delete(workspaceId)) selected.add(workspaceId)
      showSelected()
    })
    listen(scene, 'componentClicked', ({ detail: { componentId } }) => {
      blockScene(scene, 'removeAllComponentSelectionMarkers')
      blockScene(scene, 'addComponentSelectionMarker', componentId)
    })

    function showSelected(): void {
      if (!missingMethods.includes('updateWorkspaceBorderSelections'))
        blockScene(scene, 'updateWorkspaceBorderSelections')
    }

    function show(next: string): void {
      blockScene(scene, 'setVisibleFloor', next, () => {
        blockScene(scene, 'setAllWorkspaceColors', 0, '#ffffff')
        fit(next)
        print(`Ready with ${blockScene(scene, 'getVisibleWorkspaceIds')?.length} workspaces`)
      })
    }

    function fit(next: string): void {
      if (next === 'all') blockScene(scene, 'resetCameraToBuilding', buildingId)
      else blockScene(scene, 'resetCameraToFloor', next)
    }

    function button(label: string, act: () => void): void {
      const element = document.createElement('button')
      element.type = 'button'
      element.append(label)
      element.addEventListener('click', act)
      bar.append(element)
    }

    function look(layout: number, type: 0 | 1): void {
      blockScene(scene, 'setFloorLayoutType', layout)
      blockScene(scene, 'setCameraType', type)
      fit(floorId)
      showSelected()
    }
    button('2D', () => look(floorLayoutType.FLATFIT, cameraType.CT2D))
    button('3D', () => look(floorLayoutType.ORIGINAL, cameraType.CT3D))
    button('From the side', () => {
      const box = blockScene(scene, 'getBox', 'floor', Number(floorId))
      if (box) blockScene(scene, 'approachBox', box, 0.05)
    })
    button('Walk', () => {
      const [room] = blockScene(scene, 'getVisibleWorkspaceIds') ?? []
      blockScene(scene, 'setCameraType', cameraType.FPS, false, room)
    })
    button('Colours', () => {
      const fills = ['#7aa6d1', '#e8b04a', ['#7aa6d1', '#e8b04a']]
      for (const [index, id] of (blockScene(scene, 'getVisibleWorkspaceIds') ?? []).entries()) {
        blockScene(scene, 'setWorkspaceColor', 2, id, fills[index % 3])
      }
    })
    button('No colours', () => blockScene(scene, 'resetAllWorkspaceColors', 2))
    button('Numbers', () => blockScene(scene, 'updateWorkspaceCircleNumbers'))
    button('Names and areas', () => blockScene(scene, 'showWorkspaceAreaLabels', true))
    if (!missingMethods.includes('createComponentIcons'))
      button('Icons', () => {
        const types = (blockScene(scene, 'getComponentInfos') ?? []).map(({ typeId }) => typeId)
        blockScene(scene, 'createComponentIcons', types, null, null, '#7aa6d1', () => print('The icons stand'))
      })
    button('Paper', () => blockScene(scene, 'setPaper', floorId, 12, 8))

    blockScene(scene, 'start', query.get('mode') === '3d' ? cameraType.CT3D : cameraType.CT2D, () => show(floorId))
  },
} satisfies Example
