/** Walks a camera through the building: the locked pointer turns the head, W, A, S, D and the arrows walk, space jumps. */
import { Euler, type PerspectiveCamera, Vector3 } from 'three'
import type { CameraControl } from './mapControl.ts'
import { type Gait, jump, newWalker, type Steering, walk } from './walk.ts'

const steeringKeys: Record<string, keyof Steering> = {
  w: 'forward',
  arrowup: 'forward',
  a: 'left',
  arrowleft: 'left',
  s: 'backward',
  arrowdown: 'backward',
  d: 'right',
  arrowright: 'right',
}

/** Radians for each pixel that the pointer moves. */
const turnSpeed = 0.002

/** The keys belong to one scene of the page: the one that went walking last, until any scene changes its camera. */
let keys = new AbortController()

export function stopWalking(): void {
  keys.abort()
}

/** Keys that lead opposite ways. */
const opposite = { forward: 'backward', backward: 'forward', left: 'right', right: 'left' } as const

/** `onUnlock` tells that the user has taken the pointer back. The keys go on walking. */
export function walkControl(
  camera: PerspectiveCamera,
  canvas: HTMLElement,
  gait: Gait,
  onUnlock: () => void,
): CameraControl {
  const ground = camera.position.z
  const walker = newWalker()
  const steering: Steering = { forward: false, backward: false, left: false, right: false }
  const life = new AbortController()
  let turns = true

  /** At one pace, the last key of two that lead opposite ways decides, and letting go of either ends the walk. */
  function steer(key: string, pressed: boolean): void {
    const way = steeringKeys[key.toLowerCase()]
    if (!way) return
    steering[way] = pressed
    if (gait === 'steady') steering[opposite[way]] = false
  }

  stopWalking()
  const ownKeys = new AbortController()
  keys = ownKeys
  const { signal } = ownKeys
  signal.addEventListener('abort', () =>
    Object.assign(steering, { forward: false, backward: false, left: false, right: false }),
  )
  document.addEventListener(
    'keydown',
    ({ key }) => {
      steer(key, true)
      if (key === ' ') jump(walker)
    },
    { signal },
  )
  document.addEventListener('keyup', ({ key }) => steer(key, false), { signal })

  const isLocked = () => document.pointerLockElement === canvas
  document.addEventListener(
    'mousemove',
    ({ movementX, movementY }) => {
      if (!turns || !isLocked()) return
      // Turned about what is up, then raised by no more than the neck allows.
      const look = new Euler().setFromQuaternion(camera.quaternion, 'ZYX')
      look.z -= movementX * turnSpeed
      look.x = Math.min(Math.max(look.x - movementY * turnSpeed, 0), Math.PI)
      look.y = 0
      camera.quaternion.setFromEuler(look)
    },
    { signal: life.signal },
  )
  let wasLocked = false
  document.addEventListener(
    'pointerlockchange',
    () => {
      if (wasLocked && !isLocked()) onUnlock()
      wasLocked = isLocked()
    },
    { signal: life.signal },
  )
  // Refused without the user's own press, and unknown to phones: the keys walk all the same.
  Promise.resolve(canvas.requestPointerLock?.()).catch(() => {})

  return {
    update(seconds) {
      const moved = walk(walker, steering, seconds, gait)
      const right = new Vector3(1, 0, 0).applyQuaternion(camera.quaternion)
      const ahead = new Vector3(-right.y, right.x, 0)
      camera.position.addScaledVector(right, moved.right).addScaledVector(ahead, moved.ahead)
      camera.position.z = ground + walker.height
    },
    /** Fits don't move somebody who walks. */
    place() {},
    glide() {},
    target: () => camera.getWorldDirection(new Vector3()).add(camera.position),
    enable(enabled) {
      turns = enabled
    },
    dispose() {
      ownKeys.abort()
      life.abort()
      if (isLocked()) document.exitPointerLock()
    },
  }
}
