/**
 * The component that shows a building and any of its floors. A `gScene` of its own draws them; where that one tells of
 * types and ids, this one tells of workspaces, components, doors and windows.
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
import { buildingForm } from './buildingForm.ts'
import * as markers from './componentMarkers.ts'
import * as colours from './entityColors.ts'
import { hoverablesOf, raiseEntityEvents, switchTriggers, type Triggers } from './entityEvents.ts'
import * as floors from './floors.ts'
import * as texts from './floorTexts.ts'
import { gSceneSetup, type ModelSource, offlineSceneSetup } from './gSceneSetup.ts'
import { defaultFPSViewModeOptions, setViewMode, updateFloorPositions } from './layout.ts'
import { gSceneOf, startLife, stateOf, type ViewModeOptions } from './state.ts'
import { cameraOf, gBuildingSceneViewMode } from './viewModes.ts'
import * as visible from './visibleObjects.ts'

const { FLOOR, WORKSPACE, COMPONENT, COMPONENT_PRESSURE_PLATE, COMPONENT_POINTER } = gBuildingSceneModelObjType

export interface GBuildingSceneOptions extends Partial<Triggers> {
  id?: string
  viewMode?: number
  viewModeOptions?: ViewModeOptions
  buildingId?: number | null
  publishedOnly?: boolean
  /** Models come from the device where there is no network, in frameworks that know this. */
  offlineSupport?: boolean
  showWorkspacesOutlines?: boolean
  floorId?: floors.Floors | null
  /** The building, its floors and the view mode are in place, as far as they could be had. */
  onReady?(): void
  /** How fast a wheel or two fingers bring the ground nearer, before framework 2.6. */
  zoomSpeed?: number
  /** The ground stays under the fingers, whatever the zoom speed. */
  holdsGround?: boolean
  /** In place of the framework's own, for who doesn't walk. */
  lens?: Lens
  /** Its owner hands it on from scene to scene. */
  renderer?: WebGLRenderer
  source?: ModelSource
  /** Draws texts larger from afar, turns those that stand on their heads, and leaves out what can't be read. */
  readableTexts?: boolean
}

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

function init(element: HTMLElement, given: GBuildingSceneOptions = {}): void {
  const options = mergeOptions(defaultOptions, given)
  element.id = options.id || generateElementId('gbuildingscene__')
  element.setAttribute('data-role', 'gBuildingScene')
  emptyElement(element)
  const { viewMode, viewModeOptions, buildingId, floorId, onReady, zoomSpeed, holdsGround, lens, renderer } = options
  const ready = () => {
    if (typeof onReady === 'function') onReady.call(buildingForm.readyOnElement ? element : undefined)
  }
  const scene = document.createElement('div')
  element.append(scene)
  startLife(element, life => ({
    life,
    scene,
    source: buildingForm.worksOffline && options.offlineSupport === true ? offlineSceneSetup : options.source,
    publishedOnly: options.publishedOnly,
    isBuildingTaken: false,
    floorsToCome: new Map(),
    extraFloorSeparation: 0,
    showWorkspacesOutlines: options.showWorkspacesOutlines,
    workspacesFillColors: new Map(),
    componentMarkers: [],
    floorAreas: new Map(),
    floorTexts: new Map(),
    readsFromAfar: options.readableTexts,
  }))
  gScene(scene, 'init', {
    id: `${element.id}_gScene`,
    cameraType: cameraOf(viewMode),
    hoverables: hoverablesOf(options),
    zoomSpeed,
    holdsGround,
    lens,
    renderer,
    beforeDraw: pixelsPerMetre => texts.showReadableTexts(element, pixelsPerMetre),
    onReady() {
      if (buildingId === undefined) return ready()
      floors.setBuilding(element, buildingId, floorId, () => {
        setViewMode(element, viewMode, viewModeOptions)
        ready()
      })
    },
  })
  raiseEntityEvents(element, scene, options)
}

const { colourOpenings, setWorkspaceFillColor, setWorkspaceTopColor } = colours
const { getVisibleDoorIds, getVisibleWindowIds, getVisibleWorkspaceIds } = visible

/** The colours of a door or window: of its body and its plan symbol's surface, and of the symbol's lines. */
type Openings = [ids: colours.Ids, meshColor?: FillColor, lineColor?: FillColor]

function setComponentVisible(element: HTMLElement, componentId: number, shows: boolean): void {
  if (!hasObject(element, COMPONENT, componentId)) return
  for (const type of [COMPONENT, COMPONENT_PRESSURE_PLATE]) {
    gScene(gSceneOf(element), shows ? 'showObj' : 'hideObj', type, componentId)
  }
}

function setPointerVisible(element: HTMLElement, id: number, shows: boolean): void {
  if (!hasObject(element, COMPONENT_POINTER, id)) return
  gScene(gSceneOf(element), shows ? 'showObj' : 'hideObj', COMPONENT_POINTER, id)
}

const hasObject = (element: Element, type: number, id: number) => gScene(gSceneOf(element), 'hasObj', type, id) === true

const gBuildingSceneComponent = registerComponent(
  'gBuildingScene',
  {
    init,
    setBuilding: floors.setBuilding,
    appendFloor: floors.appendFloor,
    hideFloor: floors.hideFloor,
    showFloor: floors.showFloor,

    updateFloorPositions,
    resetCameraToBuilding: element => gScene(gSceneOf(element), 'resetCameraToAll'),
    resetCameraToFloor: (element, id: number) => gScene(gSceneOf(element), 'resetCameraToObj', FLOOR, id),
    resetCameraToWorkspace: (element, id: number) => gScene(gSceneOf(element), 'resetCameraToObj', WORKSPACE, id),

    disableTriggersForWorkspaces: element => switchTriggers(gSceneOf(element), 'workspace', false),
    enableTriggersForWorkspaces: element => switchTriggers(gSceneOf(element), 'workspace', true),
    disableTriggersForComponents: element => switchTriggers(gSceneOf(element), 'component', false),
    enableTriggersForComponents: element => switchTriggers(gSceneOf(element), 'component', true),
    disableTriggersForDoors: element => switchTriggers(gSceneOf(element), 'door', false),
    enableTriggersForDoors: element => switchTriggers(gSceneOf(element), 'door', true),
    disableTriggersForWindows: element => switchTriggers(gSceneOf(element), 'window', false),
    enableTriggersForWindows: element => switchTriggers(gSceneOf(element), 'window', true),

    setWorkspaceFillColor,
    resetWorkspaceFillColor: (element, ids: colours.Ids) => setWorkspaceFillColor(element, ids),
    resetVisibleWorkspacesFillColor: element => setWorkspaceFillColor(element, getVisibleWorkspaceIds(element)),
    setWorkspaceTopColor,
    resetWorkspaceTopColor: (element, ids: colours.Ids) => setWorkspaceTopColor(element, ids),
    resetVisibleWorkspacesTopColor: element => setWorkspaceTopColor(element, getVisibleWorkspaceIds(element)),
    hideWorkspacesOutlines: element => colours.showWorkspacesOutlines(element, false),
    showWorkspacesOutlines: element => colours.showWorkspacesOutlines(element, true),
    updateWorkspacesOutlinesVisibility: colours.updateWorkspacesOutlinesVisibility,

    setDoorTopColor: (element, ...openings: Openings) => colourOpenings(element, 'door', 'Top', ...openings),
    resetDoorTopColor: (element, ids: colours.Ids) => colourOpenings(element, 'door', 'Top', ids),
    resetVisibleDoorsTopColor: element => colourOpenings(element, 'door', 'Top', getVisibleDoorIds(element)),
    setDoorFillColor: (element, ...openings: Openings) => colourOpenings(element, 'door', 'Fill', ...openings),
    resetDoorFillColor: (element, ids: colours.Ids) => colourOpenings(element, 'door', 'Fill', ids),
    resetVisibleDoorsFillColor: element => colourOpenings(element, 'door', 'Fill', getVisibleDoorIds(element)),
    setWindowTopColor: (element, ...openings: Openings) => colourOpenings(element, 'window', 'Top', ...openings),
    resetWindowTopColor: (element, ids: colours.Ids) => colourOpenings(element, 'window', 'Top', ids),
    resetVisibleWindowsTopColor: element => colourOpenings(element, 'window', 'Top', getVisibleWindowIds(element)),
    setWindowFillColor: (element, ...openings: Openings) => colourOpenings(element, 'window', 'Fill', ...openings),
    resetWindowFillColor: (element, ids: colours.Ids) => colourOpenings(element, 'window', 'Fill', ids),
    resetVisibleWindowsFillColor: element => colourOpenings(element, 'window', 'Fill', getVisibleWindowIds(element)),

    hideComponent: (element, id: number) => setComponentVisible(element, id, false),
    showComponent: (element, id: number) => setComponentVisible(element, id, true),
    hideComponentPointer: (element, id: number) => setPointerVisible(element, id, false),
    showComponentPointer: (element, id: number) => setPointerVisible(element, id, true),
    addComponentMarker: markers.addComponentMarker,
    removeComponentMarker: markers.removeComponentMarker,
    removeAllComponentMarkers: markers.removeAllComponentMarkers,
    updateComponentMarkers: markers.updateComponentMarkers,
    addFloorTexts: texts.addFloorTexts,
    removeFloorTexts: texts.removeFloorTexts,

    /** The element stays. What lived in it, the scene that draws it too, has ended. */
    destroy() {},
  },
  {
    getGScene: gSceneOf,
    hasFloor: floors.hasFloor,
    getPreviousViewMode(element) {
      const { previousViewMode: viewMode, previousViewModeOptions: viewModeOptions } = stateOf(element)
      return { viewMode, viewModeOptions }
    },
    getWorkspaceFillColor: colours.getWorkspaceFillColor,
    isShowingWorkspaceOutlines: element => stateOf(element).showWorkspacesOutlines,
    hasComponent: (element, id: number) => hasObject(element, COMPONENT, id),
    isComponentHidden: (element, id: number) => gScene(gSceneOf(element), 'isObjHidden', COMPONENT, id),
    getComponentPosition: (element, id: number) => gScene(gSceneOf(element), 'getObjPosition', COMPONENT, id),
    hasComponentPointer: (element, id: number) => hasObject(element, COMPONENT_POINTER, id),
    hasComponentMarker: markers.hasComponentMarker,
    getVisibleFloorIds: visible.getVisibleFloorIds,
    getVisibleComponentIds: visible.getVisibleComponentIds,
    getVisibleWorkspaceIds,
    getVisibleDoorIds,
    getVisibleWindowIds,
  },
  {
    setUp: 'always',
    takesNull: ['viewMode', 'buildingId', 'showWorkspacesOutlines'],
    lacks: buildingForm.lacks,
    values: {
      viewMode: { read: element => stateOf(element).viewMode, write: setViewMode },
      extraFloorSeparation: {
        read: element => stateOf(element).extraFloorSeparation,
        write(element, separation: number) {
          stateOf(element).extraFloorSeparation = separation
          updateFloorPositions(element)
        },
      },
    },
  },
)

export const gBuildingScene = Object.assign(gBuildingSceneComponent, { defaultOptions, defaultFPSViewModeOptions })

export const newGBuildingScene = factoryFor<GBuildingSceneOptions>(gBuildingScene)
