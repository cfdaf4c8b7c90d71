/**
 * Shows the texts of a drawing that can be read: large enough, and in sight. Thousands of others would make it slow to
 * move, since the browser lays each of them out anew at every step.
 */
import type { Point } from '../../catalogue/records.ts'

/** In pixels. */
const leastHeight = 11
/** Of what is looked at more closely: the names of rooms, and what the user has selected. */
const leastHeightOfSought = 8
/** How far a text may reach from its place, in the units of the drawing's group. */
const reach = 5

/** The part of a drawing that is in sight, in the coordinates of its group, and how large it is seen. */
export interface Sight {
  readonly from: Point
  readonly to: Point
  readonly pixelsPerUnit: number
}

interface PlacedText {
  readonly text: SVGTextElement
  /** Where it stands, and how high, in the same coordinates. */
  readonly at: Point
  readonly height: number
  readonly isName: boolean
  /** As the class that the styles know. */
  legibility: Legibility
}

type Legibility = 'legible' | 'legibleIfSelected' | undefined

export class LegibleTexts {
  readonly #texts: PlacedText[] = []
  #sight: Sight | undefined

  /** The place and the height are those in the coordinates that the matrix brings into the group's. */
  add(text: SVGTextElement, place: Point, height: number, matrix: DOMMatrix, isName = false): void {
    const { x, y } = matrix.transformPoint(place)
    const scale = Math.hypot(matrix.c, matrix.d)
    const placed: PlacedText = { text, at: { x, y }, height: height * scale, isName, legibility: undefined }
    this.#texts.push(placed)
    this.#show(placed)
  }

  /** Another part of the drawing is in sight. */
  update(sight: Sight): void {
    this.#sight = sight
    for (const placed of this.#texts) this.#show(placed)
  }

  #show(placed: PlacedText): void {
    const { text, legibility: former } = placed
    const legibility = this.#sight && legibilityOf(placed, this.#sight)
    if (legibility === former) return
    if (former) text.classList.remove(former)
    if (legibility) text.classList.add(legibility)
    placed.legibility = legibility
  }
}

function legibilityOf({ at, height, isName }: PlacedText, { from, to, pixelsPerUnit }: Sight): Legibility {
  const seenHeight = height * pixelsPerUnit
  const isNear = (value: number, start: number, end: number) => value > start - reach && value < end + reach
  if (seenHeight < leastHeightOfSought || !isNear(at.x, from.x, to.x) || !isNear(at.y, from.y, to.y)) return undefined
  return isName || seenHeight >= leastHeight ? 'legible' : 'legibleIfSelected'
}
