/**
 * Calculates the free space around a floor in 2D, so that the buttons at the bottom of the view don't cover the floor.
 */

import type { Size } from '../core/cameraPose.ts'

/** The free space on each side of a floor that fills the view, as a fraction of the floor's size. */
export const fitMargin = 0.05

const noPadding = { below: 0, above: 0 }

/**
 * Returns how many metres of free space to add below and above a floor before the camera is fitted to it. The floor
 * then ends directly above the buttons, and the rest of the view is free above it.
 */
export function calculateFloorPadding(
  floor: { x: number; y: number },
  view: Size,
  buttonsHeight: number,
): { below: number; above: number } {
  const marginFactor = 1 + 2 * fitMargin
  const pixelsPerMetre = Math.min(view.width / floor.x, view.height / floor.y) / marginFactor
  const pixelsBelowFloor = (view.height - floor.y * pixelsPerMetre) / 2
  const isClearOfButtons = pixelsBelowFloor >= buttonsHeight
  if (isClearOfButtons) return noPadding

  const below = calculatePaddingBelow(floor, view, buttonsHeight, marginFactor)
  const fitsIntoView = Number.isFinite(below) && below > 0
  if (!fitsIntoView) return noPadding

  const visibleHeight = (floor.x * view.height) / view.width
  return { below, above: Math.max(visibleHeight - floor.y - below, 0) }
}

/** Converts the height of the buttons to metres. The scale is that of a floor that fills the view with this padding. */
function calculatePaddingBelow(
  floor: { x: number; y: number },
  view: Size,
  buttonsHeight: number,
  marginFactor: number,
): number {
  const paddingIfWidthLimitsScale = (marginFactor * floor.x * buttonsHeight) / view.width
  const paddingIfHeightLimitsScale =
    (marginFactor * floor.y * buttonsHeight) / (view.height - marginFactor * buttonsHeight)
  return Math.max(paddingIfWidthLimitsScale, paddingIfHeightLimitsScale)
}
