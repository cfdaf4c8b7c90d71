/**
 * Registers components. A component is a set of functions on an element, all called by their names through one
 * function:
 *
 *     export const badge = registerComponent(
 *       'badge',
 *       {
 *         init(element, options?: { text?: string }) {
 *           element.textContent = options?.text ?? ''
 *         },
 *         clear(element) {
 *           element.textContent = ''
 *         },
 *       },
 *       { isEmpty: element => element.textContent === '' },
 *     )
 *
 *     badge(elements, { text: 'New' })    // calls `init` for each element
 *     badge(elements, 'clear')            // a command: runs for each element, and returns the elements
 *     badge(elements, 'isEmpty')          // a query: returns the result for the first element
 */
import { endLifetimes } from './componentState.ts'
import { withoutNulls } from './options.ts'

/** The elements that a component is called on. Null and undefined stand for none, as a search may find nothing. */
export type Elements = Element | Iterable<Element> | null | undefined

// biome-ignore lint/suspicious/noExplicitAny: each method declares its own arguments and result
type Method = (element: HTMLElement, ...args: any[]) => any
type Methods = Record<string, Method>
type Arguments<M extends Method> = M extends (element: HTMLElement, ...args: infer A) => unknown ? A : never

/**
 * A value that is read and written under one name. A call without an argument reads the first element's value, and a
 * call with one writes the value of all elements.
 */
interface Accessor {
  read: Method
  write: Method
  /** Whether null as the argument reads the value, as undefined does. By default, null is written. */
  nullReads?: boolean
}
type Accessors = Record<string, Accessor>

export interface Component<
  Commands extends Methods & { init: Method },
  Queries extends Methods,
  Values extends Accessors = Record<never, Accessor>,
> {
  readonly componentName: string
  (elements: Elements, ...args: Arguments<Commands['init']>): HTMLElement[]
  <Name extends (keyof Commands & string) | 'destroy'>(
    elements: Elements,
    method: Name,
    ...args: Name extends keyof Commands ? Arguments<Commands[Name]> : []
  ): HTMLElement[]
  <Name extends keyof Queries & string>(
    elements: Elements,
    method: Name,
    ...args: Arguments<Queries[Name]>
  ): ReturnType<Queries[Name]> | null
  <Name extends keyof Values & string>(
    elements: Elements,
    method: Name,
    value?: undefined,
  ): ReturnType<Values[Name]['read']> | null
  <Name extends keyof Values & string>(
    elements: Elements,
    method: Name,
    ...value: Arguments<Values[Name]['write']>
  ): HTMLElement[]
}

export interface Registration<Values extends Accessors = Accessors> {
  /**
   * How often `init` runs for the same element. `once`, the default: only for the first component that has this
   * setting, so that an element with two roles is set up once. `onceEach`: once for this component. `always`: at every
   * call.
   */
  setUp?: 'once' | 'onceEach' | 'always'
  /** The names of the options for which null is a value. `init` doesn't get any other option that is null. */
  takesNull?: readonly string[]
  values?: Values & Accessors
  /** False if the component has no `destroy` method. */
  destroy?: false
  /** The methods that don't exist in the page's framework version. Calling one throws, as for any unknown name. */
  lacks?: readonly string[] | (() => readonly string[])
}

const registry = new Map<string, AnyComponent>()

export function registerComponent<
  Commands extends Methods & { init: Method },
  Queries extends Methods = Record<never, Method>,
  Values extends Accessors = Record<never, Accessor>,
>(
  name: string,
  commands: Commands,
  queries?: Queries & Methods,
  registration: Registration<Values> = {},
): Component<Commands, Queries, Values> {
  const { values, destroy, lacks = [] } = registration
  const allCommands: Methods = { ...commands, init: createInitMethod(name, commands, registration) }
  if (destroy !== false) allCommands['destroy'] = createDestroyMethod(commands['destroy'])

  function runCommand(method: string, elements: HTMLElement[], args: unknown[]) {
    for (const element of elements) allCommands[method]!(element, ...args)
    return elements
  }

  function callComponent(target: Elements, ...args: unknown[]) {
    const elements = elementsOf(target)
    const [method, ...methodArguments] = args
    if (isInitCall(method)) return runCommand('init', elements, args)

    const missingMethods = typeof lacks === 'function' ? lacks() : lacks
    if (typeof method !== 'string' || missingMethods.includes(method)) throw unknownMethodError(name, method)
    if (queries && Object.hasOwn(queries, method)) {
      const [first] = elements
      return first ? queries[method]!(first, ...methodArguments) : resultWithoutElement(method)
    }
    if (values && Object.hasOwn(values, method)) return readOrWrite(values[method]!, elements, methodArguments)
    if (Object.hasOwn(allCommands, method)) return runCommand(method, elements, methodArguments)
    throw unknownMethodError(name, method)
  }

  return addToRegistry(name, callComponent)
}

/** A component in the form in which organisations' scripts register it. Its methods get all elements as `this`. */
export interface ComponentDescription {
  name: string
  methods: Record<string, (this: HTMLElement[], ...args: unknown[]) => unknown>
}

export function registerComponentDescription({ name, methods }: ComponentDescription): AnyComponent {
  function callComponent(target: Elements, ...args: unknown[]) {
    const elements = elementsOf(target)
    const [method, ...methodArguments] = args
    if (typeof method === 'string' && Object.hasOwn(methods, method)) {
      return methods[method]!.apply(elements, methodArguments)
    }
    if (!isInitCall(method)) throw unknownMethodError(name, method)
    return methods['init']!.apply(elements, args)
  }
  return addToRegistry(name, callComponent)
}

function addToRegistry<Registered extends AnyComponent>(name: string, callComponent: unknown): Registered {
  const component = Object.assign(callComponent as Registered, { componentName: name })
  registry.set(name, component)
  return component
}

/** Whether a call runs `init`: its first argument is missing, or an object with options instead of a method's name. */
const isInitCall = (firstArgument: unknown) => !firstArgument || typeof firstArgument === 'object'

const unknownMethodError = (componentName: string, method: unknown) =>
  new Error(`The component ${componentName} has no method ${String(method)}.`)

/** The result of a query if there is no element: false for names such as "isOpen" or "hasFloor", otherwise null. */
const resultWithoutElement = (query: string) => (/^(is|has)[A-Z]/.test(query) ? false : null)

function readOrWrite({ read, write, nullReads }: Accessor, elements: HTMLElement[], args: unknown[]) {
  const [value] = args
  const isReading = value === undefined || (value === null && nullReads)
  if (isReading) return elements[0] ? read(elements[0]) : null
  for (const element of elements) write(element, ...args)
  return elements
}

/** Creates the method `init`, which runs the component's own `init` as often as the registration says. */
function createInitMethod(
  componentName: string,
  commands: { init: Method },
  { setUp = 'once', takesNull = [] }: Registration,
): Method {
  const variant = setUp === 'onceEach' ? componentName : undefined
  return (element, options, ...otherArguments) => {
    if (setUp !== 'always') {
      if (isInitialized(element, variant)) return console.warn('Skips initializing an initialized object.')
      flagInitialized(element, variant)
    }
    commands.init(element, withoutNulls(options, takesNull), ...otherArguments)
  }
}

/**
 * Creates the method `destroy`, which ends the lifetimes of all components on the element and inside it. The element is
 * removed from the page, except if the component has its own clean-up function.
 */
function createDestroyMethod(cleanUp?: Method): Method {
  return (element, ...args) => {
    cleanUp?.(element, ...args)
    const hadLifetime = endLifetimes(element)
    if (!cleanUp) element.remove()
    // A component without a lifetime or a clean-up function still has its listeners on the element. The element stays
    // marked as initialised, because a second `init` would add the listeners twice.
    if (hadLifetime || cleanUp) initialized.delete(element)
  }
}

// biome-ignore lint/suspicious/noExplicitAny: stands for every component, whatever its methods
export type AnyComponent = Component<any, any, any>

/**
 * Returns the component with this name. Use it for roles in markup, and if you can't import the component because it is
 * in a higher layer or would import your module. You can name its type: `findComponent<typeof pageFloor>('pageFloor')`.
 */
export function findComponent<Known extends AnyComponent = AnyComponent>(name: string): Known | undefined {
  return registry.get(name) as Known | undefined
}

export function elementsOf(target: Elements): HTMLElement[] {
  if (!target) return []
  return (target instanceof Element ? [target] : [...target]) as HTMLElement[]
}

/** For each element, the variants of its marks. Undefined stands for the mark without a variant. */
const initialized = new WeakMap<Element, Set<string | undefined>>()

/**
 * Whether the first element is marked as initialised. A `variant` is a separate mark: a component with `onceEach` uses
 * its name, and all others share the mark without a variant.
 */
export function isInitialized(target: Elements, variant?: string): boolean {
  const [first] = elementsOf(target)
  return first !== undefined && (initialized.get(first)?.has(variant) ?? false)
}

export function isNotInitialized(target: Elements, variant?: string): boolean {
  return !isInitialized(target, variant)
}

export function flagInitialized(target: Elements, variant?: string): HTMLElement[] {
  const elements = elementsOf(target)
  for (const element of elements) {
    const variants = initialized.get(element) ?? new Set()
    initialized.set(element, variants.add(variant))
  }
  return elements
}
