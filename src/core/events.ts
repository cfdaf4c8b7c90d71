/**
 * The events that components raise on their elements. They are synchronous: state changes first, then the event is
 * raised, and all that follows from it has happened when `raise` returns.
 *
 * Each component adds its own events, with the fields that travel in `detail`, to `Events`:
 *
 *     declare module '../core/events.ts' {
 *       interface Events { itemClick: { link: string | null } }
 *     }
 */
// biome-ignore lint/suspicious/noEmptyInterface: every component adds its own events
export interface Events {}

export type EventName = keyof Events & string

/** An event that carries nothing has the detail `null`. */
type Detail<Name extends EventName> = Events[Name] extends null ? [] : [detail: Events[Name]]

/** Raises a bubbling event on the element; every listener has run when it returns. */
export function raise<Name extends EventName>(target: EventTarget, name: Name, ...detail: Detail<Name>): void {
  target.dispatchEvent(new CustomEvent(name, { bubbles: true, detail: detail[0] ?? null }))
}

/**
 * Listens for one of our events, on the element or from anything inside it. The browser raises events of its own under
 * some of the same names (`select`, `open`): those pass by.
 */
export function listen<Name extends EventName>(
  target: EventTarget,
  name: Name,
  listener: (event: CustomEvent<Events[Name]>, origin: HTMLElement) => void,
  options?: AddEventListenerOptions,
): void {
  target.addEventListener(
    name,
    event => {
      if (event instanceof CustomEvent) listener(event, event.target as HTMLElement)
    },
    options,
  )
}
