/** Slides a row of breadcrumbs sideways within its strip. */
import { prefersReducedMotion } from '../../core/browser.ts'
import type { Easing } from './rowOffset.ts'

/** The duration of the animation, in milliseconds. */
const slideDuration = 400

export interface Slider {
  /** Returns the current offset in whole pixels. */
  offset(): number
  /** Moves the row at once. */
  moveTo(offset: number): void
  /**
   * Moves the row with an animation. If another animation is running, the new one waits for its end. Only the latest
   * waiting animation is started.
   */
  slideTo(target: number, easing: Easing): void
  /** Stops the running animation where it is, and cancels the waiting one. */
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
      if (progress >= 1) return endSlide(target)
      moveTo(startOffset + (target - startOffset) * easing(progress))
      animationFrame = requestAnimationFrame(drawFrame)
    }

    animationFrame = requestAnimationFrame(drawFrame)
  }

  function endSlide(target: number) {
    moveTo(target)
    animationFrame = undefined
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
