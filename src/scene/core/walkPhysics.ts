/** Calculates how the user walks and jumps through a scene in first person. Distances are in metres. */

export interface Walker {
  /** The speeds in metres per second. */
  readonly velocity: { right: number; ahead: number; up: number }
  /** The height above the starting level. */
  height: number
  canJump: boolean
}

/** The directions in which the user wants to walk, because their keys are pressed. */
export interface PressedDirections {
  forward: boolean
  backward: boolean
  left: boolean
  right: boolean
}

/** The distances by which the camera moves in a frame. */
interface Movement {
  right: number
  ahead: number
}

/** How the user walks. With inertia, they can also jump. */
export type WalkMode = 'inertia' | 'constantSpeed'

/** The speed without inertia, in metres per second. */
const constantSpeed = 4

/** With inertia, the final speed is `acceleration / friction`: 6 metres per second. */
const acceleration = 60
const friction = 10

const gravity = 9.8 * 2
const jumpSpeed = 5

/** The longest step of the simulation in seconds. Longer frames are divided into several steps. */
const maxStep = 0.05

/**
 * The longest time in seconds that is simulated per frame. After a tab was hidden, the time since the last frame would
 * otherwise carry the user out of the building.
 */
const maxFrameTime = 0.2

export const newWalker = (): Walker => ({ velocity: { right: 0, ahead: 0, up: 0 }, height: 0, canJump: true })

export function startJump(walker: Walker): void {
  if (!walker.canJump) return
  walker.velocity.up += jumpSpeed
  walker.canJump = false
}

/** Updates the walker for one frame. Returns the distances by which the camera moves. */
export function moveWalker(
  walker: Walker,
  pressed: PressedDirections,
  secondsSinceLastFrame: number,
  mode: WalkMode = 'inertia',
): Movement {
  const seconds = Math.min(secondsSinceLastFrame, maxFrameTime)
  const right = Number(pressed.right) - Number(pressed.left)
  const ahead = Number(pressed.forward) - Number(pressed.backward)
  if (mode === 'constantSpeed') {
    const distance = seconds * constantSpeed
    return { right: right * distance, ahead: ahead * distance }
  }
  const length = Math.hypot(right, ahead) || 1
  return moveWithInertia(walker, { right: right / length, ahead: ahead / length }, seconds)
}

/** `direction` has a length of 1, or of 0 if the user doesn't walk. */
function moveWithInertia(walker: Walker, direction: Movement, seconds: number): Movement {
  const { velocity } = walker
  const movement: Movement = { right: 0, ahead: 0 }
  for (let remaining = seconds; remaining > 0; remaining -= maxStep) {
    const step = Math.min(remaining, maxStep)
    velocity.right += (direction.right * acceleration - velocity.right * friction) * step
    velocity.ahead += (direction.ahead * acceleration - velocity.ahead * friction) * step
    movement.right += velocity.right * step
    movement.ahead += velocity.ahead * step
    moveVertically(walker, step)
  }
  return movement
}

function moveVertically(walker: Walker, seconds: number): void {
  walker.velocity.up -= gravity * seconds
  walker.height += walker.velocity.up * seconds
  const hasLanded = walker.height < 0
  walker.canJump = hasLanded
  if (hasLanded) {
    walker.height = 0
    walker.velocity.up = 0
  }
}
