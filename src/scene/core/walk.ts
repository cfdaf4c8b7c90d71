/** How somebody walks and jumps through a scene in the first person. Lengths are metres, up is z. */

export interface Walker {
  /** Metres a second. */
  readonly velocity: { right: number; ahead: number; up: number }
  /** Metres above the ground that they started on. */
  height: number
  canJump: boolean
}

export interface Steering {
  forward: boolean
  backward: boolean
  left: boolean
  right: boolean
}

/** Together they make for 6 metres a second. */
const friction = 10
const push = 60
const gravity = 9.8 * 2
const jumpSpeed = 5

/** How somebody walks: with weight, gathering speed and able to jump, or always at one pace. */
export type Gait = 'accelerating' | 'steady'

const pace = 4

/** A step as long as a hidden tab was would throw somebody out of the building. */
const longestStep = 0.05
const longestPause = 0.2

export const newWalker = (): Walker => ({ velocity: { right: 0, ahead: 0, up: 0 }, height: 0, canJump: true })

export function jump(walker: Walker): void {
  if (!walker.canJump) return
  walker.velocity.up += jumpSpeed
  walker.canJump = false
}

/** Moves the walker on, and answers how far that is to their right and ahead. */
export function walk(
  walker: Walker,
  steering: Steering,
  seconds: number,
  gait: Gait = 'accelerating',
): { right: number; ahead: number } {
  const moved = { right: 0, ahead: 0 }
  const { velocity } = walker
  const toRight = Number(steering.right) - Number(steering.left)
  const toAhead = Number(steering.forward) - Number(steering.backward)
  if (gait === 'steady') {
    const way = Math.min(seconds, longestPause) * pace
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
