/** Creates the functions of the offline operations from their declarations. */
import type { dataSources } from '../../catalogue/dataSources.ts'
import type { ResolvedForVersion } from '../../catalogue/versions.ts'
import type { Framework } from '../../core/framework.ts'
import { hooks } from '../../core/hooks.ts'
import type { Destination, OfflineCall } from '../routing.ts'
import type { OfflineOperation } from './declare.ts'
import { isOperation, type OperationTree, operations, resolveMember } from './operations.ts'
import { isTemporaryPictureId, pictureIdIn } from './pictureIds.ts'

export type OfflineDataSources = OfflineNode<typeof operations, typeof dataSources>

/**
 * The type of a node. An operation has the same type as in the catalogue, unless its declaration has a `customType`.
 * Next to each operation is its number, such as `get_CBID` for `get`.
 */
type OfflineNode<Declared, CatalogueNode> = {
  [Name in keyof Declared]: ResolvedForVersion<Declared[Name], '2.6'> extends OfflineOperation<infer CustomType>
    ? CustomType extends undefined
      ? Name extends keyof CatalogueNode
        ? CatalogueNode[Name]
        : never
      : CustomType
    : OfflineNode<Declared[Name], Name extends keyof CatalogueNode ? CatalogueNode[Name] : unknown>
} & {
  [Name in keyof Declared & string as ResolvedForVersion<Declared[Name], '2.6'> extends OfflineOperation
    ? `${Name}_CBID`
    : never]: number
}

interface Options {
  framework: Framework
  /** The operations that call the server. */
  catalogue: object
  /** Passes a call on to the server or the handler. */
  route(call: OfflineCall): void
}

/** The caller's arguments, by the names of the declared parameters. */
type NamedArguments = Record<string, unknown>

/** The caller's arguments after the declared parameters. Only some operations have the last one. */
type LastArguments = [onSuccess: OfflineCall['onSuccess'], events: unknown, prefersHandler: unknown]

export function createOfflineDataSources(options: Options): OfflineDataSources {
  return createNode(operations, options, []) as OfflineDataSources
}

function createNode(tree: OperationTree, options: Options, parentPath: string[]): object {
  const node: Record<string, unknown> = {}
  for (const [name, declaredMember] of Object.entries(tree)) {
    const member = resolveMember(declaredMember, options.framework)
    if (!member) continue
    const path = [...parentPath, name]
    if (isOperation(member)) addOperation(node, name, member, path, options)
    else node[name] = createNode(member, options, path)
  }
  return node
}

/** Adds the function of an operation to a node, and next to it the operation's number. */
function addOperation(
  node: Record<string, unknown>,
  name: string,
  operation: OfflineOperation,
  path: string[],
  options: Options,
): void {
  const numberName = `${name}_CBID`
  node[numberName] = operation.CBID
  node[name] = (...args: unknown[]) => {
    // The number is read again at each call, because scripts can change it.
    const CBID = node[numberName] as number
    callOperation({ ...operation, CBID }, path, options, args)
  }
}

/** Calls an operation with the caller's arguments: first the declared parameters, then the callbacks. */
function callOperation(operation: OfflineOperation, path: string[], options: Options, args: unknown[]): void {
  const { CBID, isWrite, parameters, preference } = operation
  const namedArgs = Object.fromEntries(parameters.map((parameter, index) => [parameter, args[index]]))
  const [onSuccess, events, prefersHandler] = args.slice(parameters.length) as LastArguments
  const handlerArgs = createHandlerArgs(operation, namedArgs)
  const onServerResponse = isWrite ? onSuccess : passThroughHandler(CBID, handlerArgs, onSuccess)
  options.route({
    CBID,
    isWrite,
    handlerArgs,
    onSuccess,
    callServer: bindCatalogueCall(operation, path, options.catalogue, namedArgs, [onServerResponse, events]),
    preferredDestination: resolvePreference(preference, namedArgs, prefersHandler),
  })
}

/**
 * Merges the fields of the query and the other arguments into one record. Undefined values don't override others.
 * Operations without `mergedParameters` pass their only argument as it is.
 */
function createHandlerArgs({ mergedParameters, parameters }: OfflineOperation, namedArgs: NamedArguments): unknown {
  if (!mergedParameters) return namedArgs[parameters[0]!]
  const handlerArgs: NamedArguments = {}
  for (const parameter of mergedParameters) {
    const value = namedArgs[parameter]
    if (parameter === 'qParams') copyDefinedFields(value || {}, handlerArgs)
    else copyDefinedFields({ [parameter]: value }, handlerArgs)
  }
  return handlerArgs
}

function copyDefinedFields(source: object, target: Record<string, unknown>): void {
  for (const [name, value] of Object.entries(source)) {
    if (value !== undefined) target[name] = value
  }
}

/**
 * Returns a callback that passes the server's response to the handler before the caller gets it. The handler can cache
 * it and add changes that the server doesn't have yet.
 */
function passThroughHandler(
  CBID: number,
  handlerArgs: unknown,
  onSuccess: OfflineCall['onSuccess'],
): (response: unknown) => void {
  const requestedAt = performance.now()
  return response => {
    const handler = hooks.offlineDataHandler
    if (handler?.received) onSuccess?.(handler.received(CBID, handlerArgs, response, requestedAt))
    else onSuccess?.(response)
  }
}

/** Returns a function that calls the catalogue's operation. Undefined if the operation never uses the server. */
function bindCatalogueCall(
  operation: OfflineOperation,
  path: string[],
  catalogue: object,
  namedArgs: NamedArguments,
  callbacks: unknown[],
): (() => void) | undefined {
  if (operation.preference === 'handlerOnly') return undefined
  const callCatalogue = findCatalogueOperation(catalogue, operation.cataloguePath ?? path)
  const parameters = operation.catalogueParameters ?? operation.parameters
  const catalogueArgs = parameters.map(parameter => namedArgs[parameter])
  return () => callCatalogue(...catalogueArgs, ...callbacks)
}

/** Finds an operation of the catalogue by the names that lead to it, such as `['floor', 'info', 'get']`. */
export function findCatalogueOperation(catalogue: object, path: readonly string[]): (...args: unknown[]) => void {
  return path.reduce((node, name) => node[name as never], catalogue) as never
}

/** Returns where a call should go if there is a network. `prefersHandler` is the caller's choice, if it has one. */
function resolvePreference(
  preference: OfflineOperation['preference'],
  namedArgs: NamedArguments,
  prefersHandler: unknown,
): Destination | undefined {
  switch (preference) {
    case 'server':
      return 'server'
    case 'handlerOnly':
      return 'handler'
    case 'handlerForNewPictures':
      return isTemporaryPictureId(pictureIdIn(namedArgs)) ? 'handler' : undefined
    case 'handlerIfRequested':
      return prefersHandler ? 'handler' : undefined
    case 'chosenByCaller':
      if (prefersHandler === false) return 'server'
      return prefersHandler ? 'handler' : undefined
    default:
      return undefined
  }
}
