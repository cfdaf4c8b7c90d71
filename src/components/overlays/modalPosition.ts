/**
 * Calculates and sets the position of a modal's window. The window opens in the middle of the screen. When it is open,
 * it gets fixed coordinates: it moves only if the user drags it, or if the viewport becomes too small for its position.
 */

export interface Size {
  width: number
  height: number
}

/** How far the window has to move, in pixels. */
export interface Offset {
  x: number
  y: number
}

type Edges = Pick<DOMRect, 'left' | 'top' | 'right' | 'bottom'>

/** How much of the header or other handle stays visible, in pixels, so that the user can drag the window back. */
const visibleHandleLength = 20

/**
 * Returns the space for a modal's window. This is the viewport without the borders of the modal's element, which keep
 * the window away from a phone's notch.
 */
export const viewportSize = ({ clientWidth, clientHeight }: Element): Size => ({
  width: clientWidth,
  height: clientHeight,
})

/**
 * Returns the position of a window's drag handle, measured from the inner edge of the modal's borders. The result can
 * be compared with `viewportSize`, which doesn't include the borders either.
 */
export function edgesWithinBorders({ clientLeft, clientTop }: Element, handle: Element): Edges {
  const { left, top, right, bottom } = handle.getBoundingClientRect()
  return { left: left - clientLeft, top: top - clientTop, right: right - clientLeft, bottom: bottom - clientTop }
}

/** Returns the element's position in the layout, which a running animation doesn't change. */
export function layoutEdges({ offsetLeft, offsetTop, offsetWidth, offsetHeight }: HTMLElement): Edges {
  return { left: offsetLeft, top: offsetTop, right: offsetLeft + offsetWidth, bottom: offsetTop + offsetHeight }
}

/** Returns how far to move a window whose handle has left the viewport, so that the user can drag it again. */
export function offsetIntoReach(handle: Edges, viewport: Size): Offset {
  return {
    x: axisOffsetIntoReach(handle.left, handle.right, viewport.width),
    y: axisOffsetIntoReach(handle.top, handle.bottom, viewport.height),
  }
}

function axisOffsetIntoReach(handleStart: number, handleEnd: number, viewportLength: number): number {
  const latestStart = viewportLength - visibleHandleLength
  const earliestEnd = visibleHandleLength
  if (handleStart > latestStart) return latestStart - handleStart
  if (handleEnd < earliestEnd) return earliestEnd - handleEnd
  return 0
}

/**
 * Returns how far to move a window after the viewport has changed its size, for example because a phone was turned. A
 * window that was fully visible remains fully visible, because users of a touch screen can't drag it. If the window is
 * too large for that, its upper left corner remains visible.
 */
export function offsetIntoView(box: Edges, previousViewport: Size, viewport: Size): Offset {
  return {
    x: axisOffsetIntoView(box.left, box.right, previousViewport.width, viewport.width),
    y: axisOffsetIntoView(box.top, box.bottom, previousViewport.height, viewport.height),
  }
}

function axisOffsetIntoView(start: number, end: number, previousLength: number, viewportLength: number): number {
  const wasFullyVisible = start >= 0 && end <= previousLength
  if (!wasFullyVisible) return 0
  const hiddenLength = Math.max(end - viewportLength, 0)
  return -Math.min(hiddenLength, start)
}

/** Gives the window's box fixed coordinates and a fixed size in pixels, unless it already has them. */
export function switchToPixelCoordinates(box: HTMLElement): void {
  const hasPixelCoordinates = box.style.right === 'auto'
  if (hasPixelCoordinates) return
  const { width, height } = getComputedStyle(box)
  const { offsetLeft, offsetTop } = box
  Object.assign(box.style, {
    left: `${offsetLeft}px`,
    top: `${offsetTop}px`,
    right: 'auto',
    bottom: 'auto',
    margin: '0',
    width,
    height,
    maxWidth: '100%',
    maxHeight: '100%',
  })
}

export function moveBy(box: HTMLElement, offset: Offset): void {
  if (offset.x === 0 && offset.y === 0) return
  switchToPixelCoordinates(box)
  box.style.left = `${Number.parseFloat(box.style.left) + offset.x}px`
  box.style.top = `${Number.parseFloat(box.style.top) + offset.y}px`
}
