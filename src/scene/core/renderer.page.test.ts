import { Color, type WebGLRenderer } from 'three'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { disposeRenderer, newRenderer, onContextLost, onRedrawNeeded, resizeCanvas } from './renderer.ts'

let renderer: WebGLRenderer
let lifetime: AbortController

beforeEach(() => {
  renderer = newRenderer()
  lifetime = new AbortController()
})

afterEach(() => {
  lifetime.abort()
  disposeRenderer(renderer)
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
  vi.useRealTimers()
})

/** Makes a change and waits for the event that it causes. */
async function changeUntil(eventName: string, change: () => void): Promise<void> {
  await new Promise(resolve => {
    renderer.domElement.addEventListener(eventName, resolve, { once: true })
    change()
  })
  // A context can't be restored during the `webglcontextlost` event.
  await new Promise(resolve => requestAnimationFrame(resolve))
}
const loseContext = () => changeUntil('webglcontextlost', () => renderer.forceContextLoss())
const restoreContext = () => changeUntil('webglcontextrestored', () => renderer.forceContextRestore())

test('a restored WebGL context keeps its background colour and is redrawn', async () => {
  const redraw = vi.fn()
  onRedrawNeeded(renderer, redraw, lifetime.signal)
  const getBackground = () => renderer.getClearColor(new Color()).getHexString()
  const background = getBackground()
  expect(background).not.toBe('000000')
  await loseContext()
  expect(redraw).not.toHaveBeenCalled()
  await restoreContext()
  expect([getBackground(), redraw.mock.calls.length]).toEqual([background, 1])
})

test('reports a context that isn’t restored within five seconds, not counting the time in the background', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const onLost = vi.fn()
  onContextLost(renderer, onLost, lifetime.signal)
  await loseContext()
  vi.advanceTimersByTime(4000)
  await restoreContext()
  vi.advanceTimersByTime(10_000)

  const isHidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  await loseContext()
  vi.advanceTimersByTime(60_000)
  expect(onLost).not.toHaveBeenCalled()
  isHidden.mockRestore()
  document.dispatchEvent(new Event('visibilitychange'))
  vi.advanceTimersByTime(5000)
  expect(onLost).toHaveBeenCalledOnce()
})

test('redraws with the new pixel ratio each time the browser’s zoom or the screen changes', () => {
  const queries: [text: string, query: EventTarget][] = []
  vi.stubGlobal('matchMedia', (text: string) => {
    queries.push([text, new EventTarget()])
    return queries.at(-1)![1]
  })
  vi.stubGlobal('devicePixelRatio', 1)
  onRedrawNeeded(renderer, () => resizeCanvas(renderer, { width: 100, height: 50 }), lifetime.signal)
  const widths = [1.5, 3].map(ratio => {
    vi.stubGlobal('devicePixelRatio', ratio)
    queries.at(-1)![1].dispatchEvent(new Event('change'))
    return renderer.domElement.width
  })
  expect(widths).toEqual([150, 300])
  expect(queries.map(([text]) => text)).toEqual([1, 1.5, 3].map(ratio => `(resolution: ${ratio}dppx)`))
})

test('turns antialiasing off for software rendering at high pixel ratios, and reads the driver’s name once', () => {
  const { getParameter } = WebGL2RenderingContext.prototype
  const unmaskedRenderer = 0x9246
  let driverReads = 0
  vi.spyOn(WebGL2RenderingContext.prototype, 'getParameter').mockImplementation(function (this: unknown, name) {
    if (name !== unmaskedRenderer) return getParameter.call(this as WebGL2RenderingContext, name)
    driverReads++
    return 'llvmpipe (LLVM 15.0.7, 256 bits)'
  })
  const antialiased = [1, 2, 3].map(pixelRatio => {
    const softwareRenderer = newRenderer({ alpha: false, sortObjects: true, precision: 'highp', pixelRatio })
    const { antialias } = softwareRenderer.getContext().getContextAttributes()!
    disposeRenderer(softwareRenderer)
    return antialias
  })
  expect([antialiased, driverReads]).toEqual([[true, false, false], 1])
})
