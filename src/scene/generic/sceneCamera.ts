/** Switches between the cameras of a scene, and points them at objects. */

import { Box3, type Object3D, PerspectiveCamera, Vector3, type Vector3Like, type WebGLRenderer } from 'three'
import { raise } from '../../core/events.ts'
import type { Margin } from '../core/cameraPose.ts'
import { fitCamera, resizeCamera, zoomToBox } from '../core/cameraState.ts'
import { type CameraType, cameraType, newCamera, newFirstPersonCamera } from '../core/cameras.ts'
import { createMapControl } from '../core/mapControl.ts'
import { createTrackballControl } from '../core/trackballControl.ts'
import '../core/visibleBox.ts'
import { createWalkControl, stopWalking } from '../core/walkControl.ts'
import { type GSceneContext, requestRender } from './context.ts'
import { getObjBoundingBox } from './objectBounds.ts'
import { sceneBehaviour } from './sceneBehaviour.ts'

/**
 * Merges these events into the shared `Events` interface, so that `raise` knows their names and
 * the type of their details.
 */
declare module '../../core/events.ts' {
  interface Events {
    cameraTypeChanged: { cameraType: CameraType }
    pointerLockUnlock: null
  }
}

/** `position` is where the user starts in first person. */
export function switchCamera(context: GSceneContext, type: CameraType, position?: Vector3Like): void {
  // The type is stored even without a renderer. `startRendering` passes it to this function again
  // when the context has a camera but no control.
  context.cameraType = type
  if (!context.renderer) return
  stopWalking()
  // The old control goes before the new one is created, as both work on the same canvas. It is
  // missing after the renderer was closed.
  context.control?.dispose()
  // Only the first-person camera is added to the scene here. For a camera without a parent, this
  // does nothing.
  context.camera?.removeFromParent()
  if (type === cameraType.FPS) startFirstPersonView(context, context.renderer, position)
  else startView(context, context.renderer, type)
  // A new control doesn't know that scripts have disabled the previous one, so the stored state is
  // applied again.
  context.control?.setEnabled(!context.isControlDisabled)
  // The gizmo would otherwise keep working with the camera that was just replaced. Both start
  // functions have set `context.camera` by now.
  context.gizmo?.setCamera(context.camera!)
  resetCameraToAll(context)
  // Raised last, so that listeners already find the new camera and control in the context.
  raise(context.element, 'cameraTypeChanged', { cameraType: type })
}

function startFirstPersonView(context: GSceneContext, renderer: WebGLRenderer, position?: Vector3Like): void {
  // When a model is set, this view is started again without a position. The user then starts at the same position as
  // before.
  const start = position ?? context.walkStart ?? new Vector3()
  // This keeps a reference to the given position, whereas `originalPosition` below gets a copy.
  context.walkStart = start
  const camera = newFirstPersonCamera(sceneBehaviour.cameras[cameraType.FPS], context.sceneSize, start)
  // Scripts can find the camera in the scene by these fields.
  Object.assign(camera, { tandrelType: 'FPSCamera', originalPosition: new Vector3().copy(start) })
  context.scene.add(camera)
  context.camera = camera
  const onUnlock = () => raise(context.element, 'pointerLockUnlock')
  context.control = createWalkControl(camera, renderer.domElement, sceneBehaviour.walkMode, onUnlock)
}

function startView(context: GSceneContext, { domElement: canvas }: WebGLRenderer, type: CameraType): void {
  const { sceneSize, zoomSpeed, lens } = context
  // `lens` is spread last, so its values replace those of the framework version: an `angle` in it
  // wins over the default of 65 or 75.
  const camera = newCamera(type, { ...sceneBehaviour.cameras[type], ...lens }, sceneSize)
  context.camera = camera
  // Free rotation needs both the version's trackball settings and a perspective camera. In all
  // other cases, the map control is used.
  if (sceneBehaviour.trackball && camera instanceof PerspectiveCamera) {
    context.control = createTrackballControl(camera, canvas, sceneBehaviour.trackball)
  } else {
    // The option can switch this on, but can't switch it off in versions that always do it.
    const keepsGroundUnderPointer = context.keepsGroundUnderPointer || sceneBehaviour.keepsGroundUnderPointerIn2D
    context.control = createMapControl(camera, canvas, { zoomSpeed, keepsGroundUnderPointer })
  }
}

export function enableCameraControl(context: GSceneContext, isEnabled: boolean): void {
  // Remembered for the controls that `switchCamera` creates later. Without a control, this is the
  // only effect.
  context.isControlDisabled = !isEnabled
  context.control?.setEnabled(isEnabled)
}

/** The units of a margin: a fraction of the object's size, or metres. */
export const gSceneMarginType = { PERCENTAGE: 'percentage', MEASUREMENT: 'measurement' } as const
export type GSceneMarginType = (typeof gSceneMarginType)[keyof typeof gSceneMarginType]

const defaultMargin = 0.05

/**
 * An amount of 0 counts as missing, because of `||`. So 0 becomes a fraction of 0.05, while 2 with
 * the type `measurement` becomes 2 metres. Any other type, or none, means a fraction.
 */
const toMargin = (amount?: number | null, type?: GSceneMarginType | null): Margin => ({
  amount: amount || defaultMargin,
  unit: type === gSceneMarginType.MEASUREMENT ? 'metres' : 'fraction',
})

export function resetCameraToBox(
  context: GSceneContext,
  box: Box3,
  margin?: number | null,
  marginType?: GSceneMarginType | null,
): void {
  // Without a margin, 2D takes the default of the framework version, such as 0.1 before 2.5, while
  // 3D takes 0.05 from `toMargin`. A given margin applies to both.
  fitCamera(context, box, {
    margin2D: toMargin(margin || sceneBehaviour.defaultMargin2D, marginType),
    margin3D: toMargin(margin, marginType),
    fitsSquaresByHeight: sceneBehaviour.fitsSquaresByHeight,
  })
  requestRender(context)
}

export function approachObj(context: GSceneContext, objType: number, objId: number, margin?: number): void {
  const box = getObjBoundingBox(context, objType, objId)
  if (box) approachBox(context, box, margin)
}

/**
 * Moves the camera from its current position to a box. In 3D, `freePixelsAtBottom` are kept free at the bottom of the
 * view.
 */
export function approachBox(
  context: GSceneContext,
  box: Box3,
  margin?: number,
  freePixelsAtBottom?: number,
  isAnimated?: boolean,
): void {
  // No type is passed to `toMargin`, so the margin is a fraction here: 0.2 means 20 percent of the
  // size.
  zoomToBox(context, box, { ...toMargin(margin), freePixelsAtBottom }, isAnimated)
  requestRender(context)
}

export function resetCameraToObject3D(
  context: GSceneContext,
  object: Object3D,
  margin?: number | null,
  marginType?: GSceneMarginType | null,
): void {
  // Updates the matrices of the ancestors and of the object itself, but not of its descendants.
  // The box would otherwise be measured with an outdated place of the object if a parent had just
  // moved.
  object.updateWorldMatrix(true, false)
  resetCameraToBox(context, new Box3().setFromVisibleObject(object), margin, marginType)
}

export function resetCameraToAll(
  context: GSceneContext,
  margin?: number | null,
  marginType?: GSceneMarginType | null,
): void {
  // Only the group of the model is measured, so objects elsewhere in the scene don't affect the
  // view.
  resetCameraToObject3D(context, context.gModel.group, margin, marginType)
}

export function resetCameraToObj(
  context: GSceneContext,
  objType: number,
  objId: number,
  margin?: number | null,
  marginType?: GSceneMarginType | null,
): void {
  const box = getObjBoundingBox(context, objType, objId)
  // Without a box, the camera stays where it is and no frame is requested.
  if (box) resetCameraToBox(context, box, margin, marginType)
}

/** Adapts the scene to the current size of its element. */
export function updateRenderSize(context: GSceneContext): void {
  // Only the camera is adapted here, because `renderFrame` resizes the canvas itself before it
  // draws.
  resizeCamera(context, context.element)
  context.loop.renderBeforePaint()
}
