/** What a fitted box has to spare on each side, as a share of it. */
export const margin = 0.05

/**
 * How much lower a floor's box has to reach, so that this many pixels below the floor stay free once the box is fitted
 * into the view. Nothing where they are free anyway.
 */
export function spaceBelow(
  box: { x: number; y: number },
  view: { width: number; height: number },
  pixels: number,
): number {
  const share = 1 + 2 * margin
  const metre = Math.min(view.width / box.x, view.height / box.y) / share
  if ((view.height - box.y * metre) / 2 >= pixels) return 0
  const byWidth = (share * box.x * pixels) / view.width
  const byHeight = (share * box.y * pixels) / (view.height - share * pixels)
  const space = Math.max(byWidth, byHeight)
  return Number.isFinite(space) && space > 0 ? space : 0
}
