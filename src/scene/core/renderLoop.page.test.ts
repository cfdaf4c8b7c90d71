import { PerspectiveCamera } from 'three'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createRenderLoop, type RenderLoop } from './renderLoop.ts'

let element: HTMLElement
let camera: PerspectiveCamera
let loop: RenderLoop
let frameCount: number
let renderCount: number

beforeEach(() => {
  vi.useFakeTimers({
    toFake: ['requestAnimationFrame', 'cancelAnimationFrame', 'setInterval', 'clearInterval', 'performance'],
  })
  element = document.createElement('div')
  document.body.append(element)
  camera = new PerspectiveCamera()
  frameCount = 0
  renderCount = 0
  loop = createRenderLoop({
    element,
    onFrame: () => frameCount++,
    getCamera: () => camera,
    render: () => renderCount++,
  })
})

afterEach(() => {
  loop.stop()
  document.body.replaceChildren()
  vi.useRealTimers()
})

/** Counts the frames in the two seconds after the change, and how many of them were rendered. */
function countFramesAfter(change: () => void): { frames: number; rendered: number } {
  const countsBefore = { frameCount, renderCount }
  change()
  vi.advanceTimersByTime(2000)
  return { frames: frameCount - countsBefore.frameCount, rendered: renderCount - countsBefore.renderCount }
}

const noFrames = { frames: 0, rendered: 0 }

/** One frame that is rendered, and the 60 idle frames after which the loop sleeps. */
const oneRendered = { frames: 61, rendered: 1 }

const dispatchInput = (type: string) => () => document.body.dispatchEvent(new Event(type, { bubbles: true }))

test('sleeps when there is nothing to render, and wakes for a requested frame, user input or a moved camera', () => {
  expect(countFramesAfter(() => loop.start())).toEqual({ frames: 60, rendered: 0 })
  expect(countFramesAfter(() => {})).toEqual(noFrames)
  expect(countFramesAfter(() => loop.requestRender())).toEqual(oneRendered)
  expect(countFramesAfter(() => camera.position.set(1, 2, 3))).toEqual(oneRendered)
  for (const type of ['pointerdown', 'pointermove', 'wheel', 'keydown']) {
    expect([type, countFramesAfter(dispatchInput(type))]).toEqual([type, { frames: 60, rendered: 0 }])
  }
  expect(countFramesAfter(() => {})).toEqual(noFrames)
})

test('wakes only for a requested frame while the element is hidden, and never while the loop is stopped', () => {
  const changeEverything = () => {
    loop.requestRender()
    camera.position.x++
    dispatchInput('pointermove')()
  }
  expect(countFramesAfter(changeEverything)).toEqual(noFrames)
  countFramesAfter(() => loop.start())
  element.style.visibility = 'hidden'
  expect(countFramesAfter(dispatchInput('pointermove'))).toEqual(noFrames)
  element.style.visibility = ''
  // The floor page hides the scene in this way while it shows the list of rooms.
  const view = document.createElement('div')
  view.style.contentVisibility = 'hidden'
  element.replaceWith(view)
  view.append(element)
  expect(countFramesAfter(dispatchInput('pointermove'))).toEqual(noFrames)
  expect(countFramesAfter(() => loop.requestRender())).toEqual(oneRendered)
  loop.stop()
  expect(countFramesAfter(changeEverything)).toEqual(noFrames)
  expect(countFramesAfter(() => loop.start())).toEqual(oneRendered)
})

test('`renderBeforePaint` renders once, before the next frame, unless the loop is stopped', async () => {
  const countImmediateRenders = async () => {
    const countBefore = renderCount
    loop.renderBeforePaint()
    loop.renderBeforePaint()
    await null
    return renderCount - countBefore
  }
  expect(await countImmediateRenders()).toBe(0)
  expect(countFramesAfter(() => loop.start())).toEqual(oneRendered)
  expect(await countImmediateRenders()).toBe(1)
  expect(countFramesAfter(() => {}).rendered).toBe(0)
})
