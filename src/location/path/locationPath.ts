/**
 * The path in a page's header: a row of items, the root first and the place where the user stands last. The strip keeps
 * the end of its row in view, lets the user drag it sideways, and tells a tap from a drag. What the items stand for is
 * the business of the paths that fill it (`entityPaths.ts`).
 */
import './locationPath.css'
import { childWithClass, div } from '../../components/elements.ts'
import { registerComponent } from '../../core/component.ts'
import { raise } from '../../core/events.ts'
import { kept } from '../../core/kept.ts'
import { type Latest, latest } from '../../core/latest.ts'
import { easeInOut, easeOutExpo, endOffset, nearestOffset, type Widths } from '../rowOffset.ts'
import { type Slider, sliderOf } from '../rowSlider.ts'

interface Strip {
  slider: Slider
  loads: Latest
  /** Looks up again what the strip should show, and could not be read. */
  readMissing?: (() => void) | undefined
}

const { start, of } = kept<Strip>('locationPath')

export const rowOf = (strip: Element) => childWithClass(strip, 'items')

/**
 * How far a press may go and still be a tap, in pixels. A mouse drags from the first pixel on, but no finger holds still
 * to the pixel.
 */
const roomToTap = (event: PointerEvent) => (event.pointerType === 'touch' ? 10 : 0)

const widthOf = (element: Element | null) => element?.getBoundingClientRect().width ?? 0
const widthsOf = (strip: Element): Widths => ({ strip: widthOf(strip), row: widthOf(rowOf(strip)) })

/** Brings the row's end into view. A strip outside the document has no width: it follows when its header is back. */
function updateItemsMargin(strip: HTMLElement): void {
  const widths = widthsOf(strip)
  if (widths.strip === 0) return
  strip.classList.toggle('goesOn', widths.row > widths.strip)
  of(strip).slider.slideTo(endOffset(widths), easeInOut)
}

/** Lets the row follow the finger or the mouse, wherever it goes; answers whether the last press has moved the row. */
function followPointer(strip: HTMLElement, slider: Slider, life: AbortSignal): () => boolean {
  let moved = false
  let gesture = new AbortController()

  function press(event: PointerEvent) {
    if (!event.isPrimary) return
    moved = false
    let lastX = event.pageX
    gesture.abort()
    gesture = new AbortController()
    const { signal } = gesture

    function move(event: PointerEvent) {
      // The end of a press can be lost to a menu or another window.
      if (event.buttons === 0) return release(event)
      // Touches are told in fractions of a pixel.
      const way = Math.trunc(event.pageX - lastX)
      if (!event.isPrimary || way === 0 || (!moved && Math.abs(way) <= roomToTap(event))) return
      if (!moved) slider.stop()
      moved = true
      lastX += way
      slider.moveTo(slider.offset() + way)
    }
    function release(event: PointerEvent) {
      if (!event.isPrimary) return
      gesture.abort()
      const target = nearestOffset(slider.offset(), widthsOf(strip))
      if (moved && target !== slider.offset()) slider.slideTo(target, easeOutExpo)
    }
    window.addEventListener('pointermove', move, { signal })
    window.addEventListener('pointerup', release, { signal })
    window.addEventListener('pointercancel', release, { signal })
  }

  strip.addEventListener('pointerdown', press, { signal: life })
  life.addEventListener('abort', () => gesture.abort())
  return () => moved
}

export const locationPath = registerComponent(
  'locationPath',
  {
    init(element) {
      const row = div('items')
      // Of a strip that was destroyed.
      rowOf(element)?.remove()
      element.append(row)
      start(element, life => {
        const slider = sliderOf(row)
        const wasMoved = followPointer(element, slider, life)
        element.addEventListener(
          'click',
          event => {
            const item = (event.target as Element).closest('[data-role="locationPathItem"]')
            const isFromKeyboard = event.detail === 0
            if (item && (isFromKeyboard || !wasMoved())) raise(item, 'itemClick', null)
          },
          { signal: life },
        )

        // Whoever moves through the page by keyboard sees the item that they are at.
        element.addEventListener(
          'focusin',
          ({ target }) => {
            const item = target as HTMLElement
            if (!item.matches(':focus-visible')) return
            slider.slideTo(nearestOffset(-item.offsetLeft, widthsOf(element)), easeInOut)
          },
          { signal: life },
        )

        // Tells of the window's changes once a frame, and of a strip that is back in the document with its header.
        const resizes = new ResizeObserver(() => updateItemsMargin(element))
        resizes.observe(element)
        life.addEventListener('abort', () => {
          resizes.disconnect()
          slider.stop()
        })
        return { slider, loads: latest() }
      })
    },
    updateItemsMargin,
    /** A strip has no room to tell of a failure. It asks again when the user comes back. */
    readMissing: strip => of(strip).readMissing?.(),
  },
  { hasItems: strip => (rowOf(strip)?.childElementCount ?? 0) > 0 },
)

/** Starts a look-up for the strip; the answer tells, at any later moment, whether it is still the newest. */
export function startPathLoad(strip: Element): () => boolean {
  of(strip).readMissing = undefined
  return of(strip).loads.start()
}

/** The strip's newest look-up has failed. */
export function failPathLoad(strip: Element, again: () => void): void {
  of(strip).readMissing = again
}
