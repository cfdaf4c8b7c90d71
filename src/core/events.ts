/**
 * Raises the events of components and listens for them. Events are synchronous: change the state first, then raise the
 * event. When `raise` returns, all listeners have run.
 *
 * Each component declares its events, with the fields of their `detail`:
 *
 *     declare module '../core/events.ts' {
 *       interface Events { itemClick: { link: string | null } }
 *     }
 */

// biome-ignore lint/suspicious/noEmptyInterface: every component adds its own events
export interface Events {}

export type EventName = keyof Events & string

/** The last argument of `raise`. Events that are declared with `null` have no fields, so there is no such argument. */
type DetailArgument<Name extends EventName> = Events[Name] extends null ? [] : [detail: Events[Name]]

/** Raises a bubbling event on the element. When this returns, all listeners have run. */
export function raise<Name extends EventName>(target: EventTarget, name: Name, ...detail: DetailArgument<Name>): void {
  target.dispatchEvent(new CustomEvent(name, { bubbles: true, detail: detail[0] ?? null }))
}

/**
 * Listens for a component's event on the element and inside it. Browser events with the same name, such as `select`,
 * are ignored.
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
