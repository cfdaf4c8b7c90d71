/** Makes the catalogue of a framework version: path builders, calls and their types follow from the declared sections. */
import { type Framework, frameworkOf } from '../core/framework.ts'
import {
  type Answers,
  type Argument,
  type Draft,
  isPath,
  type Listed,
  type Operation,
  type Path,
  type Section,
} from './declare.ts'
import {
  countIds,
  encodeReadableSegment,
  encodeSegment,
  fillPath,
  isFoldedAway,
  joinPath,
  lacksOwnId,
} from './paths.ts'
import { encodeQuery, type Query, type QueryValue } from './query.ts'
import type { RequestEvents } from './requestEvents.ts'
import { errandSections, sections } from './sections/index.ts'
import { type FrameworkVersion, type ResolvedForVersion, resolveForVersion } from './versions.ts'

/** One call of the catalogue. The query of a GET is the transport's to encode; that of any other stands in the path. */
export interface CatalogueRequest {
  method: 'GET' | 'PUT' | 'POST' | 'DELETE'
  path: string
  query?: Query | undefined
  /** Undefined sends no body. */
  body?: unknown
  responseFormat: 'json' | 'text' | 'bytes' | 'dataUrl'
  server: 'dataManager' | 'vorhold'
  takesLong?: true | undefined
}

export interface Transport {
  send(request: CatalogueRequest, onSuccess?: (answer: unknown) => void, events?: RequestEvents): void
  /** Hands over the whole address of a path on the data manager's server. */
  getFullAddress(path: string, callback: (address: string) => void): void
  /** Reports a call that must not be sent. */
  rejectCall(reason: string, events?: RequestEvents): void
}

export function createCatalogue<V extends FrameworkVersion>(options: {
  framework: V
  transport: Transport
}): Catalogue<V> {
  const making = { transport: options.transport, framework: frameworkOf(options.framework) }
  const catalogue = {}
  addMembers(catalogue, sections, { ...making, encode: encodeSegment }, '')
  addMembers(catalogue, errandSections, { ...making, encode: encodeReadableSegment }, '')
  return catalogue as Catalogue<V>
}

interface Making {
  framework: Framework
  transport: Transport
  encode(id: string): string
}

function nodeOf(section: Section, making: Making, parentPath: string): Record<string, unknown> {
  const ownPath = resolveForVersion(section.path, making.framework) as Path | undefined
  const path = joinPath(parentPath, ownPath ?? '')
  const node: Record<string, unknown> = {}
  if (ownPath) node['uri'] = (...ids: unknown[]) => fillPath(path, ids, making.encode)
  addMembers(node, section, making, path)
  return node
}

function addMembers(node: Record<string, unknown>, section: Section, making: Making, path: string): void {
  for (const [name, declared] of Object.entries(section)) {
    const form = resolveForVersion(declared, making.framework) as Section | Operation | undefined
    if (!form || name === 'path') continue
    if (isOperation(form)) node[name] = (...args: unknown[]) => call(form, path, making, args)
    else addLate(node, name, () => nodeOf(form, making, path))
  }
}

/** A member that is made when it is first asked for: a page uses a few of the catalogue's hundreds of nodes. */
function addLate(node: Record<string, unknown>, name: string, make: () => unknown): void {
  const shared = { configurable: true, enumerable: true }
  const set = (value: unknown) => Object.defineProperty(node, name, { ...shared, value, writable: true })
  const get = () => {
    const value = make()
    set(value)
    return value
  }
  Object.defineProperty(node, name, { ...shared, get, set })
}

function isOperation(form: Section | Operation): form is Operation {
  return typeof form.method === 'string'
}

function call(operation: Operation, nodePath: string, { transport, encode }: Making, args: unknown[]) {
  const { method, list, answer: responseFormat = 'json', takesLong } = operation
  const path = isPath(list[0]) ? joinPath(nodePath, list[0]) : nodePath
  const { ids, query, body } = takeArguments(args, list, path)
  const filled = fillPath(path, ids, encode)
  const address = query && method !== 'GET' ? `${filled}?${encodeQuery(query)}` : filled
  if (method === 'PATH') return address

  const refusal = refusalOf(method, path, ids)
  if (method === 'ADDRESS') {
    if (refusal) return transport.rejectCall(refusal)
    return transport.getFullAddress(address, args[0] as (address: string) => void)
  }
  const [onSuccess, events] = args as [((answer: unknown) => void)?, RequestEvents?]
  if (refusal) return transport.rejectCall(refusal, events)
  const server = operation.server ?? (path.startsWith('/rest/vorhold/') ? 'vorhold' : 'dataManager')
  const request: CatalogueRequest = { method, path: address, body, responseFormat, server, takesLong }
  if (method === 'GET') request.query = query
  return transport.send(request, onSuccess, events)
}

/** Gives every argument its place and takes it out of `args`: what is left there are the callbacks. */
function takeArguments(args: unknown[], list: Listed, path: string): Draft {
  const identified = list.some(item => typeof item === 'object' && item.identifies)
  const draft: Draft = { ids: identified ? [] : args.splice(0, countIds(path)), keys: {} }
  for (const item of list) {
    if (isPath(item)) continue
    if (typeof item === 'string') draft.keys[item] = args.shift() as QueryValue
    else item.fill(draft, item.fixed ? undefined : args.shift())
  }
  if (Object.keys(draft.keys).length > 0) draft.query = Object.assign(draft.query ?? {}, draft.keys)
  return draft
}

function refusalOf(method: string, path: string, ids: readonly unknown[]): string | undefined {
  if (ids.some(isFoldedAway)) return `No identifier can be "." or "..": ${path}`
  if (method === 'DELETE' && lacksOwnId(path, ids)) return `Nothing is deleted without an id: ${path}`
  return undefined
}

// The types that follow from the same declarations.

/** The catalogue as a framework version has it. */
export type Catalogue<V extends FrameworkVersion> = Node<typeof sections & typeof errandSections, '', V>

type Node<Declared, Parent extends string, V extends FrameworkVersion> = PathBuilder<PathOf<Declared, V>, Parent> & {
  [Name in keyof Declared as Name extends 'path'
    ? never
    : [ResolvedForVersion<Declared[Name], V>] extends [undefined]
      ? never
      : Name]: ResolvedForVersion<Declared[Name], V> extends Operation<infer List, infer Method>
    ? Call<Method, List, JoinPath<JoinPath<Parent, PathOf<Declared, V>>, Below<List>>>
    : Node<ResolvedForVersion<Declared[Name], V>, JoinPath<Parent, PathOf<Declared, V>>, V>
}

type PathOf<Declared, V extends FrameworkVersion> = Declared extends { path: infer Own }
  ? Extract<ResolvedForVersion<Own, V>, string>
  : ''
type JoinPath<Parent extends string, Own extends string> = Own extends `/rest/${string}` ? Own : `${Parent}${Own}`
type PathBuilder<Own extends string, Parent extends string> = Own extends ''
  ? unknown
  : { uri(...ids: Ids<JoinPath<Parent, Own>>): string }

type Call<Method, List extends Listed, FullPath extends string> = Method extends 'PATH'
  ? (...args: Arguments<List, FullPath>) => string
  : Method extends 'ADDRESS'
    ? (...args: [...Arguments<List, FullPath>, callback: (address: string) => void]) => void
    : (
        ...args: [
          ...Arguments<List, FullPath>,
          onSuccess?: ((answer: Result<List> | undefined) => void) | undefined,
          events?: RequestEvents | undefined,
        ]
      ) => void

type Arguments<List extends Listed, FullPath extends string> = [
  ...([Extract<List[number], { identifies: true }>] extends [never] ? Ids<FullPath> : []),
  ...Given<List>,
]

/** `{id?}` may be left out, any other identifier must be there. */
type Ids<FullPath extends string> = FullPath extends `${string}{${infer Name}}${infer Rest}`
  ? [id: Identifier<Name> | (Name extends `${string}?` ? null | undefined : never), ...Ids<Rest>]
  : []

type Given<List> = List extends readonly [infer First, ...infer Rest] ? [...ArgsOf<First>, ...Given<Rest>] : []
type ArgsOf<Item> = Item extends Path
  ? []
  : Item extends string
    ? [value: Value<Item>]
    : Item extends Argument<infer Args>
      ? Args
      : []

/** No value has this type. An editor shows its name among an argument's types, so that nobody takes one id for another. */
interface Named<Name extends string> {
  readonly [named]: Name
}
declare const named: unique symbol

type Identifier<Name extends string> = number | string | Named<Name>
type Value<Name extends string> =
  number | string | boolean | null | undefined | readonly (number | string)[] | Named<Name>

type Below<List> = List extends readonly [infer Own extends Path, ...unknown[]] ? Own : ''
type Result<List extends Listed> = [Extract<List[number], Answers<unknown>>] extends [never]
  ? unknown
  : Extract<List[number], Answers<unknown>>['result']
