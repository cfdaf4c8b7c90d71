/**
 * Registers components. A component is a set of methods for an element. All methods are called through one function,
 * by their names:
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
 *     badge(elements, 'init', { text: 'New' })    // a command: runs for each element, and returns the elements
 *     badge(elements, 'isEmpty')                  // a query: returns the result for the first element
 *     badge(elements, { text: 'New' })            // also calls `init`: organisations' scripts leave out its name
 */
import { deleteStates } from './componentState.ts'
import { withoutNulls } from './options.ts'

/** The elements for which a component is called. Null counts as no element: `querySelector` may return it. */
export type Elements = Element | Iterable<Element> | null | undefined

// biome-ignore lint/suspicious/noExplicitAny: each method declares its own arguments and result
type Method = (element: HTMLElement, ...args: any[]) => any
type Methods = Record<string, Method>
type Arguments<M extends Method> = M extends (element: HTMLElement, ...args: infer A) => unknown ? A : never

/**
 * A value that is read and written under the same name: `slider(element, 'value')` returns the value of the first
 * element, and `slider(elements, 'value', 7)` writes the value of all elements.
 */
interface Accessor {
  read: Method
  write: Method
  /** Whether a call with null reads the value, like a call without an argument. By default, null is written. */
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
   * How often `init` runs for the same element:
   * - `once`, the default: once, unless another component with `once` has already been initialised on the element.
   * - `oncePerComponent`: once, even if other components have been initialised on the element.
   * - `always`: at every call.
   */
  runInit?: 'once' | 'oncePerComponent' | 'always'
  /** The options that can be null. All other options that are null are removed before `init` runs. */
  nullableOptions?: readonly string[]
  values?: Values & Accessors
  /** False if the component has no `destroy` method. */
  destroy?: false
  /** The methods that don't exist in the page's framework version. A call to one of them throws an error. */
  missingMethods?: readonly string[] | (() => readonly string[])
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
  const { values, destroy, missingMethods = [] } = registration
  const allCommands: Methods = { ...commands, init: createInitMethod(name, commands, registration) }
  if (destroy !== false) allCommands['destroy'] = createDestroyMethod(commands['destroy'])

  function isMissingInFramework(method: string): boolean {
    const methods = typeof missingMethods === 'function' ? missingMethods() : missingMethods
    return methods.includes(method)
  }

  function callComponent(target: Elements, ...args: unknown[]) {
    const elements = elementsOf(target)
    if (isCallWithoutMethodName(args)) return runCommand(allCommands['init']!, elements, args)
    const [method, ...methodArguments] = args
    if (typeof method !== 'string' || isMissingInFramework(method)) throw unknownMethodError(name, method)

    const query = getOwnMember(queries, method)
    if (query) return runQuery(method, query, elements, methodArguments)
    const accessor = getOwnMember(values, method)
    if (accessor) return readOrWrite(accessor, elements, methodArguments)
    const command = getOwnMember(allCommands, method)
    if (command) return runCommand(command, elements, methodArguments)
    throw unknownMethodError(name, method)
  }

  return addToRegistry(name, callComponent)
}

/** The format in which organisations' scripts register a component. In its methods, `this` is the list of elements. */
export interface ComponentDescription {
  name: string
  methods: Record<string, (this: HTMLElement[], ...args: unknown[]) => unknown>
}

export function registerScriptComponent({ name, methods }: ComponentDescription): AnyComponent {
  function callComponent(target: Elements, ...args: unknown[]) {
    const elements = elementsOf(target)
    if (isCallWithoutMethodName(args)) return methods['init']!.apply(elements, args)
    const [method, ...methodArguments] = args
    const hasMethod = typeof method === 'string' && Object.hasOwn(methods, method)
    if (!hasMethod) throw unknownMethodError(name, method)
    return methods[method]!.apply(elements, methodArguments)
  }
  return addToRegistry(name, callComponent)
}

function addToRegistry<Registered extends AnyComponent>(name: string, callComponent: unknown): Registered {
  const component = Object.assign(callComponent as Registered, { componentName: name })
  registry.set(name, component)
  return component
}

/** Whether a component is called only with options for `init`, or with no argument at all. */
const isCallWithoutMethodName = ([firstArgument]: unknown[]) => !firstArgument || typeof firstArgument === 'object'

const unknownMethodError = (componentName: string, method: unknown) =>
  new Error(`The component ${componentName} has no method ${String(method)}.`)

/** Returns undefined for names such as "toString", which all objects inherit. */
function getOwnMember<Member>(members: Record<string, Member> | undefined, name: string): Member | undefined {
  return members && Object.hasOwn(members, name) ? members[name] : undefined
}

function runCommand(command: Method, elements: HTMLElement[], args: unknown[]): HTMLElement[] {
  for (const element of elements) command(element, ...args)
  return elements
}

/** If there is no element, queries such as "isOpen" or "hasFloor" return false, and all others null. */
function runQuery(name: string, query: Method, [firstElement]: HTMLElement[], args: unknown[]) {
  if (firstElement) return query(firstElement, ...args)
  const returnsBoolean = /^(is|has)[A-Z]/.test(name)
  return returnsBoolean ? false : null
}

function readOrWrite({ read, write, nullReads }: Accessor, elements: HTMLElement[], args: unknown[]) {
  const [value] = args
  const isReading = value === undefined || (value === null && nullReads)
  if (isReading) return elements[0] ? read(elements[0]) : null
  for (const element of elements) write(element, ...args)
  return elements
}

/** Creates the method `init`, which runs the component's own `init` only as often as `runInit` allows. */
function createInitMethod(
  componentName: string,
  commands: { init: Method },
  { runInit = 'once', nullableOptions = [] }: Registration,
): Method {
  const init: Method = (element, options, ...otherArguments) => {
    commands.init(element, withoutNulls(options, nullableOptions), ...otherArguments)
  }
  if (runInit === 'always') return init

  const flagName = runInit === 'oncePerComponent' ? componentName : sharedFlagName
  return (element, ...args) => {
    if (isInitialized(element, flagName)) {
      console.warn('Skips initializing an initialized object.')
      return
    }
    flagInitialized(element, flagName)
    init(element, ...args)
  }
}

/**
 * Creates the method `destroy`. It deletes the states of all components on the element and inside it, which removes
 * their listeners, and removes the element from the page. If the component has its own `destroy` command, only that
 * command may remove the element.
 */
function createDestroyMethod(ownDestroyCommand?: Method): Method {
  return (element, ...args) => {
    ownDestroyCommand?.(element, ...args)
    const hadState = deleteStates(element)
    if (!ownDestroyCommand) element.remove()
    // Listeners are only removed by component states and by the components' own `destroy` commands. If there was
    // neither, the listeners remain. The element then stays flagged as initialised, so that `init` can't add them
    // twice.
    const canBeInitializedAgain = hadState || ownDestroyCommand !== undefined
    if (canBeInitializedAgain) initFlags.delete(element)
  }
}

// biome-ignore lint/suspicious/noExplicitAny: stands for every component, whatever its methods
export type AnyComponent = Component<any, any, any>

/**
 * Returns the component with this name. Use this function if the name comes from markup, or if your module can't import
 * the component because it is in a higher layer or imports your module. The component's type can be given:
 * `findComponent<typeof pageFloor>('pageFloor')`.
 */
export function findComponent<Known extends AnyComponent = AnyComponent>(name: string): Known | undefined {
  return registry.get(name) as Known | undefined
}

export function elementsOf(target: Elements): HTMLElement[] {
  if (!target) return []
  return (target instanceof Element ? [target] : [...target]) as HTMLElement[]
}

/**
 * The names of the flags that are set on an element when it is initialised. A component with `oncePerComponent` has its
 * own flag, which is named after the component. All other components share one flag.
 */
const initFlags = new WeakMap<Element, Set<string>>()
const sharedFlagName = '(shared)'

/**
 * Whether a component has been initialised on the first element. For a component that is registered with
 * `runInit: 'oncePerComponent'`, pass its name as `flagName`.
 */
export function isInitialized(target: Elements, flagName = sharedFlagName): boolean {
  const [first] = elementsOf(target)
  return first !== undefined && (initFlags.get(first)?.has(flagName) ?? false)
}

export function isNotInitialized(target: Elements, flagName = sharedFlagName): boolean {
  return !isInitialized(target, flagName)
}

export function flagInitialized(target: Elements, flagName = sharedFlagName): HTMLElement[] {
  const elements = elementsOf(target)
  for (const element of elements) {
    const flagNames = initFlags.get(element) ?? new Set()
    flagNames.add(flagName)
    initFlags.set(element, flagNames)
  }
  return elements
}
