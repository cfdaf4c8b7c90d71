/** Uses a page as people do: finds elements by their texts, and taps them only when they are visible and don't move. */
import { writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout } from 'node:timers/promises'
import type { Driver } from './driver.ts'

const stepTimeout = 30_000
const pollInterval = 100

interface FoundElement {
  /** The point in the middle of the element. */
  x: number
  y: number
  /** The value of a field, or the text of another element. */
  value?: string
}

export class User {
  readonly #driver: Driver
  readonly #browserName: string

  constructor(driver: Driver, browserName: string) {
    this.#driver = driver
    this.#browserName = browserName
  }

  async open(url: string): Promise<void> {
    await this.#driver.open(url)
  }

  async waitForText(text: string): Promise<void> {
    await this.#waitFor(`"${text}"`, () => this.#find(text))
  }

  async waitForValue(fieldLabel: string, value: string): Promise<void> {
    const hasValue = async () => (await this.#find(fieldLabel))?.value === value
    await this.#waitFor(`"${value}" in the field "${fieldLabel}"`, hasValue)
  }

  async tap(text: string): Promise<void> {
    const { x, y } = await this.#waitUntilUnchanged(`"${text}"`, () => this.#find(text))
    await this.#driver.tap(x, y)
    // After a key was pressed, the next tap isn't the second tap of a double tap. People wait longer between two taps.
    await this.#driver.press('Shift')
  }

  /** Waits until the picture of a map or a floor doesn't change any more, and taps its middle. */
  async tapMiddleOf(selector: string): Promise<void> {
    await this.#waitUntilUnchanged(selector, () => this.#driver.takeScreenshot())
    const { x, y } = await this.#callInPage(findMiddle, selector)
    await this.#driver.tap(x, y)
  }

  /** Replaces the text in a field. */
  async type(fieldLabel: string, text: string): Promise<void> {
    await this.tap(fieldLabel)
    await this.#driver.evaluate("document.execCommand('selectAll')")
    await this.#driver.press(...text)
  }

  async press(...keys: string[]): Promise<void> {
    await this.#driver.press(...keys)
  }

  async enterTime(fieldLabel: string, time: string): Promise<void> {
    await this.tap(fieldLabel)
    await this.#driver.enterTime(time)
  }

  #find(text: string): Promise<FoundElement | undefined> {
    return this.#callInPage(findByText, text)
  }

  #callInPage<Value>(pageFunction: (argument: string) => Value, argument: string): Promise<Value> {
    return this.#driver.evaluate(`(${pageFunction})(${JSON.stringify(argument)})`) as Promise<Value>
  }

  /** Waits until `getValue` returns the same value twice in a row, because taps miss elements that are still moving. */
  #waitUntilUnchanged<Value>(description: string, getValue: () => Promise<Value>): Promise<NonNullable<Value>> {
    let previousValue = ''
    return this.#waitFor(`${description} in its final position`, async () => {
      const value = await getValue()
      const isUnchanged = JSON.stringify(value) === previousValue
      previousValue = JSON.stringify(value)
      return isUnchanged ? value : null
    })
  }

  /** Waits until `getValue` returns a value. If the timeout expires, saves a screenshot and throws an error. */
  async #waitFor<Value>(description: string, getValue: () => Promise<Value>): Promise<NonNullable<Value>> {
    const endTime = Date.now() + stepTimeout
    while (Date.now() < endTime) {
      // `getValue` fails while the browser goes to another page.
      const value = await getValue().catch(() => null)
      if (value) return value
      await setTimeout(pollInterval)
    }
    const screenshotFile = join(tmpdir(), `${this.#browserName}.png`)
    await writeFile(screenshotFile, await this.#driver.takeScreenshot(), 'base64')
    throw new Error(`${this.#browserName} didn't show ${description}. See the screenshot in ${screenshotFile}.`)
  }
}

/**
 * Runs in the page. Returns the element with this text if a tap would reach it now. The text can also be its name for
 * screen readers, its placeholder or, for a button, its value. For the label of a field, returns the field.
 */
function findByText(text: string): FoundElement | undefined {
  const ownTextOf = (element: HTMLElement) => {
    const textNodes = [...element.childNodes].filter(({ nodeType }) => nodeType === Node.TEXT_NODE)
    return textNodes.map(({ nodeValue }) => nodeValue).join('')
  }
  const namesOf = (element: HTMLElement) => {
    const { placeholder, value, type } = element as HTMLInputElement
    return [ownTextOf(element), element.ariaLabel, placeholder, type === 'button' ? value : '']
  }
  const isAnimated = (element: HTMLElement) =>
    document.getAnimations().some(({ effect, playState }) => {
      return playState === 'running' && (effect as KeyframeEffect).target?.contains(element)
    })

  for (const element of document.querySelectorAll<HTMLElement>('body *')) {
    const hasText = namesOf(element).some(name => name?.trim() === text)
    if (!hasText) continue
    const target = document.getElementById((element as HTMLLabelElement).htmlFor) ?? element
    if (isAnimated(target) || getComputedStyle(target).visibility === 'hidden') continue
    target.scrollIntoView({ block: 'nearest', behavior: 'instant' })
    const { left, top, width, height } = target.getBoundingClientRect()
    const x = left + width / 2
    const y = top + height / 2
    const isCovered = !target.contains(document.elementFromPoint(x, y))
    if (isCovered) continue
    // biome-ignore lint/performance/useDomNodeTextContent: `innerText` has the line breaks that users see
    return { x, y, value: (target as HTMLInputElement).value ?? target.innerText }
  }
  return undefined
}

/** Runs in the page. Returns the middle of the first element that matches the selector. */
function findMiddle(selector: string): FoundElement {
  const { left, top, width, height } = document.querySelector(selector)!.getBoundingClientRect()
  return { x: left + width / 2, y: top + height / 2 }
}
