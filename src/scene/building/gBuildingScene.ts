/**
 * The component that shows a building and its floors in 3D. A `gScene` inside its element draws the objects, but only
 * knows their types and ids. This component adds functions and events for floors, workspaces, components, doors and
 * windows.
 */

import type { WebGLRenderer } from 'three'
import { emptyElement, factoryFor } from '../../components/elements.ts'
import { registerComponent } from '../../core/component.ts'
import { mergeOptions } from '../../core/options.ts'
import { generateElementId } from '../../core/siblings.ts'
import type { Lens } from '../core/cameras.ts'
import type { FillColor } from '../core/fillColor.ts'
import { gScene } from '../generic/gScene.ts'
import { gBuildingSceneModelObjType } from '../model/graphModel.ts'
import { buildingBehaviour } from './buildingBehaviour.ts'
import {
  addComponentMarker,
  hasComponentMarker,
  removeAllComponentMarkers,
  removeComponentMarker,
  updateComponentMarkers,
} from './componentMarkers.ts'
import { getWorkspaceFillColor, setOpeningColor, setWorkspaceFillColor, setWorkspaceTopColor } from './entityColors.ts'
import {
  disablePointerEvents,
  enablePointerEvents,
  forwardPointerEvents,
  getHoverables,
  type PointerEventOptions,
} from './entityEvents.ts'
import { appendFloor, type Floors, hasFloor, hideFloor, setBuilding, showFloor } from './floors.ts'
import { addFloorTexts, removeFloorTexts, updateReadableTexts } from './floorTexts.ts'
import { gSceneSetup, type ModelSource, offlineSceneSetup } from './gSceneSetup.ts'
import { defaultFPSViewModeOptions, setViewMode, updateFloorPositions } from './layout.ts'
import type { OneOrMore } from './oneOrMore.ts'
import { gSceneOf, initState, stateOf, type ViewModeOptions } from './state.ts'
import { cameraOf, gBuildingSceneViewMode } from './viewModes.ts'
import {
  getVisibleComponentIds,
  getVisibleDoorIds,
  getVisibleFloorIds,
  getVisibleWindowIds,
  getVisibleWorkspaceIds,
} from './visibleObjects.ts'
import { setWorkspaceOutlinesVisible, updateWorkspacesOutlinesVisibility } from './workspaceOutlines.ts'

/**
 * `gScene` addresses an object by its type and id together, so the same id can stand for a
 * component, its pressure plate and its pointer.
 */
const { FLOOR, WORKSPACE, COMPONENT, COMPONENT_PRESSURE_PLATE, COMPONENT_POINTER } = gBuildingSceneModelObjType

/**
 * Every option can be left out. `init` fills the gaps from `defaultOptions`, and the trigger flags
 * of the entities come from `PointerEventOptions`.
 */
export interface GBuildingSceneOptions extends Partial<PointerEventOptions> {
  id?: string
  viewMode?: number
  viewModeOptions?: ViewModeOptions
  /**
   * If this is undefined, no building is loaded and the scene is ready at once. Null is passed on
   * to `setBuilding`, which logs it as an invalid id but still calls back.
   */
  buildingId?: number | null
  /** Whether to show only published models. */
  publishedOnly?: boolean
  /** Whether to show stored models if there is no network. Has no effect before framework 1.35 and since 2.5. */
  offlineSupport?: boolean
  /**
   * Only the initial setting: `showWorkspacesOutlines` and `hideWorkspacesOutlines` change it
   * later.
   */
  showWorkspacesOutlines?: boolean
  /**
   * One id, a list of ids or 'all'. The floors are loaded after the building, and have no effect
   * without a `buildingId`.
   */
  floorId?: Floors | null
  /** Called when the building and the floors have been loaded, even if some of them failed. */
  onReady?(): void
  /** The zoom speed of the wheel and of pinching. Has an effect only in framework 2.5. */
  zoomSpeed?: number
  /** Whether the ground stays under the fingers while the user zooms. If so, `zoomSpeed` has no effect. */
  holdsGround?: boolean
  /** Overrides the default lens, except in first person. */
  lens?: Lens
  /** A renderer that is shared with other scenes. The caller has to dispose it. */
  renderer?: WebGLRenderer
  /**
   * Where the models come from. Ignored if `offlineSupport` takes effect, because the offline
   * source then replaces it.
   */
  source?: ModelSource
  /** Whether to enlarge texts that are too small, turn those that are upside down, and hide unreadable ones. */
  readableTexts?: boolean
}

/**
 * There is no default for `buildingId`, so that `showInitialBuilding` can tell a missing id from
 * null. The object is also exposed as `gBuildingScene.defaultOptions`, so a change to it affects
 * all scenes that are created afterwards.
 */
const defaultOptions = {
  viewMode: gBuildingSceneViewMode.C3D_STACKED as number,
  workspaceTriggers: false,
  componentTriggers: false,
  doorTriggers: false,
  windowTriggers: false,
  publishedOnly: false,
  showWorkspacesOutlines: true,
  source: gSceneSetup,
  readableTexts: false,
}

/**
 * Builds the inner `gScene` and the state, and leaves the loading to `showInitialBuilding`, which
 * runs as soon as the `gScene` is ready.
 */
function init(element: HTMLElement, givenOptions: GBuildingSceneOptions = {}): void {
  const options = mergeOptions(defaultOptions, givenOptions)
  // An empty id is replaced by a generated one as well. The id of the inner scene is derived from
  // it.
  element.id = options.id || generateElementId('gbuildingscene__')
  element.setAttribute('data-role', 'gBuildingScene')
  // Removes what the element contained before, so that it holds nothing but the new inner scene.
  emptyElement(element)
  const scene = document.createElement('div')
  element.append(scene)
  // Needs both the support of the framework and exactly `true`; a text such as 'true' isn't
  // enough.
  const usesOfflineModels = buildingBehaviour.hasOfflineSupport && options.offlineSupport === true
  // The state has to exist before `gScene` is initialised, because `onReady` can be called during
  // that call and, like `beforeDraw`, works on the state. The view mode is missing here on purpose
  // of the order: it stays undefined until `setViewMode` runs.
  initState(element, signal => ({
    signal,
    scene,
    source: usesOfflineModels ? offlineSceneSetup : options.source,
    publishedOnly: options.publishedOnly,
    isBuildingSetOrLoading: false,
    pendingFloors: new Map(),
    extraFloorSeparation: 0,
    showWorkspacesOutlines: options.showWorkspacesOutlines,
    workspacesFillColors: new Map(),
    componentMarkers: [],
    floorBounds: new Map(),
    keepsTextsReadable: options.readableTexts,
    linesByMesh: new Map(),
  }))
  const { zoomSpeed, holdsGround, lens, renderer } = options
  // The camera already fits the requested view mode, although the mode itself is only set after
  // the building has been loaded.
  gScene(scene, 'init', {
    id: `${element.id}_gScene`,
    cameraType: cameraOf(options.viewMode),
    hoverables: getHoverables(options),
    zoomSpeed,
    holdsGround,
    lens,
    renderer,
    // Texts are adjusted before drawing, because their size on the screen depends on the current
    // scale.
    beforeDraw: pixelsPerMetre => updateReadableTexts(element, pixelsPerMetre),
    onReady: () => showInitialBuilding(element, options),
  })
  // Callers listen on the outer element, while the pointer acts on the inner scene, so the events
  // have to be passed on.
  forwardPointerEvents(element, scene, options)
}

/**
 * `viewMode` is left out here and required below, since the default has been filled in by then.
 */
type InitialBuilding = Pick<GBuildingSceneOptions, 'buildingId' | 'floorId' | 'viewModeOptions' | 'onReady'>

/**
 * Loads the building and its floors, then sets the view mode, and finally calls `onReady`.
 */
function showInitialBuilding(element: HTMLElement, options: InitialBuilding & { viewMode: number }): void {
  const { buildingId, floorId, viewMode, viewModeOptions, onReady } = options
  // Compares with undefined only, so null still reaches `setBuilding`. Without a building
  // `setViewMode` is skipped, and reading `viewMode` gives undefined.
  if (buildingId === undefined) {
    callOnReady(element, onReady)
    return
  }
  // The callback comes after the floors, so `setViewMode` arranges all loaded floors in one go. It
  // has to precede `onReady`, where callers can expect the final view mode and floor positions.
  setBuilding(element, buildingId, floorId, () => {
    setViewMode(element, viewMode, viewModeOptions)
    callOnReady(element, onReady)
  })
}

function callOnReady(element: HTMLElement, onReady: GBuildingSceneOptions['onReady']): void {
  // `this` is either the element or undefined, depending on the framework whose behaviour is
  // followed.
  const thisValue = buildingBehaviour.bindsOnReadyToElement ? element : undefined
  // The check also covers null and other values that callers without type checks may pass.
  if (typeof onReady === 'function') onReady.call(thisValue)
}

function hasObject(element: Element, objType: number, objId: number): boolean {
  // The comparison turns a missing result into false, so callers get a real boolean.
  return gScene(gSceneOf(element), 'hasObj', objType, objId) === true
}

/**
 * Shows or hides a component together with its pressure plate, which has the same id: hiding 15
 * hides both objects with the id 15. Does nothing if there is no such component. The pointer isn't
 * included and has its own function.
 */
function setComponentVisible(element: HTMLElement, componentId: number, isVisible: boolean): void {
  if (!hasObject(element, COMPONENT, componentId)) return
  for (const objType of [COMPONENT, COMPONENT_PRESSURE_PLATE]) {
    gScene(gSceneOf(element), isVisible ? 'showObj' : 'hideObj', objType, componentId)
  }
}

/**
 * Looks for the pointer itself rather than its component, so a component without a pointer is left
 * alone.
 */
function setComponentPointerVisible(element: HTMLElement, id: number, isVisible: boolean): void {
  if (!hasObject(element, COMPONENT_POINTER, id)) return
  gScene(gSceneOf(element), isVisible ? 'showObj' : 'hideObj', COMPONENT_POINTER, id)
}

/** The ids of one or more workspaces, doors or windows. */
type Ids = OneOrMore<number>

/**
 * The first group holds the actions and the second the queries, both called by name:
 * `gBuildingScene(element, 'hideFloor', 2)` runs `hideFloor(element, 2)`. The entries under
 * `values` are read if called without a value and written otherwise.
 */
const gBuildingSceneComponent = registerComponent(
  'gBuildingScene',
  {
    init,
    setBuilding,
    appendFloor,
    hideFloor,
    showFloor,

    updateFloorPositions,
    // The `gScene` doesn't know what a building is, so the camera is set to everything it
    // contains.
    resetCameraToBuilding: element => gScene(gSceneOf(element), 'resetCameraToAll'),
    resetCameraToFloor: (element, id: number) => gScene(gSceneOf(element), 'resetCameraToObj', FLOOR, id),
    resetCameraToWorkspace: (element, id: number) => gScene(gSceneOf(element), 'resetCameraToObj', WORKSPACE, id),

    // These switches work on the inner scene, where the pointer is tracked. Their initial
    // positions come from the trigger options.
    disableTriggersForWorkspaces: element => disablePointerEvents(gSceneOf(element), 'workspace'),
    enableTriggersForWorkspaces: element => enablePointerEvents(gSceneOf(element), 'workspace'),
    disableTriggersForComponents: element => disablePointerEvents(gSceneOf(element), 'component'),
    enableTriggersForComponents: element => enablePointerEvents(gSceneOf(element), 'component'),
    disableTriggersForDoors: element => disablePointerEvents(gSceneOf(element), 'door'),
    enableTriggersForDoors: element => enablePointerEvents(gSceneOf(element), 'door'),
    disableTriggersForWindows: element => disablePointerEvents(gSceneOf(element), 'window'),
    enableTriggersForWindows: element => enablePointerEvents(gSceneOf(element), 'window'),

    setWorkspaceFillColor,
    // Leaving out the colour is what resets it. The other reset functions below work in the same
    // way.
    resetWorkspaceFillColor: (element, ids: Ids) => setWorkspaceFillColor(element, ids),
    // Covers only the workspaces that are visible now. Those on a hidden floor keep their colour
    // and show it again with the floor.
    resetVisibleWorkspacesFillColor: element => setWorkspaceFillColor(element, getVisibleWorkspaceIds(element)),
    setWorkspaceTopColor,
    // The top colour lies over the fill colour, so resetting it brings back a fill colour that was
    // set before.
    resetWorkspaceTopColor: (element, ids: Ids) => setWorkspaceTopColor(element, ids),
    resetVisibleWorkspacesTopColor: element => setWorkspaceTopColor(element, getVisibleWorkspaceIds(element)),
    // Applies to all floors, not just to one.
    hideWorkspacesOutlines: element => setWorkspaceOutlinesVisible(element, false),
    showWorkspacesOutlines: element => setWorkspaceOutlinesVisible(element, true),
    updateWorkspacesOutlinesVisibility,

    // Doors and windows share `setOpeningColor` and differ only in the kind and the layer, 'Top'
    // or 'Fill'. Surfaces and lines have separate colours; if both are left out, the call equals
    // `resetDoorTopColor`.
    setDoorTopColor: (element, ids: Ids, meshColor?: FillColor, lineColor?: FillColor) =>
      setOpeningColor(element, 'door', 'Top', ids, meshColor, lineColor),
    resetDoorTopColor: (element, ids: Ids) => setOpeningColor(element, 'door', 'Top', ids),
    // Like the workspaces, doors that aren't visible at the moment keep their colours.
    resetVisibleDoorsTopColor: element => setOpeningColor(element, 'door', 'Top', getVisibleDoorIds(element)),
    setDoorFillColor: (element, ids: Ids, meshColor?: FillColor, lineColor?: FillColor) =>
      setOpeningColor(element, 'door', 'Fill', ids, meshColor, lineColor),
    resetDoorFillColor: (element, ids: Ids) => setOpeningColor(element, 'door', 'Fill', ids),
    resetVisibleDoorsFillColor: element => setOpeningColor(element, 'door', 'Fill', getVisibleDoorIds(element)),
    setWindowTopColor: (element, ids: Ids, meshColor?: FillColor, lineColor?: FillColor) =>
      setOpeningColor(element, 'window', 'Top', ids, meshColor, lineColor),
    resetWindowTopColor: (element, ids: Ids) => setOpeningColor(element, 'window', 'Top', ids),
    resetVisibleWindowsTopColor: element => setOpeningColor(element, 'window', 'Top', getVisibleWindowIds(element)),
    setWindowFillColor: (element, ids: Ids, meshColor?: FillColor, lineColor?: FillColor) =>
      setOpeningColor(element, 'window', 'Fill', ids, meshColor, lineColor),
    resetWindowFillColor: (element, ids: Ids) => setOpeningColor(element, 'window', 'Fill', ids),
    resetVisibleWindowsFillColor: element => setOpeningColor(element, 'window', 'Fill', getVisibleWindowIds(element)),

    hideComponent: (element, id: number) => setComponentVisible(element, id, false),
    showComponent: (element, id: number) => setComponentVisible(element, id, true),
    hideComponentPointer: (element, id: number) => setComponentPointerVisible(element, id, false),
    showComponentPointer: (element, id: number) => setComponentPointerVisible(element, id, true),
    addComponentMarker,
    removeComponentMarker,
    removeAllComponentMarkers,
    updateComponentMarkers,
    addFloorTexts,
    removeFloorTexts,

    /** Empty, because `registerComponent` already deletes the states of this component and its `gScene`. */
    destroy() {},
  },
  {
    getGScene: gSceneOf,
    hasFloor,
    // The names match the arguments of `setViewMode`, so a caller can pass both back to return to
    // the earlier view. Both are undefined in a new scene, because `init` sets neither.
    getPreviousViewMode(element) {
      const { previousViewMode: viewMode, previousViewModeOptions: viewModeOptions } = stateOf(element)
      return { viewMode, viewModeOptions }
    },
    getWorkspaceFillColor,
    isShowingWorkspaceOutlines: element => stateOf(element).showWorkspacesOutlines,
    hasComponent: (element, id: number) => hasObject(element, COMPONENT, id),
    // Passes the answer of the `gScene` on without checking that the component exists; use
    // `hasComponent` for that.
    isComponentHidden: (element, id: number) => gScene(gSceneOf(element), 'isObjHidden', COMPONENT, id),
    getComponentPosition: (element, id: number) => gScene(gSceneOf(element), 'getObjPosition', COMPONENT, id),
    hasComponentPointer: (element, id: number) => hasObject(element, COMPONENT_POINTER, id),
    hasComponentMarker,
    getVisibleFloorIds,
    getVisibleComponentIds,
    getVisibleWorkspaceIds,
    getVisibleDoorIds,
    getVisibleWindowIds,
  },
  {
    runInit: 'always',
    nullableOptions: ['viewMode', 'buildingId', 'showWorkspacesOutlines'],
    missingMethods: buildingBehaviour.missingMethods,
    values: {
      viewMode: { read: element => stateOf(element).viewMode, write: setViewMode },
      extraFloorSeparation: {
        read: element => stateOf(element).extraFloorSeparation,
        write(element, separation: number) {
          // Has to be stored first, because `updateFloorPositions` only gets the element and reads
          // the separation from the state. With 2, stacked floors at the heights 3, 6 and 9 move
          // to 3, 8 and 13.
          stateOf(element).extraFloorSeparation = separation
          updateFloorPositions(element)
        },
      },
    },
  },
)

/**
 * `Object.assign` extends the registered function itself, so this is the same function with the
 * defaults attached, not a copy.
 */
export const gBuildingScene = Object.assign(gBuildingSceneComponent, { defaultOptions, defaultFPSViewModeOptions })

/**
 * Takes a container and the options, and returns the element of the new scene, which is the first
 * argument of all later calls.
 */
export const newGBuildingScene = factoryFor<GBuildingSceneOptions>(gBuildingScene)
