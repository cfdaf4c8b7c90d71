/**
 * Shows only those texts of a drawing that are large enough to read and in the visible area. If thousands of texts were
 * shown, the drawing would be slow to move, because the browser lays out each text again for every frame.
 */
import type { Point } from '../../catalogue/records.ts'

/** The smallest height in pixels at which the names of rooms and the labels of selected furniture are shown. */
const minHeightOfImportantTexts = 8
/** The smallest height in pixels at which the labels of furniture that isn't selected are shown. */
const minHeightOfOtherTexts = 11
/** The farthest that a text can extend from its position, in units of the drawing's group. */
const maxTextExtent = 5

/** The part of a drawing that the user sees, in the coordinates of the drawing's group. */
export interface VisibleArea {
  readonly min: Point
  readonly max: Point
  readonly pixelsPerUnit: number
}

/** A text on the drawing. Its position and its height are in its own coordinates. */
interface NewText {
  readonly element: SVGTextElement
  readonly position: Point
  readonly height: number
  /** Converts the text's coordinates to those of the drawing's group. */
  readonly matrixToDrawingGroup: DOMMatrix
  readonly isRoomName?: boolean
}

/** A text whose position and height are in the coordinates of the drawing's group. */
interface PlacedText {
  readonly element: SVGTextElement
  readonly position: Point
  readonly height: number
  readonly isRoomName: boolean
  legibilityClass: LegibilityClass | undefined
}

/**
 * The CSS class that makes a text visible. `legible` always shows the text, and `legibleIfSelected` only while the
 * text's furniture is selected. Hidden texts have neither class.
 */
type LegibilityClass = 'legible' | 'legibleIfSelected'

export class DrawingTexts {
  readonly #texts: PlacedText[] = []
  #visibleArea: VisibleArea | undefined

  add({ element, position, height, matrixToDrawingGroup, isRoomName = false }: NewText): void {
    const { x, y } = matrixToDrawingGroup.transformPoint(position)
    const verticalScale = Math.hypot(matrixToDrawingGroup.c, matrixToDrawingGroup.d)
    const text: PlacedText = {
      element,
      position: { x, y },
      height: height * verticalScale,
      isRoomName,
      legibilityClass: undefined,
    }
    this.#texts.push(text)
    this.#updateClass(text)
  }

  setVisibleArea(visibleArea: VisibleArea): void {
    this.#visibleArea = visibleArea
    for (const text of this.#texts) this.#updateClass(text)
  }

  #updateClass(text: PlacedText): void {
    const newClass = this.#visibleArea && legibilityClassFor(text, this.#visibleArea)
    const previousClass = text.legibilityClass
    if (newClass === previousClass) return
    if (previousClass) text.element.classList.remove(previousClass)
    if (newClass) text.element.classList.add(newClass)
    text.legibilityClass = newClass
  }
}

/** Returns the class that a text needs in this view, or undefined if the text isn't shown. */
function legibilityClassFor(text: PlacedText, { min, max, pixelsPerUnit }: VisibleArea): LegibilityClass | undefined {
  const { position, isRoomName } = text
  const heightInPixels = text.height * pixelsPerUnit
  const isInVisibleColumn = position.x > min.x - maxTextExtent && position.x < max.x + maxTextExtent
  const isInVisibleRow = position.y > min.y - maxTextExtent && position.y < max.y + maxTextExtent
  const isTooSmall = heightInPixels < minHeightOfImportantTexts
  if (!isInVisibleColumn || !isInVisibleRow || isTooSmall) return undefined
  return isRoomName || heightInPixels >= minHeightOfOtherTexts ? 'legible' : 'legibleIfSelected'
}
