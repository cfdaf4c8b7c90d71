/** What a fitted box has to spare on each side, as a share of it. */
export const margin = 0.05

const none = { below: 0, above: 0 }

/**
 * How much farther a floor's box has to reach, so that this many pixels below the floor stay free once the box is fitted
 * into the view. All the height that is left then lies above the floor, where there is a button too. Nothing where the
 * pixels are free anyway.
 */
export function spaceAround(
  box: { x: number; y: number },
  view: { width: number; height: number },
  pixels: number,
): { below: number; above: number } {
  const share = 1 + 2 * margin
  const metre = Math.min(view.width / box.x, view.height / box.y) / share
  if ((view.height - box.y * metre) / 2 >= pixels) return none
  const byWidth = (share * box.x * pixels) / view.width
  const byHeight = (share * box.y * pixels) / (view.height - share * pixels)
  const below = Math.max(byWidth, byHeight)
  if (!Number.isFinite(below) || below <= 0) return none
  return { below, above: Math.max((box.x * view.height) / view.width - box.y - below, 0) }
}
