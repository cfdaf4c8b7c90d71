/**
 * The one way into every component. A component is a record of functions on an element, registered under a name and
 * called by theirs:
 *
 *     export const inputText = registerComponent('inputText', {                      // changes
 *       init(field, options?: { label?: string }) { … },
 *       focus(field) { field.focus() },
 *     }, {                                                                            // questions
 *       isEmpty(field) { return field.value === '' },
 *     }, {
 *       values: {                                                                     // values: both in one
 *         value: { read: field => field.value, write(field, value: string) { field.value = value } },
 *       },
 *     })
 *
 *     inputText(fields)                        // init
 *     inputText(field, 'focus')                // changes every element, answers the elements
 *     inputText(field, 'isEmpty')              // asks the first element; without one, false for "is…" and "has…", else null
 *     inputText(field, 'value')                // without an argument a question,
 *     inputText(field, 'value', 'Harbour')     // with one a change
 */
import { endLives } from './componentState.ts'
import { withoutNulls } from './options.ts'

/** What a component can be called on: an element, several, or none (a look-up that found nothing). */
export type Elements = Element | Iterable<Element> | null | undefined

// biome-ignore lint/suspicious/noExplicitAny: each function declares its own arguments, and the entry hands them on
type Method = (element: HTMLElement, ...args: any[]) => any
type Methods = Record<string, Method>
type Arguments<M extends Method> = M extends (element: HTMLElement, ...args: infer A) => unknown ? A : never

/** Answers without an argument, or with undefined; writes every element with any other. */
interface Value {
  read: Method
  write: Method
  /** Null asks too. Otherwise it is written. */
  nullReads?: boolean
}
type Values = Record<string, Value>

export interface Component<
  Changes extends Methods & { init: Method },
  Questions extends Methods,
  Kept extends Values = Record<never, Value>,
> {
  readonly componentName: string
  (elements: Elements, ...args: Arguments<Changes['init']>): HTMLElement[]
  <Name extends (keyof Changes & string) | 'destroy'>(
    elements: Elements,
    method: Name,
    ...args: Name extends keyof Changes ? Arguments<Changes[Name]> : []
  ): HTMLElement[]
  <Name extends keyof Questions & string>(
    elements: Elements,
    method: Name,
    ...args: Arguments<Questions[Name]>
  ): ReturnType<Questions[Name]> | null
  <Name extends keyof Kept & string>(
    elements: Elements,
    method: Name,
    value?: undefined,
  ): ReturnType<Kept[Name]['read']> | null
  <Name extends keyof Kept & string>(
    elements: Elements,
    method: Name,
    ...value: Arguments<Kept[Name]['write']>
  ): HTMLElement[]
}

export interface Registration<Kept extends Values = Values> {
  /**
   * How often `init` sets an element up. `once` (the default): once for all components that say so, so that two roles
   * on one element never start twice. `onceEach`: once for this component, whatever else the element is. `always`:
   * every time.
   */
  setUp?: 'once' | 'onceEach' | 'always'
  /**
   * Options for which null says something, as no to what is on by default, or was given at an earlier set-up. Any other that
   * is null is as good as not given.
   */
  takesNull?: readonly string[]
  values?: Kept & Values
  /** Form widgets and windows have no `destroy`, and refuse it by name. */
  destroy?: false
  /** Methods that came with later frameworks than the page's: it refuses them by name. */
  lacks?: readonly string[] | (() => readonly string[])
}

const registry = new Map<string, AnyComponent>()

export function registerComponent<
  Changes extends Methods & { init: Method },
  Questions extends Methods = Record<never, Method>,
  Kept extends Values = Record<never, Value>,
>(
  name: string,
  changes: Changes,
  questions?: Questions & Methods,
  { setUp = 'once', takesNull = [], values, destroy, lacks = [] }: Registration<Kept> = {},
): Component<Changes, Questions, Kept> {
  const flag = setUp === 'onceEach' ? name : undefined
  const changing: Methods = {
    ...changes,
    init(element, options, ...rest) {
      const args = [withoutNulls(options, takesNull), ...rest]
      if (setUp === 'always') return changes.init(element, ...args)
      if (isInitialized(element, flag)) return console.warn('Skips initializing an initialized object.')
      flagInitialized(element, flag)
      changes.init(element, ...args)
    },
  }
  if (destroy !== false) changing['destroy'] = destroyWith(changes['destroy'])

  function entry(target: Elements, ...args: unknown[]) {
    const elements = elementsOf(target)
    const [method, ...rest] = args
    if (
      typeof method === 'string' &&
      method !== '' &&
      !(typeof lacks === 'function' ? lacks() : lacks).includes(method)
    ) {
      if (questions && Object.hasOwn(questions, method)) {
        const [first] = elements
        if (first) return questions[method]!(first, ...rest)
        return /^(is|has)[A-Z]/.test(method) ? false : null
      }
      if (values && Object.hasOwn(values, method)) {
        const { read, write, nullReads } = values[method]!
        const [value] = rest
        if (value === undefined || (value === null && nullReads)) return elements[0] ? read(elements[0]) : null
        for (const element of elements) write(element, ...rest)
        return elements
      }
      if (Object.hasOwn(changing, method)) {
        for (const element of elements) changing[method]!(element, ...rest)
        return elements
      }
    }
    if (!meansInit(method)) throw unknownMethod(name, method)
    for (const element of elements) changing['init']!(element, ...args)
    return elements
  }

  const component = Object.assign(entry, { componentName: name }) as unknown as Component<Changes, Questions, Kept>
  registry.set(name, component)
  return component
}

/** A component as organisations' scripts describe it: each method is called once, with all elements as its receiver. */
export interface Description {
  name: string
  methods: Record<string, (this: HTMLElement[], ...args: unknown[]) => unknown>
}

export function registerDescription({ name, methods }: Description): AnyComponent {
  const entry = (target: Elements, ...args: unknown[]) => {
    const elements = elementsOf(target)
    const [method, ...rest] = args
    if (typeof method === 'string' && Object.hasOwn(methods, method)) return methods[method]!.apply(elements, rest)
    if (!meansInit(method)) throw unknownMethod(name, method)
    return methods['init']!.apply(elements, args)
  }
  const component = Object.assign(entry, { componentName: name }) as unknown as AnyComponent
  registry.set(name, component)
  return component
}

/** Options, or nothing at all, instead of a method's name. */
const meansInit = (method: unknown) => !method || typeof method === 'object'

const unknownMethod = (name: string, method: unknown) =>
  new Error(`The component ${name} has no method ${String(method)}.`)

/**
 * Ends what lives on the element and inside it, and takes the element away, unless the component clears it up in its own way.
 * Whoever keeps it can set it up again then. What had no life, and was not cleared up, works on as it stands, and would be
 * built twice.
 */
function destroyWith(clearUp?: Method): Method {
  return (element, ...args) => {
    clearUp?.(element, ...args)
    const hasLived = endLives(element)
    if (!clearUp) element.remove()
    if (hasLived || clearUp) initialized.delete(element)
  }
}

// biome-ignore lint/suspicious/noExplicitAny: stands for every component, whatever its methods
export type AnyComponent = Component<any, any, any>

/**
 * A component by its name: for markup that names a role, for a lower floor that sets off something above it, and for
 * neighbours that call each other. Who knows its type names it: `findComponent<typeof pageFloor>('pageFloor')`.
 */
export function findComponent<Known extends AnyComponent = AnyComponent>(name: string): Known | undefined {
  return registry.get(name) as Known | undefined
}

export function elementsOf(target: Elements): HTMLElement[] {
  if (!target) return []
  return (target instanceof Element ? [target] : [...target]) as HTMLElement[]
}

const initialized = new WeakMap<Element, Set<string | undefined>>()

/** Whether the first element was set up, as the variant if one is named. */
export function isInitialized(target: Elements, variant?: string): boolean {
  const [first] = elementsOf(target)
  return first !== undefined && (initialized.get(first)?.has(variant) ?? false)
}

export function isNotInitialized(target: Elements, variant?: string): boolean {
  return !isInitialized(target, variant)
}

export function flagInitialized(target: Elements, variant?: string): HTMLElement[] {
  const elements = elementsOf(target)
  for (const element of elements) initialized.set(element, (initialized.get(element) ?? new Set()).add(variant))
  return elements
}
