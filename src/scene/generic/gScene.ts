/**
 * The component that shows graph models in an element. It knows nothing of buildings: everything in it has a type and
 * an id. It draws when something has changed, tells what is under the pointer, and colours, hides and moves things.
 */
import './gScene.css'
import { Scene, type WebGLRenderer } from 'three'
import type { Font } from 'three/examples/jsm/loaders/FontLoader.js'
import { div, emptyElement, factoryFor } from '../../components/elements.ts'
import { registerComponent } from '../../core/component.ts'
import { componentState } from '../../core/componentState.ts'
import { mergeOptions } from '../../core/options.ts'
import { generateElementId } from '../../core/siblings.ts'
import { clientSizeOf } from '../core/cameraState.ts'
import { type CameraType, cameraType, type Lens, pixelsPerMetre } from '../core/cameras.ts'
import { compileShaders } from '../core/compileShaders.ts'
import { disposeScene } from '../core/disposeScene.ts'
import { DrawList } from '../core/drawList.ts'
import type { FillColor } from '../core/fillColor.ts'
import { newRenderer, onRedrawNeeded, resizeCanvas } from '../core/renderer.ts'
import { createRenderLoop } from '../core/renderLoop.ts'
import { createSceneRaycaster } from '../core/sceneRaycaster.ts'
import { gModel } from '../model/gModel.ts'
import type { Hoverable } from '../model/gModelInst.ts'
import type { GModel } from '../model/graphModel.ts'
import {
  contextOf,
  findEntry,
  type GSceneContext,
  invalidateTree,
  redrawAll,
  requestRender,
  storeContext,
} from './context.ts'
import * as gizmo from './gizmo.ts'
import * as colors from './objectColors.ts'
import * as places from './objectPositions.ts'
import { disableTriggers, enableTriggers, listenToPointer } from './pointerEvents.ts'
import * as cameras from './sceneCamera.ts'
import { sceneForm } from './sceneForm.ts'

interface Settings extends gizmo.GizmoSettings {
  id: string
  /** How the scene is looked at once a model is set. */
  cameraType: CameraType
  /** What the pointer events tell of. The list stays the caller's own. */
  hoverables: Hoverable[] | null
  onReady(): void
  /** How fast a wheel or two fingers bring the ground nearer. Only framework 2.5 lets the caller choose. */
  zoomSpeed: number
  /** The ground stays under the fingers, whatever the zoom speed. */
  holdsGround: boolean
  /** In place of the framework's own, for who doesn't walk. */
  lens: Lens
  /** Draws with this one, from `newRenderer`. Its owner releases it, and can hand it on to the next scene. */
  renderer: WebGLRenderer
  /** Called right before each frame that is drawn. What it changes is in that frame. */
  beforeDraw(pixelsPerMetre: number): void
}

export type GSceneOptions = { [Name in keyof Settings]?: Settings[Name] | undefined }

const defaults = {
  cameraType: cameraType.CT2D as CameraType,
  zoomSpeed: 0.2,
  holdsGround: false,
  transformationControlsMode: gizmo.gSceneTransformationMode.NONE as gizmo.TransformationMode,
  transformationControlsAxisX: true,
  transformationControlsAxisY: true,
  transformationControlsAxisZ: true,
  transformationControlsTranslationSnap: null,
  transformationControlsRotationSnap: null,
  transformationControlsScaleSnap: null,
}

/** The lifetimes of scenes. Each has its graphics context as state. */
const lifetimes = componentState<WebGLRenderer>('gScene')

function newContext(element: HTMLElement, options: GSceneOptions): GSceneContext {
  const settings = mergeOptions(defaults, options)
  const scene = new Scene()
  const models = gModel.createNew()
  scene.add(models.group)
  const drawList = new DrawList(scene, models.group)
  const context: GSceneContext = {
    element,
    scene,
    gModel: models,
    hoverables: settings.hoverables ?? [],
    disabledHoverables: [],
    drawList,
    raycaster: createSceneRaycaster(() => {
      drawList.updateMatrices()
      return tappable(context)
    }),
    loop: createRenderLoop({
      element,
      onFrame: seconds => context.control?.update(seconds),
      getCamera: () => context.camera,
      render: () => draw(context, settings.beforeDraw),
    }),
    materials: new Map(),
    zoomSpeed: sceneForm.takesZoomSpeed ? settings.zoomSpeed : defaults.zoomSpeed,
    holdsGround: settings.holdsGround,
    lens: settings.lens,
    givenRenderer: settings.renderer,
    sceneSize: clientSizeOf(element),
    cameraType: settings.cameraType,
    controlDisabled: false,
    gizmoSettings: settings,
  }
  models.requestRender = () => requestRender(context)
  return context
}

function tappable({ gModel: { hoverableMeshesIdxs, hoverableExtras, objTable, idxTable } }: GSceneContext) {
  const things = hoverableMeshesIdxs.flatMap(index => {
    const entry = objTable[idxTable[index]!]
    return entry && 'oP' in entry ? [entry.m] : []
  })
  return [...things, ...Object.values(hoverableExtras)]
}

function draw(context: GSceneContext, beforeDraw: GSceneOptions['beforeDraw']): void {
  const { camera, control, renderer, sceneSize, drawList } = context
  if (!camera || !control || !renderer) return
  resizeCanvas(renderer, sceneSize, sceneForm.renderer.pixelRatio)
  const scale = pixelsPerMetre(camera, control.getTarget(), sceneSize)
  // The renderer would do it after `beforeDraw`, which looks through the camera too.
  camera.updateMatrixWorld()
  beforeDraw?.(scale)
  drawList.render(renderer, camera, scale)
}

/** Goes on with the graphics context that the scene has, or takes one. */
function openGraphics(element: Element): GSceneContext {
  const context = contextOf(element)
  lifetimes.startLifetimeOnce(element, signal => {
    const renderer = context.givenRenderer ?? newRenderer(sceneForm.renderer)
    context.renderer = renderer
    renderer.setSize(context.sceneSize.width, context.sceneSize.height)
    element.append(renderer.domElement)
    onRedrawNeeded(renderer, () => requestRender(context), signal)
    signal.addEventListener('abort', () => closeGraphics(context, renderer))
    return renderer
  })
  return context
}

function closeGraphics(context: GSceneContext, renderer: WebGLRenderer): void {
  context.pointers?.end()
  gizmo.disableTransformControls(context, true)
  // What belongs to the whole page, such as the markers' material, isn't among a scene's own materials.
  const { gModel: models, materials } = context
  const own = [...Object.values(models.materials), ...materials.values()]
  disposeScene(context, own, renderer, context.givenRenderer !== undefined)
  for (const texture of Object.values(models.textures)) texture.dispose()
  context.control = undefined
  context.renderer = undefined
}

/** A building has no shapes of its own: it brings the lights and materials for its floors, which come later. */
const isBare = ({ geometries, templateInstances, children }: GModel) =>
  geometries.length + templateInstances.length + children.length === 0

function prepareMaterials({ renderer, scene, camera, gModel: { materials } }: GSceneContext): void {
  if (renderer && camera) compileShaders(renderer, scene, camera, Object.values(materials))
}

function startRendering(element: HTMLElement): void {
  const context = openGraphics(element)
  if (context.camera && !context.control) cameras.switchCamera(context, context.cameraType)
  context.pointers?.end()
  context.pointers = listenToPointer(context)
  context.loop.start()
}

function stopRendering(element: HTMLElement): void {
  const { loop, pointers } = contextOf(element)
  loop.stop()
  pointers?.stopHovering()
}

/** A function of the context as the component calls it: with the element first. */
const on =
  <Rest extends unknown[], Answer>(act: (context: GSceneContext, ...rest: Rest) => Answer) =>
  (element: HTMLElement, ...rest: Rest): Answer =>
    act(contextOf(element), ...rest)

export const gSceneComponent = registerComponent(
  'gScene',
  {
    init(element, options: GSceneOptions = {}) {
      lifetimes.endLifetime(element)
      emptyElement(element)
      element.id = options.id || generateElementId('gscene__')
      element.setAttribute('data-role', 'gScene')
      element.classList.toggle('transparent', sceneForm.renderer.alpha)
      element.append(div('loadingScreen', div('figure')))
      storeContext(newContext(element, options))
      openGraphics(element)
      if (typeof options.onReady === 'function') options.onReady()
    },
    setModel(element, model: GModel, font?: Font) {
      const context = openGraphics(element)
      stopRendering(element)
      gModel.setModel(context.gModel, model, context.hoverables, font)
      invalidateTree(context)
      cameras.switchCamera(context, context.cameraType)
      if (isBare(model)) prepareMaterials(context)
      startRendering(element)
    },
    /** Shows with the next frame that is drawn for another reason. */
    appendModel(element, model: GModel, parentObjType?: number | null, parentObjId?: number | null) {
      const context = contextOf(element)
      stopRendering(element)
      gModel.appendModel(context.gModel, model, undefined, parentObjType, parentObjId)
      invalidateTree(context)
      startRendering(element)
    },
    startRendering,
    stopRendering,
    forceRender: on(redrawAll),
    updateRenderSize: on(cameras.updateRenderSize),
    disableTriggersForHoverable: on(disableTriggers),
    enableTriggersForHoverable: on(enableTriggers),
    disableCameraControl: on(context => cameras.enableCameraControl(context, false)),
    enableCameraControl: on(context => cameras.enableCameraControl(context, true)),
    resetCameraToObj: on(cameras.resetCameraToObj),
    resetCameraToObject3D: on(cameras.resetCameraToObject3D),
    resetCameraToBox: on(cameras.resetCameraToBox),
    resetCameraToAll: on(cameras.resetCameraToAll),
    approachBox: on(cameras.approachBox),
    approachObj: on(cameras.approachObj),
    setObjLevelColor: on(colors.setObjLevelColor),
    resetObjLevelColor: on((context, objType: number, objId: number, level: number) =>
      colors.setObjLevelColor(context, objType, objId, level, null),
    ),
    setObjFillColor: on((context, objType: number, objId: number, color: FillColor) =>
      colors.setObjLevelColor(context, objType, objId, 0, color),
    ),
    resetObjFillColor: on((context, objType: number, objId: number) =>
      colors.setObjLevelColor(context, objType, objId, 0, null),
    ),
    setObjTopColor: on((context, objType: number, objId: number, color: FillColor) =>
      colors.setObjLevelColor(context, objType, objId, 1, color),
    ),
    resetObjTopColor: on((context, objType: number, objId: number) =>
      colors.setObjLevelColor(context, objType, objId, 1, null),
    ),
    updateObjColor: on(colors.updateObjColor),
    hideObj: on((context, objType: number, objId: number) => places.setObjVisible(context, objType, objId, false)),
    showObj: on((context, objType: number, objId: number) => places.setObjVisible(context, objType, objId, true)),
    setObjPosition: on(places.setObjPosition),
    setObjPositionByName: on(places.setObjPositionByName),
    resetObjPosition: on((context, objType: number, objId: number, name?: string) =>
      places.setObjPosition(context, objType, objId, null, name),
    ),
    saveObjNamedPosition: on(places.saveObjNamedPosition),
    addObjExtra: on(places.addObjExtra),
    removeObjExtra: on(places.removeObjExtra),
    enableTransformControls: on(gizmo.enableTransformControls),
    disableTransformControls: on(gizmo.disableTransformControls),
    hideTransformControls: on(context => gizmo.disableTransformControls(context, true)),
    showTransformControls: on(gizmo.showTransformControls),
    setTransformationControlsMode: setting('transformationControlsMode'),
    transformationControlsAxisX: setting('transformationControlsAxisX'),
    transformationControlsAxisY: setting('transformationControlsAxisY'),
    transformationControlsAxisZ: setting('transformationControlsAxisZ'),
    transformationControlsTranslationSnap: setting('transformationControlsTranslationSnap'),
    transformationControlsRotationSnap: setting('transformationControlsRotationSnap'),
    transformationControlsScaleSnap: setting('transformationControlsScaleSnap'),
    /**
     * The element stays, and so does what the scene holds. Its graphics context and all that it listened to has ended.
     */
    destroy() {},
  },
  {
    getScene: on(({ scene }) => scene),
    getGModel: on(context => context.gModel),
    getRenderer: on(({ renderer }) => renderer),
    getCamera: on(({ camera }) => camera),
    isObjHidden: on(places.isObjHidden),
    hasObj: on((context, objType: number, objId: number) => findEntry(context, objType, objId) !== undefined),
    getObjPosition: on(places.getObjPosition),
    hasObjExtra: on(places.hasObjExtra),
    getObjExtra: on(places.getObjExtra),
    getObjExtras: on(places.getObjExtras),
    getObjBoundingBox: on(places.getObjBoundingBox),
    getTransformationControlsMode: on(({ gizmoSettings }) => gizmoSettings.transformationControlsMode),
  },
  {
    setUp: 'always',
    nullableOptions: ['X', 'Y', 'Z'].map(axis => `transformationControlsAxis${axis}`),
    missingMethods: sceneForm.lacks,
    values: {
      cameraType: {
        read: on(context => context.cameraType),
        /** The position is where somebody stands who looks in the first person. */
        write: on(cameras.switchCamera),
      },
    },
  },
)

/** An absent step is none. */
function setting<Name extends keyof gizmo.GizmoSettings>(name: Name) {
  return on((context, value?: gizmo.GizmoSettings[Name]) =>
    gizmo.changeGizmoSettings(context, { [name]: value ?? null }),
  )
}

/** Its constants are its fields: `gScene.cameraType.CT2D`. */
export const gScene = Object.assign(gSceneComponent, {
  cameraType,
  cameraControlType: sceneForm.trackball ? { TRACKBALL: 0, POINTERLOCK: 1 } : { MAP: 0, POINTERLOCK: 1 },
})

export const newGScene = factoryFor<GSceneOptions>(gScene)
