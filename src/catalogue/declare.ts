/**
 * The functions with which the files in `sections/` declare the operations of the data servers. The declarations have
 * the structure of the server's resource tree: a resource has a `path`, operations, and other resources below it.
 *
 *     export const building = {
 *       path: '/rest/v1/building(/{buildingId})',
 *       get: httpGet<Building>(),
 *       del: httpDelete(),
 *       floors: {
 *         path: '/floor',
 *         get: httpGet<Floor[]>(),
 *         newDefault: { path: '/newdefault', get: httpGet(queryParameter('namePrefix')) },
 *       },
 *       geoLocation: { path: '/geolocation', update: httpPut(jsonBody), updateFromAddress: httpPut('/address') },
 *       gModel: since('1.34', { path: '/gmodel', get: httpGet() }),
 *     } satisfies Resource
 *
 * Each operation becomes a function that sends a request:
 *
 *     building.floors.get(7, { orderBy: 'name' }, …)          GET /rest/v1/building/7/floor?orderBy=name
 *     building.floors.newDefault.get(7, 'Floor', …)           GET /rest/v1/building/7/floor/newdefault?namePrefix=Floor
 *     building.geoLocation.update(7, { x: 59.9, y: 10.7 }, …) PUT /rest/v1/building/7/geolocation
 *     building.geoLocation.updateFromAddress(7, …)            PUT /rest/v1/building/7/geolocation/address
 *
 * The function's arguments are the ids in the path, then one argument for each parameter, then the callbacks
 * `onSuccess` and `events`.
 *
 * The path of a resource is appended to its parent's path, unless it begins with "/rest/". The first parameter of an
 * operation can also be a path, which is appended to the resource's path. Paths have placeholders for ids:
 *
 *     {id}       must be given
 *     {id?}      can be null or undefined
 *     (/{id})    is left out if the id is undefined
 *     [/{id}]    is left out if the id is undefined, null, 0 or ''
 *
 * When you add an operation, also add the requests that the server expects to `test/catalogue/expected/`, and count it in
 * `expected.test.ts`. Both are written independently of the declarations, so that the tests find mistakes in either.
 */
import type { Id } from '../core/ids.ts'
import type { Query, QueryValue } from './query.ts'
import { type FrameworkVersion, VersionedValue } from './versions.ts'

export type Path = `${'/' | '(' | '['}${string}`

export interface Resource {
  path?: Path | VersionedValue<object>
  [name: string]: Resource | Operation | VersionedValue<object> | Path | undefined
}

/** Operations with the method `buildFullUrl` or `buildPath` don't send the request, but return its URL or path. */
type Method = 'GET' | 'PUT' | 'POST' | 'DELETE' | 'buildFullUrl' | 'buildPath'

/**
 * The format in which callers receive a response. `json` is parsed JSON. `bytes` is text with one character per byte.
 */
export type ResponseFormat = 'json' | 'text' | 'bytes' | 'dataUrl'

export type Server = 'dataManager' | 'vorhold'

export interface Operation<List extends ParameterList = ParameterList, OwnMethod extends Method = Method> {
  readonly method: OwnMethod
  readonly pathAndParameters: List
  /** The default is `json`. */
  readonly responseFormat?: ResponseFormat
  /** The default is `dataManager`, or `vorhold` for paths that begin with "/rest/vorhold/". */
  readonly server?: Server
  readonly hasLongTimeout?: true
}

/** The parameters of an operation. The first entry can be a path, which is appended to that of the resource. */
export type ParameterList = readonly (Path | Parameter)[]

/**
 * A parameter of an operation. `addTo` writes the caller's argument to a part of the request. `Args` is a tuple with
 * the type of the argument, or an empty tuple if the parameter has a fixed value.
 */
export interface Parameter<Args extends unknown[] = unknown[]> {
  /** Whether the parameter has a fixed value. Callers then pass no argument for it. */
  readonly isFixed?: true
  /** Whether the parameter sets the id in the path. Otherwise, the caller's first arguments are the ids. */
  readonly setsPathId?: true
  addTo(request: RequestParts, argument?: unknown): void
  /** Never set: this field only lets the compiler infer `Args`. */
  readonly args?: Args
}

/** The parts of a request that depend on the caller's arguments. */
export interface RequestParts {
  pathIds: unknown[]
  /** The query that the caller passes as an object. */
  query?: Query | undefined
  /** Query parameters that the operation adds to the caller's query. */
  queryParameters: Query
  body?: unknown
}

export function isPath(item: unknown): item is Path {
  return typeof item === 'string'
}

export function isParameter(item: Path | Parameter): item is Parameter {
  return !isPath(item)
}

// Declarations that depend on the framework version

type Declaration = Resource | Operation | Path | VersionedValue<object> | undefined

/** Declares a resource, operation or path that doesn't exist before a framework version. */
export function since<const V extends FrameworkVersion, const Declared extends Declaration>(
  version: V,
  declaration: Declared,
) {
  return new VersionedValue({ [version]: declaration } as { [K in V]: Declared })
}

/**
 * Declares a resource, operation or path that has changed. Each declaration is valid from its framework version until
 * the next version in the list. `undefined` means that the resource or operation was removed in that version.
 */
export function byVersion<const Declarations extends { [V in FrameworkVersion]?: Declaration }>(
  declarations: Declarations,
) {
  return new VersionedValue(declarations)
}

// Operations

/** Declares a GET request. If no parameters are listed, callers can pass a query. */
export function httpGet<Response = unknown>(): Operation<[typeof query, Returns<Response>], 'GET'>
export function httpGet<const List extends ParameterList>(...pathAndParameters: List): Operation<List, 'GET'>
export function httpGet(...pathAndParameters: ParameterList): Operation {
  return { method: 'GET', pathAndParameters: pathAndParameters.length > 0 ? pathAndParameters : [query] }
}

export function httpPut<const List extends ParameterList>(...pathAndParameters: List): Operation<List, 'PUT'> {
  return { method: 'PUT', pathAndParameters }
}

export function httpPost<const List extends ParameterList>(...pathAndParameters: List): Operation<List, 'POST'> {
  return { method: 'POST', pathAndParameters }
}

/** Declares a DELETE request. If no parameters are listed, the request's body is `true`. */
export function httpDelete(): Operation<[], 'DELETE'>
export function httpDelete<const List extends ParameterList>(...pathAndParameters: List): Operation<List, 'DELETE'>
export function httpDelete(...pathAndParameters: ParameterList): Operation {
  return { method: 'DELETE', pathAndParameters: pathAndParameters.length > 0 ? pathAndParameters : [fixedBody(true)] }
}

/** Declares an operation that saves a record and returns the saved record. The record's id is the id in the path. */
export function httpPutRecord<Entity = unknown>() {
  return httpPut(recordWithId as Parameter<[record: Entity]> & { setsPathId: true }, returns<Entity>())
}

/** Declares an operation that passes the full URL of a request to a callback, for links and downloads. */
export function buildFullUrl<const List extends ParameterList>(
  ...pathAndParameters: List
): Operation<List, 'buildFullUrl'> {
  return { method: 'buildFullUrl', pathAndParameters }
}

/** Declares an operation that returns the path of a request. */
export function buildPath<const List extends ParameterList>(...pathAndParameters: List): Operation<List, 'buildPath'> {
  return { method: 'buildPath', pathAndParameters }
}

/** Makes an operation return the response as text instead of parsing it as JSON. */
export function asText<Declared extends Operation>(operation: Declared): Declared {
  return { ...operation, responseFormat: 'text' }
}

/** Makes an operation send its request to the Vorhold server instead of the data server. */
export function toVorhold<Declared extends Operation>(operation: Declared): Declared {
  return { ...operation, server: 'vorhold' }
}

/** Gives an operation a timeout of several minutes, because the server may need that long to respond. */
export function withLongTimeout<Declared extends Operation>(operation: Declared): Declared {
  return { ...operation, hasLongTimeout: true }
}

// The query

/** The caller's query, which is an object. Other query parameters of the operation are added to the same object. */
export const query: Parameter<[query?: Query | null | undefined]> = {
  addTo(request, argument) {
    request.query = (argument as Query | null) ?? undefined
  },
}

/** Like `query`, but without a "?" in the URL if the query is empty. */
export const queryUnlessEmpty: Parameter<[query?: Query | null | undefined]> = {
  addTo(request, argument) {
    if (argument && Object.keys(argument).length > 0) request.query = argument as Query
  },
}

/** Like `query`, but with a "?" in the URL even if the caller passes no query. */
export const queryOrEmpty: Parameter<[query?: Query | null | undefined]> = {
  addTo(request, argument) {
    request.query = (argument as Query | null) ?? {}
  },
}

/** A query parameter whose value is an argument of the caller. */
export function queryParameter<const Name extends string>(name: Name): Parameter<[value: QueryArgument<Name>]> {
  return {
    addTo(request, argument) {
      request.queryParameters[name] = argument as QueryValue
    },
  }
}

/** A query parameter whose value doesn't come from the caller. `getValue` is called for each request. */
export function fixedQueryParameter(name: string, getValue: () => QueryValue): Parameter<[]> {
  return {
    isFixed: true,
    addTo(request) {
      request.queryParameters[name] = getValue()
    },
  }
}

/** Pass this to `httpGet` for an operation without a query. */
export const noQuery: Parameter<[]> = { isFixed: true, addTo() {} }

// The body

export const jsonBody: Parameter<[body: unknown]> = {
  addTo(request, argument) {
    request.body = argument
  },
}

/** A JSON body that is only the id of another record. */
export const idBody = jsonBody as Parameter<[id: Id]>

export const idListBody = jsonBody as Parameter<[ids: readonly Id[]]>

/** A form, for uploading files. `jsonBody` fits forms, too: `transport.ts` recognises them and sends them unchanged. */
export const formDataBody = jsonBody as Parameter<[form: FormData]>

/** A JSON body with a single field. The caller only passes the field's value. */
export function jsonBodyField(name: string): Parameter<[value: unknown]> {
  return {
    addTo(request, argument) {
      request.body = { [name]: argument }
    },
  }
}

export function fixedBody(value: true | null): Parameter<[]> {
  return {
    isFixed: true,
    addTo(request) {
      request.body = value
    },
  }
}

/** Pass this to `httpDelete` for an operation without a body. */
export const noBody: Parameter<[]> = { isFixed: true, addTo() {} }

// Other parameters

/** A record that is sent as the JSON body. Its `id` is also the id in the path. */
export const recordWithId: Parameter<[record: { id?: Id }]> & { setsPathId: true } = {
  setsPathId: true,
  addTo(request, argument) {
    request.body = argument
    request.pathIds.push((argument as { id?: Id } | undefined)?.id)
  },
}

/**
 * The id in the path. Only needed if callers pass another argument before the id: by default, an operation's first
 * arguments are the ids in the path.
 */
export const pathId: Parameter<[id: Id]> & { setsPathId: true } = {
  setsPathId: true,
  addTo(request, argument) {
    request.pathIds.push(argument)
  },
}

/** An argument that is ignored. It lets an operation have the same list of arguments as another operation. */
export const ignoredArgument: Parameter<[ignored?: unknown]> = { addTo() {} }

/** The type of an operation's response. It is listed among the parameters, but callers pass no argument for it. */
export interface Returns<Response> extends Parameter<[]> {
  readonly response: Response
}

export function returns<Response>(): Returns<Response> {
  return { isFixed: true, addTo() {} } as unknown as Returns<Response>
}

/**
 * Shows the name of an argument in editors, such as `ArgumentName<'buildingId'>`, so that callers don't confuse ids. No
 * real value has this type.
 */
export interface ArgumentName<Name extends string> {
  readonly [argumentName]: Name
}
declare const argumentName: unique symbol

type QueryArgument<Name extends string> =
  number | string | boolean | null | undefined | readonly (number | string)[] | ArgumentName<Name>
