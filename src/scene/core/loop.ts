/**
 * Draws a scene when something has changed, and only then: one change draws one frame. A scene that has nothing to draw
 * soon sleeps, since a page keeps its scenes for as long as it is open, and a phone pays for each frame.
 */
import type { Camera, OrthographicCamera } from 'three'

export interface FrameLoop {
  start(): void
  stop(): void
  /** The next frame draws, whatever the camera does. */
  ask(): void
  /**
   * Draws at the end of this turn, before the browser shows a canvas of another size: in its new place would stand the old
   * picture.
   */
  askNow(): void
}

export interface LoopParts {
  /** Where the scene is seen. */
  element: Element
  /** Moves what moves by itself: the camera's control, and whatever else the scene has. */
  step(seconds: number): void
  camera(): Camera | undefined
  draw(): void
}

/** Frames without anything to draw, until a scene sleeps. */
const framesUntilSleep = 60

/** Wakes whoever sleeps: a drag leaves the canvas, and keys never were on it. What they do is done in `step`. */
const handMoves = ['pointerdown', 'pointermove', 'pointerup', 'pointercancel', 'wheel', 'keydown', 'keyup'] as const

/** Scripts may move a camera without a word. */
const timeBetweenLooks = 250

export function frameLoop({ element, step, camera, draw }: LoopParts): FrameLoop {
  /** A loop that was started has a frame to come or sleeps. */
  let pending: number | undefined
  let sleep: AbortController | undefined
  let before: number | undefined
  let idleFrames = 0
  let asked = false
  let drawnFrom: readonly unknown[] = []

  const hasMoved = () => viewOf(camera()).some((value, index) => value !== drawnFrom[index])

  function frame(now: number): void {
    pending = requestAnimationFrame(frame)
    step(before === undefined ? 0 : (now - before) / 1000)
    before = now
    // Who hears of the step may end the scene.
    if (pending === undefined) return
    if (!asked && !hasMoved()) {
      idleFrames++
      if (idleFrames === framesUntilSleep) fallAsleep()
      return
    }
    drawNow()
  }

  function drawNow(): void {
    idleFrames = 0
    drawnFrom = viewOf(camera())
    try {
      draw()
    } finally {
      // What the scene changes while it draws is in the same picture.
      asked = false
    }
  }

  function run(): void {
    before = undefined
    idleFrames = 0
    pending = requestAnimationFrame(frame)
  }

  function stop(): void {
    if (pending !== undefined) cancelAnimationFrame(pending)
    pending = undefined
    sleep?.abort()
    sleep = undefined
  }

  function fallAsleep(): void {
    stop()
    sleep = new AbortController()
    const { signal } = sleep
    const wakeIfSeen = () => isSeen(element) && wake()
    for (const move of handMoves) document.addEventListener(move, wakeIfSeen, { signal, capture: true, passive: true })
    const looking = setInterval(() => hasMoved() && wake(), timeBetweenLooks)
    signal.addEventListener('abort', () => clearInterval(looking))
  }

  function wake(): void {
    if (!sleep) return
    stop()
    run()
  }

  function ask(): void {
    asked = true
    wake()
  }

  return {
    start() {
      if (pending !== undefined || sleep) return
      drawnFrom = viewOf(camera())
      run()
    },
    stop,
    ask,
    askNow() {
      ask()
      queueMicrotask(() => asked && pending !== undefined && drawNow())
    },
  }
}

/** All that the picture depends on of a camera. One that sees in perspective has no sides. */
function viewOf(camera: Camera | undefined): unknown[] {
  if (!camera) return []
  const { position, quaternion, left, right, top, bottom, zoom } = camera as OrthographicCamera
  return [...position.toArray(), ...quaternion.toArray(), left, right, top, bottom, zoom]
}

/** Whether the element is on the shown page, in the view that is looked at. Before iOS 17.4, `visibility` alone hides both. */
export const isSeen = (element: Element) =>
  element.checkVisibility?.({ visibilityProperty: true }) ?? getComputedStyle(element).visibility === 'visible'

/** Acts once the next frame stands on the screen. */
export function afterNextFrame(action: () => void): void {
  requestAnimationFrame(() => setTimeout(action))
}
