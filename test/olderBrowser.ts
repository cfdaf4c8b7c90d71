/** Disables features of Chromium that the browsers of some users lack, until the test has finished. */
import { onTestFinished, vi } from 'vitest'

/** Removes popovers, which iPhones before iOS 17 don't support. */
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

/** Disables fields for months, which Firefox and Safari on desktops don't support. */
export const disableMonthInputs = () => replaceValue(HTMLInputElement.prototype, 'type', 'month', 'text')

/** Disables editable elements for plain text, which Firefox before 136 doesn't support. */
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
