/** Slides a row of breadcrumbs sideways within its strip. */
import { prefersReducedMotion } from '../../core/browser.ts'
import type { Easing } from './rowOffset.ts'

/** In milliseconds. */
const slideDuration = 400

export interface Slider {
  /** Returns the current offset in whole pixels. */
  offset(): number
  /** Moves the row at once. */
  moveTo(offset: number): void
  /** Moves the row with an animation. During an animation, only the latest call is kept, and starts after it. */
  slideTo(target: number, easing: Easing): void
  /** Stops the animation where it is, and drops the next one. */
  stop(): void
}

export function createSlider(row: HTMLElement): Slider {
  let animationFrame: number | undefined
  let pendingSlide: (() => void) | undefined

  const slider: Slider = {
    offset: () => Math.trunc(Number.parseFloat(row.style.marginLeft) || 0),
    moveTo(offset) {
      row.style.marginLeft = `${offset}px`
    },
    slideTo(target, easing) {
      if (animationFrame !== undefined) {
        pendingSlide = () => slider.slideTo(target, easing)
        return
      }
      const from = slider.offset()
      const duration = prefersReducedMotion() ? 1 : slideDuration
      let startTime: number | undefined
      animationFrame = requestAnimationFrame(function draw(now) {
        startTime ??= now
        const progress = (now - startTime) / duration
        slider.moveTo(progress < 1 ? from + (target - from) * easing(progress) : target)
        animationFrame = progress < 1 ? requestAnimationFrame(draw) : undefined
        if (animationFrame === undefined) startPendingSlide()
      })
    },
    stop() {
      if (animationFrame !== undefined) cancelAnimationFrame(animationFrame)
      animationFrame = pendingSlide = undefined
    },
  }

  function startPendingSlide() {
    const startSlide = pendingSlide
    pendingSlide = undefined
    startSlide?.()
  }
  return slider
}
