/**
 * Where a breadcrumb's row stands under its strip. The offset is the row's left margin: 0 shows its first item, and the
 * more it falls below, the later the items in view.
 */
export interface Widths {
  strip: number
  row: number
}

/** With this offset the last item ends at the strip's right edge; a row that fits starts at the left one. */
export function endOffset({ strip, row }: Widths): number {
  return Math.min(0, strip - row)
}

/** The nearest offset at which the row leaves no gap at either end. */
export function nearestOffset(offset: number, widths: Widths): number {
  return Math.min(0, Math.max(offset, endOffset(widths)))
}

/** A row's speed on its way: the part of the way that is done after a part of the time. */
export type Curve = (time: number) => number

export const easeInOut: Curve = time => 0.5 - Math.cos(Math.PI * time) / 2
export const easeOutExpo: Curve = time => 1 - 2 ** (-10 * time)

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
      const time = matchMedia('(prefers-reduced-motion: reduce)').matches ? 1 : slideTime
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
