/** Makes Chromium lack what people's browsers lack, until the test has ended. */
import { onTestFinished, vi } from 'vitest'

/** As iPhones before iOS 17. */
export function lackPopovers(): void {
  const prototype = HTMLElement.prototype
  for (const name of ['popover', 'showPopover', 'hidePopover', 'togglePopover']) {
    const property = Object.getOwnPropertyDescriptor(prototype, name)!
    Reflect.deleteProperty(prototype, name)
    onTestFinished(() => void Object.defineProperty(prototype, name, property))
  }
  const find = document.querySelectorAll.bind(document)
  const findWithout = (selector: string) => find(selector.replace(':popover-open', ':unknown'))
  const spy = vi.spyOn(document, 'querySelectorAll').mockImplementation(findWithout)
  onTestFinished(() => void spy.mockRestore())
}

/** As Firefox, and Safari on desktops. */
export const lackMonths = () => lackValue(HTMLInputElement.prototype, 'type', 'month', 'text')

/** As Firefox before 136. */
export const lackPlainTextEditing = () =>
  lackValue(HTMLElement.prototype, 'contentEditable', 'plaintext-only', 'inherit')

/** Such a browser reads another one in place of a value that it doesn't know. */
function lackValue(prototype: HTMLElement, name: string, lacking: string, instead: string): void {
  const property = Object.getOwnPropertyDescriptor(prototype, name)!
  const get = function (this: HTMLElement) {
    const value = property.get!.call(this)
    return value === lacking ? instead : value
  }
  Object.defineProperty(prototype, name, { ...property, get })
  onTestFinished(() => void Object.defineProperty(prototype, name, property))
}
