/**
 * Where a modal's window stands. It opens in the middle, is pinned there in pixels, and from then on is moved: by a drag,
 * or by a viewport that has shrunk.
 */
export interface Size {
  width: number
  height: number
}

type Edges = Pick<DOMRect, 'left' | 'top' | 'right' | 'bottom'>

/** What stays in sight of the handle: enough to drag the window back. */
const reach = 20

/** The modal covers the viewport. Its borders keep out of what the phone has for itself. */
export const viewportSize = ({ clientWidth, clientHeight }: Element): Size => ({
  width: clientWidth,
  height: clientHeight,
})

/** Where the layout has the element, whatever an animation makes of it at the moment. */
export function layoutEdges({ offsetLeft, offsetTop, offsetWidth, offsetHeight }: HTMLElement): Edges {
  return { left: offsetLeft, top: offsetTop, right: offsetLeft + offsetWidth, bottom: offsetTop + offsetHeight }
}

/** How far the window has to move so that its handle can be reached. */
export function shiftIntoReach({ left, top, right, bottom }: Edges, { width, height }: Size): [number, number] {
  const along = (start: number, end: number, size: number) =>
    Math.min(size - reach - start, 0) + Math.max(reach - end, 0)
  return [along(left, right, width), along(top, bottom, height)]
}

/**
 * How far a window has to move when the viewport changes. One that lay wholly in sight stays so: fingers can't drag it
 * back. One that has become too large begins at the edge.
 */
export function shiftIntoSight({ left, top, right, bottom }: Edges, former: Size, now: Size): [number, number] {
  const along = (start: number, end: number, formerSize: number, size: number) =>
    start < 0 || end > formerSize ? 0 : Math.max(Math.min(size - end, 0), -start)
  return [along(left, right, former.width, now.width), along(top, bottom, former.height, now.height)]
}

/** Gives a window its place and size in pixels, once. */
export function pin(box: HTMLElement): void {
  if (box.style.right === 'auto') return
  const { width, height } = getComputedStyle(box)
  const { offsetLeft, offsetTop } = box
  Object.assign(box.style, {
    left: `${offsetLeft}px`,
    top: `${offsetTop}px`,
    right: 'auto',
    bottom: 'auto',
    margin: '0',
  })
  Object.assign(box.style, { width, height, maxWidth: '100%', maxHeight: '100%' })
}

export function moveBy(box: HTMLElement, [x, y]: readonly [number, number]): void {
  if (x === 0 && y === 0) return
  pin(box)
  box.style.left = `${Number.parseFloat(box.style.left) + x}px`
  box.style.top = `${Number.parseFloat(box.style.top) + y}px`
}
