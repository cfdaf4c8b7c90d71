/**
 * The functions with which the files in `sections/` declare the operations of the data servers. The declarations have
 * the structure of the server's resource tree: a resource has a `path`, operations, and other resources below it.
 *
 *     export const building = {
 *       path: '/rest/v1/building(/{buildingId})',
 *       get: httpGet<Building>(),
 *       del: httpDelete(),
 *       floors: { path: '/floor', get: httpGet<Floor[]>() },
 *       geoLocation: { path: '/geolocation', update: httpPut(jsonBody), updateFromAddress: httpPut('/address') },
 *       leases: { path: '/lease', search: httpPost('/search', jsonBody, query, returns<Lease[]>()) },
 *       gModel: since('1.34', { path: '/gmodel', get: httpGet() }),
 *     } satisfies Resource
 *
 * This declares functions such as `building.floors.get(buildingId, query, onSuccess, events)`. The arguments of an
 * operation are the ids in its path, then one for each listed parameter, then the two callbacks.
 *
 * The path of a resource is appended to its parent's path, unless it begins with "/rest/". An operation can begin with
 * a path too, which is appended to that of its resource. Paths have placeholders for ids:
 *
 *     {id}       must be given
 *     {id?}      can be null or undefined
 *     (/{id})    is left out if the id is undefined
 *     [/{id}]    is left out if the id is undefined, null, 0 or ''
 *
 * When you add an operation, also add the requests that the server expects to `test/catalogue/expected/`. They are
 * written independently of the declarations, so that the tests find mistakes in either.
 */
import type { Id } from '../core/ids.ts'
import type { Query, QueryValue } from './query.ts'
import { type FrameworkVersion, VersionedValue } from './versions.ts'

export type Path = `${'/' | '(' | '['}${string}`

export interface Resource {
  path?: Path | VersionedValue<object>
  [name: string]: Resource | Operation | VersionedValue<object> | Path | undefined
}

/** `ADDRESS` and `PATH` are for operations that send no request, but only return the address or path of one. */
type Method = 'GET' | 'PUT' | 'POST' | 'DELETE' | 'ADDRESS' | 'PATH'

/**
 * How a response is passed to the caller: as parsed JSON, as text, as a text with one character for each byte, or as a
 * data URL.
 */
export type ResponseFormat = 'json' | 'text' | 'bytes' | 'dataUrl'

export type Server = 'dataManager' | 'vorhold'

export interface Operation<List extends ParameterList = ParameterList, OwnMethod extends Method = Method> {
  readonly method: OwnMethod
  readonly parameters: List
  /** The default is `json`. */
  readonly responseFormat?: ResponseFormat
  /** The default is `dataManager`, or `vorhold` for paths that begin with "/rest/vorhold/". */
  readonly server?: Server
  readonly hasLongTimeout?: true
}

/** The parameters of an operation. The first entry can be a path, which is appended to that of the resource. */
export type ParameterList = readonly (Path | Parameter)[]

/** `Args` is the type of the arguments that a caller passes for it: one, or none if the parameter has a fixed value. */
export interface Parameter<Args extends unknown[] = unknown[]> {
  /** Whether the caller passes no argument for this parameter. */
  readonly isFixed?: true
  /** Whether it sets the id in the path. The caller then doesn't pass the ids first. */
  readonly setsPathId?: true
  /** Writes the caller's argument to the request. */
  fill(request: RequestParts, argument?: unknown): void
  /** Only for the type: no parameter has this field. */
  readonly args?: Args
}

/** The parts of a request that depend on the caller's arguments. */
export interface RequestParts {
  pathIds: unknown[]
  /** The query that the caller passes as a record. */
  query?: Query | undefined
  /** Parameters that are added to `query`. */
  queryParameters: Query
  body?: unknown
}

export function isPath(item: unknown): item is Path {
  return typeof item === 'string'
}

// Differences between framework versions

type Declaration = Resource | Operation | Path | VersionedValue<object> | undefined

/** Declares something that doesn't exist before a framework version. */
export function since<const V extends FrameworkVersion, const Declared extends Declaration>(
  version: V,
  declaration: Declared,
) {
  return new VersionedValue({ [version]: declaration } as { [K in V]: Declared })
}

/**
 * Declares something that has changed. Each declaration is valid from its framework version until the next one.
 * `undefined` means that it was removed in that version.
 */
export function byVersion<const Declarations extends { [V in FrameworkVersion]?: Declaration }>(
  declarations: Declarations,
) {
  return new VersionedValue(declarations)
}

// Operations

/** Without parameters, the operation takes a query. */
export function httpGet<Response = unknown>(): Operation<[typeof query, Returns<Response>], 'GET'>
export function httpGet<const List extends ParameterList>(...parameters: List): Operation<List, 'GET'>
export function httpGet(...parameters: ParameterList): Operation {
  return { method: 'GET', parameters: parameters.length > 0 ? parameters : [query] }
}

export function httpPut<const List extends ParameterList>(...parameters: List): Operation<List, 'PUT'> {
  return { method: 'PUT', parameters }
}

export function httpPost<const List extends ParameterList>(...parameters: List): Operation<List, 'POST'> {
  return { method: 'POST', parameters }
}

/** Without parameters, the operation sends the body `true`. */
export function httpDelete(): Operation<[], 'DELETE'>
export function httpDelete<const List extends ParameterList>(...parameters: List): Operation<List, 'DELETE'>
export function httpDelete(...parameters: ParameterList): Operation {
  return { method: 'DELETE', parameters: parameters.length > 0 ? parameters : [fixedBody(true)] }
}

/** Saves a record under its own id, and returns the saved record. */
export function httpPutRecord<Entity = unknown>() {
  return httpPut(recordWithId as Parameter<[record: Entity]> & { setsPathId: true }, returns<Entity>())
}

/** Passes the full address of a request to a callback, for links and downloads. */
export function buildFullAddress<const List extends ParameterList>(...parameters: List): Operation<List, 'ADDRESS'> {
  return { method: 'ADDRESS', parameters }
}

/** Returns the path of a request, without the server's address. */
export function buildPath<const List extends ParameterList>(...parameters: List): Operation<List, 'PATH'> {
  return { method: 'PATH', parameters }
}

/** Makes an operation return the response as text instead of parsing it as JSON. */
export function asText<Declared extends Operation>(operation: Declared): Declared {
  return { ...operation, responseFormat: 'text' }
}

/** Sends an operation to the Vorhold server instead of the data server. */
export function toVorhold<Declared extends Operation>(operation: Declared): Declared {
  return { ...operation, server: 'vorhold' }
}

/** For operations on which the server may work for minutes before it responds. */
export function withLongTimeout<Declared extends Operation>(operation: Declared): Declared {
  return { ...operation, hasLongTimeout: true }
}

// The query

/** The caller's query as a record. Other query parameters of the operation are written into the same record. */
export const query: Parameter<[query?: Query | null | undefined]> = {
  fill(request, argument) {
    request.query = (argument as Query | null) ?? undefined
  },
}

/** Like `query`, but without a "?" in the address if the query is empty. */
export const queryUnlessEmpty: Parameter<[query?: Query | null | undefined]> = {
  fill(request, argument) {
    if (argument && Object.keys(argument).length > 0) request.query = argument as Query
  },
}

/** Like `query`, but with a "?" in the address even if the caller passes no query. */
export const queryOrEmpty: Parameter<[query?: Query | null | undefined]> = {
  fill(request, argument) {
    request.query = (argument as Query | null) ?? {}
  },
}

/** A single value of the query. */
export function queryParameter<const Name extends string>(name: Name): Parameter<[value: QueryArgument<Name>]> {
  return {
    fill(request, argument) {
      request.queryParameters[name] = argument as QueryValue
    },
  }
}

/** A query parameter that the caller doesn't pass. `getValue` is called for each request. */
export function fixedQueryParameter(name: string, getValue: () => QueryValue): Parameter<[]> {
  return {
    isFixed: true,
    fill(request) {
      request.queryParameters[name] = getValue()
    },
  }
}

/** For `httpGet`: the operation takes no query. */
export const noQuery: Parameter<[]> = { isFixed: true, fill() {} }

// The body

export const jsonBody: Parameter<[body: unknown]> = {
  fill(request, argument) {
    request.body = argument
  },
}

/** A JSON body that is only the id of another record. */
export const idAsBody = jsonBody as Parameter<[id: Id]>

/** A JSON body that is an array of ids. */
export const idsAsBody = jsonBody as Parameter<[ids: readonly Id[]]>

/** A multipart form, which is sent as it is. */
export const formDataBody = jsonBody as Parameter<[form: FormData]>

/** A JSON body with a single field: the caller only passes its value. */
export function jsonBodyField(name: string): Parameter<[value: unknown]> {
  return {
    fill(request, argument) {
      request.body = { [name]: argument }
    },
  }
}

export function fixedBody(value: true | null): Parameter<[]> {
  return {
    isFixed: true,
    fill(request) {
      request.body = value
    },
  }
}

/** For `httpDelete`: the operation sends no body. */
export const noBody: Parameter<[]> = { isFixed: true, fill() {} }

// Other parameters

/** A record that is sent as the JSON body. Its `id` is also the id in the path. */
export const recordWithId: Parameter<[record: { id?: Id }]> & { setsPathId: true } = {
  setsPathId: true,
  fill(request, argument) {
    request.body = argument
    request.pathIds.push((argument as { id?: Id } | undefined)?.id)
  },
}

/** The id in the path, if it isn't the first argument. */
export const pathId: Parameter<[id: Id]> & { setsPathId: true } = {
  setsPathId: true,
  fill(request, argument) {
    request.pathIds.push(argument)
  },
}

/** An argument that isn't sent, for operations that must take the same arguments as others. */
export const ignoredArgument: Parameter<[ignored?: unknown]> = { fill() {} }

/** Not a real parameter: it only declares the type of the response. */
export interface Returns<Response> extends Parameter<[]> {
  readonly response: Response
}

export function returns<Response>(): Returns<Response> {
  return { isFixed: true, fill() {} } as unknown as Returns<Response>
}

// Types of single arguments

/**
 * A type that no value has. It is part of an argument's type only to show the argument's name in editors, so that ids
 * aren't confused.
 */
export interface ArgumentName<Name extends string> {
  readonly [argumentName]: Name
}
declare const argumentName: unique symbol

type QueryArgument<Name extends string> =
  number | string | boolean | null | undefined | readonly (number | string)[] | ArgumentName<Name>
