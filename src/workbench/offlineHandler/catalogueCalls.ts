/** Converts calls of the offline data handler back into calls of the catalogue, which can be sent to the server. */
import type { Framework } from '../../core/framework.ts'
import type { OfflineOperation } from '../../offline/operations/declare.ts'
import { isOperation, type OperationTree, operations, resolveMember } from '../../offline/operations/operations.ts'

export interface CatalogueCall {
  /** The names that lead to the operation in the catalogue, such as `['floor', 'info', 'get']`. */
  path: readonly string[]
  args: unknown[]
}

interface OperationWithPath {
  operation: OfflineOperation
  /** The path of the operation in the catalogue. */
  path: readonly string[]
}

/** Returns a function that converts an operation's number and the handler's arguments into a call of the catalogue. */
export function createCallConverter(framework: Framework): (CBID: number, handlerArgs: unknown) => CatalogueCall {
  const operationsByCBID = new Map<number, OperationWithPath>()
  for (const entry of listOperations(operations, [], framework)) operationsByCBID.set(entry.operation.CBID, entry)

  return (CBID, handlerArgs) => {
    const entry = operationsByCBID.get(CBID)
    if (!entry) throw new Error(`There is no operation ${CBID} in framework ${framework.version}.`)
    const { operation, path } = entry
    const namedArgs = splitHandlerArgs(operation, handlerArgs)
    const parameters = operation.catalogueParameters ?? operation.parameters
    return { path, args: parameters.map(parameter => namedArgs[parameter]) }
  }
}

function listOperations(tree: OperationTree, parentPath: readonly string[], framework: Framework): OperationWithPath[] {
  const list: OperationWithPath[] = []
  for (const [name, declaredMember] of Object.entries(tree)) {
    const path = [...parentPath, name]
    const member = resolveMember(declaredMember, framework)
    if (!member) continue
    if (isOperation(member)) list.push({ operation: member, path: member.cataloguePath ?? path })
    else list.push(...listOperations(member, path, framework))
  }
  return list
}

/**
 * Returns the value of each parameter of an operation. Fields that aren't parameters belong to the query, `qParams`.
 */
function splitHandlerArgs(
  { mergedParameters, parameters }: OfflineOperation,
  handlerArgs: unknown,
): Record<string, unknown> {
  if (!mergedParameters) return { [parameters[0]!]: handlerArgs }
  const namedArgs: Record<string, unknown> = {}
  const query: Record<string, unknown> = {}
  for (const [name, value] of Object.entries(handlerArgs as object)) {
    if (parameters.includes(name)) namedArgs[name] = value
    else query[name] = value
  }
  const hasQuery = Object.keys(query).length > 0
  return { ...namedArgs, qParams: hasQuery ? query : undefined }
}
