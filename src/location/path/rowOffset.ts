/**
 * Calculates the offset of a row of breadcrumbs within its strip, the visible part. The offset is the row's left
 * margin: 0 shows the start of the row, and negative offsets show later items.
 */

export interface Widths {
  strip: number
  row: number
}

/** Returns the offset at which the last item ends at the strip's right edge, or 0 if the whole row fits. */
export function endOffset({ strip, row }: Widths): number {
  return Math.min(0, strip - row)
}

/** Returns the nearest offset at which the row leaves no gap at either end of the strip. */
export function clampOffset(offset: number, widths: Widths): number {
  return Math.min(0, Math.max(offset, endOffset(widths)))
}

/** Converts the elapsed fraction of an animation's duration to the fraction of its distance. Both go from 0 to 1. */
export type Easing = (time: number) => number

export const easeInOut: Easing = time => 0.5 - Math.cos(Math.PI * time) / 2
export const easeOutExpo: Easing = time => 1 - 2 ** (-10 * time)
