/** Calculates how the user walks and jumps through a scene in first person. Distances are in metres. */

export interface Walker {
  /** In metres per second. */
  readonly velocity: { right: number; ahead: number; up: number }
  /** The height above the starting level, in metres. */
  height: number
  canJump: boolean
}

export interface PressedDirections {
  forward: boolean
  backward: boolean
  left: boolean
  right: boolean
}

/** `push / friction` is the final speed: 6 metres per second. */
const friction = 10
const push = 60
const gravity = 9.8 * 2
const jumpSpeed = 5

/** `accelerating`: with inertia and jumps. `steady`: at constant speed, without jumps. */
export type WalkMode = 'accelerating' | 'steady'

/** The speed of the steady gait in metres per second. */
const steadySpeed = 4

/** The longest step of the simulation in seconds. Longer frames are divided into several steps. */
const longestStep = 0.05

/**
 * The longest time in seconds that is simulated per frame. After a tab was hidden, the time since the last frame would
 * otherwise carry the user out of the building.
 */
const longestPause = 0.2

export const newWalker = (): Walker => ({ velocity: { right: 0, ahead: 0, up: 0 }, height: 0, canJump: true })

export function startJump(walker: Walker): void {
  if (!walker.canJump) return
  walker.velocity.up += jumpSpeed
  walker.canJump = false
}

/** Updates the walker for one frame. Returns the distances to move the camera to the right and ahead. */
export function moveWalker(
  walker: Walker,
  steering: PressedDirections,
  seconds: number,
  gait: WalkMode = 'accelerating',
): { right: number; ahead: number } {
  const moved = { right: 0, ahead: 0 }
  const { velocity } = walker
  const toRight = Number(steering.right) - Number(steering.left)
  const toAhead = Number(steering.forward) - Number(steering.backward)
  if (gait === 'steady') {
    const way = Math.min(seconds, longestPause) * steadySpeed
    return { right: toRight * way, ahead: toAhead * way }
  }
  const length = Math.hypot(toRight, toAhead) || 1
  for (let rest = Math.min(seconds, longestPause); rest > 0; rest -= longestStep) {
    const step = Math.min(rest, longestStep)
    velocity.right += (-velocity.right * friction + (toRight / length) * push) * step
    velocity.ahead += (-velocity.ahead * friction + (toAhead / length) * push) * step
    velocity.up -= gravity * step
    moved.right += velocity.right * step
    moved.ahead += velocity.ahead * step
    walker.height += velocity.up * step
    walker.canJump = walker.height < 0
    if (walker.height < 0) {
      walker.height = 0
      velocity.up = 0
    }
  }
  return moved
}
