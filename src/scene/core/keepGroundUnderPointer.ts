/** Moves and zooms the camera so that the ground stays under the fingers or the pointer. */

import type CameraControls from 'camera-controls'
import { OrthographicCamera, type PerspectiveCamera, Raycaster, Vector3 } from 'three'
import type { SceneCamera } from './cameras.ts'
import { toDeviceCoordinates } from './sceneRaycaster.ts'

/** A position in the browser's window, in CSS pixels. */
interface ClientPoint {
  clientX: number
  clientY: number
}

/**
 * The smallest slope of a ray from the camera to the ground. Rays to points near the horizon are treated as if they had
 * this slope: otherwise, a small movement of the finger would move the camera by kilometres.
 */
const minSlope = 0.25

/** The limits of the camera's distance from its target in 3D, in metres, and of its zoom in 2D. */
const minDistance = 1
const minZoom = 0.05
const maxZoom = 200

/** The factor by which one notch of a mouse wheel zooms. */
const zoomPerNotch = 1.2

/** The `deltaY` of a wheel event when the mouse wheel is turned by one notch, in pixels. */
const notchPixels = 100

/**
 * Like `notchPixels`, but for pinching on a touchpad: the sum of `deltaY` that zooms as much as one notch of a mouse
 * wheel. Browsers report pinching as many small wheel events with `ctrlKey`.
 */
const pinchNotchPixels = 15

/** The height of a line, for browsers that report the wheel in lines instead of pixels. */
const pixelsPerLine = 33

/** Handles dragging, pinching and the wheel. `controls` must not handle them too. */
export function keepGroundUnderPointer(
  controls: CameraControls,
  camera: SceneCamera,
  canvas: HTMLElement,
  signal: AbortSignal,
): void {
  const is2D = camera instanceof OrthographicCamera
  const raycaster = new Raycaster()
  /** The pressed pointers by their ids: one for each finger, or the mouse. */
  const pointers = new Map<number, ClientPoint>()

  const getTarget = () => controls.getTarget(new Vector3())

  function groundAt(point: ClientPoint): Vector3 {
    const groundHeight = getTarget().z
    camera.updateMatrixWorld()
    raycaster.setFromCamera(toDeviceCoordinates(point, canvas), camera)
    const { ray } = raycaster
    const slope = Math.min(ray.direction.z, -minSlope)
    const distance = (groundHeight - ray.origin.z) / slope
    return ray.at(distance, new Vector3()).setZ(groundHeight)
  }

  function moveTo({ x, y, z }: Vector3): void {
    controls.moveTo(x, y, z, false)
    controls.update(0)
  }

  function drag(from: ClientPoint, to: ClientPoint): void {
    const movement = groundAt(from).sub(groundAt(to))
    moveTo(getTarget().add(movement))
  }

  /** Zooms in by the factor. The ground at `point` stays where it is in the view. */
  function zoomAt(point: ClientPoint, factor: number): void {
    const ground = groundAt(point)
    const groundToTarget = getTarget().sub(ground)
    const scale = is2D ? zoom2D(factor) : zoom3D(factor)
    moveTo(ground.addScaledVector(groundToTarget, scale))
  }

  /** Returns the new width of the visible ground as a fraction of the former width. */
  function zoom2D(factor: number): number {
    const formerZoom = camera.zoom
    const zoom = clamp(formerZoom * factor, minZoom, maxZoom)
    controls.zoomTo(zoom, false)
    return formerZoom / zoom
  }

  /** Returns the new width of the visible ground as a fraction of the former width. */
  function zoom3D(factor: number): number {
    const formerDistance = controls.distance
    // Beyond the far plane, the ground would disappear.
    const maxDistance = 0.9 * (camera as PerspectiveCamera).far
    const distance = clamp(formerDistance / factor, minDistance, maxDistance)
    controls.dollyTo(distance, false)
    return distance / formerDistance
  }

  function onPointerDown({ pointerId, pointerType, button, clientX, clientY }: PointerEvent): void {
    const movingButton = is2D ? 0 : 2
    const isMoving = pointerType !== 'mouse' || button === movingButton
    if (controls.enabled && isMoving) pointers.set(pointerId, { clientX, clientY })
  }

  function onPointerMove({ pointerId, pointerType, clientX, clientY }: PointerEvent): void {
    if (!controls.enabled) pointers.clear()
    if (!pointers.has(pointerId)) return
    const before = [...pointers.values()]
    pointers.set(pointerId, { clientX, clientY })
    const after = [...pointers.values()]
    // In 3D, one finger rotates the view: `CameraControls` does that.
    const isDragging = before.length === 1 && (is2D || pointerType === 'mouse')
    if (isDragging) drag(before[0]!, after[0]!)
    if (before.length === 2) pinch(before, after)
  }

  function pinch(before: ClientPoint[], after: ClientPoint[]): void {
    drag(middleOf(before), middleOf(after))
    zoomAt(middleOf(after), distanceBetween(after) / distanceBetween(before))
  }

  function onWheel(event: WheelEvent): void {
    if (!controls.enabled) return
    event.preventDefault()
    const pixels = event.deltaY * (event.deltaMode === WheelEvent.DOM_DELTA_LINE ? pixelsPerLine : 1)
    const notches = pixels / (event.ctrlKey ? pinchNotchPixels : notchPixels)
    zoomAt(event, zoomPerNotch ** -notches)
  }

  const onPointerUp = ({ pointerId }: PointerEvent) => pointers.delete(pointerId)
  canvas.addEventListener('pointerdown', onPointerDown, { signal })
  document.addEventListener('pointerup', onPointerUp, { signal })
  document.addEventListener('pointercancel', onPointerUp, { signal })
  document.addEventListener('pointermove', onPointerMove, { signal })
  canvas.addEventListener('wheel', onWheel, { signal, passive: false })
}

const clamp = (value: number, min: number, max: number) => Math.min(Math.max(value, min), max)

const middleOf = ([a, b]: ClientPoint[]): ClientPoint => ({
  clientX: (a!.clientX + b!.clientX) / 2,
  clientY: (a!.clientY + b!.clientY) / 2,
})

/** Returns at least 1 pixel, so that the result can be a divisor. */
const distanceBetween = ([a, b]: ClientPoint[]) =>
  Math.max(Math.hypot(a!.clientX - b!.clientX, a!.clientY - b!.clientY), 1)
