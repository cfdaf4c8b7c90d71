/**
 * Creates and releases the WebGL renderers of scenes. Browsers allow only about 16 WebGL contexts per page, so every
 * renderer must be released by its owner.
 */
import { LinearSRGBColorSpace, Vector2, WebGLRenderer } from 'three'
import type { Size } from './cameraPose.ts'
import './threeSetup.ts'

export interface RendererSettings {
  /** Whether the background is transparent. Otherwise it has the colour of the page. */
  alpha: boolean
  /** Whether opaque objects are drawn from near to far, and transparent ones from far to near. */
  sortObjects: boolean
  precision: 'highp' | 'lowp'
  /** Null means the pixel ratio of the screen. */
  pixelRatio: number | null
}

const opaque: RendererSettings = { alpha: false, sortObjects: true, precision: 'highp', pixelRatio: null }

export function newRenderer(form = opaque): WebGLRenderer {
  const pixelRatio = form.pixelRatio ?? window.devicePixelRatio
  const renderer = new WebGLRenderer({
    alpha: form.alpha,
    // Without antialiasing, text is jagged and the tops of walls look dashed, even at high pixel ratios. But without a
    // GPU, antialiasing that many pixels takes longer than everything else.
    antialias: pixelRatio < 2 || !drawsBySoftware(),
    precision: form.precision,
  })
  renderer.outputColorSpace = LinearSRGBColorSpace
  // Checking for shader errors delays the first frame.
  renderer.debug.checkShaderErrors = import.meta.env.DEV
  renderer.setPixelRatio(pixelRatio)
  renderer.sortObjects = form.sortObjects
  renderer.shadowMap.enabled = false
  const setBackground = () => {
    if (form.alpha) renderer.setClearColor(0x000000, 0)
    else renderer.setClearColor(pageBackground(), 1)
  }
  setBackground()
  // Phones can drop the WebGL context of an app in the background. three.js restores it with a black background.
  renderer.domElement.addEventListener('webglcontextrestored', setBackground)
  return renderer
}

/** Matches the names of drivers that render in software, without a GPU. */
const software = /swiftshader|llvmpipe|softpipe|software|basic render/i

let isSoftware: boolean | undefined

function drawsBySoftware(): boolean {
  isSoftware ??= software.test(driverName())
  return isSoftware
}

/** Reads the driver's name from a temporary context, since `antialias` must be set when a context is created. */
function driverName(): string {
  const gl = Object.assign(document.createElement('canvas'), { width: 1, height: 1 }).getContext('webgl2')
  if (!gl) return ''
  const names = gl.getExtension('WEBGL_debug_renderer_info')
  const name = String(gl.getParameter(names ? names.UNMASKED_RENDERER_WEBGL : gl.RENDERER))
  gl.getExtension('WEBGL_lose_context')?.loseContext()
  return name
}

/**
 * Calls `redraw` when the canvas is outdated although the scene hasn't changed: when a lost WebGL context was restored,
 * since its canvas is empty, and when the pixel ratio has changed, through the browser's zoom or another screen.
 */
export function onRedrawNeeded({ domElement }: WebGLRenderer, redraw: () => void, signal: AbortSignal): void {
  domElement.addEventListener('webglcontextrestored', redraw, { signal })
  const watchPixels = () => {
    const pixels = matchMedia(`(resolution: ${window.devicePixelRatio}dppx)`)
    const follow = () => {
      redraw()
      watchPixels()
    }
    pixels.addEventListener('change', follow, { signal, once: true })
  }
  watchPixels()
}

/** How long to wait for a lost context to be restored, in ms. */
const restoreTimeout = 5000

/** Calls `onLost` when the WebGL context was lost and isn't restored in time. */
export function onContextLost(renderer: WebGLRenderer, onLost: () => void, signal: AbortSignal): void {
  let waiting: ReturnType<typeof setTimeout> | undefined
  const follow = () => {
    clearTimeout(waiting)
    // Phones don't restore contexts in the background, so only wait while the page is visible.
    if (renderer.getContext().isContextLost() && !document.hidden) waiting = setTimeout(onLost, restoreTimeout)
  }
  renderer.domElement.addEventListener('webglcontextlost', follow, { signal })
  renderer.domElement.addEventListener('webglcontextrestored', follow, { signal })
  document.addEventListener('visibilitychange', follow, { signal })
  signal.addEventListener('abort', () => clearTimeout(waiting))
}

/** Sets the size and pixel ratio of the canvas. Call this right before drawing, since resizing a canvas clears it. */
export function resizeCanvas(
  renderer: WebGLRenderer,
  { width, height }: Size,
  pixelRatio: RendererSettings['pixelRatio'] = null,
): void {
  const ratio = pixelRatio ?? window.devicePixelRatio
  if (renderer.getPixelRatio() !== ratio) renderer.setPixelRatio(ratio)
  const size = renderer.getSize(new Vector2())
  if (size.width !== width || size.height !== height) renderer.setSize(width, height)
}

function pageBackground(): string {
  return getComputedStyle(document.documentElement).getPropertyValue('--ground').trim() || '#eef2f6'
}

/** Releases the renderer and its WebGL context. The canvas can't be used again. */
export function disposeRenderer(renderer: WebGLRenderer): void {
  renderer.dispose()
  renderer.forceContextLoss()
  renderer.domElement.remove()
}
