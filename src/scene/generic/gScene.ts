/**
 * The component `gScene` shows graph models. Each object has a type and an id, and can be coloured, moved and hidden.
 * The component doesn't know what the types mean: `gBuildingScene` uses it to show buildings.
 */

import './gScene.css'
import { Scene, type WebGLRenderer } from 'three'
import type { Font } from 'three/examples/jsm/loaders/FontLoader.js'
import { div, emptyElement, factoryFor } from '../../components/elements.ts'
import { registerComponent } from '../../core/component.ts'
import { mergeOptions } from '../../core/options.ts'
import { generateElementId } from '../../core/siblings.ts'
import { clientSizeOf } from '../core/cameraState.ts'
import { type CameraType, cameraType, type Lens } from '../core/cameras.ts'
import { DrawList } from '../core/drawList.ts'
import type { FillColor } from '../core/fillColor.ts'
import { createRenderLoop } from '../core/renderLoop.ts'
import { createSceneRaycaster } from '../core/sceneRaycaster.ts'
import { gModel } from '../model/gModel.ts'
import type { Hoverable } from '../model/gModelInst.ts'
import type { GModel } from '../model/graphModel.ts'
import {
  contextOf,
  findEntry,
  type GSceneContext,
  invalidateObjects,
  redrawAll,
  requestRender,
  storeContext,
} from './context.ts'
import {
  changeGizmoSettings,
  disableTransformControls,
  enableTransformControls,
  type GizmoSettings,
  gSceneTransformationMode,
  showTransformControls,
} from './gizmo.ts'
import { getObjBoundingBox } from './objectBounds.ts'
import { setObjLevelColor, updateObjColor } from './objectColors.ts'
import { addObjExtra, getObjExtra, getObjExtras, hasObjExtra, removeObjExtra } from './objectExtras.ts'
import {
  getObjPosition,
  isObjHidden,
  resetObjPosition,
  saveObjNamedPosition,
  setObjPosition,
  setObjPositionByName,
  setObjVisible,
} from './objectPositions.ts'
import { disableTriggers, enableTriggers } from './pointerEvents.ts'
import {
  endRendering,
  findHoverableObjects,
  openRenderer,
  prepareMaterials,
  renderFrame,
  startRendering,
  stopRendering,
} from './rendering.ts'
import { sceneBehaviour } from './sceneBehaviour.ts'
import {
  approachBox,
  approachObj,
  enableCameraControl,
  resetCameraToAll,
  resetCameraToBox,
  resetCameraToObj,
  resetCameraToObject3D,
  switchCamera,
  updateRenderSize,
} from './sceneCamera.ts'

interface Settings extends GizmoSettings {
  id: string
  /** The camera that is used when a model is set. */
  cameraType: CameraType
  /** The objects that raise pointer events. What the caller adds to the list later counts for models added after that. */
  hoverables: Hoverable[] | null
  onReady(): void
  /** The zoom speed of the wheel and of pinching. Only framework 2.5 has this option. */
  zoomSpeed: number
  /** Whether the ground under a finger or the pointer stays there while the user moves or zooms the view. */
  holdsGround: boolean
  /** Replaces the default lens, except in first person. */
  lens: Lens
  /** A renderer from `newRenderer`. The scene doesn't dispose it, so the caller can use it for the next scene. */
  renderer: WebGLRenderer
  /** Called right before each frame is rendered. Changes that it makes are visible in the same frame. */
  beforeDraw(pixelsPerMetre: number): void
}

export type GSceneOptions = { [Name in keyof Settings]?: Settings[Name] | undefined }

const defaultSettings = {
  cameraType: cameraType.CT2D as CameraType,
  zoomSpeed: 0.2,
  holdsGround: false,
  transformationControlsMode: gSceneTransformationMode.NONE as GizmoSettings['transformationControlsMode'],
  transformationControlsAxisX: true,
  transformationControlsAxisY: true,
  transformationControlsAxisZ: true,
  transformationControlsTranslationSnap: null,
  transformationControlsRotationSnap: null,
  transformationControlsScaleSnap: null,
}

function newContext(element: HTMLElement, options: GSceneOptions): GSceneContext {
  const settings = mergeOptions(defaultSettings, options)
  const scene = new Scene()
  const models = gModel.createNew()
  models.requestRender = () => requestRender(context)
  scene.add(models.group)
  const drawList = new DrawList(scene, models.group)
  const listHoverableObjects = () => {
    drawList.updateMatrices()
    return findHoverableObjects(models)
  }
  const loop = createRenderLoop({
    element,
    onFrame: seconds => context.control?.update(seconds),
    getCamera: () => context.camera,
    render: () => renderFrame(context, settings.beforeDraw),
  })
  const context: GSceneContext = {
    element,
    scene,
    gModel: models,
    hoverables: settings.hoverables ?? [],
    disabledHoverables: [],
    drawList,
    raycaster: createSceneRaycaster(listHoverableObjects),
    loop,
    materials: new Map(),
    zoomSpeed: sceneBehaviour.hasZoomSpeedOption ? settings.zoomSpeed : defaultSettings.zoomSpeed,
    keepsGroundUnderPointer: settings.holdsGround,
    lens: settings.lens,
    sharedRenderer: settings.renderer,
    sceneSize: clientSizeOf(element),
    cameraType: settings.cameraType,
    isControlDisabled: false,
    gizmoSettings: settings,
  }
  return context
}

/**
 * Whether the model contains only materials and lights. This is the case for the model of a building, because its
 * floors are added later.
 */
const hasNoShapes = ({ geometries, templateInstances, children }: GModel) =>
  geometries.length + templateInstances.length + children.length === 0

/** Turns a function that takes the scene's context into a method of the component. */
const withContext =
  <Rest extends unknown[], Result>(method: (context: GSceneContext, ...rest: Rest) => Result) =>
  (element: HTMLElement, ...rest: Rest): Result =>
    method(contextOf(element), ...rest)

const gSceneComponent = registerComponent(
  'gScene',
  {
    init(element, options: GSceneOptions = {}) {
      endRendering(element)
      emptyElement(element)
      element.id = options.id || generateElementId('gscene__')
      element.setAttribute('data-role', 'gScene')
      element.classList.toggle('transparent', sceneBehaviour.renderer.alpha)
      element.append(div('loadingScreen', div('figure')))
      storeContext(newContext(element, options))
      openRenderer(element)
      if (typeof options.onReady === 'function') options.onReady()
    },
    setModel(element, model: GModel, font?: Font) {
      const context = openRenderer(element)
      stopRendering(element)
      gModel.setModel(context.gModel, model, context.hoverables, font)
      invalidateObjects(context)
      switchCamera(context, context.cameraType)
      if (hasNoShapes(model)) prepareMaterials(context)
      startRendering(element)
    },
    /**
     * Adds a model without requesting a frame. The model becomes visible when a frame is rendered for another reason.
     */
    appendModel(element, model: GModel, parentObjType?: number | null, parentObjId?: number | null) {
      const context = contextOf(element)
      stopRendering(element)
      gModel.appendModel(context.gModel, model, undefined, parentObjType, parentObjId)
      invalidateObjects(context)
      startRendering(element)
    },
    startRendering,
    stopRendering,
    forceRender: withContext(redrawAll),
    updateRenderSize: withContext(updateRenderSize),
    disableTriggersForHoverable: withContext(disableTriggers),
    enableTriggersForHoverable: withContext(enableTriggers),
    disableCameraControl: withContext(context => enableCameraControl(context, false)),
    enableCameraControl: withContext(context => enableCameraControl(context, true)),
    resetCameraToObj: withContext(resetCameraToObj),
    resetCameraToObject3D: withContext(resetCameraToObject3D),
    resetCameraToBox: withContext(resetCameraToBox),
    resetCameraToAll: withContext(resetCameraToAll),
    approachBox: withContext(approachBox),
    approachObj: withContext(approachObj),
    setObjLevelColor: withContext(setObjLevelColor),
    resetObjLevelColor: withContext((context, objType: number, objId: number, level: number) =>
      setObjLevelColor(context, objType, objId, level, null),
    ),
    setObjFillColor: withContext((context, objType: number, objId: number, color: FillColor) =>
      setObjLevelColor(context, objType, objId, 0, color),
    ),
    resetObjFillColor: withContext((context, objType: number, objId: number) =>
      setObjLevelColor(context, objType, objId, 0, null),
    ),
    setObjTopColor: withContext((context, objType: number, objId: number, color: FillColor) =>
      setObjLevelColor(context, objType, objId, 1, color),
    ),
    resetObjTopColor: withContext((context, objType: number, objId: number) =>
      setObjLevelColor(context, objType, objId, 1, null),
    ),
    updateObjColor: withContext(updateObjColor),
    hideObj: withContext((context, objType: number, objId: number) => setObjVisible(context, objType, objId, false)),
    showObj: withContext((context, objType: number, objId: number) => setObjVisible(context, objType, objId, true)),
    setObjPosition: withContext(setObjPosition),
    setObjPositionByName: withContext(setObjPositionByName),
    resetObjPosition: withContext(resetObjPosition),
    saveObjNamedPosition: withContext(saveObjNamedPosition),
    addObjExtra: withContext(addObjExtra),
    removeObjExtra: withContext(removeObjExtra),
    enableTransformControls: withContext(enableTransformControls),
    disableTransformControls: withContext(disableTransformControls),
    hideTransformControls: withContext(context => disableTransformControls(context, true)),
    showTransformControls: withContext(showTransformControls),
    setTransformationControlsMode: gizmoSetting('transformationControlsMode'),
    transformationControlsAxisX: gizmoSetting('transformationControlsAxisX'),
    transformationControlsAxisY: gizmoSetting('transformationControlsAxisY'),
    transformationControlsAxisZ: gizmoSetting('transformationControlsAxisZ'),
    transformationControlsTranslationSnap: gizmoSetting('transformationControlsTranslationSnap'),
    transformationControlsRotationSnap: gizmoSetting('transformationControlsRotationSnap'),
    transformationControlsScaleSnap: gizmoSetting('transformationControlsScaleSnap'),
    /**
     * Does nothing itself: `registerComponent` deletes the scene's state, which releases the WebGL context and removes
     * all listeners. Scripts can still read and change the scene's objects.
     */
    destroy() {},
  },
  {
    getScene: withContext(({ scene }) => scene),
    getGModel: withContext(context => context.gModel),
    getRenderer: withContext(({ renderer }) => renderer),
    getCamera: withContext(({ camera }) => camera),
    isObjHidden: withContext(isObjHidden),
    hasObj: withContext((context, objType: number, objId: number) => findEntry(context, objType, objId) !== undefined),
    getObjPosition: withContext(getObjPosition),
    hasObjExtra: withContext(hasObjExtra),
    getObjExtra: withContext(getObjExtra),
    getObjExtras: withContext(getObjExtras),
    getObjBoundingBox: withContext(getObjBoundingBox),
    getTransformationControlsMode: withContext(({ gizmoSettings }) => gizmoSettings.transformationControlsMode),
  },
  {
    runInit: 'always',
    nullableOptions: ['transformationControlsAxisX', 'transformationControlsAxisY', 'transformationControlsAxisZ'],
    missingMethods: sceneBehaviour.missingMethods,
    values: {
      cameraType: {
        read: withContext(context => context.cameraType),
        write: withContext(switchCamera),
      },
    },
  },
)

/** Returns a method that changes a setting of the gizmo. Without a value, the setting becomes null. */
function gizmoSetting<Name extends keyof GizmoSettings>(name: Name) {
  return withContext((context, value?: GizmoSettings[Name]) => changeGizmoSettings(context, { [name]: value ?? null }))
}

/** Scripts find constants as fields of the component, such as `gScene.cameraType.CT2D`. */
export const gScene = Object.assign(gSceneComponent, {
  cameraType,
  cameraControlType: sceneBehaviour.trackball ? { TRACKBALL: 0, POINTERLOCK: 1 } : { MAP: 0, POINTERLOCK: 1 },
})

export const newGScene = factoryFor<GSceneOptions>(gScene)
