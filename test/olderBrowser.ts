/** Disables features of Chromium that the browsers of some users lack, until the test has finished. */
import { onTestFinished, vi } from 'vitest'

/** iPhones before iOS 17 don't support popovers. */
export function disablePopovers(): void {
  for (const name of ['popover', 'showPopover', 'hidePopover', 'togglePopover']) removeElementProperty(name)

  const querySelectorAll = document.querySelectorAll.bind(document)
  const spy = vi.spyOn(document, 'querySelectorAll')
  spy.mockImplementation((selector: string) => querySelectorAll(selector.replace(':popover-open', ':unknown')))
  onTestFinished(() => spy.mockRestore())
}

function removeElementProperty(name: string): void {
  const property = Object.getOwnPropertyDescriptor(HTMLElement.prototype, name)!
  Reflect.deleteProperty(HTMLElement.prototype, name)
  onTestFinished(() => {
    Object.defineProperty(HTMLElement.prototype, name, property)
  })
}

/** Firefox, and Safari on desktops, have no fields for months. */
export const disableMonthInputs = () => replaceValue(HTMLInputElement.prototype, 'type', 'month', 'text')

/** Firefox before 136 has no editable elements that accept only plain text. */
export const disablePlainTextEditing = () =>
  replaceValue(HTMLElement.prototype, 'contentEditable', 'plaintext-only', 'inherit')

/** Makes a property return the value that browsers return after an unsupported value was set. */
function replaceValue(prototype: HTMLElement, name: string, unsupportedValue: string, fallbackValue: string): void {
  const property = Object.getOwnPropertyDescriptor(prototype, name)!
  Object.defineProperty(prototype, name, {
    ...property,
    get(this: HTMLElement) {
      const value = property.get!.call(this)
      return value === unsupportedValue ? fallbackValue : value
    },
  })
  onTestFinished(() => {
    Object.defineProperty(prototype, name, property)
  })
}
