/**
 * The offline data handler gets each call as the id of an operation and a record with all arguments. This file converts
 * them to a call of the catalogue, so that the handler can send the call to the server.
 */
import type { Framework } from '../../core/framework.ts'
import { type OfflineOperation, queryParameter } from '../../offline/operations/declare.ts'
import { createCatalogueArgs } from '../../offline/operations/offlineDataSources.ts'
import { isOperation, type OperationTree, operations, resolveMember } from '../../offline/operations/operations.ts'

export interface CatalogueCall {
  /** The names that lead to the operation in the catalogue, such as `['floor', 'info', 'get']`. */
  path: readonly string[]
  args: unknown[]
}

interface OperationWithPath {
  operation: OfflineOperation
  path: CatalogueCall['path']
}

/**
 * Creates a function that finds the catalogue's operation with a given id, and converts its arguments. Pages pass them
 * to the offline data handler in one record, but the operation expects a list.
 */
export function createCallConverter(
  framework: Framework,
): (operationId: number, offlineHandlerArgs: unknown) => CatalogueCall {
  const operationsById = new Map<number, OperationWithPath>()
  for (const entry of listOperations(operations, [], framework)) operationsById.set(entry.operation.id, entry)

  return function toCatalogueCall(operationId, offlineHandlerArgs) {
    const entry = operationsById.get(operationId)
    if (!entry) throw new Error(`There is no operation ${operationId} in framework ${framework.version}.`)
    const { operation, path } = entry
    const argsByParameter = splitByParameter(offlineHandlerArgs, operation)
    return { path, args: createCatalogueArgs(operation, argsByParameter) }
  }
}

function listOperations(
  declarations: OperationTree,
  parentPath: readonly string[],
  framework: Framework,
): OperationWithPath[] {
  const list: OperationWithPath[] = []
  for (const [name, declaration] of Object.entries(declarations)) {
    const member = resolveMember(declaration, framework)
    if (!member) continue
    const path = [...parentPath, name]
    if (isOperation(member)) list.push({ operation: member, path: member.cataloguePath ?? path })
    else list.push(...listOperations(member, path, framework))
  }
  return list
}

/**
 * Splits the arguments that the offline data handler got as one record into the values of the operation's parameters.
 * Fields that aren't parameters belong to the query.
 */
function splitByParameter(
  offlineHandlerArgs: unknown,
  { mergedParameters, parameters }: OfflineOperation,
): Record<string, unknown> {
  const hasSingleArgument = mergedParameters === undefined
  if (hasSingleArgument) return { [parameters[0]!]: offlineHandlerArgs }
  const argsByParameter: Record<string, unknown> = {}
  const queryFields: Record<string, unknown> = {}
  for (const [name, value] of Object.entries(offlineHandlerArgs as object)) {
    const isParameter = parameters.includes(name)
    if (isParameter) argsByParameter[name] = value
    else queryFields[name] = value
  }
  const hasQuery = Object.keys(queryFields).length > 0
  return { ...argsByParameter, [queryParameter]: hasQuery ? queryFields : undefined }
}
