/** The graphics context that a scene draws with. Browsers allow a page about 16, so each is released by its owner. */
import { LinearSRGBColorSpace, Vector2, WebGLRenderer } from 'three'
import type { Size } from './fit.ts'
import './toolkit.ts'

export interface RendererForm {
  /** What lies behind the element shows through where nothing is drawn. Otherwise it is the page's ground. */
  alpha: boolean
  /** Draws opaque things from near to far and transparent ones from far to near. */
  sorts: boolean
  precision: 'highp' | 'lowp'
  /** Null is the screen's own. */
  pixelRatio: number | null
}

const opaque: RendererForm = { alpha: false, sorts: true, precision: 'highp', pixelRatio: null }

export function newRenderer(form = opaque): WebGLRenderer {
  const pixelRatio = form.pixelRatio ?? window.devicePixelRatio
  const renderer = new WebGLRenderer({
    alpha: form.alpha,
    // On fine pixels, too, letters would be jagged, and the tops of walls would break into dashes. But without a graphics
    // chip, smoothing them takes longer than all else.
    antialias: pixelRatio < 2 || !drawsBySoftware(),
    precision: form.precision,
  })
  renderer.outputColorSpace = LinearSRGBColorSpace
  // Asking for them makes the first picture wait.
  renderer.debug.checkShaderErrors = import.meta.env.DEV
  renderer.setPixelRatio(pixelRatio)
  renderer.sortObjects = form.sorts
  renderer.shadowMap.enabled = false
  const paintGround = () => {
    if (form.alpha) renderer.setClearColor(0x000000, 0)
    else renderer.setClearColor(themeGround(), 1)
  }
  paintGround()
  // A context that a phone took away in the background comes back with a black ground.
  renderer.domElement.addEventListener('webglcontextrestored', paintGround)
  return renderer
}

/** How drivers name themselves that draw without a graphics chip. */
const software = /swiftshader|llvmpipe|softpipe|software|basic render/i

let isSoftware: boolean | undefined

function drawsBySoftware(): boolean {
  isSoftware ??= software.test(driverName())
  return isSoftware
}

/** Asked of a context of its own, since whether one smooths is settled when it is made. */
function driverName(): string {
  const gl = Object.assign(document.createElement('canvas'), { width: 1, height: 1 }).getContext('webgl2')
  if (!gl) return ''
  const names = gl.getExtension('WEBGL_debug_renderer_info')
  const name = String(gl.getParameter(names ? names.UNMASKED_RENDERER_WEBGL : gl.RENDERER))
  gl.getExtension('WEBGL_lose_context')?.loseContext()
  return name
}

/**
 * Calls back when a picture has to be drawn anew though nothing in it has changed: a phone takes the context away while the
 * app is in the background, and gives it back empty; and another zoom of the browser, or another screen, has other pixels.
 */
export function whenOutdated({ domElement }: WebGLRenderer, redraw: () => void, life: AbortSignal): void {
  domElement.addEventListener('webglcontextrestored', redraw, { signal: life })
  const watchPixels = () => {
    const pixels = matchMedia(`(resolution: ${window.devicePixelRatio}dppx)`)
    const follow = () => {
      redraw()
      watchPixels()
    }
    pixels.addEventListener('change', follow, { signal: life, once: true })
  }
  watchPixels()
}

/** How long a lost context may take to come back, while somebody waits for it. */
const patience = 5000

/** Calls back when the context is gone for good. */
export function whenLost(renderer: WebGLRenderer, onLost: () => void, life: AbortSignal): void {
  let waiting: ReturnType<typeof setTimeout> | undefined
  const follow = () => {
    clearTimeout(waiting)
    // In the background, a phone gives no context back.
    if (renderer.getContext().isContextLost() && !document.hidden) waiting = setTimeout(onLost, patience)
  }
  renderer.domElement.addEventListener('webglcontextlost', follow, { signal: life })
  renderer.domElement.addEventListener('webglcontextrestored', follow, { signal: life })
  document.addEventListener('visibilitychange', follow, { signal: life })
  life.addEventListener('abort', () => clearTimeout(waiting))
}

/** For right before a picture is drawn: a canvas that gets another size is blank until then. */
export function fitCanvas(
  renderer: WebGLRenderer,
  { width, height }: Size,
  pixelRatio: RendererForm['pixelRatio'] = null,
): void {
  const ratio = pixelRatio ?? window.devicePixelRatio
  if (renderer.getPixelRatio() !== ratio) renderer.setPixelRatio(ratio)
  const size = renderer.getSize(new Vector2())
  if (size.width !== width || size.height !== height) renderer.setSize(width, height)
}

function themeGround(): string {
  return getComputedStyle(document.documentElement).getPropertyValue('--ground').trim() || '#eef2f6'
}

/** The canvas is of no more use afterwards. */
export function releaseRenderer(renderer: WebGLRenderer): void {
  renderer.dispose()
  renderer.forceContextLoss()
  renderer.domElement.remove()
}
