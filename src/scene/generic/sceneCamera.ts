/** Changes how a scene is looked at, and fits its camera to what is to be seen. */
import { Box3, type Object3D, PerspectiveCamera, Vector3, type Vector3Like } from 'three'
import { raise } from '../../core/events.ts'
import type { Margin } from '../core/cameraPose.ts'
import { fitCamera, resizeCamera, zoomToBox } from '../core/cameraState.ts'
import { type CameraType, cameraType, newCamera, newFirstPersonCamera } from '../core/cameras.ts'
import { createMapControl } from '../core/mapControl.ts'
import { createTrackballControl } from '../core/trackballControl.ts'
import '../core/visibleBox.ts'
import { createWalkControl, stopWalking } from '../core/walkControl.ts'
import { type GSceneContext, requestRender } from './context.ts'
import { getObjBoundingBox } from './objectPositions.ts'
import { sceneForm } from './sceneForm.ts'

declare module '../../core/events.ts' {
  interface Events {
    cameraTypeChanged: { cameraType: CameraType }
    pointerLockUnlock: null
  }
}

export function switchCamera(context: GSceneContext, type: CameraType, position?: Vector3Like): void {
  const { element, scene, renderer, sceneSize, zoomSpeed, holdsGround, lens } = context
  context.cameraType = type
  if (!renderer) return
  stopWalking()
  context.control?.dispose()
  context.camera?.removeFromParent()
  const canvas = renderer.domElement
  if (type === cameraType.FPS) {
    // A model that is set while somebody walks leaves them where they are.
    const start = position ?? context.walkedFrom ?? new Vector3()
    context.walkedFrom = start
    const camera = Object.assign(newFirstPersonCamera(sceneForm.cameras[type], sceneSize, start), {
      tandrelType: 'FPSCamera',
      originalPosition: new Vector3().copy(start),
    })
    scene.add(camera)
    context.camera = camera
    context.control = createWalkControl(camera, canvas, sceneForm.walkMode, () => raise(element, 'pointerLockUnlock'))
  } else {
    const camera = newCamera(type, { ...sceneForm.cameras[type], ...lens }, sceneSize)
    const { trackball, planHoldsGround } = sceneForm
    context.camera = camera
    context.control =
      trackball && camera instanceof PerspectiveCamera
        ? createTrackballControl(camera, canvas, trackball)
        : createMapControl(camera, canvas, { zoomSpeed, holdsGround: holdsGround || planHoldsGround })
  }
  context.control.setEnabled(!context.controlDisabled)
  context.gizmo?.lookThrough(context.camera)
  resetCameraToAll(context)
  raise(element, 'cameraTypeChanged', { cameraType: type })
}

export function enableCameraControl(context: GSceneContext, enabled: boolean): void {
  context.controlDisabled = !enabled
  context.control?.setEnabled(enabled)
}

/** How a margin's amount is meant: a share of what is fitted, or a length in the scene. */
export const gSceneMarginType = { PERCENTAGE: 'percentage', MEASUREMENT: 'measurement' } as const
export type GSceneMarginType = (typeof gSceneMarginType)[keyof typeof gSceneMarginType]

const marginOf = (amount?: number | null, type?: GSceneMarginType | null): Margin => ({
  amount: amount || 0.05,
  unit: type === gSceneMarginType.MEASUREMENT ? 'metres' : 'fraction',
})

export function resetCameraToBox(
  context: GSceneContext,
  box: Box3,
  margin?: number | null,
  marginType?: GSceneMarginType | null,
): void {
  const { planMargin, squareByHeight } = sceneForm
  const [margin2D, margin3D] = [marginOf(margin || planMargin, marginType), marginOf(margin, marginType)]
  fitCamera(context, box, { margin2D, margin3D, squareByHeight })
  requestRender(context)
}

/** Moves closer to one thing, from where the camera is now. */
export function approachObj(context: GSceneContext, objType: number, objId: number, margin?: number): void {
  const box = getObjBoundingBox(context, objType, objId)
  if (box) approachBox(context, box, margin)
}

/** From the side, so many pixels below the box stay free. */
export function approachBox(
  context: GSceneContext,
  box: Box3,
  margin?: number,
  bottomPixels?: number,
  isCalm?: boolean,
): void {
  zoomToBox(context, box, { ...marginOf(margin), bottomPixels }, isCalm)
  requestRender(context)
}

export function resetCameraToObject3D(
  context: GSceneContext,
  object: Object3D,
  margin?: number | null,
  marginType?: GSceneMarginType | null,
): void {
  object.updateWorldMatrix(true, false)
  resetCameraToBox(context, new Box3().setFromVisibleObject(object), margin, marginType)
}

export function resetCameraToAll(
  context: GSceneContext,
  margin?: number | null,
  marginType?: GSceneMarginType | null,
): void {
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
  if (box) resetCameraToBox(context, box, margin, marginType)
}

export function updateRenderSize(context: GSceneContext): void {
  resizeCamera(context, context.element)
  context.loop.renderBeforePaint()
}
