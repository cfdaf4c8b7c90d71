/**
 * Creates the catalogue of a framework version from the declarations in `sections/`. The catalogue is a tree of nodes:
 * `catalogue.building.floors.get(7, …)` sends a request, and `catalogue.building.floors.uri(7)` returns a path.
 */
import { type Framework, frameworkOf } from '../core/framework.ts'
import type { Catalogue } from './catalogueTypes.ts'
import {
  isParameter,
  isPath,
  type Operation,
  type Parameter,
  type Path,
  type RequestParts,
  type Resource,
  type ResponseFormat,
  type Server,
} from './declare.ts'
import {
  countIds,
  encodeReadableSegment,
  encodeSegment,
  fillPath,
  isDotSegment,
  isFinalIdMissing,
  joinPath,
} from './paths.ts'
import { encodeQuery, type Query } from './query.ts'
import type { RequestEvents } from './requestEvents.ts'
import { errandResources, resources } from './sections/index.ts'
import { type FrameworkVersion, resolveForVersion } from './versions.ts'

/** A request that the catalogue passes to the transport. `path` includes the query, except for GET requests. */
export interface CatalogueRequest {
  method: 'GET' | 'PUT' | 'POST' | 'DELETE'
  path: string
  /** The query of a GET request, which the transport appends to the path. */
  query?: Query | undefined
  body?: unknown
  responseFormat: ResponseFormat
  server: Server
  hasLongTimeout?: true | undefined
}

/** Sends the requests of a catalogue. */
export interface Transport {
  send(request: CatalogueRequest, onSuccess?: (response: unknown) => void, events?: RequestEvents): void
  /** Passes the full URL of a path on the data server to the callback. */
  getFullUrl(path: string, callback: (url: string) => void): void
  /** Reports a failure without sending a request, because the caller's arguments are invalid. */
  rejectCall(reason: string, events?: RequestEvents): void
}

export function createOperationCatalogue<V extends FrameworkVersion>(options: {
  framework: V
  transport: Transport
}): Catalogue<V> {
  const { transport } = options
  const framework = frameworkOf(options.framework)
  const catalogue = {}
  addOperations(catalogue, resources, '', { transport, framework, encodeId: encodeSegment })
  addOperations(catalogue, errandResources, '', { transport, framework, encodeId: encodeReadableSegment })
  return catalogue as Catalogue<V>
}

type CatalogueNode = Record<string, unknown>

interface Context {
  framework: Framework
  transport: Transport
  encodeId(id: string): string
}

function createNode(resource: Resource, parentPath: string, context: Context): CatalogueNode {
  const ownPath = resolveForVersion(resource.path, context.framework) as Path | undefined
  const path = joinPath(parentPath, ownPath ?? '')
  const node: CatalogueNode = {}
  if (ownPath) node['uri'] = (...ids: unknown[]) => fillPath(path, ids, context.encodeId)
  addOperations(node, resource, path, context)
  return node
}

/** Adds a function for each operation of the resource, and a node for each resource below it. */
function addOperations(node: CatalogueNode, resource: Resource, path: string, context: Context): void {
  for (const [name, declaration] of Object.entries(resource)) {
    if (name === 'path') continue
    const member = resolveForVersion(declaration, context.framework) as Resource | Operation | undefined
    if (!member) continue
    if (isOperation(member)) node[name] = (...args: unknown[]) => callOperation(member, path, args, context)
    else defineLazyProperty(node, name, () => createNode(member, path, context))
  }
}

function isOperation(member: Resource | Operation): member is Operation {
  return typeof member.method === 'string'
}

/**
 * Defines a property whose value is created when it is first read. The catalogue has hundreds of nodes, and a page uses
 * only a few of them.
 */
function defineLazyProperty(object: object, name: string, createValue: () => unknown): void {
  const attributes = { configurable: true, enumerable: true }
  const setValue = (value: unknown) => Object.defineProperty(object, name, { ...attributes, value, writable: true })
  const getValue = () => {
    const value = createValue()
    setValue(value)
    return value
  }
  Object.defineProperty(object, name, { ...attributes, get: getValue, set: setValue })
}

/**
 * Runs an operation with the caller's arguments. Most operations send a request. Operations with the method `buildPath`
 * return a path instead, and those with the method `buildFullUrl` pass a URL to the caller's callback.
 */
function callOperation(operation: Operation, resourcePath: string, args: unknown[], context: Context): unknown {
  const { method, pathAndParameters } = operation
  const { transport, encodeId } = context
  const operationPath = pathAndParameters.find(isPath) ?? ''
  const pathTemplate = joinPath(resourcePath, operationPath)
  const parameters = pathAndParameters.filter(isParameter)
  const { requestParts, onSuccess, events } = assignArguments(args, parameters, pathTemplate)
  const { pathIds, query } = requestParts
  const path = fillPath(pathTemplate, pathIds, encodeId)
  if (method === 'buildPath') return appendQuery(path, query)

  const invalidIdMessage = describeInvalidId(method, pathTemplate, pathIds)
  if (invalidIdMessage) return transport.rejectCall(invalidIdMessage, events)
  if (method === 'buildFullUrl') return transport.getFullUrl(appendQuery(path, query), onSuccess)
  return transport.send(createRequest(method, path, requestParts, operation), onSuccess, events)
}

interface AssignedArguments {
  requestParts: RequestParts
  onSuccess: (result: unknown) => void
  events?: RequestEvents | undefined
}

/**
 * Assigns the caller's arguments to the parts of a request: first the ids in the path, then one argument for each
 * parameter without a fixed value. The remaining arguments are the callbacks.
 */
function assignArguments(
  args: readonly unknown[],
  parameters: readonly Parameter[],
  pathTemplate: string,
): AssignedArguments {
  const remainingArguments = [...args]
  const isIdSetByParameter = parameters.some(parameter => parameter.setsPathId)
  const idArgumentCount = isIdSetByParameter ? 0 : countIds(pathTemplate)
  const pathIds = remainingArguments.splice(0, idArgumentCount)
  const requestParts: RequestParts = { pathIds, queryParameters: {} }
  for (const parameter of parameters) {
    const argument = parameter.isFixed ? undefined : remainingArguments.shift()
    parameter.addTo(requestParts, argument)
  }
  mergeQueryParametersIntoQuery(requestParts)
  const [onSuccess, events] = remainingArguments as [AssignedArguments['onSuccess'], RequestEvents?]
  return { requestParts, onSuccess, events }
}

/** If the caller has passed a query, this changes that object. */
function mergeQueryParametersIntoQuery(requestParts: RequestParts): void {
  const { query = {}, queryParameters } = requestParts
  if (Object.keys(queryParameters).length > 0) requestParts.query = Object.assign(query, queryParameters)
}

function createRequest(
  method: CatalogueRequest['method'],
  path: string,
  { query, body }: RequestParts,
  { server, responseFormat = 'json', hasLongTimeout }: Operation,
): CatalogueRequest {
  const defaultServer = path.startsWith('/rest/vorhold/') ? 'vorhold' : 'dataManager'
  const options = { body, responseFormat, server: server ?? defaultServer, hasLongTimeout }
  if (method === 'GET') return { method, path, query, ...options }
  return { method, path: appendQuery(path, query), ...options }
}

function appendQuery(path: string, query: Query | undefined): string {
  return query ? `${path}?${encodeQuery(query)}` : path
}

/** Returns an error message if an id in the path is invalid, and undefined if all ids are valid. */
function describeInvalidId(method: string, pathTemplate: string, ids: readonly unknown[]): string | undefined {
  if (ids.some(isDotSegment)) return `An id must not be "." or "..": ${pathTemplate}`
  if (method === 'DELETE' && isFinalIdMissing(pathTemplate, ids)) return `Can't delete without an id: ${pathTemplate}`
  return undefined
}
