/** How components build and read their elements: by role, and with texts that stay texts. */
import { type AnyComponent, type Elements, elementsOf, findComponent } from '../core/component.ts'
import { endLives, endLivesWithin } from '../core/componentState.ts'
import './secondTap.ts'

/** What a component shows: text, elements, or nothing. A string is text, whatever characters it holds. */
export type Content = string | number | Node | Iterable<Node> | null | undefined

export function div(className: string, ...content: (string | Node)[]): HTMLDivElement {
  const element = document.createElement('div')
  element.className = className
  element.append(...content)
  return element
}

export interface NewElementOptions {
  /** One or more class names, parted by blanks. */
  styleClass?: string
}

/** Makes an empty block at the end of the element, or of the document's body when none is named. */
export const newDiv = appending('div')
/** The same with a span. */
export const newSpan = appending('span')

function appending<Tag extends 'div' | 'span'>(tagName: Tag) {
  return (appendTo?: Elements, options?: NewElementOptions | null): HTMLElementTagNameMap[Tag] => {
    const element = document.createElement(tagName)
    if (options?.styleClass) element.className = options.styleClass
    const parent = appendTo ? elementsOf(appendTo)[0] : document.body
    parent?.append(element)
    return element
  }
}

/** Adds class names, parted by blanks, to those that the element has. */
export function addClasses(element: Element, classNames: string | null | undefined): void {
  const names = classNames?.split(/\s+/).filter(Boolean) ?? []
  if (names.length > 0) element.classList.add(...names)
}

/** A new element that markup and styles know by its role. */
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

/** Also what a script has hidden by its style. */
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

/** Takes out all that the element holds, for good: what lives in it ends. */
export function emptyElement(target: Elements): void {
  for (const element of elementsOf(target)) {
    endLivesWithin(element)
    element.replaceChildren()
  }
}

/** Takes the element away, for good. */
export function removeElement(target: Elements): void {
  for (const element of elementsOf(target)) {
    endLives(element)
    element.remove()
  }
}

/** What a caller may give or leave out. Given as undefined, an option keeps its default too. */
export type Options<All> = { [Name in keyof All]?: All[Name] | undefined }

type Place = 'append' | 'prepend' | 'before' | 'after'

/**
 * A component's creation function: makes an element of the kind, puts it beside or into the given one, sets it up with
 * the options, and answers it.
 *
 *     export const newButton = creatorOf<ButtonOptions>(button, 'input')
 */
export function factoryFor<Known extends object>(component: AnyComponent, tagName = 'div', place: Place = 'append') {
  return (target: Elements, options?: Known): HTMLElement => {
    const element = document.createElement(tagName)
    elementsOf(target)[0]?.[place](element)
    component(element, 'init', options)
    return element
  }
}

/** Moves elements about the document, and leaves the focus where it was: an element that is moved loses it. */
export function keepFocus(move: () => void): void {
  const focused = document.activeElement as HTMLElement | null
  move()
  if (focused !== document.activeElement) focused?.focus({ preventScroll: true })
}

/**
 * Brings markup to life by the component that its role names, whichever floor it lives on. One that fails is reported,
 * and the rest of the page lives.
 */
export function setUpComponents(role: string, elements: Elements): void {
  const component = findComponent(role)
  if (!component) {
    console.error(`The markup asks for a ${role}, and no script of this page brings that component.`)
    return
  }
  for (const element of elementsOf(elements)) {
    try {
      component(element)
    } catch (failure) {
      console.error(`The markup's ${role} could not be set up.`, element, failure)
    }
  }
}
