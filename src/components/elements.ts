/** How components build and read their elements: by role, and with texts that stay texts. */
import { type Elements, findComponent } from '../core/component.ts'

/** What a component shows: text, elements, or nothing. A string is text, whatever characters it holds. */
export type Content = string | number | Node | Iterable<Node> | null | undefined

export function div(className: string, ...content: (string | Node)[]): HTMLDivElement {
  const element = document.createElement('div')
  element.className = className
  element.append(...content)
  return element
}

/** A new element that markup and styles know by its role. */
export function newElement(role: string, attributes: Record<string, string | undefined> = {}): HTMLDivElement {
  const element = document.createElement('div')
  element.setAttribute('data-role', role)
  for (const [name, value] of Object.entries(attributes)) if (value) element.setAttribute(name, value)
  return element
}

export function setContent(element: Element | null | undefined, content: Content): void {
  element?.replaceChildren(...nodesOf(content))
}

export function nodesOf(content: Content): (string | Node)[] {
  if (content == null) return []
  if (typeof content === 'string' || content instanceof Node) return [content]
  return typeof content === 'number' ? [String(content)] : [...content]
}

export function childrenWithRole(parent: Element, role: string): HTMLElement[] {
  return [...parent.children].filter(child => child.getAttribute('data-role') === role) as HTMLElement[]
}

export function childWithClass(parent: Element, className: string): HTMLElement | null {
  return parent.querySelector<HTMLElement>(`:scope > .${className}`)
}

/** Moves elements about the document, and leaves the focus where it was: an element that is moved loses it. */
export function keepFocus(move: () => void): void {
  const focused = document.activeElement as HTMLElement | null
  move()
  if (focused !== document.activeElement) focused?.focus({ preventScroll: true })
}

/** Sets elements up by the component that their role names, whichever floor it lives on. */
export function startRole(role: string, elements: Elements): void {
  const component = findComponent(role)
  if (component) component(elements)
  else console.error(`The markup asks for a ${role}, and no script of this page brings that component.`)
}
