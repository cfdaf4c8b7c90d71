/**
 * An example of the building scene. The URL can contain the id of a `building`, the ids of its `floors` with commas
 * between them or "all", and the name of a view `mode`.
 */

import { elementsOf } from '../core/component.ts'
import { type EventName, listen } from '../core/events.ts'
import type { Bench, Example } from '../core/example.ts'
import { buildingBehaviour } from './building/buildingBehaviour.ts'
import { gBuildingScene, newGBuildingScene } from './building/gBuildingScene.ts'
import { gBuildingSceneViewMode } from './building/viewModes.ts'
import { createSceneExamplePage, type SceneExamplePage } from './examplePage.ts'
import { gScene } from './generic/gScene.ts'
import { gBuildingSceneModelObjType } from './model/graphModel.ts'

const query = new URLSearchParams(location.search)
/**
 * Only an absent parameter gives 1. An empty one, as in `?building=`, is converted to 0.
 */
const buildingId = Number(query.get('building') ?? 1)
const initialViewMode = query.get('mode') ?? 'C3D_STACKED'
/** By default, only a single floor is shown, because loading a whole building takes longer. */
const floors = query.get('floors') ?? (query.has('building') ? 'all' : '3')

const { BUILDING, FLOOR, COMPONENT } = gBuildingSceneModelObjType

/**
 * These names are also the prefixes of event names and of fields in the event details: 'door'
 * gives `doorClick`, `doorHover` and `doorId`.
 */
const entities = ['workspace', 'component', 'door', 'window'] as const
type Entity = (typeof entities)[number]

/** The colours of doors and windows and the gizmo were added in framework 2.5. */
const hasOpeningColors = !buildingBehaviour.missingMethods.includes('setDoorTopColor')

export default {
  title: 'Building scene',
  show(body, bench) {
    const page = createSceneExamplePage(body)
    const scene = createScene(page.container, bench)
    // Written by the click listeners and read by the gizmo list, so that the gizmo follows the
    // latest click.
    let selectedComponentId: number | null = null
    for (const entity of entities) {
      listen(scene, `${entity}Click`, ({ detail }) => {
        // The name of the field is put together at run time, so it is read with `Reflect.get`
        // rather than as a typed property.
        const id = Reflect.get(detail, `${entity}Id`)
        selectEntity(scene, entity, id)
        // A click on a workspace, door or window clears the selection, and the gizmo then falls
        // back to the first visible component.
        selectedComponentId = entity === 'component' ? id : null
      })
    }
    addCameraControls(scene, page)
    addColorButtons(scene, page)
    // Passes a function instead of the value, because the selection changes after the list has
    // been created.
    if (hasOpeningColors) addGizmoList(scene, page, () => selectedComponentId)
    addFrameCounter(scene, page)
  },
} satisfies Example

/** Creates the scene and prints its events. */
function createScene(container: HTMLElement, { print }: Bench): HTMLElement {
  const scene = newGBuildingScene(container, {
    buildingId,
    floorId: floors === 'all' ? floors : floors.split(',').map(Number),
    viewMode: gBuildingSceneViewMode[initialViewMode as keyof typeof gBuildingSceneViewMode],
    workspaceTriggers: true,
    componentTriggers: true,
    doorTriggers: true,
    windowTriggers: true,
    holdsGround: query.has('holdsGround'),
    // The callback uses `scene`, which has no value until `newGBuildingScene` has returned, so it
    // must not be called before that.
    onReady: () => print(`Ready with the floors ${gBuildingScene(scene, 'getVisibleFloorIds')}`),
  })
  // Gives eight names, from `workspaceHover` to `windowClick`. The cast is needed because
  // `flatMap` yields plain strings.
  const entityEvents = entities.flatMap(entity => [`${entity}Hover`, `${entity}Click`] as EventName[])
  const sceneEvents = ['cameraTypeChanged', 'transformationStart', 'transformationPerformed'] as const
  for (const name of [...entityEvents, ...sceneEvents]) listen(scene, name, ({ detail }) => print(name, detail))
  return scene
}

/** Returns the element of the `gScene` that draws the building. */
const getInnerScene = (scene: HTMLElement) => elementsOf(gBuildingScene(scene, 'getGScene'))[0]!

/**
 * Highlights the clicked entity. All earlier highlights are reset first, whatever their kind, so
 * that only one entity stands out at a time.
 */
function selectEntity(scene: HTMLElement, entity: Entity, id: number): void {
  const red = '#ff2626'
  const darkRed = '#992626'
  gBuildingScene(scene, 'resetVisibleWorkspacesTopColor')
  // Framework versions without these methods must not reach the calls, so the same condition
  // guards the resets here and the gizmo list in `show`.
  if (hasOpeningColors) {
    gBuildingScene(scene, 'resetVisibleDoorsTopColor')
    gBuildingScene(scene, 'resetVisibleWindowsTopColor')
  }
  gBuildingScene(scene, 'removeAllComponentMarkers')
  if (entity === 'workspace') gBuildingScene(scene, 'setWorkspaceTopColor', id, red)
  if (entity === 'component') gBuildingScene(scene, 'addComponentMarker', id)
  if (entity === 'door') gBuildingScene(scene, 'setDoorTopColor', id, red, darkRed)
  if (entity === 'window') gBuildingScene(scene, 'setWindowTopColor', id, red, darkRed)
}

function addCameraControls(scene: HTMLElement, page: SceneExamplePage): void {
  addList(page, 'View mode', Object.keys(gBuildingSceneViewMode), initialViewMode, name => {
    const viewMode = Reflect.get(gBuildingSceneViewMode, name)
    // The start position is calculated at each change of the mode, because other floors may be
    // visible by then.
    gBuildingScene(scene, 'viewMode', viewMode, { cameraPosition: getWalkStart(scene) })
  })
  page.addButton('Whole building', () => gBuildingScene(scene, 'resetCameraToBuilding'))
  page.addButton('From the side', () => gScene(getInnerScene(scene), 'approachObj', BUILDING, buildingId))
  page.addButton('Floors apart', () => {
    // Without a value, the method returns the current separation. The button thus switches between
    // 0 and 4.
    const separation = gBuildingScene(scene, 'extraFloorSeparation') as number
    gBuildingScene(scene, 'extraFloorSeparation', separation === 0 ? 4 : 0)
  })
}

/** Returns the position for the first-person camera: the middle of the first visible floor, at eye height. */
function getWalkStart(scene: HTMLElement): { x: number; y: number; z: number } {
  const eyeHeight = 1.7
  // If no floor is visible, the id 0 is looked up instead, and a missing box leads to the fallback
  // below.
  const [floorId = 0] = gBuildingScene(scene, 'getVisibleFloorIds')!
  const box = gScene(getInnerScene(scene), 'getObjBoundingBox', FLOOR, floorId)
  if (!box) return { x: 0, y: 0, z: eyeHeight }
  const { min, max } = box
  // A floor with a box from (0, 0, 3) to (20, 10, 6) gives (10, 5, 4.7): the middle in x and y,
  // but the height is measured from the bottom of the box.
  return { x: (min.x + max.x) / 2, y: (min.y + max.y) / 2, z: min.z + eyeHeight }
}

function addColorButtons(scene: HTMLElement, { addButton }: SceneExamplePage): void {
  // A colour with a pattern is passed as a JSON string, so it can stand wherever a plain colour
  // can, also within a list of colours.
  const colorWithHatch = '{"color":"#8fbf7f","fillPatternName":"CROSS_HATCH"}'
  const colors = ['#7aa6d1', '#e8b04a', ['#7aa6d1', '#e8b04a', colorWithHatch], colorWithHatch]
  addButton('Colours', () => {
    for (const [index, id] of gBuildingScene(scene, 'getVisibleWorkspaceIds')!.entries()) {
      // The four entries repeat: the workspace with index 3 gets the hatch, and the one with index
      // 4 starts again with the first colour.
      gBuildingScene(scene, 'setWorkspaceFillColor', id, colors[index % colors.length]!)
    }
  })
  addButton('No colours', () => gBuildingScene(scene, 'resetVisibleWorkspacesFillColor'))
  addButton('Outlines', () => {
    // The state is asked from the scene at each click instead of being kept here, so the button
    // can't get out of step with it.
    const areVisible = gBuildingScene(scene, 'isShowingWorkspaceOutlines')
    gBuildingScene(scene, areVisible ? 'hideWorkspacesOutlines' : 'showWorkspacesOutlines')
  })
}

/** Adds a list of modes for the gizmo, which transforms the selected component or the first visible one. */
function addGizmoList(scene: HTMLElement, page: SceneExamplePage, getSelectedId: () => number | null): void {
  addList(page, 'Gizmo', ['none', 'translate', 'rotate', 'scale'], 'none', mode => {
    const innerScene = getInnerScene(scene)
    // The cast only satisfies the type checker. At run time, `mode` is any of the four options.
    gScene(innerScene, 'setTransformationControlsMode', mode as 'none')
    // The index gives `undefined` if no component is visible, and then the gizmo isn't attached to
    // anything.
    const objId = getSelectedId() ?? gBuildingScene(scene, 'getVisibleComponentIds')![0]
    if (objId) gScene(innerScene, 'enableTransformControls', BUILDING, buildingId, { objType: COMPONENT, objId })
  })
}

function addList(
  { toolbar }: SceneExamplePage,
  label: string,
  options: readonly string[],
  selectedOption: string,
  onSelect: (option: string) => void,
): void {
  const list = document.createElement('select')
  list.title = label
  list.ariaLabel = label
  // The last argument selects the option without raising a `change` event, so `onSelect` runs only
  // after the user picks something.
  for (const option of options) list.append(new Option(option, option, false, option === selectedOption))
  list.addEventListener('change', () => onSelect(list.value))
  toolbar.append(list)
}

/** Shows how many frames have been drawn, to check that the scene isn't drawn without a reason. */
function addFrameCounter(scene: HTMLElement, { toolbar }: SceneExamplePage): void {
  const output = document.createElement('output')
  toolbar.append(output)
  function update(): void {
    // Shows 0 as long as there is no renderer.
    const frameCount = gScene(getInnerScene(scene), 'getRenderer')?.info.render.frame ?? 0
    output.value = `${frameCount} frames drawn`
    // The loop only reads the renderer's counter and requests no drawing, so it doesn't raise the
    // number that it shows.
    requestAnimationFrame(update)
  }
  update()
}
