/**
 * Shows the texts of a drawing that can be read: large enough, and in sight. Thousands of others would make it slow to
 * move, since the browser lays each of them out anew at every step.
 */
import type { Point } from '../../catalogue/records.ts'

/** In pixels. */
const leastHeight = 11
/** Of what is looked at more closely: the names of rooms, and what the user has selected. */
const leastHeightOfSought = 8
/** How far a text may reach from its place, in the drawing's units. */
const reach = 5

/** The part of a drawing that is in sight, and how large it is seen. */
export interface Sight {
  readonly from: Point
  readonly to: Point
  readonly pixelsPerUnit: number
}

interface PlacedText {
  readonly text: SVGTextElement
  readonly at: Point
  /** In the drawing's units. */
  readonly height: number
  readonly isName: boolean
}

export class LegibleTexts {
  readonly #texts: PlacedText[] = []
  readonly #classes = new Map<SVGTextElement, string>()
  #sight: Sight | undefined

  add(text: SVGTextElement, at: Point, height: number, isName = false): void {
    const placed = { text, at, height, isName }
    this.#texts.push(placed)
    this.#show(placed)
  }

  /** Another part of the drawing is in sight. */
  update(sight: Sight): void {
    this.#sight = sight
    for (const placed of this.#texts) this.#show(placed)
  }

  #show(placed: PlacedText): void {
    const { text } = placed
    const legibility = this.#sight ? legibilityOf(placed, this.#sight) : ''
    if (legibility === (this.#classes.get(text) ?? '')) return
    text.setAttribute('class', legibility)
    this.#classes.set(text, legibility)
  }
}

/** As the class that the styles know. */
function legibilityOf({ at, height, isName }: PlacedText, { from, to, pixelsPerUnit }: Sight): string {
  const seenHeight = height * pixelsPerUnit
  const isNear = (value: number, start: number, end: number) => value > start - reach && value < end + reach
  if (seenHeight < leastHeightOfSought || !isNear(at.x, from.x, to.x) || !isNear(at.y, from.y, to.y)) return ''
  return isName || seenHeight >= leastHeight ? 'legible' : 'legibleIfSelected'
}
