/**
 * Draws a frame of a scene whenever something has changed. After a while without changes, the loop sleeps: it requests
 * no more frames until there is something to draw or the user does something. Pages keep their scenes as long as they
 * are open, and on a phone even idle frames cost power.
 */
import type { Camera, OrthographicCamera } from 'three'

export interface RenderLoop {
  start(): void
  stop(): void
  /** Draws the next frame, even if the camera hasn't moved. */
  requestRender(): void
  /**
   * Draws in a microtask, before the browser paints again. Use this after the element was resized: for one frame, the
   * old picture would otherwise be visible in the new layout.
   */
  renderBeforePaint(): void
}

export interface RenderLoopOptions {
  /** The element that shows the scene. While it is hidden, user input doesn't wake the loop. */
  element: Element
  /** Called in every frame, drawn or not, with the time since the last one. Updates the camera control. */
  onFrame(seconds: number): void
  getCamera(): Camera | undefined
  render(): void
}

/** The number of frames without a change after which the loop sleeps. */
const framesUntilSleep = 60

/**
 * The events on the document that wake the loop. The canvas alone isn't enough: drags can leave it, and it gets no key
 * events. The camera control has its own listeners, and moves the camera in `onFrame`.
 */
const wakeEvents = ['pointerdown', 'pointermove', 'pointerup', 'pointercancel', 'wheel', 'keydown', 'keyup'] as const

/** How often a sleeping loop checks the camera, in ms. Scripts can move it without requesting a frame. */
const cameraCheckInterval = 250

export function createRenderLoop({ element, onFrame, getCamera, render }: RenderLoopOptions): RenderLoop {
  /** The requested frame. A started loop has either this or `sleep`, a stopped loop has neither. */
  let pending: number | undefined
  let sleep: AbortController | undefined
  let before: number | undefined
  let idleFrames = 0
  let asked = false
  let drawnView: readonly unknown[] = []

  const hasMoved = () => viewOf(getCamera()).some((value, index) => value !== drawnView[index])

  function frame(now: number): void {
    pending = requestAnimationFrame(frame)
    onFrame(before === undefined ? 0 : (now - before) / 1000)
    before = now
    // A listener that was called during the step may have stopped the loop.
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
    drawnView = viewOf(getCamera())
    try {
      render()
    } finally {
      // Frames that were requested while drawing aren't needed: the changes are already in this one.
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
    const wakeIfSeen = () => isVisible(element) && wake()
    for (const type of wakeEvents) document.addEventListener(type, wakeIfSeen, { signal, capture: true, passive: true })
    const cameraCheck = setInterval(() => hasMoved() && wake(), cameraCheckInterval)
    signal.addEventListener('abort', () => clearInterval(cameraCheck))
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
      drawnView = viewOf(getCamera())
      run()
    },
    stop,
    requestRender: ask,
    renderBeforePaint() {
      ask()
      queueMicrotask(() => asked && pending !== undefined && drawNow())
    },
  }
}

/** Returns the camera values that affect the picture. In perspective cameras, `left` to `bottom` are undefined. */
function viewOf(camera: Camera | undefined): unknown[] {
  if (!camera) return []
  const { position, quaternion, left, right, top, bottom, zoom } = camera as OrthographicCamera
  return [...position.toArray(), ...quaternion.toArray(), left, right, top, bottom, zoom]
}

/**
 * Whether the element is visible. Pages are hidden with `visibility`, the views of a floor with `content-visibility`.
 * iOS before 17.4 supports neither `checkVisibility` nor `content-visibility`, so the views are hidden with
 * `visibility` there.
 */
export const isVisible = (element: Element) =>
  element.checkVisibility?.({ visibilityProperty: true }) ?? getComputedStyle(element).visibility === 'visible'

/** Calls `action` after the browser has painted the next frame. */
export function afterNextPaint(action: () => void): void {
  requestAnimationFrame(() => setTimeout(action))
}
