/**
 * The strip of breadcrumbs in a page's header: a row of items that ends with the current place. The strip keeps the end
 * of the row in view, lets the user drag the row sideways, and distinguishes taps from drags. `entityPaths.ts` contains
 * the components that fill it.
 */
import './locationPath.css'
import { childWithClass, div } from '../../components/elements.ts'
import { registerComponent } from '../../core/component.ts'
import { componentState } from '../../core/componentState.ts'
import { raise } from '../../core/events.ts'
import { type Load, type LoadTracker, trackLoads } from '../../core/trackLoads.ts'
import { clampOffset, easeInOut, easeOutExpo, endOffset, type Widths } from './rowOffset.ts'
import { createSlider, type Slider } from './rowSlider.ts'

interface State {
  slider: Slider
  loads: LoadTracker
  /** Loads the path again. Only set if the latest load has failed. */
  retryLoad?: (() => void) | undefined
}

const { initState, stateOf } = componentState<State>('locationPath')

export const rowOf = (strip: Element) => childWithClass(strip, 'items')

/**
 * Returns how many pixels the pointer may move in a tap. With a mouse, any movement is a drag, but a finger never stays
 * exactly where it is.
 */
const tapTolerance = (event: PointerEvent) => (event.pointerType === 'touch' ? 10 : 0)

const widthOf = (element: Element | null) => element?.getBoundingClientRect().width ?? 0
const widthsOf = (strip: Element): Widths => ({ strip: widthOf(strip), row: widthOf(rowOf(strip)) })

/**
 * Slides the end of the row into view. Does nothing outside the document, where the strip has no width: `followResizes`
 * calls this again when the strip's header is back in the document.
 */
function slideToEnd(strip: HTMLElement): void {
  const widths = widthsOf(strip)
  const isInDocument = widths.strip > 0
  if (!isInDocument) return
  strip.classList.toggle('goesOn', widths.row > widths.strip)
  stateOf(strip).slider.slideTo(endOffset(widths), easeInOut)
}

/** Lets the user drag the row. Returns a function that tells whether the last press on the strip was a drag. */
function enableDragging(strip: HTMLElement, slider: Slider, signal: AbortSignal): () => boolean {
  let hasDragged = false
  let lastX = 0
  /** Aborted at the end of a press, to remove its listeners from the window. */
  let pressListeners = new AbortController()

  function startPress(event: PointerEvent) {
    if (!event.isPrimary) return
    hasDragged = false
    lastX = event.pageX
    pressListeners.abort()
    pressListeners = new AbortController()
    const listenerOptions = { signal: pressListeners.signal }
    // The listeners are on the window, because the pointer may leave the strip.
    window.addEventListener('pointermove', drag, listenerOptions)
    window.addEventListener('pointerup', endPress, listenerOptions)
    window.addEventListener('pointercancel', endPress, listenerOptions)
  }

  function drag(event: PointerEvent) {
    // If the button was released over a menu or another window, this page received no event for that.
    const isButtonReleased = event.buttons === 0
    if (isButtonReleased) return endPress(event)
    if (!event.isPrimary) return
    // The positions of touches can have fractions of a pixel.
    const distance = Math.trunc(event.pageX - lastX)
    const canStillBeTap = !hasDragged && Math.abs(distance) <= tapTolerance(event)
    if (distance === 0 || canStillBeTap) return
    if (!hasDragged) slider.stop()
    hasDragged = true
    lastX += distance
    slider.moveTo(slider.offset() + distance)
  }

  function endPress(event: PointerEvent) {
    if (!event.isPrimary) return
    pressListeners.abort()
    const offsetWithoutGap = clampOffset(slider.offset(), widthsOf(strip))
    if (hasDragged && offsetWithoutGap !== slider.offset()) slider.slideTo(offsetWithoutGap, easeOutExpo)
  }

  strip.addEventListener('pointerdown', startPress, { signal })
  signal.addEventListener('abort', () => pressListeners.abort())
  return () => hasDragged
}

/** Raises `itemClick` for clicks on an item, except for the click that the browser sends at the end of a drag. */
function raiseItemClicks(strip: HTMLElement, wasDragged: () => boolean, signal: AbortSignal): void {
  const onClick = (event: MouseEvent) => {
    const item = (event.target as Element).closest('[data-role="locationPathItem"]')
    const isFromKeyboard = event.detail === 0
    if (item && (isFromKeyboard || !wasDragged())) raise(item, 'itemClick', null)
  }
  strip.addEventListener('click', onClick, { signal })
}

/** Slides an item into view when it gets the focus by keyboard. */
function followKeyboardFocus(strip: HTMLElement, slider: Slider, signal: AbortSignal): void {
  const onFocus = ({ target }: FocusEvent) => {
    const item = target as HTMLElement
    if (!item.matches(':focus-visible')) return
    slider.slideTo(clampOffset(-item.offsetLeft, widthsOf(strip)), easeInOut)
  }
  strip.addEventListener('focusin', onFocus, { signal })
}

/** Slides to the end of the row when the strip's size changes, or when the strip returns to the document. */
function followResizes(strip: HTMLElement, signal: AbortSignal): void {
  const resizes = new ResizeObserver(() => slideToEnd(strip))
  resizes.observe(strip)
  signal.addEventListener('abort', () => resizes.disconnect())
}

export const locationPath = registerComponent(
  'locationPath',
  {
    init(strip) {
      const row = div('items')
      // If the strip was destroyed before, it still has its previous row.
      rowOf(strip)?.remove()
      strip.append(row)
      initState(strip, signal => {
        const slider = createSlider(row)
        const wasDragged = enableDragging(strip, slider, signal)
        raiseItemClicks(strip, wasDragged, signal)
        followKeyboardFocus(strip, slider, signal)
        followResizes(strip, signal)
        signal.addEventListener('abort', () => slider.stop())
        return { slider, loads: trackLoads() }
      })
    },
    updateItemsMargin: slideToEnd,
    /**
     * Loads the path again if that has failed. The strip has no room for an error message with a button, so the app
     * calls this when the user returns to the page.
     */
    readMissing: strip => stateOf(strip).retryLoad?.(),
  },
  { hasItems: strip => (rowOf(strip)?.childElementCount ?? 0) > 0 },
)

/** Call this before loading a path. The strip's earlier loads become outdated. */
export function startPathLoad(strip: Element): Load {
  const state = stateOf(strip)
  state.retryLoad = undefined
  return state.loads.start()
}

/** Call this before showing a path that needn't be loaded. The responses to earlier requests are then ignored. */
export function ignorePathLoads(strip: Element): void {
  const state = stateOf(strip)
  state.retryLoad = undefined
  state.loads.ignoreAll()
}

/** Call this when the breadcrumbs couldn't be loaded. The component's method `readMissing` calls `retryLoad` later. */
export function setPathRetry(strip: Element, retryLoad: () => void): void {
  stateOf(strip).retryLoad = retryLoad
}
