/** Moves a breadcrumb's row under its strip. */
import { wantsStillness } from '../core/browser.ts'
import type { Curve } from './rowOffset.ts'

const slideTime = 400

export interface Slider {
  /** The offset in whole pixels. */
  offset(): number
  moveTo(offset: number): void
  /** Goes there smoothly. Slides follow one another, and of those that wait only the newest counts. */
  slideTo(target: number, curve: Curve): void
  stop(): void
}

export function sliderOf(row: HTMLElement): Slider {
  let frame: number | undefined
  let waiting: (() => void) | undefined

  const slider: Slider = {
    offset: () => Math.trunc(Number.parseFloat(row.style.marginLeft) || 0),
    moveTo(offset) {
      row.style.marginLeft = `${offset}px`
    },
    slideTo(target, curve) {
      if (frame !== undefined) {
        waiting = () => slider.slideTo(target, curve)
        return
      }
      const from = slider.offset()
      const time = wantsStillness() ? 1 : slideTime
      let start: number | undefined
      frame = requestAnimationFrame(function draw(now) {
        start ??= now
        const done = (now - start) / time
        slider.moveTo(done < 1 ? from + (target - from) * curve(done) : target)
        frame = done < 1 ? requestAnimationFrame(draw) : undefined
        if (frame === undefined) startWaiting()
      })
    },
    stop() {
      if (frame !== undefined) cancelAnimationFrame(frame)
      frame = waiting = undefined
    },
  }

  function startWaiting() {
    const next = waiting
    waiting = undefined
    next?.()
  }
  return slider
}
