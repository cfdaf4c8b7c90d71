/** Somebody who uses a browser as people do: by the words on the screen. */
import { writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout } from 'node:timers/promises'
import type { Driver } from './drivers.ts'

const patience = 30_000
const timeBetweenLooks = 100

interface Place {
  x: number
  y: number
  /** Of a field. */
  value?: string
}

export class Person {
  readonly #driver: Driver
  readonly #browser: string

  constructor(driver: Driver, browser: string) {
    this.#driver = driver
    this.#browser = browser
  }

  async opens(address: string): Promise<void> {
    await this.#driver.open(address)
  }

  async sees(words: string): Promise<void> {
    await this.#until(`"${words}"`, () => this.#placeOf(words))
  }

  async seesIn(field: string, value: string): Promise<void> {
    await this.#until(`"${value}" in "${field}"`, async () => (await this.#placeOf(field))?.value === value)
  }

  async taps(words: string): Promise<void> {
    const { x, y } = await this.#untilAtRest(`"${words}"`, () => this.#placeOf(words))
    await this.#driver.tap(x, y)
    // People take longer until they tap again. A key tells as well that no double tap follows.
    await this.#driver.press('Shift')
  }

  /** Of a picture. */
  async tapsTheMiddleOf(selector: string): Promise<void> {
    await this.#untilAtRest(selector, () => this.#driver.picture())
    const { x, y } = await this.#ask<Place>(middleOf, selector)
    await this.#driver.tap(x, y)
  }

  /** In place of what is in the field. */
  async types(field: string, text: string): Promise<void> {
    await this.taps(field)
    await this.#driver.evaluate("document.execCommand('selectAll')")
    await this.#driver.press(...text)
  }

  async presses(...keys: string[]): Promise<void> {
    await this.#driver.press(...keys)
  }

  async entersTime(field: string, time: string): Promise<void> {
    await this.taps(field)
    await this.#driver.enterTime(time)
  }

  #ask<Answer>(question: (words: string) => Answer, words: string): Promise<Answer> {
    return this.#driver.evaluate(`(${question})(${JSON.stringify(words)})`) as Promise<Answer>
  }

  #placeOf = (words: string) => this.#ask(placeOf, words)

  /** Nobody hits what still moves. */
  #untilAtRest<Found>(expected: string, look: () => Promise<Found>): Promise<NonNullable<Found>> {
    let before = ''
    return this.#until(`${expected} at rest`, async () => {
      const found = await look()
      const isAtRest = JSON.stringify(found) === before
      before = JSON.stringify(found)
      return isAtRest ? found : null
    })
  }

  async #until<Found>(expected: string, look: () => Promise<Found>): Promise<NonNullable<Found>> {
    for (const end = Date.now() + patience; Date.now() < end; await setTimeout(timeBetweenLooks)) {
      // A page that is just being left can't be asked.
      const found = await look().catch(() => null)
      if (found) return found
    }
    const file = join(tmpdir(), `${this.#browser}.png`)
    await writeFile(file, await this.#driver.picture(), 'base64')
    throw new Error(`${this.#browser} didn't show ${expected}. What it showed instead is in ${file}.`)
  }
}

/** Runs in the page. The middle of what has these words, as soon as a tap reaches it; of a label, that of its field. */
function placeOf(words: string): Place | undefined {
  const textOf = (element: HTMLElement) =>
    [...element.childNodes].map(node => (node.nodeType === Node.TEXT_NODE ? node.nodeValue : '')).join('')
  for (const element of document.querySelectorAll<HTMLElement>('body *')) {
    const { placeholder, value, type } = element as HTMLInputElement
    const names = [textOf(element), element.ariaLabel, placeholder, type === 'button' ? value : '']
    if (!names.some(name => name?.trim() === words)) continue
    const target = document.getElementById((element as HTMLLabelElement).htmlFor) ?? element
    const moves = document
      .getAnimations()
      .some(({ effect, playState }) => playState === 'running' && (effect as KeyframeEffect).target?.contains(target))
    if (moves || getComputedStyle(target).visibility === 'hidden') continue
    target.scrollIntoView({ block: 'nearest', behavior: 'instant' })
    const { left, top, width, height } = target.getBoundingClientRect()
    const [x, y] = [left + width / 2, top + height / 2]
    if (!target.contains(document.elementFromPoint(x, y))) continue
    // biome-ignore lint/performance/useDomNodeTextContent: the lines that people see
    return { x, y, value: (target as HTMLInputElement).value ?? target.innerText }
  }
  return undefined
}

function middleOf(selector: string): Place {
  const { left, top, width, height } = document.querySelector(selector)!.getBoundingClientRect()
  return { x: left + width / 2, y: top + height / 2 }
}
