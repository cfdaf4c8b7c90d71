/**
 * The building scene as an organisation's own page would use it. The address can name the `building`, its `floors` (ids
 * with commas, or "all") and the view `mode`.
 */
import './scene.example.css'
import { elementsOf } from '../core/component.ts'
import { type EventName, listen } from '../core/events.ts'
import type { Example } from '../core/example.ts'
import { buildingForm } from './building/buildingForm.ts'
import { gBuildingScene, newGBuildingScene } from './building/gBuildingScene.ts'
import { gBuildingSceneViewMode } from './building/viewModes.ts'
import { gScene } from './generic/gScene.ts'
import { gBuildingSceneModelObjType } from './model/graphModel.ts'

const query = new URLSearchParams(location.search)
const buildingId = Number(query.get('building') ?? 1)
const mode = query.get('mode') ?? 'C3D_STACKED'
/** One floor opens at once, a whole building takes its time. */
const floors = query.get('floors') ?? (query.has('building') ? 'all' : '3')

const entities = ['workspace', 'component', 'door', 'window'] as const
/** Doors and windows, and the gizmo, came with framework 2.5. */
const knowsOpenings = !buildingForm.lacks.includes('setDoorTopColor')

const red = '#ff2626'
const stripes = ['#7aa6d1', '#e8b04a', '{"color":"#8fbf7f","fillPatternName":"CROSS_HATCH"}']

export default {
  title: 'Building scene',
  show(body, { print }) {
    const page = document.createElement('div')
    page.className = 'sceneExample'
    const bar = document.createElement('form')
    const frame = document.createElement('div')
    page.append(bar, frame)
    body.append(page)

    let selected: { entity: (typeof entities)[number]; id: number } | null = null
    const scene = newGBuildingScene(frame, {
      buildingId,
      floorId: floors === 'all' ? floors : floors.split(',').map(Number),
      viewMode: gBuildingSceneViewMode[mode as keyof typeof gBuildingSceneViewMode],
      workspaceTriggers: true,
      componentTriggers: true,
      doorTriggers: true,
      windowTriggers: true,
      holdsGround: query.has('holdsGround'),
      onReady: () => print(`Ready with the floors ${gBuildingScene(scene, 'getVisibleFloorIds')}`),
    })
    const inner = () => elementsOf(gBuildingScene(scene, 'getGScene'))[0]!

    for (const entity of entities) {
      for (const gesture of ['Hover', 'Click'] as const) {
        listen(scene, `${entity}${gesture}` as EventName, ({ detail }) => print(`${entity}${gesture}`, detail))
      }
      listen(scene, `${entity}Click`, ({ detail }) => select(entity, Reflect.get(detail, `${entity}Id`)))
    }
    for (const name of ['cameraTypeChanged', 'transformationStart', 'transformationPerformed'] as const) {
      listen(scene, name, ({ detail }) => print(name, detail))
    }

    function select(entity: (typeof entities)[number], id: number): void {
      gBuildingScene(scene, 'resetVisibleWorkspacesTopColor')
      if (knowsOpenings) gBuildingScene(scene, 'resetVisibleDoorsTopColor')
      if (knowsOpenings) gBuildingScene(scene, 'resetVisibleWindowsTopColor')
      gBuildingScene(scene, 'removeAllComponentMarkers')
      selected = { entity, id }
      if (entity === 'workspace') gBuildingScene(scene, 'setWorkspaceTopColor', id, red)
      if (entity === 'component') gBuildingScene(scene, 'addComponentMarker', id)
      if (entity === 'door') gBuildingScene(scene, 'setDoorTopColor', id, red, '#992626')
      if (entity === 'window') gBuildingScene(scene, 'setWindowTopColor', id, red, '#992626')
    }

    function button(label: string, act: () => void): void {
      const element = document.createElement('button')
      element.type = 'button'
      element.append(label)
      element.addEventListener('click', act)
      bar.append(element)
    }

    function choice(label: string, options: Iterable<string>, chosen: string, act: (option: string) => void): void {
      const list = document.createElement('select')
      list.title = label
      list.ariaLabel = label
      for (const option of options) list.append(new Option(option, option, false, option === chosen))
      list.addEventListener('change', () => act(list.value))
      bar.append(list)
    }

    choice('View mode', Object.keys(gBuildingSceneViewMode), mode, name => {
      const position = gBuildingScene(scene, 'getVisibleFloorIds')![0]
      const box = gScene(inner(), 'getObjBoundingBox', gBuildingSceneModelObjType.FLOOR, position ?? 0)
      const { x = 0, y = 0 } = box ? { x: (box.min.x + box.max.x) / 2, y: (box.min.y + box.max.y) / 2 } : {}
      const cameraPosition = { x, y, z: (box?.min.z ?? 0) + 1.7 }
      gBuildingScene(scene, 'viewMode', Reflect.get(gBuildingSceneViewMode, name), { cameraPosition })
    })
    button('Whole building', () => gBuildingScene(scene, 'resetCameraToBuilding'))
    button('From the side', () => gScene(inner(), 'approachObj', gBuildingSceneModelObjType.BUILDING, buildingId))
    button('Floors apart', () => {
      const apart = gBuildingScene(scene, 'extraFloorSeparation') as number
      gBuildingScene(scene, 'extraFloorSeparation', apart === 0 ? 4 : 0)
    })
    button('Colours', () => {
      const ids = gBuildingScene(scene, 'getVisibleWorkspaceIds')!
      const fills = ['#7aa6d1', '#e8b04a', stripes, stripes[2]!]
      for (const [index, id] of ids.entries()) gBuildingScene(scene, 'setWorkspaceFillColor', id, fills[index % 4]!)
    })
    button('No colours', () => gBuildingScene(scene, 'resetVisibleWorkspacesFillColor'))
    button('Outlines', () => {
      const shown = gBuildingScene(scene, 'isShowingWorkspaceOutlines')
      gBuildingScene(scene, shown ? 'hideWorkspacesOutlines' : 'showWorkspacesOutlines')
    })
    if (knowsOpenings)
      choice('Gizmo', ['none', 'translate', 'rotate', 'scale'], 'none', name => {
        gScene(inner(), 'setTransformationControlsMode', name as 'none')
        const id = selected?.entity === 'component' ? selected.id : gBuildingScene(scene, 'getVisibleComponentIds')![0]
        const { BUILDING, COMPONENT } = gBuildingSceneModelObjType
        if (id) gScene(inner(), 'enableTransformControls', BUILDING, buildingId, { objType: COMPONENT, objId: id })
      })

    const frames = document.createElement('output')
    bar.append(frames)
    const count = () => {
      frames.value = `${gScene(inner(), 'getRenderer')?.info.render.frame ?? 0} frames drawn`
      requestAnimationFrame(count)
    }
    count()
  },
} satisfies Example
