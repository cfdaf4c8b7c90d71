/**
 * Where a breadcrumb's row stands under its strip. The offset is the row's left margin: 0 shows the row's start, and a
 * negative one what comes later.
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
