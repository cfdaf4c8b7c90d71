/** The colours of generated images, and a function that mixes them. */

/** Red, green and blue, from 0 to 255. */
export type Color = readonly [red: number, green: number, blue: number]

/**
 * Returns a colour between the two. With the fraction 0 or less, it is the first one; with 1 or more, the second one.
 */
export function mixColors(first: Color, second: Color, fraction: number): Color {
  if (fraction <= 0) return first
  if (fraction >= 1) return second
  const mixChannel = (channel: 0 | 1 | 2) => Math.round(first[channel] + (second[channel] - first[channel]) * fraction)
  return [mixChannel(0), mixChannel(1), mixChannel(2)]
}
