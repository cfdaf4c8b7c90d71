/**
 * Lets the user move and zoom a drawing with fingers, the mouse and the wheel. The drawing itself stores the current
 * view, so that scripts can read it: gestures change the transform of the drawing's group, and zooming to a shape also
 * changes the view box. Each change is visible at once, without an animation.
 */
import type { Point } from '../../catalogue/records.ts'
import { findDrawing } from './drawing.ts'
import type { VisibleArea } from './drawingTexts.ts'
import { getMatrixToDrawingGroup, getMatrixToSvg, readTransform } from './transforms.ts'

/** What the drawing showed before the first gesture. */
interface InitialView {
  readonly viewBox: string | null
  readonly groupTransform: DOMMatrix
  /** Converts the group's coordinates to those of the whole drawing. */
  readonly groupToSvg: DOMMatrix
}

/** The current view, read from the page before a gesture changes the drawing. */
interface CurrentView {
  readonly group: SVGGraphicsElement
  readonly groupTransform: DOMMatrix
  /** Where the drawing is on the screen. */
  readonly screenArea: DOMRect
  /**
   * Converts coordinates of the screen to those of the group's parent element. `groupTransform` is also relative to
   * that element.
   */
  readonly screenToParent: DOMMatrix
}

/** A touch or a mouse event. */
type Pointer = Pick<MouseEvent, 'clientX' | 'clientY'>

export class PanZoom {
  readonly #onVisibleAreaChange: (visibleArea: VisibleArea) => void
  #initialView: InitialView | undefined
  /** Aborted when the mouse button is released. */
  #mouseDrag: AbortController | undefined
  /** The last point of a drag, in the coordinates of the group's parent. Undefined before the first move. */
  #lastDragPoint: Point | undefined
  /** The last distance between two fingers in pixels. Undefined before their first move. */
  #lastFingerDistance: number | undefined
  #hasDragged = false
  #hasPinched = false

  constructor(onVisibleAreaChange: (visibleArea: VisibleArea) => void) {
    this.#onVisibleAreaChange = onVisibleAreaChange
  }

  /** Whether the last press was a drag or a pinch. If so, the click that the browser sends at its end isn't a tap. */
  get wasGesture(): boolean {
    return this.#hasDragged || this.#hasPinched
  }

  listenToGestures(area: HTMLElement, signal: AbortSignal): void {
    area.addEventListener('touchstart', () => this.#resetGesture(), { signal, passive: true })
    area.addEventListener('touchmove', event => this.#onTouchMove(event), { signal, passive: false })
    area.addEventListener('mousedown', () => this.#startMouseDrag(), { signal })
    area.addEventListener('wheel', event => this.#onWheel(event), { signal, passive: false })
    signal.addEventListener('abort', () => this.#mouseDrag?.abort())
  }

  /** Call this when the drawing is removed. */
  reset(): void {
    this.#mouseDrag?.abort()
    this.#resetGesture()
    this.#initialView = undefined
  }

  /** Call this when a new drawing has been inserted. `fitBest` later returns to the view that the drawing has now. */
  storeInitialView(): void {
    const drawing = findDrawing()
    if (!drawing) return
    const { svg, group } = drawing
    this.#initialView = {
      viewBox: svg.getAttribute('viewBox'),
      groupTransform: readTransform(group),
      groupToSvg: getMatrixToSvg(group),
    }
    this.reportVisibleArea()
  }

  /** Calls `onVisibleAreaChange`. Call this when the drawing's size has changed. */
  reportVisibleArea(): void {
    const view = readCurrentView()
    if (view) this.#onVisibleAreaChange(calculateVisibleArea(view))
  }

  fitBest(): void {
    if (this.#initialView) this.#showViewBox(this.#initialView.viewBox)
  }

  /** Whether the drawing shows a text mirrored. `textToGroup` converts the text's coordinates to the group's. */
  isMirrored(textToGroup: DOMMatrix): boolean {
    const textToSvg = this.#initialView?.groupToSvg.multiply(textToGroup) ?? textToGroup
    const { a, b, c, d } = textToSvg
    return a * d < b * c
  }

  /** Shows a shape in the middle of a view that is three times as wide and as high as the shape. */
  zoomTo(shape: SVGGraphicsElement): void {
    if (!this.#initialView) return
    const shapeToSvg = this.#initialView.groupToSvg.multiply(getMatrixToDrawingGroup(shape))
    const { min, max } = boundsOf(shape.getBBox(), shapeToSvg)
    const shapeWidth = max.x - min.x
    const shapeHeight = max.y - min.y
    // A shape that is only a line counts as a square: a view without an area would show nothing.
    const viewWidth = 3 * (shapeWidth || shapeHeight)
    const viewHeight = 3 * (shapeHeight || shapeWidth)
    const isOnlyPoint = viewWidth === 0
    if (isOnlyPoint) return
    const left = (min.x + max.x - viewWidth) / 2
    const top = (min.y + max.y - viewHeight) / 2
    this.#showViewBox(`${left} ${top} ${viewWidth} ${viewHeight}`)
  }

  /** Shows only the part of the drawing in the view box. Without a view box, shows the drawing in its own size. */
  #showViewBox(viewBox: string | null): void {
    const drawing = findDrawing()
    if (!drawing || !this.#initialView) return
    const transformBeforeGestures = this.#initialView.groupTransform
    writeTransform(drawing.group, transformBeforeGestures)
    if (viewBox === null) drawing.svg.removeAttribute('viewBox')
    else drawing.svg.setAttribute('viewBox', viewBox)
    this.reportVisibleArea()
  }

  #resetGesture(): void {
    this.#resetDrag()
    this.#resetPinch()
  }

  #resetDrag(): void {
    this.#lastDragPoint = undefined
    this.#hasDragged = false
  }

  #resetPinch(): void {
    this.#lastFingerDistance = undefined
    this.#hasPinched = false
  }

  /** Drags with one finger and zooms with two. Fingers outside the drawing count, too. */
  #onTouchMove(event: TouchEvent): void {
    event.preventDefault()
    event.stopImmediatePropagation()
    const [firstFinger, secondFinger] = event.touches
    if (!firstFinger || event.touches.length > 2) return
    if (secondFinger) {
      this.#resetDrag()
      this.#pinch(firstFinger, secondFinger)
    } else {
      this.#resetPinch()
      this.#drag(firstFinger)
    }
  }

  /** Listens on the window, because the mouse may leave the area during the drag. */
  #startMouseDrag(): void {
    this.#resetDrag()
    this.#mouseDrag?.abort()
    const mouseDrag = new AbortController()
    this.#mouseDrag = mouseDrag
    const onMouseMove = (event: MouseEvent) => {
      // If the button was released over a menu or another window, this page received no event for that.
      const isButtonReleased = event.buttons === 0
      if (isButtonReleased) mouseDrag.abort()
      else this.#drag(event)
    }
    window.addEventListener('mousemove', onMouseMove, { signal: mouseDrag.signal })
    window.addEventListener('mouseup', () => mouseDrag.abort(), { signal: mouseDrag.signal })
  }

  #drag(pointer: Pointer): void {
    const view = readCurrentView()
    if (!view) return
    const point = pointOf(pointer).matrixTransform(view.screenToParent)
    const lastPoint = this.#lastDragPoint
    this.#lastDragPoint = point
    const hasMoved = lastPoint && (point.x !== lastPoint.x || point.y !== lastPoint.y)
    if (!hasMoved) return
    this.#hasDragged = true
    const { a, b, c, d, e, f } = view.groupTransform
    this.#transformGroup(view, new DOMMatrix([a, b, c, d, e + point.x - lastPoint.x, f + point.y - lastPoint.y]))
  }

  #pinch(firstFinger: Pointer, secondFinger: Pointer): void {
    const distance = Math.hypot(firstFinger.clientX - secondFinger.clientX, firstFinger.clientY - secondFinger.clientY)
    // Two fingers at the same point would scale the drawing to nothing, which no further gesture could undo.
    if (distance === 0) return
    const lastDistance = this.#lastFingerDistance
    this.#lastFingerDistance = distance
    if (lastDistance === undefined || lastDistance === distance) return
    this.#hasPinched = true
    const center = {
      clientX: (firstFinger.clientX + secondFinger.clientX) / 2,
      clientY: (firstFinger.clientY + secondFinger.clientY) / 2,
    }
    this.#scaleAround(center, distance / lastDistance)
  }

  /** Zooms by the same factor for each event, however far the wheel was turned. */
  #onWheel(event: WheelEvent): void {
    event.preventDefault()
    if (event.deltaY !== 0) this.#scaleAround(event, event.deltaY < 0 ? 1.1 : 0.9)
  }

  /** Scales the drawing. The point under the pointer remains where it is. */
  #scaleAround(pointer: Pointer, factor: number): void {
    const view = readCurrentView()
    if (!view) return
    const { x, y } = pointOf(pointer).matrixTransform(view.screenToParent)
    const { a, b, c, d, e, f } = view.groupTransform
    const scaledAxes = [a, b, c, d].map(value => value * factor)
    this.#transformGroup(view, new DOMMatrix([...scaledAxes, x + (e - x) * factor, y + (f - y) * factor]))
  }

  #transformGroup(view: CurrentView, groupTransform: DOMMatrix): void {
    writeTransform(view.group, groupTransform)
    this.#onVisibleAreaChange(calculateVisibleArea({ ...view, groupTransform }))
  }
}

/**
 * Reads everything that a gesture needs to know about the page. Call this before changing the drawing: if the page is
 * read after a change, the browser has to lay out the drawing twice.
 */
function readCurrentView(): CurrentView | undefined {
  const drawing = findDrawing()
  const parent = drawing?.group.parentElement as SVGGraphicsElement | undefined
  const parentToScreen = parent?.getScreenCTM()
  if (!drawing || !parentToScreen) return undefined
  return {
    group: drawing.group,
    groupTransform: readTransform(drawing.group),
    screenArea: drawing.svg.getBoundingClientRect(),
    screenToParent: DOMMatrix.fromMatrix(parentToScreen.inverse()),
  }
}

function calculateVisibleArea({ screenArea, groupTransform, screenToParent }: CurrentView): VisibleArea {
  const screenToGroup = groupTransform.inverse().multiply(screenToParent)
  return { ...boundsOf(screenArea, screenToGroup), pixelsPerUnit: 1 / Math.hypot(screenToGroup.a, screenToGroup.b) }
}

const pointOf = ({ clientX, clientY }: Pointer) => new DOMPoint(clientX, clientY)

function writeTransform(element: Element, { a, b, c, d, e, f }: DOMMatrix): void {
  element.setAttribute('transform', `matrix(${[a, b, c, d, e, f]})`)
}

/** Converts a rectangle with a matrix, which may also rotate it. Returns the bounds of the converted rectangle. */
function boundsOf({ x, y, width, height }: DOMRect, matrix: DOMMatrix): { min: Point; max: Point } {
  const corners = [
    new DOMPoint(x, y),
    new DOMPoint(x + width, y),
    new DOMPoint(x + width, y + height),
    new DOMPoint(x, y + height),
  ]
  const convertedCorners = corners.map(corner => corner.matrixTransform(matrix))
  const xs = convertedCorners.map(corner => corner.x)
  const ys = convertedCorners.map(corner => corner.y)
  return { min: { x: Math.min(...xs), y: Math.min(...ys) }, max: { x: Math.max(...xs), y: Math.max(...ys) } }
}
