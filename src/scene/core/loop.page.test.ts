import { PerspectiveCamera } from 'three'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type FrameLoop, frameLoop } from './loop.ts'

let element: HTMLElement
let camera: PerspectiveCamera
let loop: FrameLoop
let steps: number
let pictures: number

beforeEach(() => {
  vi.useFakeTimers({
    toFake: ['requestAnimationFrame', 'cancelAnimationFrame', 'setInterval', 'clearInterval', 'performance'],
  })
  element = document.createElement('div')
  document.body.append(element)
  camera = new PerspectiveCamera()
  steps = 0
  pictures = 0
  loop = frameLoop({ element, step: () => steps++, camera: () => camera, draw: () => pictures++ })
})

afterEach(() => {
  loop.stop()
  document.body.replaceChildren()
  vi.useRealTimers()
})

/** How many frames come in two seconds after the change, and how many of them draw. */
function framesAfter(change: () => void): { steps: number; pictures: number } {
  const before = { steps, pictures }
  change()
  vi.advanceTimersByTime(2000)
  return { steps: steps - before.steps, pictures: pictures - before.pictures }
}

const none = { steps: 0, pictures: 0 }

/** A picture, and the frames without one after which the scene sleeps. */
const onePicture = { steps: 61, pictures: 1 }

const move = (type: string) => () => document.body.dispatchEvent(new Event(type, { bubbles: true }))

test('a scene sleeps when it has nothing to draw, and wakes for a picture, a hand or a moved camera', () => {
  expect(framesAfter(() => loop.start())).toEqual({ steps: 60, pictures: 0 })
  expect(framesAfter(() => {})).toEqual(none)
  expect(framesAfter(() => loop.ask())).toEqual(onePicture)
  expect(framesAfter(() => camera.position.set(1, 2, 3))).toEqual(onePicture)
  for (const type of ['pointerdown', 'pointermove', 'wheel', 'keydown']) {
    expect([type, framesAfter(move(type))]).toEqual([type, { steps: 60, pictures: 0 }])
  }
  expect(framesAfter(() => {})).toEqual(none)
})

test('a hidden scene wakes for a picture only, and one that is paused or not started for nothing', () => {
  const everything = () => {
    loop.ask()
    camera.position.x++
    move('pointermove')()
  }
  expect(framesAfter(everything)).toEqual(none)
  framesAfter(() => loop.start())
  element.style.visibility = 'hidden'
  expect(framesAfter(move('pointermove'))).toEqual(none)
  element.style.visibility = ''
  // As a floor's picture is while its list is looked at.
  const view = document.createElement('div')
  view.style.contentVisibility = 'hidden'
  element.replaceWith(view)
  view.append(element)
  expect(framesAfter(move('pointermove'))).toEqual(none)
  expect(framesAfter(() => loop.ask())).toEqual(onePicture)
  loop.stop()
  expect(framesAfter(everything)).toEqual(none)
  expect(framesAfter(() => loop.start())).toEqual(onePicture)
})

test('what can’t wait for the next frame is drawn at the end of the turn, once, and not while the scene is paused', async () => {
  const atOnce = async () => {
    const before = pictures
    loop.askNow()
    loop.askNow()
    await null
    return pictures - before
  }
  expect(await atOnce()).toBe(0)
  expect(framesAfter(() => loop.start())).toEqual(onePicture)
  expect(await atOnce()).toBe(1)
  expect(framesAfter(() => {}).pictures).toBe(0)
})
