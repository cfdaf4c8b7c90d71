/**
 * Renders a frame of a scene whenever something has changed. After a while without changes, the loop sleeps: it
 * requests no more frames until there is something to render or the user does something. Pages keep their scenes as
 * long as they are open, and on a phone even idle frames cost power.
 */

import type { Camera, OrthographicCamera } from 'three'

export interface RenderLoop {
  start(): void
  stop(): void
  /** Renders in the next frame, even if the camera hasn't moved. */
  requestRender(): void
  /**
   * Renders in a microtask, before the browser paints again. Use this after the element was resized: for one frame, the
   * old picture would otherwise be visible in the new layout.
   */
  renderBeforePaint(): void
}

export interface RenderLoopOptions {
  /** The element that shows the scene. While it is hidden, user input doesn't wake the loop. */
  element: Element
  /** Called in every frame, rendered or not, with the time since the last one. Updates the camera control. */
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
  /** The id of the requested frame. A started loop has either this or `sleep`, a stopped loop has neither. */
  let requestedFrame: number | undefined
  /** Removes the listeners and the timer of a sleeping loop. Undefined while the loop isn't sleeping. */
  let sleep: AbortController | undefined
  let lastFrameTime: number | undefined
  let idleFrames = 0
  let isRenderRequested = false
  let renderedView: readonly unknown[] = []

  const hasCameraMoved = () => viewOf(getCamera()).some((value, index) => value !== renderedView[index])

  function runFrame(time: number): void {
    requestedFrame = requestAnimationFrame(runFrame)
    onFrame(lastFrameTime === undefined ? 0 : (time - lastFrameTime) / 1000)
    lastFrameTime = time
    // A listener that was called by `onFrame` may have called `stop`, which cancels the frame that was just requested.
    const wasStoppedDuringOnFrame = requestedFrame === undefined
    if (wasStoppedDuringOnFrame) return
    if (isRenderRequested || hasCameraMoved()) {
      renderNow()
    } else {
      idleFrames++
      if (idleFrames === framesUntilSleep) fallAsleep()
    }
  }

  function renderNow(): void {
    idleFrames = 0
    renderedView = viewOf(getCamera())
    try {
      render()
    } finally {
      // Frames that were requested while rendering aren't needed: the changes are already in this one.
      isRenderRequested = false
    }
  }

  function requestFirstFrame(): void {
    lastFrameTime = undefined
    idleFrames = 0
    requestedFrame = requestAnimationFrame(runFrame)
  }

  function stop(): void {
    if (requestedFrame !== undefined) cancelAnimationFrame(requestedFrame)
    requestedFrame = undefined
    sleep?.abort()
    sleep = undefined
  }

  function fallAsleep(): void {
    stop()
    sleep = new AbortController()
    const { signal } = sleep
    const onUserInput = () => {
      if (isVisible(element)) wakeUp()
    }
    for (const type of wakeEvents)
      document.addEventListener(type, onUserInput, { signal, capture: true, passive: true })
    const cameraCheck = setInterval(() => {
      if (hasCameraMoved()) wakeUp()
    }, cameraCheckInterval)
    signal.addEventListener('abort', () => clearInterval(cameraCheck))
  }

  function wakeUp(): void {
    if (!sleep) return
    stop()
    requestFirstFrame()
  }

  function requestRender(): void {
    isRenderRequested = true
    wakeUp()
  }

  return {
    start() {
      const isStarted = requestedFrame !== undefined || sleep
      if (isStarted) return
      renderedView = viewOf(getCamera())
      requestFirstFrame()
    },
    stop,
    requestRender,
    renderBeforePaint() {
      requestRender()
      queueMicrotask(() => {
        const isRunning = requestedFrame !== undefined
        if (isRenderRequested && isRunning) renderNow()
      })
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
