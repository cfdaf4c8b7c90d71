/** First-person control: W, A, S, D and the arrow keys walk, space jumps, and the locked pointer rotates the view. */

import { Euler, type PerspectiveCamera, Vector3 } from 'three'
import type { CameraControl } from './cameraControl.ts'
import { moveWalker, newWalker, type PressedDirections, startJump, type Walker, type WalkMode } from './walkPhysics.ts'

/** The rotation in radians per pixel of pointer movement. */
const rotationSpeed = 0.002

/** Removes the key listeners of the scene in which the user walks. Only one scene of a page uses the keys at a time. */
let keyListeners = new AbortController()

export function stopWalking(): void {
  keyListeners.abort()
}

/** `onUnlock` is called when the pointer lock ends, for example with Escape. The keys continue to work. */
export function createWalkControl(
  camera: PerspectiveCamera,
  canvas: HTMLElement,
  mode: WalkMode,
  onUnlock: () => void,
): CameraControl {
  const groundHeight = camera.position.z
  const walker = newWalker()
  stopWalking()
  const ownKeyListeners = new AbortController()
  keyListeners = ownKeyListeners
  const pressed = listenToKeys(walker, mode, ownKeyListeners.signal)

  const lifetime = new AbortController()
  let canRotate = true
  const isLocked = () => document.pointerLockElement === canvas
  const onMouseMove = ({ movementX, movementY }: MouseEvent) => {
    if (canRotate && isLocked()) rotateView(camera, movementX, movementY)
  }
  document.addEventListener('mousemove', onMouseMove, { signal: lifetime.signal })
  let wasLocked = false
  const onLockChange = () => {
    if (wasLocked && !isLocked()) onUnlock()
    wasLocked = isLocked()
  }
  document.addEventListener('pointerlockchange', onLockChange, { signal: lifetime.signal })
  lockPointer(canvas)

  return {
    update(seconds) {
      const movement = moveWalker(walker, pressed, seconds, mode)
      const right = new Vector3(1, 0, 0).applyQuaternion(camera.quaternion)
      const ahead = new Vector3(-right.y, right.x, 0)
      camera.position.addScaledVector(right, movement.right).addScaledVector(ahead, movement.ahead)
      camera.position.z = groundHeight + walker.height
    },
    /** Does nothing, like `animateTo`: in first person, only the user moves the camera. */
    setPose() {},
    animateTo() {},
    getTarget: () => camera.getWorldDirection(new Vector3()).add(camera.position),
    setEnabled(isEnabled) {
      canRotate = isEnabled
    },
    dispose() {
      ownKeyListeners.abort()
      lifetime.abort()
      if (isLocked()) document.exitPointerLock()
    },
  }
}

const directionOfKey: Record<string, keyof PressedDirections> = {
  w: 'forward',
  arrowup: 'forward',
  a: 'left',
  arrowleft: 'left',
  s: 'backward',
  arrowdown: 'backward',
  d: 'right',
  arrowright: 'right',
}

const oppositeOf = { forward: 'backward', backward: 'forward', left: 'right', right: 'left' } as const

const noDirections: PressedDirections = { forward: false, backward: false, left: false, right: false }

/**
 * Returns a record of the pressed keys that is kept up to date until `signal` is aborted. Space makes the walker jump.
 */
function listenToKeys(walker: Walker, mode: WalkMode, signal: AbortSignal): PressedDirections {
  const pressed = { ...noDirections }
  const setPressed = (key: string, isPressed: boolean) => {
    const direction = directionOfKey[key.toLowerCase()]
    if (!direction) return
    pressed[direction] = isPressed
    // At constant speed, the last of two opposite keys counts, and releasing either of them stops the movement.
    if (mode === 'constantSpeed') pressed[oppositeOf[direction]] = false
  }
  const onKeyDown = ({ key }: KeyboardEvent) => {
    setPressed(key, true)
    if (key === ' ') startJump(walker)
  }
  document.addEventListener('keydown', onKeyDown, { signal })
  document.addEventListener('keyup', ({ key }) => setPressed(key, false), { signal })
  signal.addEventListener('abort', () => Object.assign(pressed, noDirections))
  return pressed
}

/** Rotates the camera around the vertical axis, and tilts it between straight down (0) and straight up (π). */
function rotateView(camera: PerspectiveCamera, movementX: number, movementY: number): void {
  const rotation = new Euler().setFromQuaternion(camera.quaternion, 'ZYX')
  rotation.z -= movementX * rotationSpeed
  rotation.x = Math.min(Math.max(rotation.x - movementY * rotationSpeed, 0), Math.PI)
  rotation.y = 0
  camera.quaternion.setFromEuler(rotation)
}

/** Browsers refuse the pointer lock without a user gesture, and phones don't support it. The keys work without it. */
async function lockPointer(canvas: HTMLElement): Promise<void> {
  try {
    await canvas.requestPointerLock?.()
  } catch {}
}
