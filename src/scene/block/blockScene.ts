/**
 * The component that builds a building's floors from what its page knows of them: walls, rooms and furniture. It fetches
 * nothing itself but models and icons of furniture.
 */
import './blockScene.css'
import type { Box3 } from 'three'
import { validRecords } from '../../catalogue/responseContent.ts'
import { factoryFor } from '../../components/elements.ts'
import { runIfFunction } from '../../core/callbacks.ts'
import { registerComponent } from '../../core/component.ts'
import { framework } from '../../core/framework.ts'
import { type Id, sameId } from '../../core/ids.ts'
import { mergeOptions } from '../../core/options.ts'
import { generateElementId } from '../../core/siblings.ts'
import { resizeCamera, zoomToBox } from '../core/cameraState.ts'
import { type CameraType, cameraType } from '../core/cameras.ts'
import type { ViewPoint } from '../core/sceneRaycaster.ts'
import { blockForm } from './blockForm.ts'
import { fitBox, fitTo, newCameraState, placeLabel, walkersEyes, wholeBox } from './cameras.ts'
import * as components from './components.ts'
import { newFloor, setFloorLayoutType, setFloorSeparation, setVisibleFloor } from './floors.ts'
import type { BlockSceneOptions } from './hostData.ts'
import * as icons from './icons.ts'
import { setPaper, unsetPaper } from './paper.ts'
import { workspaceAt } from './pointer.ts'
import { newSceneData, type SceneData } from './sceneData.ts'
import {
  type BlockFloor,
  type BlockState,
  type BlockView,
  redrawAll,
  shownFloors,
  startLife,
  stateOf,
  viewOf,
} from './state.ts'
import { newView } from './view.ts'
import * as workspaces from './workspaces.ts'

const defaults = {
  workspaceColorLevels: 4,
  showWorkspaceIdLabels: true,
  showWorkspaceAreaLabels: false,
  showWorkspaceGraphicalSearchLabels: false,
  hiddenComponentTypeGroupNames: [] as readonly string[],
  hiddenComponentTypeIds: [] as readonly number[],
  hiddenComponentIds: [] as readonly number[],
  holdsGround: false,
}

function newState(options: BlockSceneOptions, life: AbortSignal): BlockState {
  const settings = mergeOptions(defaults, options) as BlockState['settings']
  const { showWorkspaceIdLabels, showWorkspaceAreaLabels, showWorkspaceGraphicalSearchLabels } = settings
  return {
    life,
    settings,
    hidden: {
      groupNames: [...settings.hiddenComponentTypeGroupNames],
      typeIds: [...settings.hiddenComponentTypeIds],
      componentIds: [...settings.hiddenComponentIds],
    },
    flags: { showWorkspaceIdLabels, showWorkspaceAreaLabels, showWorkspaceGraphicalSearchLabels },
  }
}

function askBuilding(
  { settings, life }: BlockState,
  onAnswer: (buildingId: number, floors: BlockFloor[]) => void,
): void {
  settings.fnGetBuildingInfo(building => {
    if (life.aborted) return
    settings.fnGetFloors(floors => {
      if (!life.aborted) onAnswer(building.id, validRecords(floors).map(newFloor))
    })
  })
}

/** Calls back once the scene is drawn, also who starts it a second time. It shows no floor yet. */
function start(element: HTMLElement, type: CameraType, onComplete?: () => void): void {
  const state = stateOf(element)
  askBuilding(state, (buildingId, floors) => {
    if (!state.view) {
      state.view = newView(element, state, buildingId, floors, type)
      state.view.loop.start()
    }
    runIfFunction(onComplete)
  })
}

/** Walking begins in a workspace of a floor that is loaded, and nowhere else. */
function setCameraType(
  { settings }: BlockState,
  view: BlockView,
  type: CameraType,
  force?: boolean | null,
  workspaceId?: Id | null,
): void {
  const room = workspaceId == null ? undefined : view.rooms.get(workspaceId)
  if (type === view.cameraType && !force) return
  if (type === cameraType.FPS && !room) return
  view.control.dispose()
  const { domElement } = view.renderer
  Object.assign(view, newCameraState(type, domElement, view.sceneSize, settings, room && walkersEyes(room)))
  view.paper.shown?.lookThrough(view.camera)
  placeLabels(view)
}

function placeLabels(view: BlockView): void {
  const rings = view.floors.flatMap(floor => floor.rings)
  for (const label of [...view.workspaceLabels.values(), ...view.componentLabels.values(), ...rings]) {
    placeLabel(view, label)
  }
  redrawAll(view)
}

const floorOf = ({ floors }: BlockView, floorId: Id) => floors.find(({ id }) => sameId(id, floorId))

const shown =
  <Rest extends unknown[]>(act: (view: BlockView, ...rest: Rest) => void) =>
  (element: HTMLElement, ...rest: Rest): void => {
    const view = viewOf(element)
    if (view) act(view, ...rest)
  }

const on =
  <Rest extends unknown[], Answer>(act: (state: BlockState, ...rest: Rest) => Answer) =>
  (element: HTMLElement, ...rest: Rest): Answer =>
    act(stateOf(element), ...rest)

const flag = (name: keyof BlockState['flags']) => ({
  read: on(({ flags }) => flags[name]),
  write: on((state, shows: boolean) => {
    state.flags[name] = shows
    workspaces.updateWorkspaceTexts(state)
  }),
})

export const blockScene = registerComponent(
  'blockScene',
  {
    init(element, options: BlockSceneOptions = {}) {
      element.id = options.id || generateElementId('blockscene__')
      element.setAttribute('data-role', 'blockScene')
      startLife(element, life => newState(options, life))
    },
    start,
    /** Tells scripts of the building and its floors, and leaves the scene as it is. */
    getData: on((state, onComplete: (data: SceneData) => void) =>
      askBuilding(state, (...building) => onComplete(newSceneData(...building))),
    ),
    pauseRendering: shown(({ loop }, isPaused: boolean) => {
      if (isPaused) loop.stop()
      else loop.start()
    }),
    updateRenderSize(element) {
      const view = viewOf(element)
      if (!view) return
      resizeCamera(view, element)
      view.loop.renderBeforePaint()
    },
    setCameraType(element, type: CameraType, force?: boolean | null, workspaceId?: Id | null) {
      const view = viewOf(element)
      if (view) setCameraType(stateOf(element), view, type, force, workspaceId)
    },
    updateCameraSpecifics: shown(placeLabels),
    resetCameraToObject3D: shown(fitTo),
    resetCameraToBuilding: shown((view, buildingId: Id) => {
      if (sameId(view.buildingId, buildingId)) fitTo(view, view.root)
    }),
    resetCameraToFloor: shown((view, floorId: Id) => {
      const floor = floorOf(view, floorId)
      if (floor) fitTo(view, floor.group)
    }),
    resetCameraToBox: shown(fitBox),
    /** Moves there from where the camera is. From the side, so many pixels below the box stay free. */
    approachBox: shown((view, box: Box3, margin: number, bottomPixels?: number, isCalm?: boolean) =>
      zoomToBox(view, box, { amount: margin, unit: 'fraction', bottomPixels }, isCalm),
    ),
    setVisibleFloor,
    setFloorSeparation: shown(setFloorSeparation),
    setFloorLayoutType: shown(setFloorLayoutType),
    addFloorSelectionMarker: shown(components.addFloorSelectionMarker),
    removeFloorSelectionMarker: shown(components.removeFloorSelectionMarker),
    setPaper: shown(setPaper),
    unsetPaper: shown(unsetPaper),
    addComponentSelectionMarker: shown(components.addComponentSelectionMarker),
    removeAllComponentSelectionMarkers: shown(components.removeAllComponentSelectionMarkers),
    addComponentAttributeIdLabel: shown(components.addComponentAttributeIdLabel),
    removeComponentAttributeIdLabel: shown(components.removeComponentAttributeIdLabel),
    removeAllComponentAttributeIdLabels: shown(view => {
      for (const { id } of shownFloors(view)) components.removeComponentAttributeIdLabel(view, id)
    }),
    setComponentTypeGroupVisibility: on((state, name: string, visible: boolean) =>
      components.setHidden(state, state.hidden.groupNames, name, visible),
    ),
    setComponentTypeVisibility: on((state, typeId: number, visible: boolean) =>
      components.setHidden(state, state.hidden.typeIds, typeId, visible),
    ),
    setComponentVisibility: on((state, componentId: number, visible: boolean) =>
      components.setHidden(state, state.hidden.componentIds, componentId, visible),
    ),
    clearAndAddVisibleComponents: on(state => {
      if (state.view) components.drawComponents(state, state.view)
    }),
    createComponentIcons: on(icons.createComponentIcons),
    setComponentColor: on(icons.setComponentColor),
    setWorkspaceColor(
      element,
      level: number,
      ids: workspaces.Ids,
      color?: workspaces.Colors,
      label?: workspaces.Labels,
    ) {
      workspaces.setWorkspaceColor(element, stateOf(element), level, ids, color, label)
    },
    setAllWorkspaceColors(element, level: number, color?: workspaces.Colors, label?: workspaces.Labels) {
      const state = stateOf(element)
      workspaces.setWorkspaceColor(element, state, level, workspaces.allIds(state), color, label)
    },
    resetWorkspaceColor: on(workspaces.resetWorkspaceColor),
    resetAllWorkspaceColors: on((state, level: number) =>
      workspaces.resetWorkspaceColor(state, level, workspaces.allIds(state)),
    ),
    setWorkspaceBorder: shown(workspaces.setWorkspaceBorder),
    setAllWorkspaceBorders: on((state, shows: boolean) => {
      if (state.view) workspaces.setWorkspaceBorder(state.view, workspaces.allIds(state), shows)
    }),
    clearWorkspaceBorderSelections: shown(workspaces.clearWorkspaceBorderSelections),
    updateWorkspaceBorderSelections: on(state => {
      if (state.view) workspaces.updateWorkspaceBorderSelections(state, state.view)
    }),
    /** Shows or hides what the last update has drawn. */
    showWorkspaceBorderSelections: shown(workspaces.showBorderSelections),
    clearWorkspaceCircleNumbers: shown(workspaces.clearWorkspaceCircleNumbers),
    updateWorkspaceCircleNumbers: on(state => {
      if (state.view) workspaces.updateWorkspaceCircleNumbers(state, state.view)
    }),
    updateWorkspaceTexts: on(workspaces.updateWorkspaceTexts),
    /** The element stays. Its graphics context and all that it listened to has ended. */
    destroy() {},
  },
  {
    /** Scripts may ask, and hear nothing. */
    getWorkspaceInfo: (_element, _workspaceId: Id) => undefined,
    getCameraType: on(({ view }) => view?.cameraType),
    getPaper: on(({ view }) => ({ paperWidth: view?.paper.width, paperHeight: view?.paper.height })),
    getPaperPosition: on(({ view }) => ({ x: view?.paper.offset.x ?? 0, y: view?.paper.offset.y ?? 0 })),
    checkWorkspaceIntersection: on(({ view }, point: ViewPoint) => view && workspaceAt(view, point)),
    /** Around a floor, or what is drawn of a workspace or a component. */
    getBox: on(({ view }, kind: 'floor' | 'workspace' | 'component', id: Id) => view && boxOf(view, kind, id)),
    getHiddenComponentTypeGroupNames: on(({ hidden }) => hidden.groupNames),
    getHiddenComponentTypeIds: on(({ hidden }) => hidden.typeIds),
    getHiddenComponentIds: on(({ hidden }) => hidden.componentIds),
    getVisibleComponentIds: on(components.getVisibleComponentIds),
    getComponentInfos: on(components.getComponentInfos),
    getVisibleWorkspaceIds: on(workspaces.getVisibleWorkspaceIds),
    getWorkspaceColors: on((state, level: number) => workspaces.levelValues(state, level, 'colors')),
    getWorkspaceColorLabels: on((state, level: number) => workspaces.levelValues(state, level, 'labels')),
  },
  {
    setUp: 'always',
    takesNull: ['showWorkspaceIdLabels'],
    lacks: blockForm(framework).lacks,
    values: {
      showWorkspaceIdLabels: flag('showWorkspaceIdLabels'),
      showWorkspaceAreaLabels: flag('showWorkspaceAreaLabels'),
      showWorkspaceGraphicalSearchLabels: flag('showWorkspaceGraphicalSearchLabels'),
    },
  },
)

function boxOf(view: BlockView, kind: 'floor' | 'workspace' | 'component', id: Id): Box3 | null {
  if (kind === 'component') return components.boxOf(view, id)
  const object = kind === 'floor' ? floorOf(view, id)?.group : view.rooms.get(id)?.mesh
  return object ? wholeBox(object) : null
}

export const newBlockScene = factoryFor<BlockSceneOptions>(blockScene)
