/** Starts and ends the rendering of a scene, and creates its WebGL context when it is needed. */

import type { Object3D, WebGLRenderer } from 'three'
import { componentState } from '../../core/componentState.ts'
import { pixelsPerMetre } from '../core/cameras.ts'
import { compileShaders } from '../core/compileShaders.ts'
import { disposeScene } from '../core/disposeScene.ts'
import { newRenderer, onRedrawNeeded, resizeCanvas } from '../core/renderer.ts'
import type { GModelInst } from '../model/gModelInst.ts'
import { findEntryByIndex, threeObjectOf } from '../model/objectIndex.ts'
import { contextOf, type GSceneContext, requestRender } from './context.ts'
import { disableTransformControls } from './gizmo.ts'
import { listenToPointer } from './pointerEvents.ts'
import { sceneBehaviour } from './sceneBehaviour.ts'
import { switchCamera } from './sceneCamera.ts'

const { getOrInitState, deleteState } = componentState<WebGLRenderer>('gScene')

/** Creates the scene's renderer, if it has none. */
export function openRenderer(element: Element): GSceneContext {
  const context = contextOf(element)
  getOrInitState(element, signal => {
    const renderer = context.sharedRenderer ?? newRenderer(sceneBehaviour.renderer)
    context.renderer = renderer
    renderer.setSize(context.sceneSize.width, context.sceneSize.height)
    element.append(renderer.domElement)
    onRedrawNeeded(renderer, () => requestRender(context), signal)
    signal.addEventListener('abort', () => closeRenderer(context, renderer))
    return renderer
  })
  return context
}

export const endRendering = deleteState

function closeRenderer(context: GSceneContext, renderer: WebGLRenderer): void {
  const { gModel, materials, sharedRenderer } = context
  context.pointerListeners?.remove()
  disableTransformControls(context, true)
  // Materials that belong to the whole page, such as that of the markers, aren't in these lists and stay.
  const ownMaterials = [...Object.values(gModel.materials), ...materials.values()]
  disposeScene(context, ownMaterials, renderer, sharedRenderer !== undefined)
  for (const texture of Object.values(gModel.textures)) texture.dispose()
  context.control = undefined
  context.renderer = undefined
}

export function startRendering(element: HTMLElement): void {
  const context = openRenderer(element)
  const needsNewCamera = context.camera && !context.control
  if (needsNewCamera) switchCamera(context, context.cameraType)
  context.pointerListeners?.remove()
  context.pointerListeners = listenToPointer(context)
  context.loop.start()
}

export function stopRendering(element: HTMLElement): void {
  const { loop, pointerListeners } = contextOf(element)
  loop.stop()
  pointerListeners?.stopHovering()
}

export function renderFrame(context: GSceneContext, beforeRender?: (pixelsPerMetre: number) => void): void {
  const { camera, control, renderer, sceneSize, drawList } = context
  if (!camera || !control || !renderer) return
  resizeCanvas(renderer, sceneSize, sceneBehaviour.renderer.pixelRatio)
  const scale = pixelsPerMetre(camera, control.getTarget(), sceneSize)
  // The renderer only updates the camera's matrix later, but `beforeRender` also uses the camera.
  camera.updateMatrixWorld()
  beforeRender?.(scale)
  drawList.render(renderer, camera, scale)
}

/** Returns the objects and extras that raise pointer events. */
export function findHoverableObjects(models: GModelInst): Object3D[] {
  const objects: Object3D[] = []
  for (const index of models.hoverableMeshesIdxs) {
    const object = threeObjectOf(findEntryByIndex(models, index))
    if (object) objects.push(object)
  }
  return [...objects, ...Object.values(models.hoverableExtras)]
}

/** Compiles the shaders of the model's materials before objects with these materials are rendered. */
export function prepareMaterials({ renderer, scene, camera, gModel }: GSceneContext): void {
  if (renderer && camera) compileShaders(renderer, scene, camera, Object.values(gModel.materials))
}
