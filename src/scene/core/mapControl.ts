/** Rotates, moves and zooms the camera with fingers, mouse and wheel, as on a map. */
import CameraControls from 'camera-controls'
import { OrthographicCamera, type PerspectiveCamera, Raycaster, Vector2, Vector3, type Vector3Like } from 'three'
import type { CameraPose } from './cameraPose.ts'
import { toDeviceCoordinates } from './sceneRaycaster.ts'
import './threeSetup.ts'

/** The interface of all camera controls. */
export interface CameraControl {
  /** Moves the camera. Call this in each frame, with the time since the last one. */
  update(seconds: number): void
  /** Moves the camera at once, and resets its zoom. */
  setPose(place: CameraPose): void
  /**
   * Animates the camera to another place, or moves it at once if `seconds` is 0. The animation stops when the user
   * touches the canvas or turns the wheel. `zoom` is for orthographic cameras.
   */
  animateTo(place: CameraPose & { zoom?: number }, seconds: number): void
  /** Returns the point that the camera looks at. */
  getTarget(): Vector3
  /** Sets whether the user can control the camera. */
  setEnabled(enabled: boolean): void
  dispose(): void
}

export interface MapControlSettings {
  /** The zoom speed of the wheel and of two fingers, unless `holdsGround` is set. */
  zoomSpeed: number
  /** Whether the ground under a finger or the pointer stays there while the user moves or zooms the view. */
  holdsGround: boolean
}

export function createMapControl(
  camera: PerspectiveCamera | OrthographicCamera,
  canvas: HTMLElement,
  { zoomSpeed, holdsGround }: MapControlSettings,
): CameraControl {
  const flat = camera instanceof OrthographicCamera
  const control = new CameraControls(camera, canvas)
  control.smoothTime = 0
  control.draggingSmoothTime = 0
  control.dollyToCursor = true
  control.dollySpeed = zoomSpeed
  control.azimuthRotateSpeed = 0.5
  control.polarRotateSpeed = 0.5
  control.minPolarAngle = 0
  control.maxPolarAngle = flat ? 0 : Math.PI / 2
  const { ACTION } = CameraControls
  if (flat) {
    control.minAzimuthAngle = 0
    control.maxAzimuthAngle = 0
    control.mouseButtons.left = ACTION.TRUCK
    control.touches.one = ACTION.TOUCH_TRUCK
    control.truckSpeed = 1
  }
  const ending = new AbortController()
  if (holdsGround) {
    const moving = flat ? 'left' : 'right'
    control.mouseButtons[moving] = ACTION.NONE
    control.mouseButtons.wheel = ACTION.NONE
    if (flat) control.touches.one = ACTION.NONE
    control.touches.two = ACTION.NONE
    control.touches.three = ACTION.NONE
    holdGround(control, camera, canvas, ending.signal)
  }

  /** Continues the running animation, if there is one. */
  let glide: ((seconds: number) => void) | null = null
  const endGlide = () => {
    glide = null
  }
  canvas.addEventListener('pointerdown', endGlide, { signal: ending.signal })
  canvas.addEventListener('wheel', endGlide, { signal: ending.signal, passive: true })

  return {
    update(seconds) {
      glide?.(seconds)
      control.update(seconds)
    },
    setPose({ position, target }) {
      endGlide()
      control.reset()
      control.setLookAt(...numbers(position), ...numbers(target), false)
      // From straight above, the azimuth would depend on rounding errors, so put north at the top.
      if (position.x === target.x && position.y === target.y) control.rotateAzimuthTo(0, false)
      control.update(0)
    },
    animateTo({ position, target, zoom = camera.zoom }, seconds) {
      const start = [...numbers(control.getPosition(new Vector3())), ...numbers(control.getTarget(new Vector3()))]
      const from = { place: start as [...Numbers, ...Numbers], zoom: camera.zoom }
      let passed = 0
      glide = step => {
        passed = Math.min(passed + step, seconds)
        const share = passed < seconds ? (1 - Math.cos((Math.PI * passed) / seconds)) / 2 : 1
        control.lerpLookAt(...from.place, ...numbers(position), ...numbers(target), share, false)
        control.zoomTo(from.zoom * (zoom / from.zoom) ** share, false)
        if (passed === seconds) endGlide()
      }
      if (seconds === 0) {
        glide(0)
        control.update(0)
      }
    },
    getTarget: () => control.getTarget(new Vector3()),
    setEnabled(enabled) {
      control.enabled = enabled
    },
    dispose() {
      ending.abort()
      control.dispose()
    },
  }
}

type Numbers = [number, number, number]

const numbers = ({ x, y, z }: Vector3Like): Numbers => [x, y, z]

/**
 * The least slope at which a ray from the camera is intersected with the ground. Near the horizon, a small movement of
 * the finger would otherwise move the camera by kilometres.
 */
const leastSlope = 0.25

const leastDistance = 1
const largestZoom = 200
const smallestZoom = 0.05

/**
 * Handles dragging, pinching and the wheel instead of `CameraControls`, so that the ground stays under the fingers or
 * the pointer.
 */
function holdGround(
  control: CameraControls,
  camera: PerspectiveCamera | OrthographicCamera,
  canvas: HTMLElement,
  signal: AbortSignal,
): void {
  const flat = camera instanceof OrthographicCamera
  const raycaster = new Raycaster()
  const fingers = new Map<number, Touched>()

  function groundAt(point: Touched): Vector3 {
    const target = control.getTarget(new Vector3())
    const { x, y } = toDeviceCoordinates(point, canvas)
    camera.updateMatrixWorld()
    raycaster.setFromCamera(new Vector2(x, y), camera)
    const { origin, direction } = raycaster.ray
    const slope = Math.min(direction.z, -leastSlope)
    return origin.addScaledVector(direction, (target.z - origin.z) / slope).setZ(target.z)
  }

  function move(target: Vector3): void {
    control.moveTo(target.x, target.y, target.z, false)
    control.update(0)
  }

  /** Zooms in by the factor. The ground at `point` stays where it is in the view. */
  function zoomIn(factor: number, point: Touched): void {
    const ground = groundAt(point)
    const target = control.getTarget(new Vector3())
    let share: number
    if (flat) {
      const zoom = clamp(camera.zoom * factor, smallestZoom, largestZoom)
      share = camera.zoom / zoom
      control.zoomTo(zoom, false)
    } else {
      // Beyond the far plane, the ground would disappear.
      const distance = clamp(control.distance / factor, leastDistance, 0.9 * camera.far)
      share = distance / control.distance
      control.dollyTo(distance, false)
    }
    move(target.sub(ground).multiplyScalar(share).add(ground))
  }

  function drag(from: Touched, to: Touched): void {
    move(control.getTarget(new Vector3()).add(groundAt(from)).sub(groundAt(to)))
  }

  canvas.addEventListener(
    'pointerdown',
    event => {
      const moves = event.pointerType === 'mouse' ? event.button === (flat ? 0 : 2) : true
      if (control.enabled && moves) fingers.set(event.pointerId, { clientX: event.clientX, clientY: event.clientY })
    },
    { signal },
  )
  const lift = (event: PointerEvent) => fingers.delete(event.pointerId)
  document.addEventListener('pointerup', lift, { signal })
  document.addEventListener('pointercancel', lift, { signal })
  document.addEventListener(
    'pointermove',
    event => {
      if (!control.enabled) fingers.clear()
      const before = [...fingers.values()]
      if (!fingers.has(event.pointerId)) return
      fingers.set(event.pointerId, { clientX: event.clientX, clientY: event.clientY })
      const after = [...fingers.values()]
      // In 3D, one finger rotates the view: `CameraControls` does that.
      if (before.length === 1 && (flat || event.pointerType === 'mouse')) drag(before[0]!, after[0]!)
      if (before.length !== 2) return
      drag(middleOf(before), middleOf(after))
      zoomIn(spread(after) / spread(before), middleOf(after))
    },
    { signal },
  )
  canvas.addEventListener(
    'wheel',
    event => {
      if (!control.enabled) return
      event.preventDefault()
      const pixels = event.deltaY * (event.deltaMode === WheelEvent.DOM_DELTA_LINE ? 33 : 1)
      // Browsers report pinching on a touchpad as wheel events with `ctrlKey`, in small steps.
      zoomIn(1.2 ** (-pixels / (event.ctrlKey ? 15 : 100)), event)
    },
    { signal, passive: false },
  )
}

interface Touched {
  clientX: number
  clientY: number
}

const clamp = (value: number, least: number, most: number) => Math.min(Math.max(value, least), most)

const middleOf = ([a, b]: Touched[]) => ({
  clientX: (a!.clientX + b!.clientX) / 2,
  clientY: (a!.clientY + b!.clientY) / 2,
})

const spread = ([a, b]: Touched[]) => Math.max(Math.hypot(a!.clientX - b!.clientX, a!.clientY - b!.clientY), 1)
