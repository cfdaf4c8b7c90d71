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

const defaultSettings: RendererSettings = { alpha: false, sortObjects: true, precision: 'highp', pixelRatio: null }

/**
 * Creates a renderer with antialiasing, except for high-resolution screens of computers without a GPU, such as virtual
 * desktops: there, antialiasing would take longer than everything else.
 */
export function newRenderer(settings = defaultSettings): WebGLRenderer {
  const pixelRatio = settings.pixelRatio ?? window.devicePixelRatio
  const isHighResolution = pixelRatio >= 2
  const renderer = new WebGLRenderer({
    alpha: settings.alpha,
    // Without antialiasing, text is jagged and the tops of walls look dashed, even at high pixel ratios.
    antialias: !(isHighResolution && isSoftwareDriver()),
    precision: settings.precision,
  })
  renderer.outputColorSpace = LinearSRGBColorSpace
  // Checking for shader errors delays the first frame.
  renderer.debug.checkShaderErrors = import.meta.env.DEV
  renderer.setPixelRatio(pixelRatio)
  renderer.sortObjects = settings.sortObjects
  renderer.shadowMap.enabled = false
  const setBackground = () => {
    if (settings.alpha) renderer.setClearColor(0x000000, 0)
    else renderer.setClearColor(pageBackground(), 1)
  }
  setBackground()
  // Phones can drop the WebGL context of an app in the background. three.js restores it with a black background.
  renderer.domElement.addEventListener('webglcontextrestored', setBackground)
  return renderer
}

function pageBackground(): string {
  return getComputedStyle(document.documentElement).getPropertyValue('--ground').trim() || '#eef2f6'
}

/** Matches the names of drivers that render in software, without a GPU. */
const softwareDriver = /swiftshader|llvmpipe|softpipe|software|basic render/i

let hasSoftwareDriver: boolean | undefined

function isSoftwareDriver(): boolean {
  hasSoftwareDriver ??= softwareDriver.test(readDriverName())
  return hasSoftwareDriver
}

/**
 * Reads the name of the graphics driver from a temporary WebGL context. The name is needed before the scene's context
 * is created, because it decides about antialiasing, which can't be changed later.
 */
function readDriverName(): string {
  const canvas = document.createElement('canvas')
  canvas.width = 1
  canvas.height = 1
  const gl = canvas.getContext('webgl2')
  if (!gl) return ''
  const debugInfo = gl.getExtension('WEBGL_debug_renderer_info')
  const name = String(gl.getParameter(debugInfo ? debugInfo.UNMASKED_RENDERER_WEBGL : gl.RENDERER))
  gl.getExtension('WEBGL_lose_context')?.loseContext()
  return name
}

/**
 * Calls `redraw` when the canvas is outdated although the scene hasn't changed: when a lost WebGL context was restored,
 * since its canvas is empty, and when the pixel ratio has changed, through the browser's zoom or another screen.
 */
export function onRedrawNeeded({ domElement }: WebGLRenderer, redraw: () => void, signal: AbortSignal): void {
  domElement.addEventListener('webglcontextrestored', redraw, { signal })
  onPixelRatioChange(redraw, signal)
}

function onPixelRatioChange(callback: () => void, signal: AbortSignal): void {
  const currentRatio = matchMedia(`(resolution: ${window.devicePixelRatio}dppx)`)
  const onChange = () => {
    callback()
    // The media query only matches the former pixel ratio. A new query is needed to notice the next change.
    onPixelRatioChange(callback, signal)
  }
  currentRatio.addEventListener('change', onChange, { signal, once: true })
}

/** How long to wait for a lost context to be restored, in ms. */
const restoreTimeout = 5000

/** Calls `onLost` when the WebGL context was lost and isn't restored in time. */
export function onContextLost(renderer: WebGLRenderer, onLost: () => void, signal: AbortSignal): void {
  let timer: ReturnType<typeof setTimeout> | undefined
  const restartTimer = () => {
    clearTimeout(timer)
    // Phones don't restore contexts in the background, so only wait while the page is visible.
    const isWaiting = renderer.getContext().isContextLost() && !document.hidden
    if (isWaiting) timer = setTimeout(onLost, restoreTimeout)
  }
  renderer.domElement.addEventListener('webglcontextlost', restartTimer, { signal })
  renderer.domElement.addEventListener('webglcontextrestored', restartTimer, { signal })
  document.addEventListener('visibilitychange', restartTimer, { signal })
  signal.addEventListener('abort', () => clearTimeout(timer))
}

/** Sets the size and pixel ratio of the canvas. Call this right before rendering, since resizing a canvas clears it. */
export function resizeCanvas(
  renderer: WebGLRenderer,
  { width, height }: Size,
  pixelRatio: RendererSettings['pixelRatio'] = null,
): void {
  const ratio = pixelRatio ?? window.devicePixelRatio
  if (renderer.getPixelRatio() !== ratio) renderer.setPixelRatio(ratio)
  const currentSize = renderer.getSize(new Vector2())
  if (currentSize.width !== width || currentSize.height !== height) renderer.setSize(width, height)
}

/** Releases the renderer and its WebGL context. The canvas can't be used again. */
export function disposeRenderer(renderer: WebGLRenderer): void {
  renderer.dispose()
  renderer.forceContextLoss()
  renderer.domElement.remove()
}
