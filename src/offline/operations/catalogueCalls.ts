/** Finds the catalogue's call for an offline operation, so that a handler can send what it has stored. */
import type { Framework } from '../../core/framework.ts'
import type { OfflineOperation } from './declare.ts'
import { isOperation, type OperationTree, operations, resolveNode } from './operations.ts'

export interface CatalogueCall {
  /** The names that lead to the operation in the catalogue. */
  path: readonly string[]
  args: unknown[]
}

/** Returns a function that converts an operation's number and the handler's arguments into a call of the catalogue. */
export function createCallConverter(framework: Framework): (CBID: number, handlerArgs: unknown) => CatalogueCall {
  const operationsByCBID = new Map<number, { operation: OfflineOperation; path: readonly string[] }>()
  const collectOperations = (tree: OperationTree, parentPath: readonly string[]) => {
    for (const [name, declaredNode] of Object.entries(tree)) {
      const node = resolveNode(declaredNode, framework)
      const path = [...parentPath, name]
      if (isOperation(node)) operationsByCBID.set(node.CBID, { operation: node, path: node.cataloguePath ?? path })
      else if (node) collectOperations(node, path)
    }
  }
  collectOperations(operations, [])

  return (CBID, handlerArgs) => {
    const found = operationsByCBID.get(CBID)
    if (!found) throw new Error(`There is no operation ${CBID} in framework ${framework.version}.`)
    const { operation, path } = found
    const valuesByParameter = splitHandlerArgs(operation, handlerArgs)
    const parameters = operation.catalogueParameters ?? operation.parameters
    return { path, args: parameters.map(parameter => valuesByParameter[parameter]) }
  }
}

/**
 * Returns the value of each parameter. Fields that aren't parameters of the operation belong to the query, `qParams`.
 */
function splitHandlerArgs(
  { mergedParameters, parameters }: OfflineOperation,
  handlerArgs: unknown,
): Record<string, unknown> {
  if (!mergedParameters) return { [parameters[0]!]: handlerArgs }
  const fields = Object.entries(handlerArgs as object)
  const queryFields = fields.filter(([name]) => !parameters.includes(name))
  return {
    ...Object.fromEntries(fields.filter(([name]) => parameters.includes(name))),
    qParams: queryFields.length > 0 ? Object.fromEntries(queryFields) : undefined,
  }
}
