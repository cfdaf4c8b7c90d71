/** Keeps a floor clear of the buttons at the bottom of the view. */

import type { Size } from '../core/cameraPose.ts'

/** The free space on each side of a floor that fills the view, as a fraction of the floor's size. */
export const fitMargin = 0.05

const noPadding = { below: 0, above: 0 }

/**
 * Returns how many metres to add below and above a floor in 2D, before it is fitted into the view. The floor then ends
 * above the buttons, and all remaining space is above the floor.
 */
export function calculateFloorPadding(
  floor: { x: number; y: number },
  view: Size,
  buttonsHeight: number,
): { below: number; above: number } {
  const sizeWithMargin = 1 + 2 * fitMargin
  const pixelsPerMetre = Math.min(view.width / floor.x, view.height / floor.y) / sizeWithMargin
  const pixelsBelowFloor = (view.height - floor.y * pixelsPerMetre) / 2
  if (pixelsBelowFloor >= buttonsHeight) return noPadding

  // The padding makes the floor higher. Afterwards, either its width or its height limits the scale.
  const paddingLimitedByWidth = (sizeWithMargin * floor.x * buttonsHeight) / view.width
  const paddingLimitedByHeight =
    (sizeWithMargin * floor.y * buttonsHeight) / (view.height - sizeWithMargin * buttonsHeight)
  const below = Math.max(paddingLimitedByWidth, paddingLimitedByHeight)
  const fitsIntoView = Number.isFinite(below) && below > 0
  if (!fitsIntoView) return noPadding

  const visibleHeight = (floor.x * view.height) / view.width
  return { below, above: Math.max(visibleHeight - floor.y - below, 0) }
}
