/**
 * The component that shows the floors of a building in 3D, built from the server's records of walls, rooms and
 * furniture. The host page passes these records through functions in the options. The component itself requests only
 * the icons and 3D models of furniture.
 */

import './blockScene.css'
import type { Box3, Vector2Like } from 'three'
import { validRecords } from '../../catalogue/responseContent.ts'
import { factoryFor } from '../../components/elements.ts'
import { runIfFunction } from '../../core/callbacks.ts'
import { registerComponent } from '../../core/component.ts'
import { type Id, sameId } from '../../core/ids.ts'
import { mergeOptions } from '../../core/options.ts'
import { generateElementId } from '../../core/siblings.ts'
import { resizeCamera, zoomToBox } from '../core/cameraState.ts'
import type { CameraType } from '../core/cameras.ts'
import { blockBehaviour } from './blockBehaviour.ts'
import { boundsOf, fitCameraToBox, fitCameraToObject, setCameraType } from './cameras.ts'
import { createComponentIcons, setIconColor } from './componentIcons.ts'
import { addComponentLabels, removeComponentLabels } from './componentLabels.ts'
import {
  componentBoundsOf,
  drawComponents,
  getComponentInfos,
  getVisibleComponentIds,
  setVisible,
} from './components.ts'
import { newFloor, setFloorLayoutType, setFloorSeparation, setVisibleFloor } from './floors.ts'
import type { BlockSceneOptions } from './hostData.ts'
import { updateLabelHeights } from './labels.ts'
import { setPaper, unsetPaper } from './paper.ts'
import { findWorkspaceHit } from './pointerEvents.ts'
import { newSceneData, type SceneData } from './sceneData.ts'
import {
  addComponentSelectionMarker,
  addFloorSelectionMarker,
  removeAllComponentSelectionMarkers,
  removeFloorSelectionMarker,
} from './selectionMarkers.ts'
import {
  type BlockFloor,
  type BlockState,
  type BlockView,
  initState,
  type LabelFlag,
  stateOf,
  viewOf,
  visibleFloorsOf,
} from './state.ts'
import { createView } from './view.ts'
import {
  clearWorkspaceBorderSelections,
  setWorkspaceBorder,
  showWorkspaceBorderSelections,
  updateWorkspaceBorderSelections,
} from './workspaceBorders.ts'
import {
  type ColorLabels,
  type Colors,
  getLoadedWorkspaceIds,
  getVisibleWorkspaceIds,
  getWorkspaceColorLabels,
  getWorkspaceColors,
  type Ids,
  resetWorkspaceColor,
  setWorkspaceColor,
} from './workspaceColors.ts'
import { clearWorkspaceCircleNumbers, updateWorkspaceCircleNumbers, updateWorkspaceTexts } from './workspaceLabels.ts'

const defaultSettings = {
  workspaceColorLevels: 4,
  showWorkspaceIdLabels: true,
  showWorkspaceAreaLabels: false,
  showWorkspaceGraphicalSearchLabels: false,
  hiddenComponentTypeGroupNames: [] as readonly string[],
  hiddenComponentTypeIds: [] as readonly number[],
  hiddenComponentIds: [] as readonly number[],
  holdsGround: false,
}

function newState(options: BlockSceneOptions, signal: AbortSignal): BlockState {
  const settings = mergeOptions(defaultSettings, options) as BlockState['settings']
  const { showWorkspaceIdLabels, showWorkspaceAreaLabels, showWorkspaceGraphicalSearchLabels } = settings
  return {
    signal,
    settings,
    hidden: {
      groupNames: [...settings.hiddenComponentTypeGroupNames],
      typeIds: [...settings.hiddenComponentTypeIds],
      componentIds: [...settings.hiddenComponentIds],
    },
    labelFlags: { showWorkspaceIdLabels, showWorkspaceAreaLabels, showWorkspaceGraphicalSearchLabels },
  }
}

/** Shows an empty scene, without any floor. If the scene has already been started, only calls `onComplete`. */
function startScene(element: HTMLElement, type: CameraType, onComplete?: () => void): void {
  const state = stateOf(element)
  requestBuilding(state, (buildingId, floors) => {
    if (!state.view) {
      state.view = createView(element, state, buildingId, floors, type)
      state.view.loop.start()
    }
    runIfFunction(onComplete)
  })
}

/** Requests the building and the list of its floors from the host. */
function requestBuilding(
  { settings, signal }: BlockState,
  onBuilding: (buildingId: number, floors: BlockFloor[]) => void,
): void {
  settings.fnGetBuildingInfo(building => {
    if (signal.aborted) return
    settings.fnGetFloors(floors => {
      if (!signal.aborted) onBuilding(building.id, validRecords(floors).map(newFloor))
    })
  })
}

const findFloor = ({ floors }: BlockView, floorId: Id) => floors.find(({ id }) => sameId(id, floorId))

/** Turns a function with the scene's state as its first parameter into a method of the component. */
const withState =
  <Rest extends unknown[], Result>(method: (state: BlockState, ...rest: Rest) => Result) =>
  (element: HTMLElement, ...rest: Rest): Result =>
    method(stateOf(element), ...rest)

/**
 * Turns a function with the scene's view as its first parameter into a method of the component. The method does nothing
 * before the scene is started and after it was destroyed.
 */
const withView =
  <Rest extends unknown[]>(method: (view: BlockView, ...rest: Rest) => void) =>
  (element: HTMLElement, ...rest: Rest): void => {
    const view = viewOf(element)
    if (view) method(view, ...rest)
  }

const labelFlagAccessor = (flag: LabelFlag) => ({
  read: withState(({ labelFlags }) => labelFlags[flag]),
  write: withState((state, isVisible: boolean) => {
    state.labelFlags[flag] = isVisible
    updateWorkspaceTexts(state)
  }),
})

export const blockScene = registerComponent(
  'blockScene',
  {
    init(element, options: BlockSceneOptions = {}) {
      element.id = options.id || generateElementId('blockscene__')
      element.setAttribute('data-role', 'blockScene')
      initState(element, signal => newState(options, signal))
    },
    start: startScene,
    /** Passes a description of the building and its floors to a script's callback, without showing anything. */
    getData: withState((state, onComplete: (data: SceneData) => void) =>
      requestBuilding(state, (buildingId, floors) => onComplete(newSceneData(buildingId, floors))),
    ),
    pauseRendering: withView(({ loop }, isPaused: boolean) => {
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
    updateCameraSpecifics: withView(updateLabelHeights),
    resetCameraToObject3D: withView(fitCameraToObject),
    resetCameraToBuilding: withView((view, buildingId: Id) => {
      if (sameId(view.buildingId, buildingId)) fitCameraToObject(view, view.root)
    }),
    resetCameraToFloor: withView((view, floorId: Id) => {
      const floor = findFloor(view, floorId)
      if (floor) fitCameraToObject(view, floor.group)
    }),
    resetCameraToBox: withView(fitCameraToBox),
    /** Moves the camera so that the box fills the view. In 3D, the view stays free at the bottom for buttons. */
    approachBox: withView((view, box: Box3, margin: number, freePixelsAtBottom?: number, isAnimated?: boolean) =>
      zoomToBox(view, box, { amount: margin, unit: 'fraction', freePixelsAtBottom }, isAnimated),
    ),
    setVisibleFloor,
    setFloorSeparation: withView(setFloorSeparation),
    setFloorLayoutType: withView(setFloorLayoutType),
    addFloorSelectionMarker: withView(addFloorSelectionMarker),
    removeFloorSelectionMarker: withView(removeFloorSelectionMarker),
    setPaper: withView(setPaper),
    unsetPaper: withView(unsetPaper),
    addComponentSelectionMarker: withView(addComponentSelectionMarker),
    removeAllComponentSelectionMarkers: withView(removeAllComponentSelectionMarkers),
    addComponentAttributeIdLabel: withView(addComponentLabels),
    removeComponentAttributeIdLabel: withView(removeComponentLabels),
    removeAllComponentAttributeIdLabels: withView(view => {
      for (const { id } of visibleFloorsOf(view)) removeComponentLabels(view, id)
    }),
    setComponentTypeGroupVisibility: withState((state, name: string, isVisible: boolean) =>
      setVisible(state, state.hidden.groupNames, name, isVisible),
    ),
    setComponentTypeVisibility: withState((state, typeId: number, isVisible: boolean) =>
      setVisible(state, state.hidden.typeIds, typeId, isVisible),
    ),
    setComponentVisibility: withState((state, componentId: number, isVisible: boolean) =>
      setVisible(state, state.hidden.componentIds, componentId, isVisible),
    ),
    clearAndAddVisibleComponents: withState(state => {
      if (state.view) drawComponents(state, state.view)
    }),
    createComponentIcons: withState(createComponentIcons),
    setComponentColor: withState(setIconColor),
    setWorkspaceColor(element, level: number, ids: Ids, color?: Colors, label?: ColorLabels) {
      setWorkspaceColor(element, stateOf(element), level, ids, color, label)
    },
    setAllWorkspaceColors(element, level: number, color?: Colors, label?: ColorLabels) {
      const state = stateOf(element)
      setWorkspaceColor(element, state, level, getLoadedWorkspaceIds(state), color, label)
    },
    resetWorkspaceColor: withState(resetWorkspaceColor),
    resetAllWorkspaceColors: withState((state, level: number) =>
      resetWorkspaceColor(state, level, getLoadedWorkspaceIds(state)),
    ),
    setWorkspaceBorder: withView(setWorkspaceBorder),
    setAllWorkspaceBorders: withState((state, isVisible: boolean) => {
      if (state.view) setWorkspaceBorder(state.view, getLoadedWorkspaceIds(state), isVisible)
    }),
    clearWorkspaceBorderSelections: withView(clearWorkspaceBorderSelections),
    updateWorkspaceBorderSelections: withState(state => {
      if (state.view) updateWorkspaceBorderSelections(state, state.view)
    }),
    showWorkspaceBorderSelections: withView(showWorkspaceBorderSelections),
    clearWorkspaceCircleNumbers: withView(clearWorkspaceCircleNumbers),
    updateWorkspaceCircleNumbers: withState(state => {
      if (state.view) updateWorkspaceCircleNumbers(state, state.view)
    }),
    updateWorkspaceTexts: withState(updateWorkspaceTexts),
    /**
     * Does nothing itself: `registerComponent` deletes the scene's state, which removes the canvas. The method exists
     * so that `registerComponent` doesn't also remove the element.
     */
    destroy() {},
  },
  {
    /** Always returns undefined. The method exists because scripts may call it. */
    getWorkspaceInfo: (_element, _workspaceId: Id) => undefined,
    getCameraType: withState(({ view }) => view?.cameraType),
    getPaper: withState(({ view }) => ({
      paperWidth: view?.paperPlacement.width,
      paperHeight: view?.paperPlacement.height,
    })),
    getPaperPosition: withState(({ view }) => ({
      x: view?.paperPlacement.offset.x ?? 0,
      y: view?.paperPlacement.offset.y ?? 0,
    })),
    checkWorkspaceIntersection: withState(({ view }, point: Vector2Like) => view && findWorkspaceHit(view, point)),
    /** Returns the bounding box of a floor, a workspace or a component. */
    getBox: withState(({ view }, kind: BoxKind, id: Id) => view && findBox(view, kind, id)),
    getHiddenComponentTypeGroupNames: withState(({ hidden }) => hidden.groupNames),
    getHiddenComponentTypeIds: withState(({ hidden }) => hidden.typeIds),
    getHiddenComponentIds: withState(({ hidden }) => hidden.componentIds),
    getVisibleComponentIds: withState(getVisibleComponentIds),
    getComponentInfos: withState(getComponentInfos),
    getVisibleWorkspaceIds: withState(getVisibleWorkspaceIds),
    getWorkspaceColors: withState(getWorkspaceColors),
    getWorkspaceColorLabels: withState(getWorkspaceColorLabels),
  },
  {
    runInit: 'always',
    nullableOptions: ['showWorkspaceIdLabels'],
    missingMethods: () => blockBehaviour().missingMethods,
    values: {
      showWorkspaceIdLabels: labelFlagAccessor('showWorkspaceIdLabels'),
      showWorkspaceAreaLabels: labelFlagAccessor('showWorkspaceAreaLabels'),
      showWorkspaceGraphicalSearchLabels: labelFlagAccessor('showWorkspaceGraphicalSearchLabels'),
    },
  },
)

type BoxKind = 'floor' | 'workspace' | 'component'

function findBox(view: BlockView, kind: BoxKind, id: Id): Box3 | null {
  if (kind === 'component') return componentBoundsOf(view, id)
  const object = kind === 'floor' ? findFloor(view, id)?.group : view.rooms.get(id)?.mesh
  return object ? boundsOf(object) : null
}

export const newBlockScene = factoryFor<BlockSceneOptions>(blockScene)
