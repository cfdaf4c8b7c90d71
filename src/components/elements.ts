/** Helpers that create, find, fill and remove elements for components. They insert strings as text, not as markup. */
import { type AnyComponent, type Elements, elementsOf, findComponent } from '../core/component.ts'
import { deleteStates, deleteStatesInside } from '../core/componentState.ts'
// Ignores unwanted second taps of double taps. It is imported here because all pages with components use this file.
import './secondTap.ts'

/** The content of an element. Strings are text, even if they look like markup. */
export type Content = string | number | Node | Iterable<Node> | null | undefined

export function div(className: string, ...content: (string | Node)[]): HTMLDivElement {
  const element = document.createElement('div')
  element.className = className
  element.append(...content)
  return element
}

export interface NewElementOptions {
  /** One or more class names, separated by spaces. */
  styleClass?: string
}

/** Appends an empty `div` to the given element, or to the body if `appendTo` is missing. */
export function newDiv(appendTo?: Elements, options?: NewElementOptions | null): HTMLDivElement {
  return appendNewElement('div', appendTo, options)
}

/** Appends an empty `span` to the given element, or to the body if `appendTo` is missing. */
export function newSpan(appendTo?: Elements, options?: NewElementOptions | null): HTMLSpanElement {
  return appendNewElement('span', appendTo, options)
}

function appendNewElement<TagName extends 'div' | 'span'>(
  tagName: TagName,
  appendTo: Elements,
  options: NewElementOptions | null | undefined,
): HTMLElementTagNameMap[TagName] {
  const element = document.createElement(tagName)
  if (options?.styleClass) element.className = options.styleClass
  const parent = appendTo ? elementsOf(appendTo)[0] : document.body
  parent?.append(element)
  return element
}

/** Adds class names that are separated by spaces, as in a `class` attribute. */
export function addClasses(element: Element, classNames: string | null | undefined): void {
  const names = classNames?.split(/\s+/).filter(Boolean) ?? []
  if (names.length > 0) element.classList.add(...names)
}

export function newElementWithRole(role: string, attributes: Record<string, string | undefined> = {}): HTMLDivElement {
  const element = document.createElement('div')
  element.setAttribute('data-role', role)
  for (const [name, value] of Object.entries(attributes)) if (value) element.setAttribute(name, value)
  return element
}

export function setContent(element: Element | null | undefined, content: Content): void {
  element?.replaceChildren(...toNodes(content))
}

export function toNodes(content: Content): (string | Node)[] {
  if (content == null) return []
  if (typeof content === 'string' || content instanceof Node) return [content]
  return typeof content === 'number' ? [String(content)] : [...content]
}

/** Shows an element that is hidden by its attribute, or by a script that has set `display: none`. */
export function show(element: HTMLElement): void {
  element.hidden = false
  if (element.style.display === 'none') element.style.display = ''
}

export function childrenWithRole(parent: Element, role: string): HTMLElement[] {
  return [...parent.children].filter(child => child.getAttribute('data-role') === role) as HTMLElement[]
}

export function childWithClass(parent: Element, className: string): HTMLElement | null {
  return parent.querySelector<HTMLElement>(`:scope > .${className}`)
}

/**
 * Call this instead of `replaceChildren` if the element may contain components: it also deletes their states, which
 * removes their listeners and timers.
 */
export function emptyElement(target: Elements): void {
  for (const element of elementsOf(target)) {
    deleteStatesInside(element)
    element.replaceChildren()
  }
}

/** Removes the element, and deletes the states of the components on it and in it. */
export function removeElement(target: Elements): void {
  for (const element of elementsOf(target)) {
    deleteStates(element)
    element.remove()
  }
}

/** Optional fields. With TypeScript's `exactOptionalPropertyTypes`, `?` alone wouldn't accept the value `undefined`. */
export type Options<Fields> = { [Name in keyof Fields]?: Fields[Name] | undefined }

/**
 * Returns a function that creates an element in or beside another one, and sets the component up on the new element:
 *
 *     export const newButton = factoryFor<ButtonOptions>(button, 'input')
 *     newButton(container, { label: 'Save' })
 */
export function factoryFor<ComponentOptions extends object>(
  component: AnyComponent,
  tagName = 'div',
  position: InsertPosition = 'beforeend',
) {
  function createComponent(target: Elements, options?: ComponentOptions): HTMLElement {
    const element = document.createElement(tagName)
    const [targetElement] = elementsOf(target)
    if (targetElement?.insertAdjacentElement) targetElement.insertAdjacentElement(position, element)
    // Scripts may also pass a list with a document fragment, which has no `insertAdjacentElement`.
    else targetElement?.[position === 'afterbegin' ? 'prepend' : 'append'](element)
    component(element, 'init', options)
    return element
  }
  return createComponent
}

/** Calls `moveElements`, and then restores the focus, because an element loses the focus when it is moved. */
export function keepFocus(moveElements: () => void): void {
  const focused = document.activeElement as HTMLElement | null
  moveElements()
  if (focused !== document.activeElement) focused?.focus({ preventScroll: true })
}

/**
 * Sets a component up on elements that name it in their `data-role`. The component is looked up by its name, because it
 * may be in a higher layer, which this file can't import. If the set-up of an element fails, the error is logged, and
 * the other elements are still set up.
 */
export function setUpComponents(componentName: string, elements: Elements): void {
  const component = findComponent(componentName)
  if (!component) {
    console.error(`The markup has the role "${componentName}", but no script of this page registers that component.`)
    return
  }
  for (const element of elementsOf(elements)) {
    try {
      component(element, 'init')
    } catch (error) {
      console.error(`The component "${componentName}" could not be set up on an element of the markup.`, element, error)
    }
  }
}
