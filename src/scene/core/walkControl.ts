/** First-person control: W, A, S, D and the arrow keys walk, space jumps, and the locked pointer rotates the view. */
import { Euler, type PerspectiveCamera, Vector3 } from 'three'
import type { CameraControl } from './mapControl.ts'
import { moveWalker, newWalker, type PressedDirections, startJump, type WalkMode } from './walkPhysics.ts'

const steeringKeys: Record<string, keyof PressedDirections> = {
  w: 'forward',
  arrowup: 'forward',
  a: 'left',
  arrowleft: 'left',
  s: 'backward',
  arrowdown: 'backward',
  d: 'right',
  arrowright: 'right',
}

/** The rotation in radians per pixel of pointer movement. */
const turnSpeed = 0.002

/** Aborts the key listeners of the scene in which the user walks. Only one scene of a page uses the keys at a time. */
let keyListeners = new AbortController()

export function stopWalking(): void {
  keyListeners.abort()
}

const opposite = { forward: 'backward', backward: 'forward', left: 'right', right: 'left' } as const

/** `onUnlock` is called when the pointer lock ends, for example with Escape. The keys continue to work. */
export function createWalkControl(
  camera: PerspectiveCamera,
  canvas: HTMLElement,
  gait: WalkMode,
  onUnlock: () => void,
): CameraControl {
  const ground = camera.position.z
  const walker = newWalker()
  const steering: PressedDirections = { forward: false, backward: false, left: false, right: false }
  const lifetime = new AbortController()
  let canTurn = true

  /** With the steady gait, the last of two opposite keys counts, and releasing either of them stops the movement. */
  function steer(key: string, pressed: boolean): void {
    const way = steeringKeys[key.toLowerCase()]
    if (!way) return
    steering[way] = pressed
    if (gait === 'steady') steering[opposite[way]] = false
  }

  stopWalking()
  const ownKeys = new AbortController()
  keyListeners = ownKeys
  const { signal } = ownKeys
  signal.addEventListener('abort', () =>
    Object.assign(steering, { forward: false, backward: false, left: false, right: false }),
  )
  document.addEventListener(
    'keydown',
    ({ key }) => {
      steer(key, true)
      if (key === ' ') startJump(walker)
    },
    { signal },
  )
  document.addEventListener('keyup', ({ key }) => steer(key, false), { signal })

  const isLocked = () => document.pointerLockElement === canvas
  document.addEventListener(
    'mousemove',
    ({ movementX, movementY }) => {
      if (!canTurn || !isLocked()) return
      // Rotate around the vertical axis, and tilt between straight down (0) and straight up (π).
      const look = new Euler().setFromQuaternion(camera.quaternion, 'ZYX')
      look.z -= movementX * turnSpeed
      look.x = Math.min(Math.max(look.x - movementY * turnSpeed, 0), Math.PI)
      look.y = 0
      camera.quaternion.setFromEuler(look)
    },
    { signal: lifetime.signal },
  )
  let wasLocked = false
  document.addEventListener(
    'pointerlockchange',
    () => {
      if (wasLocked && !isLocked()) onUnlock()
      wasLocked = isLocked()
    },
    { signal: lifetime.signal },
  )
  // Browsers refuse the pointer lock without a user gesture, and phones don't support it. The keys work without it.
  Promise.resolve(canvas.requestPointerLock?.()).catch(() => {})

  return {
    update(seconds) {
      const moved = moveWalker(walker, steering, seconds, gait)
      const right = new Vector3(1, 0, 0).applyQuaternion(camera.quaternion)
      const ahead = new Vector3(-right.y, right.x, 0)
      camera.position.addScaledVector(right, moved.right).addScaledVector(ahead, moved.ahead)
      camera.position.z = ground + walker.height
    },
    /** Fitting the camera to a box has no effect in first person. */
    setPose() {},
    animateTo() {},
    getTarget: () => camera.getWorldDirection(new Vector3()).add(camera.position),
    setEnabled(enabled) {
      canTurn = enabled
    },
    dispose() {
      ownKeys.abort()
      lifetime.abort()
      if (isLocked()) document.exitPointerLock()
    },
  }
}
