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

  const offset = () => Math.trunc(Number.parseFloat(row.style.marginLeft) || 0)

  function moveTo(newOffset: number) {
    row.style.marginLeft = `${newOffset}px`
  }

  function slideTo(target: number, easing: Easing) {
    const isSliding = animationFrame !== undefined
    if (isSliding) pendingSlide = () => slideTo(target, easing)
    else startSlide(target, easing)
  }

  function startSlide(target: number, easing: Easing) {
    const startOffset = offset()
    const duration = prefersReducedMotion() ? 1 : slideDuration
    let startTime: number | undefined

    function drawFrame(time: number) {
      startTime ??= time
      const progress = (time - startTime) / duration
      if (progress < 1) {
        moveTo(startOffset + (target - startOffset) * easing(progress))
        animationFrame = requestAnimationFrame(drawFrame)
      } else {
        moveTo(target)
        animationFrame = undefined
        startPendingSlide()
      }
    }

    animationFrame = requestAnimationFrame(drawFrame)
  }

  function startPendingSlide() {
    const startNextSlide = pendingSlide
    pendingSlide = undefined
    startNextSlide?.()
  }

  function stop() {
    if (animationFrame !== undefined) cancelAnimationFrame(animationFrame)
    animationFrame = undefined
    pendingSlide = undefined
  }

  return { offset, moveTo, slideTo, stop }
}
