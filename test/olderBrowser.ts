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
export function lackMonths(): void {
  const typeOf = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'type')!.get!
  const spy = vi.spyOn(HTMLInputElement.prototype, 'type', 'get').mockImplementation(function (this: HTMLInputElement) {
    const type = typeOf.call(this)
    return type === 'month' ? 'text' : type
  })
  onTestFinished(() => void spy.mockRestore())
}
