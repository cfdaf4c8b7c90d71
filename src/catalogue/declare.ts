/**
 * The words in which the catalogue is declared. Whatever a file in `sections/` exports is a section, and reads like the
 * server's resource tree: a node has its `path`, its operations and the nodes below it.
 *
 *     const building = {
 *       path: '/rest/v1/building(/{buildingId})',
 *       get: read<Building>(),                                            // GET     (buildingId, query)
 *       del: remove(),                                                    // DELETE  (buildingId), with the body true
 *       floors: { path: '/floor', get: read<Floor[]>() },                 // GET     (buildingId, query)
 *       geoLocation: { path: '/geolocation', update: put(body) },         // PUT     (buildingId, body)
 *       newDefault: { path: '/newdefault', get: read('namePrefix') },     // GET     (buildingId, namePrefix)
 *       gModel: since('1.34', { path: '/gmodel', get: read() }),          // only from framework 1.34 on
 *     } satisfies Section
 *
 * A path goes on from the parent's; one that begins with "/rest/" stands for itself. It names its identifiers: `{id}` is
 * always there. What stands in round brackets is left out when the id is absent, what stands in square brackets also
 * when it is null, 0 or ''. Callers must give every identifier, unless its name ends in "?".
 *
 * An operation takes the identifiers of its path, then what it lists, then `onSuccess` and `events`. Each listed argument
 * says where its value goes; a plain name is a value that travels in the query under that name. The list may begin with
 * a path below the node's own.
 *
 * `test/catalogue/expected/` holds the requests that the server expects, written without a look at the declarations: a
 * new operation needs its rows there.
 */
import type { Id } from '../core/ids.ts'
import type { Query, QueryValue } from './query.ts'
import { type FrameworkVersion, VersionedValue } from './versions.ts'

export type Path = `${'/' | '(' | '['}${string}`

export function isPath(item: unknown): item is Path {
  return typeof item === 'string' && /^[/([]/.test(item)
}

export interface Section {
  path?: Path | VersionedValue<object>
  [name: string]: Section | Operation | VersionedValue<object> | Path | undefined
}

/** `ADDRESS` hands a whole address to its callback, `PATH` answers its path at once; neither sends anything. */
type Method = 'GET' | 'PUT' | 'POST' | 'DELETE' | 'ADDRESS' | 'PATH'

export interface Operation<List extends Listed = Listed, Kind extends Method = Method> {
  readonly method: Kind
  readonly list: List
  /** How the answer is read, if not as JSON: as text, as text with one character per byte, or as a data address. */
  readonly answer?: 'text' | 'bytes' | 'dataUrl'
  readonly server?: 'vorhold'
  /** The server may work on it for minutes before it says anything. */
  readonly takesLong?: true
}

export type Listed = readonly (string | Argument)[]

/** `Args` is what the caller gives for it: one value, or none where it is fixed. */
export interface Argument<Args extends unknown[] = unknown[]> {
  /** Takes nothing from the caller. */
  readonly fixed?: true
  /** Fills an identifier of the path itself: the identifiers do not stand before the listed arguments then. */
  readonly identifies?: true
  fill(draft: Draft, value?: unknown): void
  readonly args?: Args
}

/** What a call sends, as its arguments fill it in. */
export interface Draft {
  ids: unknown[]
  query?: Query | undefined
  /** Values of the operation's own, which go into the query after the caller's. */
  keys: Query
  body?: unknown
}

// What only some framework versions have, or have otherwise.

type Form = Section | Operation | Path | VersionedValue<object> | undefined

export function since<const V extends FrameworkVersion, const Held extends Form>(version: V, form: Held) {
  return new VersionedValue({ [version]: form } as { [K in V]: Held })
}

/** Each form with the version from which it holds, the oldest first; `undefined` from the version that drops it. */
export function changes<const Forms extends { [V in FrameworkVersion]?: Form }>(forms: Forms) {
  return new VersionedValue(forms)
}

// What an operation does.

export function read<Result = unknown>(): Operation<[typeof query, Answers<Result>], 'GET'>
export function read<const List extends Listed>(...list: List): Operation<List, 'GET'>
export function read(...list: Listed): Operation {
  return { method: 'GET', list: list.length > 0 ? list : [query] }
}

export function put<const List extends Listed>(...list: List): Operation<List, 'PUT'> {
  return { method: 'PUT', list }
}

export function post<const List extends Listed>(...list: List): Operation<List, 'POST'> {
  return { method: 'POST', list }
}

export function remove(): Operation<[], 'DELETE'>
export function remove<const List extends Listed>(...list: List): Operation<List, 'DELETE'>
export function remove(...list: Listed): Operation {
  return { method: 'DELETE', list: list.length > 0 ? list : [sending(true)] }
}

/** Stores a whole record under its own id, and answers it as it was stored. */
export function save<Entity = unknown>() {
  return put(record as Argument<[record: Entity]> & { identifies: true }, answers<Entity>())
}

export function address<const List extends Listed>(...list: List): Operation<List, 'ADDRESS'> {
  return { method: 'ADDRESS', list }
}

export function pathTo<const List extends Listed>(...list: List): Operation<List, 'PATH'> {
  return { method: 'PATH', list }
}

export function asText<Declared extends Operation>(operation: Declared): Declared {
  return { ...operation, answer: 'text' }
}

export function fromVorhold<Declared extends Operation>(operation: Declared): Declared {
  return { ...operation, server: 'vorhold' }
}

export function takesLong<Declared extends Operation>(operation: Declared): Declared {
  return { ...operation, takesLong: true }
}

// What an argument is for.

/** The caller's query record. Keys of the operation's own are written into that very record. */
export const query: Argument<[query?: Query | null | undefined]> = {
  fill(draft, value) {
    draft.query = (value as Query | null) ?? undefined
  },
}

/** A query record that counts only when it has a member. */
export const filledQuery: Argument<[query?: Query | null | undefined]> = {
  fill(draft, value) {
    if (value && Object.keys(value).length > 0) draft.query = value as Query
  },
}

/** A query record that leaves its "?" in the address even when there is none. */
export const openQuery: Argument<[query?: Query | null | undefined]> = {
  fill(draft, value) {
    draft.query = (value as Query | null) ?? {}
  },
}

export const body: Argument<[body: unknown]> = {
  fill(draft, value) {
    draft.body = value
  },
}

/** The body is another entity's id, or the ids of several. */
export const bodyId = body as Argument<[id: Id]>
export const bodyIds = body as Argument<[ids: readonly Id[]]>

/** A multipart form that the caller has built; it is sent unchanged. */
export const form = body as Argument<[form: FormData]>

/** The body is a record that holds the value under this name. */
export function member(name: string): Argument<[value: unknown]> {
  return {
    fill(draft, value) {
      draft.body = { [name]: value }
    },
  }
}

/** A whole record: the body, and the identifier in the path. */
export const record: Argument<[record: { id?: Id }]> & { identifies: true } = {
  identifies: true,
  fill(draft, value) {
    draft.body = value
    draft.ids.push((value as { id?: Id } | undefined)?.id)
  },
}

/** The path's identifier, where it is not the first argument. */
export const id: Argument<[id: Id]> & { identifies: true } = {
  identifies: true,
  fill(draft, value) {
    draft.ids.push(value)
  },
}

/** Taken and not sent: callers put operations in each other's place and count on the same arguments. */
export const unused: Argument<[unused?: unknown]> = { fill() {} }

/** A body that is always the same. */
export function sending(value: true | null): Argument<[]> {
  return {
    fixed: true,
    fill(draft) {
      draft.body = value
    },
  }
}

/** A query value that is always the operation's own, read at the call. */
export function adding(name: string, value: () => QueryValue): Argument<[]> {
  return {
    fixed: true,
    fill(draft) {
      draft.keys[name] = value()
    },
  }
}

/** Sends neither a query nor a body, where `read` and `remove` would. */
export const nothing: Argument<[]> = { fixed: true, fill() {} }

/** Only a type: what the server answers. */
export interface Answers<Result> extends Argument<[]> {
  readonly result: Result
}

export function answers<Result>(): Answers<Result> {
  return nothing as Answers<Result>
}
