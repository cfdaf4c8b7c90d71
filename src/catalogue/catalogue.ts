/** Makes the catalogue of a framework version: path builders, calls and their types follow from the declared sections. */
import { type Framework, frameworkOf } from '../core/framework.ts'
import type { Id } from '../core/ids.ts'
import type { Answers, Argument, Draft, Listed, Operation, Path, Section } from './declare.ts'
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
import { type FormOf, formOf, type Version } from './versions.ts'

/** One call of the catalogue. The query of a GET is the transport's to encode; that of any other stands in the path. */
export interface CatalogueRequest {
  method: 'GET' | 'PUT' | 'POST' | 'DELETE'
  path: string
  query?: Query | undefined
  /** Undefined sends no body. */
  body: unknown
  answer: 'json' | 'text' | 'bytes' | 'dataUrl'
  server: 'dataManager' | 'vorhold'
}

export interface Transport {
  send(request: CatalogueRequest, onSuccess?: (answer: unknown) => void, events?: RequestEvents): void
  /** Hands over the whole address of a path on the data manager's server. */
  address(path: string, callback: (address: string) => void): void
  /** Reports a call that must not be sent. */
  refuse(reason: string, events?: RequestEvents): void
}

export function createCatalogue<V extends Version>(options: { framework: V; transport: Transport }): Catalogue<V> {
  const making = { transport: options.transport, framework: frameworkOf(options.framework) }
  return {
    ...nodeOf(sections, { ...making, encode: encodeSegment }),
    ...nodeOf(errandSections, { ...making, encode: encodeReadableSegment }),
  } as Catalogue<V>
}

interface Making {
  framework: Framework
  transport: Transport
  encode(id: string): string
}

function nodeOf(section: Section, making: Making, parentPath = ''): Record<string, unknown> {
  const { path: declaredPath, ...members } = section
  const ownPath = formOf(declaredPath, making.framework) as Path | undefined
  const path = joinPath(parentPath, ownPath ?? '')
  const node: Record<string, unknown> = {}
  if (ownPath) node['uri'] = (...ids: unknown[]) => fillPath(path, ids, making.encode)
  for (const [name, declared] of Object.entries(members)) {
    const form = formOf(declared, making.framework) as Section | Operation | undefined
    if (form) node[name] = isOperation(form) ? callOf(form, path, making) : nodeOf(form, making, path)
  }
  return node
}

function isOperation(form: Section | Operation): form is Operation {
  return typeof form.method === 'string'
}

function callOf(operation: Operation, nodePath: string, { transport, encode }: Making) {
  const { method, list, answer = 'json' } = operation
  const below = typeof list[0] === 'string' && /^[/([]/.test(list[0]) ? list[0] : ''
  const listed = below ? list.slice(1) : list
  const path = joinPath(nodePath, below)
  const server = operation.server ?? (path.startsWith('/rest/vorhold/') ? 'vorhold' : 'dataManager')

  const addressOf = ({ ids, query }: Draft) => {
    const address = fillPath(path, ids, encode)
    return query && method !== 'GET' ? `${address}?${encodeQuery(query)}` : address
  }

  if (method === 'PATH') return (...args: unknown[]) => addressOf(takeArguments(args, listed, path))

  return (...args: unknown[]) => {
    const draft = takeArguments(args, listed, path)
    const refusal = refusalOf(method, path, draft.ids)
    if (method === 'ADDRESS') {
      if (refusal) transport.refuse(refusal)
      else transport.address(addressOf(draft), args[0] as (address: string) => void)
      return
    }
    const [onSuccess, events] = args as [((answer: unknown) => void)?, RequestEvents?]
    if (refusal) return transport.refuse(refusal, events)
    const query = method === 'GET' ? draft.query : undefined
    transport.send({ method, path: addressOf(draft), query, body: draft.body, answer, server }, onSuccess, events)
  }
}

/** Gives every argument its place and takes it out of `args`: what is left there are the callbacks. */
function takeArguments(args: unknown[], listed: Listed, path: string): Draft {
  const identified = listed.some(item => typeof item === 'object' && item.identifies)
  const draft: Draft = { ids: identified ? [] : args.splice(0, countIds(path)), keys: {} }
  for (const item of listed) {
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
export type Catalogue<V extends Version> = Node<typeof sections & typeof errandSections, '', V>

type Node<Declared, Parent extends string, V extends Version> = PathBuilder<PathOf<Declared, V>, Parent> & {
  [Name in keyof Declared as Name extends 'path'
    ? never
    : [FormOf<Declared[Name], V>] extends [undefined]
      ? never
      : Name]: FormOf<Declared[Name], V> extends Operation<infer List, infer Method>
    ? Call<Method, List, JoinPath<JoinPath<Parent, PathOf<Declared, V>>, Below<List>>>
    : Node<FormOf<Declared[Name], V>, JoinPath<Parent, PathOf<Declared, V>>, V>
}

type PathOf<Declared, V extends Version> = Declared extends { path: infer Own } ? Extract<FormOf<Own, V>, string> : ''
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
          onSuccess?: ((answer: Result<List>) => void) | undefined,
          events?: RequestEvents | undefined,
        ]
      ) => void

type Arguments<List extends Listed, FullPath extends string> = [
  ...([Extract<List[number], { identifies: true }>] extends [never] ? Ids<FullPath> : []),
  ...Given<List>,
]

/** `{id?}` may be left out, any other identifier must be there. */
type Ids<FullPath extends string> = FullPath extends `${string}{${infer Name}}${infer Rest}`
  ? [id: Name extends `${string}?` ? Id | null | undefined : Id, ...Ids<Rest>]
  : []

type Given<List> = List extends readonly [infer First, ...infer Rest]
  ? [...(First extends Path ? [] : First extends string ? [value: QueryValue] : ArgsOf<First>), ...Given<Rest>]
  : []
type ArgsOf<Item> = Item extends Argument<infer Args> ? Args : []
type Below<List> = List extends readonly [infer Own extends Path, ...unknown[]] ? Own : ''
type Result<List extends Listed> = [Extract<List[number], Answers<unknown>>] extends [never]
  ? unknown
  : Extract<List[number], Answers<unknown>>['result']
