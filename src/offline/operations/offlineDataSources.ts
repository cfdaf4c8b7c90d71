/** Creates the functions of the offline operations from their declarations. */
import type { dataSources } from '../../catalogue/dataSources.ts'
import type { ResolvedForVersion } from '../../catalogue/versions.ts'
import type { Framework } from '../../core/framework.ts'
import { hooks } from '../../core/hooks.ts'
import type { OfflineCall } from '../routing.ts'
import type { OfflineOperation } from './declare.ts'
import { isOperation, type OperationTree, operations, resolveNode } from './operations.ts'

export type OfflineDataSources = OfflineNode<typeof operations, typeof dataSources>

/**
 * The type of a node. An operation has the same type as in the catalogue, unless its declaration has a `customType`.
 * Its number is next to it: `get_CBID` for `get`.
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
  catalogue: object
  /** Passes a call on to the server or the handler. */
  route(call: OfflineCall): void
}

export function createOfflineDataSources(options: Options): OfflineDataSources {
  return createNode(operations, options, []) as OfflineDataSources
}

function createNode(tree: OperationTree, options: Options, parentPath: string[]): object {
  const node: Record<string, unknown> = {}
  for (const [name, declaredNode] of Object.entries(tree)) {
    const child = resolveNode(declaredNode, options.framework)
    if (!child) continue
    const path = [...parentPath, name]
    if (isOperation(child)) {
      const numberName = `${name}_CBID`
      node[numberName] = child.CBID
      // Reads the number from the node at each call, because scripts can change it there.
      node[name] = (...args: unknown[]) =>
        callOperation({ ...child, CBID: node[numberName] as number }, path, options, args)
    } else {
      node[name] = createNode(child, options, path)
    }
  }
  return node
}

function callOperation(
  operation: OfflineOperation,
  path: readonly string[],
  { catalogue, route }: Options,
  args: unknown[],
): void {
  const { parameters, isWrite, preference } = operation
  const valuesByParameter = Object.fromEntries(parameters.map((parameter, index) => [parameter, args[index]]))
  const [onSuccess, events, callerPrefersHandler] = args.slice(parameters.length) as [
    OfflineCall['onSuccess'],
    unknown,
    unknown,
  ]
  const handlerArgs = createHandlerArgs(operation, valuesByParameter)
  const catalogueArgs = (operation.catalogueParameters ?? parameters).map(parameter => valuesByParameter[parameter])
  const onServerResponse = isWrite ? onSuccess : passThroughHandler(operation, handlerArgs, onSuccess)
  const catalogueOperation =
    preference !== 'handler' && findCatalogueOperation(catalogue, operation.cataloguePath ?? path)
  route({
    operation,
    args: handlerArgs,
    onSuccess,
    callServer: catalogueOperation ? () => catalogueOperation(...catalogueArgs, onServerResponse, events) : undefined,
    ...resolvePreference(operation, valuesByParameter, callerPrefersHandler),
  })
}

/**
 * Returns a callback that passes the server's response to the handler before the caller gets it. The handler can cache
 * it and add changes that the server doesn't have yet.
 */
function passThroughHandler(
  { CBID }: OfflineOperation,
  handlerArgs: unknown,
  onSuccess: OfflineCall['onSuccess'],
): OfflineCall['onSuccess'] {
  const requestedAt = performance.now()
  return response => {
    const handler = hooks.offlineDataHandler
    onSuccess?.(handler?.received ? handler.received(CBID, handlerArgs, response, requestedAt) : response)
  }
}

function findCatalogueOperation(catalogue: object, path: readonly string[]): (...args: unknown[]) => void {
  return path.reduce((node, name) => node[name as never], catalogue) as never
}

/** Merges the fields of the query and the other arguments into one record. Undefined values don't override others. */
function createHandlerArgs(
  { mergedParameters, parameters }: OfflineOperation,
  valuesByParameter: Record<string, unknown>,
): unknown {
  if (!mergedParameters) return valuesByParameter[parameters[0]!]
  const handlerArgs: Record<string, unknown> = {}
  for (const parameter of mergedParameters) {
    const value = valuesByParameter[parameter]
    const fields = parameter === 'qParams' ? Object.entries(value || {}) : [[parameter, value] as const]
    for (const [name, fieldValue] of fields) if (fieldValue !== undefined) handlerArgs[name] = fieldValue
  }
  return handlerArgs
}

function resolvePreference(
  { preference }: OfflineOperation,
  valuesByParameter: Record<string, unknown>,
  callerPrefersHandler: unknown,
): Pick<OfflineCall, 'prefersHandler' | 'prefersServer'> {
  const { galleryImageFileId, galleryImageFile } = valuesByParameter as {
    galleryImageFileId?: unknown
    galleryImageFile?: { id?: unknown }
  }
  // Temporary ids, which this device gives to new pictures, contain a "_".
  const isNewPicture = () => String(galleryImageFileId ?? galleryImageFile?.id).includes('_')
  return {
    prefersHandler:
      preference === 'handler' ||
      (preference === 'handlerForNewPictures' && isNewPicture()) ||
      ((preference === 'chosenByCaller' || preference === 'handlerIfRequested') && Boolean(callerPrefersHandler)),
    prefersServer: preference === 'server' || (preference === 'chosenByCaller' && callerPrefersHandler === false),
  }
}
