/**
 * Moves a drawing under the finger, the mouse and the wheel. The view is held in the drawing alone: gestures change the
 * matrix of its group, and what frames a place changes the view box as well. Nothing is delayed or animated.
 */
import type { Point } from '../../catalogue/records.ts'
import type { Sight } from './legibleTexts.ts'
import { matrixOf, matrixWithinGroup } from './matrices.ts'

/** The drawing, and the group in it that holds all that moves. */
export interface Drawing {
  readonly svg: SVGSVGElement
  readonly group: SVGGraphicsElement
}

interface View {
  readonly viewBox: string | null
  readonly matrix: DOMMatrix
  /** From the coordinates of the group to the drawing's, also where it stands in other groups. */
  readonly toDrawing: DOMMatrix
}

export class PanZoom {
  readonly #findDrawing: () => Drawing | undefined
  readonly #onView: (sight: Sight) => void
  #loaded: View | undefined
  /** Ends when the mouse button is released. */
  #mouseDrag: AbortController | undefined
  /** Where the drag was last, in the coordinates in which the group stands; absent until its first move. */
  #dragged: Point | undefined
  /** How far apart the fingers of the pinch were last, in pixels; absent until their first move. */
  #pinched: number | undefined
  #hasMoved = false
  #hasZoomed = false

  /** `onView` is told what is in sight, whenever that has changed. */
  constructor(findDrawing: () => Drawing | undefined, onView: (sight: Sight) => void) {
    this.#findDrawing = findDrawing
    this.#onView = onView
  }

  /** Whether the click that comes now only ends a drag or a pinch. */
  get isGesture(): boolean {
    return this.#hasMoved || this.#hasZoomed
  }

  follow(area: HTMLElement, life: AbortSignal): void {
    area.addEventListener('touchstart', () => this.#forgetGesture(), { signal: life, passive: true })
    area.addEventListener('touchmove', event => this.#touch(event), { signal: life, passive: false })
    area.addEventListener('mousedown', () => this.#startMouseDrag(), { signal: life })
    area.addEventListener('wheel', event => this.#turnWheel(event), { signal: life, passive: false })
    life.addEventListener('abort', () => this.#mouseDrag?.abort())
  }

  /** Another drawing comes: the gestures of the last one end. */
  leaveDrawing(): void {
    this.#mouseDrag?.abort()
    this.#forgetGesture()
    this.#loaded = undefined
  }

  /** The new drawing is there; `fitBest` comes back to the view that it has now. */
  enterDrawing(): void {
    const drawing = this.#findDrawing()
    if (!drawing) return
    const { svg, group } = drawing
    const matrix = matrixOf(group)
    const toDrawing = matrixWithinGroup(group.parentElement!).multiply(matrix)
    this.#loaded = { viewBox: svg.getAttribute('viewBox'), matrix, toDrawing }
    this.measure()
  }

  /** The view or its area has another size. */
  measure(): void {
    const view = this.#readView()
    if (view) this.#onView(sightOf(view))
  }

  fitBest(): void {
    if (this.#loaded) this.#show(this.#loaded.viewBox)
  }

  /** Whether what stands in the group by this matrix is seen as in a mirror. */
  isMirrored(matrix: DOMMatrix): boolean {
    const { a, b, c, d } = this.#asLoaded(matrix)
    return a * d < b * c
  }

  /** Shows a shape in the middle third. */
  frame(shape: SVGGraphicsElement): void {
    const { from, to } = spanOf(shape.getBBox(), this.#asLoaded(matrixWithinGroup(shape)))
    const [width, height] = [to.x - from.x, to.y - from.y]
    // Something flat is framed as a square: a view without an area would show nothing.
    const [across, down] = [width || height, height || width]
    const [x, y] = [from.x + width / 2 - 1.5 * across, from.y + height / 2 - 1.5 * down]
    if (across) this.#show([x, y, 3 * across, 3 * down].join(' '))
  }

  /** Goes on from the group's coordinates to the drawing's. */
  #asLoaded(matrix: DOMMatrix): DOMMatrix {
    return this.#loaded?.toDrawing.multiply(matrix) ?? matrix
  }

  #show(viewBox: string | null): void {
    const drawing = this.#findDrawing()
    if (!drawing || !this.#loaded) return
    setTransformMatrix(drawing.group, this.#loaded.matrix)
    if (viewBox === null) drawing.svg.removeAttribute('viewBox')
    else drawing.svg.setAttribute('viewBox', viewBox)
    this.measure()
  }

  #forgetGesture(): void {
    this.#forgetDrag()
    this.#forgetPinch()
  }

  #forgetDrag(): void {
    this.#dragged = undefined
    this.#hasMoved = false
  }

  #forgetPinch(): void {
    this.#pinched = undefined
    this.#hasZoomed = false
  }

  /** Fingers outside the area count as well. */
  #touch(event: TouchEvent): void {
    event.preventDefault()
    event.stopImmediatePropagation()
    const [first, second, third] = event.touches
    if (!first || third) return
    if (second) {
      this.#forgetDrag()
      this.#pinch(first, second)
    } else {
      this.#forgetPinch()
      this.#drag(first)
    }
  }

  /** The mouse drags on, and lets go, wherever it is. */
  #startMouseDrag(): void {
    this.#forgetDrag()
    this.#mouseDrag?.abort()
    const drag = new AbortController()
    this.#mouseDrag = drag
    const { signal } = drag
    const move = (event: MouseEvent) => {
      // The end of a press can be lost to a menu or another window.
      if (event.buttons === 0) drag.abort()
      else this.#drag(event)
    }
    window.addEventListener('mousemove', move, { signal })
    window.addEventListener('mouseup', () => drag.abort(), { signal })
  }

  #drag(pointer: Pointer): void {
    const view = this.#readView()
    if (!view) return
    const point = pointOf(pointer).matrixTransform(view.fromScreen)
    const last = this.#dragged
    this.#dragged = point
    if (!last || (point.x === last.x && point.y === last.y)) return
    const { a, b, c, d, e, f } = view.matrix
    this.#hasMoved = true
    this.#move(view, new DOMMatrix([a, b, c, d, e + point.x - last.x, f + point.y - last.y]))
  }

  #pinch(first: Pointer, second: Pointer): void {
    const distance = Math.hypot(first.clientX - second.clientX, first.clientY - second.clientY)
    // Fingers in one place would shrink the drawing to nothing, for good.
    if (distance === 0) return
    const last = this.#pinched
    this.#pinched = distance
    if (last === undefined || last === distance) return
    this.#hasZoomed = true
    const middle = {
      clientX: (first.clientX + second.clientX) / 2,
      clientY: (first.clientY + second.clientY) / 2,
    }
    this.#scale(middle, distance / last)
  }

  /** Only the direction counts, however far the wheel is turned. */
  #turnWheel(event: WheelEvent): void {
    event.preventDefault()
    if (event.deltaY !== 0) this.#scale(event, event.deltaY < 0 ? 1.1 : 0.9)
  }

  /** What lies under the pointer stays there. */
  #scale(pointer: Pointer, factor: number): void {
    const view = this.#readView()
    if (!view) return
    const { a, b, c, d, e, f } = view.matrix
    const { x, y } = pointOf(pointer).matrixTransform(view.fromScreen)
    const grown = [a, b, c, d].map(part => part * factor)
    this.#move(view, new DOMMatrix([...grown, x + (e - x) * factor, y + (f - y) * factor]))
  }

  #move(view: OpenView, matrix: DOMMatrix): void {
    setTransformMatrix(view.group, matrix)
    this.#onView(sightOf({ ...view, matrix }))
  }

  /** All that has to be read before anything is written: in between the browser would lay the drawing out anew. */
  #readView(): OpenView | undefined {
    const drawing = this.#findDrawing()
    const screen = (drawing?.group.parentElement as SVGGraphicsElement | undefined)?.getScreenCTM()
    if (!drawing || !screen) return undefined
    const { group, svg } = drawing
    const box = svg.getBoundingClientRect()
    return { group, box, matrix: matrixOf(group), fromScreen: DOMMatrix.fromMatrix(screen.inverse()) }
  }
}

interface OpenView {
  readonly group: SVGGraphicsElement
  /** Where the drawing stands on the screen. */
  readonly box: DOMRect
  /** Of the group in the drawing. */
  readonly matrix: DOMMatrix
  /** To the coordinates in which the group stands: the drawing's, or those of a group around it. */
  readonly fromScreen: DOMMatrix
}

function sightOf({ box, matrix, fromScreen }: OpenView): Sight {
  const toGroup = matrix.inverse().multiply(fromScreen)
  return { ...spanOf(box, toGroup), pixelsPerUnit: 1 / Math.hypot(toGroup.a, toGroup.b) }
}

/** A place on the screen, as touches and mice both tell it. */
interface Pointer {
  readonly clientX: number
  readonly clientY: number
}

const pointOf = ({ clientX, clientY }: Pointer) => new DOMPoint(clientX, clientY)

function setTransformMatrix(element: Element, { a, b, c, d, e, f }: DOMMatrix): void {
  element.setAttribute('transform', `matrix(${[a, b, c, d, e, f]})`)
}

/** How far a box reaches in other coordinates, in which it may be turned. */
function spanOf({ x, y, width, height }: DOMRect, matrix: DOMMatrix) {
  const corners = [
    [x, y],
    [x + width, y],
    [x + width, y + height],
    [x, y + height],
  ].map(([x, y]) => new DOMPoint(x, y).matrixTransform(matrix))
  const xs = corners.map(corner => corner.x)
  const ys = corners.map(corner => corner.y)
  return { from: { x: Math.min(...xs), y: Math.min(...ys) }, to: { x: Math.max(...xs), y: Math.max(...ys) } }
}
