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
  floorInMetres: Size,
  view: Size,
  buttonsHeight: number,
): { below: number; above: number } {
  const marginFactor = 1 + 2 * fitMargin
  const viewWithinMargin = { width: view.width / marginFactor, height: view.height / marginFactor }
  const scaleWithoutPadding = scaleToFit(floorInMetres, viewWithinMargin)
  const pixelsBelowFloor = (view.height - floorInMetres.height * scaleWithoutPadding) / 2
  const isClearOfButtons = pixelsBelowFloor >= buttonsHeight
  if (isClearOfButtons) return noPadding

  const viewAboveButtons = { width: viewWithinMargin.width, height: viewWithinMargin.height - buttonsHeight }
  const pixelsPerMetre = scaleToFit(floorInMetres, viewAboveButtons)
  const hasSpaceAboveButtons = pixelsPerMetre > 0
  if (!hasSpaceAboveButtons) return noPadding
  return {
    below: buttonsHeight / pixelsPerMetre,
    above: viewAboveButtons.height / pixelsPerMetre - floorInMetres.height,
  }
}

/** Returns the pixels per metre at which the floor fills the area. */
function scaleToFit(floorInMetres: Size, area: Size): number {
  return Math.min(area.width / floorInMetres.width, area.height / floorInMetres.height)
}
