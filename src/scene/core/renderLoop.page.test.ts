import { PerspectiveCamera } from 'three'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createRenderLoop, type RenderLoop } from './renderLoop.ts'

let element: HTMLElement
let camera: PerspectiveCamera
let loop: RenderLoop
let steps: number
let drawn: number

beforeEach(() => {
  vi.useFakeTimers({
    toFake: ['requestAnimationFrame', 'cancelAnimationFrame', 'setInterval', 'clearInterval', 'performance'],
  })
  element = document.createElement('div')
  document.body.append(element)
  camera = new PerspectiveCamera()
  steps = 0
  drawn = 0
  loop = createRenderLoop({ element, onFrame: () => steps++, getCamera: () => camera, render: () => drawn++ })
})

afterEach(() => {
  loop.stop()
  document.body.replaceChildren()
  vi.useRealTimers()
})

/** Counts the frames in the two seconds after the change, and how many of them were drawn. */
function framesAfter(change: () => void): { steps: number; drawn: number } {
  const before = { steps, drawn }
  change()
  vi.advanceTimersByTime(2000)
  return { steps: steps - before.steps, drawn: drawn - before.drawn }
}

const none = { steps: 0, drawn: 0 }

/** One frame that is drawn, and the 60 idle frames after which the loop sleeps. */
const oneDrawn = { steps: 61, drawn: 1 }

const move = (type: string) => () => document.body.dispatchEvent(new Event(type, { bubbles: true }))

test('sleeps when there is nothing to draw, and wakes for a redraw, user input or a moved camera', () => {
  expect(framesAfter(() => loop.start())).toEqual({ steps: 60, drawn: 0 })
  expect(framesAfter(() => {})).toEqual(none)
  expect(framesAfter(() => loop.requestRender())).toEqual(oneDrawn)
  expect(framesAfter(() => camera.position.set(1, 2, 3))).toEqual(oneDrawn)
  for (const type of ['pointerdown', 'pointermove', 'wheel', 'keydown']) {
    expect([type, framesAfter(move(type))]).toEqual([type, { steps: 60, drawn: 0 }])
  }
  expect(framesAfter(() => {})).toEqual(none)
})

test('wakes only for a redraw while the element is hidden, and never while the loop is stopped', () => {
  const everything = () => {
    loop.requestRender()
    camera.position.x++
    move('pointermove')()
  }
  expect(framesAfter(everything)).toEqual(none)
  framesAfter(() => loop.start())
  element.style.visibility = 'hidden'
  expect(framesAfter(move('pointermove'))).toEqual(none)
  element.style.visibility = ''
  // The floor page hides the scene in this way while it shows the list of rooms.
  const view = document.createElement('div')
  view.style.contentVisibility = 'hidden'
  element.replaceWith(view)
  view.append(element)
  expect(framesAfter(move('pointermove'))).toEqual(none)
  expect(framesAfter(() => loop.requestRender())).toEqual(oneDrawn)
  loop.stop()
  expect(framesAfter(everything)).toEqual(none)
  expect(framesAfter(() => loop.start())).toEqual(oneDrawn)
})

test('askNow draws once, before the next frame, unless the loop is stopped', async () => {
  const atOnce = async () => {
    const before = drawn
    loop.renderBeforePaint()
    loop.renderBeforePaint()
    await null
    return drawn - before
  }
  expect(await atOnce()).toBe(0)
  expect(framesAfter(() => loop.start())).toEqual(oneDrawn)
  expect(await atOnce()).toBe(1)
  expect(framesAfter(() => {}).drawn).toBe(0)
})
