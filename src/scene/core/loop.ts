/** Draws a scene when something has changed, and only then: a scene at rest draws nothing, one change draws one frame. */
import type { Camera, OrthographicCamera } from 'three'

export interface FrameLoop {
  start(): void
  stop(): void
  /** The next frame draws, whatever the camera does. */
  ask(): void
}

export interface LoopParts {
  /** Moves what moves by itself: the camera's control, and whatever else the scene has. */
  step(seconds: number): void
  camera(): Camera | undefined
  draw(): void
}

export function frameLoop({ step, camera, draw }: LoopParts): FrameLoop {
  let pending: number | undefined
  let before: number | undefined
  let asked = false
  let drawnFrom: readonly unknown[] = []

  function frame(now: number): void {
    pending = requestAnimationFrame(frame)
    step(before === undefined ? 0 : (now - before) / 1000)
    before = now
    const view = viewOf(camera())
    if (!asked && view.every((value, index) => value === drawnFrom[index])) return
    drawnFrom = view
    try {
      draw()
    } finally {
      // What the scene changes while it draws is in the same picture.
      asked = false
    }
  }

  return {
    start() {
      if (pending !== undefined) return
      before = undefined
      drawnFrom = viewOf(camera())
      pending = requestAnimationFrame(frame)
    },
    stop() {
      if (pending !== undefined) cancelAnimationFrame(pending)
      pending = undefined
    },
    ask() {
      asked = true
    },
  }
}

/** All that the picture depends on of a camera. One that sees in perspective has no sides. */
function viewOf(camera: Camera | undefined): unknown[] {
  if (!camera) return []
  const { position, quaternion, left, right, top, bottom, zoom } = camera as OrthographicCamera
  return [...position.toArray(), ...quaternion.toArray(), left, right, top, bottom, zoom]
}

/** Acts once the next frame stands on the screen. */
export function afterNextFrame(action: () => void): void {
  requestAnimationFrame(() => setTimeout(action))
}
