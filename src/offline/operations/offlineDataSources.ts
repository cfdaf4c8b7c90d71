/** Creates the functions of the offline operations from their declarations. */
import type { dataSources } from '../../catalogue/dataSources.ts'
import type { ResolvedForVersion } from '../../catalogue/versions.ts'
import type { Framework } from '../../core/framework.ts'
import { hooks } from '../../core/hooks.ts'
import type { Destination, OfflineCall } from '../routing.ts'
import { type OfflineOperation, queryParameter } from './declare.ts'
import { isOperation, type OperationTree, operations, resolveMember } from './operations.ts'
import { isTemporaryPictureId, pictureIdIn } from './pictureIds.ts'

export type OfflineDataSources = OfflineNode<typeof operations, typeof dataSources>

/**
 * The functions of the declared operations. Each function has the same type as in the catalogue, unless its declaration
 * has a `customType`. The ids of the operations are in the same record: for a function `get`, the id is in `get_CBID`.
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

/** An operation with its path in the catalogue, such as `['floor', 'info', 'get']`. */
type OperationWithPath = OfflineOperation & { readonly cataloguePath: readonly string[] }

interface Options {
  framework: Framework
  /** The operations that call the server. */
  catalogue: object
  /** Decides whether the server or the offline data handler responds to a call, and sends the call there. */
  route(call: OfflineCall): void
}

export function createOfflineDataSources(options: Options): OfflineDataSources {
  return createFunctions(operations, options, []) as OfflineDataSources
}

/** Creates a function for each declared operation of the framework version, in a tree like that of the declarations. */
function createFunctions(declarations: OperationTree, options: Options, parentPath: string[]): object {
  const functions: Record<string, unknown> = {}
  for (const [name, declaration] of Object.entries(declarations)) {
    const member = resolveMember(declaration, options.framework)
    if (!member) continue
    const path = [...parentPath, name]
    if (isOperation(member)) addFunction(functions, name, { cataloguePath: path, ...member }, options)
    else functions[name] = createFunctions(member, options, path)
  }
  return functions
}

/** Adds the function that calls an operation, and the operation's id. */
function addFunction(
  publicMembers: Record<string, unknown>,
  name: string,
  operation: OperationWithPath,
  options: Options,
): void {
  const idName = `${name}_CBID`
  publicMembers[idName] = operation.id
  publicMembers[name] = (...args: unknown[]) => {
    // Scripts can replace the id, so it is read again at each call.
    const currentId = publicMembers[idName] as number
    callOperation({ ...operation, id: currentId }, options, args)
  }
}

/** Calls an operation. `route` sends the call either to the server or to the offline data handler. */
function callOperation(operation: OperationWithPath, { catalogue, route }: Options, args: unknown[]): void {
  const callArguments = splitArguments(operation.parameters, args)
  const offlineHandlerArgs = createOfflineHandlerArgs(operation, callArguments.namedArgs)
  const canUseServer = operation.preference !== 'handlerOnly'
  route({
    operationId: operation.id,
    isWrite: operation.isWrite,
    offlineHandlerArgs,
    onSuccess: callArguments.onSuccess,
    callServer: canUseServer ? () => callServer(operation, catalogue, callArguments, offlineHandlerArgs) : undefined,
    preferredDestination: resolvePreference(operation.preference, callArguments),
  })
}

function callServer(
  operation: OperationWithPath,
  catalogue: object,
  { namedArgs, onSuccess, requestEvents }: CallArguments,
  offlineHandlerArgs: unknown,
): void {
  const { id: operationId, isWrite, cataloguePath } = operation
  const sendRequest = findCatalogueOperation(catalogue, cataloguePath)
  const onResponse = isWrite ? onSuccess : createResponseCallback(operationId, offlineHandlerArgs, onSuccess)
  sendRequest(...createCatalogueArgs(operation, namedArgs), onResponse, requestEvents)
}

/** The values of an operation's parameters, by the parameters' names. */
type NamedArguments = Record<string, unknown>

interface CallArguments {
  namedArgs: NamedArguments
  onSuccess: OfflineCall['onSuccess']
  requestEvents: unknown
  /**
   * The caller's choice between the server and the offline data handler. Only some operations have an argument for it.
   */
  requestedDestination: Destination | undefined
}

function splitArguments(parameters: readonly string[], args: unknown[]): CallArguments {
  const namedArgs = Object.fromEntries(parameters.map((parameter, index) => [parameter, args[index]]))
  const [onSuccess, requestEvents, usesOfflineHandler] = args.slice(parameters.length)
  return {
    namedArgs,
    onSuccess: onSuccess as OfflineCall['onSuccess'],
    requestEvents,
    requestedDestination: toDestination(usesOfflineHandler),
  }
}

/** Converts the argument with which a caller chooses the offline data handler (true) or the server (false). */
function toDestination(usesOfflineHandler: unknown): Destination | undefined {
  if (usesOfflineHandler === false) return 'server'
  return usesOfflineHandler ? 'offlineHandler' : undefined
}

/**
 * Merges the arguments and the fields of the query into one record for the offline data handler. Undefined values don't
 * override others. If the operation has no `mergedParameters`, the handler gets its only argument as it is.
 */
function createOfflineHandlerArgs(
  { mergedParameters, parameters }: OfflineOperation,
  namedArgs: NamedArguments,
): unknown {
  const hasSingleArgument = mergedParameters === undefined
  if (hasSingleArgument) return namedArgs[parameters[0]!]
  const mergedRecord: NamedArguments = {}
  for (const parameter of mergedParameters) {
    const value = namedArgs[parameter]
    const isQuery = parameter === queryParameter
    if (isQuery) copyDefinedFields(value ?? {}, mergedRecord)
    else copyDefinedFields({ [parameter]: value }, mergedRecord)
  }
  return mergedRecord
}

function copyDefinedFields(source: object, target: Record<string, unknown>): void {
  for (const [name, value] of Object.entries(source)) {
    if (value !== undefined) target[name] = value
  }
}

/** Returns the arguments with which the same operation is called in the catalogue, except for the callbacks. */
export function createCatalogueArgs(operation: OfflineOperation, namedArgs: NamedArguments): unknown[] {
  const parameters = operation.catalogueParameters ?? operation.parameters
  return parameters.map(parameter => namedArgs[parameter])
}

/**
 * Returns a callback that passes the server's response to the offline data handler before the caller gets it. The
 * handler can cache the response, and add changes that the server doesn't have yet.
 */
function createResponseCallback(
  operationId: number,
  offlineHandlerArgs: unknown,
  onSuccess: OfflineCall['onSuccess'],
): (response: unknown) => void {
  const requestStart = performance.now()
  return response => {
    if (!onSuccess) return
    const handler = hooks.offlineDataHandler
    const updatedResponse = handler?.received
      ? handler.received(operationId, offlineHandlerArgs, response, requestStart)
      : response
    onSuccess(updatedResponse)
  }
}

/** Finds an operation of the catalogue by the names that lead to it, such as `['floor', 'info', 'get']`. */
export function findCatalogueOperation(catalogue: object, path: readonly string[]): (...args: unknown[]) => void {
  let member: unknown = catalogue
  for (const name of path) member = (member as Record<string, unknown>)[name]
  return member as (...args: unknown[]) => void
}

/** Returns where a call should go if there is a network. Some operations let the caller choose. */
function resolvePreference(
  preference: OfflineOperation['preference'],
  { namedArgs, requestedDestination }: CallArguments,
): Destination | undefined {
  switch (preference) {
    case 'server':
      return 'server'
    case 'handlerOnly':
      return 'offlineHandler'
    case 'handlerForNewPictures':
      return isTemporaryPictureId(pictureIdIn(namedArgs)) ? 'offlineHandler' : undefined
    case 'handlerIfRequested':
      return requestedDestination === 'offlineHandler' ? 'offlineHandler' : undefined
    case 'chosenByCaller':
      return requestedDestination
    default:
      return undefined
  }
}
