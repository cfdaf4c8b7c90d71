/**
 * Shows only those texts of a drawing that are large enough to read and in the visible area. With thousands of others,
 * the drawing would be slow to move, because the browser lays out each text again for every frame.
 */
import type { Point } from '../../catalogue/records.ts'

/** The smallest height in pixels at which the names of rooms and the labels of selected furniture are shown. */
const minHeightOfImportantTexts = 8
/** The smallest height in pixels at which all other labels are shown. */
const minHeightOfOtherTexts = 11
/** The farthest that a text can extend from its position, in units of the drawing's group. */
const maxTextExtent = 5

/** The part of a drawing that the user sees, in the coordinates of the drawing's group. */
export interface VisibleArea {
  readonly min: Point
  readonly max: Point
  readonly pixelsPerUnit: number
}

interface PlacedText {
  readonly element: SVGTextElement
  /** The position and the height are in the coordinates of the drawing's group. */
  readonly position: Point
  readonly height: number
  readonly isRoomName: boolean
  legibilityClass: LegibilityClass | undefined
}

/** The classes of texts that are shown, either always or only while their furniture is selected. */
type LegibilityClass = 'legible' | 'legibleIfSelected'

export class LegibleTexts {
  readonly #texts: PlacedText[] = []
  #visibleArea: VisibleArea | undefined

  /** `matrix` converts the position and the height to the coordinates of the drawing's group. */
  add(element: SVGTextElement, position: Point, height: number, matrix: DOMMatrix, isRoomName = false): void {
    const { x, y } = matrix.transformPoint(position)
    const scale = Math.hypot(matrix.c, matrix.d)
    const text: PlacedText = {
      element,
      position: { x, y },
      height: height * scale,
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

/** Returns undefined for texts that aren't shown. */
function legibilityClassFor(text: PlacedText, { min, max, pixelsPerUnit }: VisibleArea): LegibilityClass | undefined {
  const { position, isRoomName } = text
  const heightInPixels = text.height * pixelsPerUnit
  const isInVisibleColumn = position.x > min.x - maxTextExtent && position.x < max.x + maxTextExtent
  const isInVisibleRow = position.y > min.y - maxTextExtent && position.y < max.y + maxTextExtent
  if (!isInVisibleColumn || !isInVisibleRow || heightInPixels < minHeightOfImportantTexts) return undefined
  return isRoomName || heightInPixels >= minHeightOfOtherTexts ? 'legible' : 'legibleIfSelected'
}
