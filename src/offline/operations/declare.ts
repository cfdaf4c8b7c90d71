/**
 * The functions with which `operations.ts` declares the offline operations: operations of the catalogue that also work
 * without a network. The declarations are in a tree, and each one is in the same place as in the catalogue:
 *
 *     export const operations = {
 *       floor: { get: declareRead(operationIds.floor, idsOverQuery('floorId')) },
 *       surveyInstanceObject: {
 *         valueData: {
 *           submit: declareWrite(operationIds.submitValues, withoutQuery('surveyInstanceObjectId', 'submitData')),
 *         },
 *       },
 *     }
 *
 * Each operation becomes a function with the same arguments as in the catalogue: the declared parameters, then the
 * callbacks `onSuccess` and `events`. If there is a network, it usually calls the catalogue's operation. Otherwise it
 * calls the offline data handler, with the id of the operation and all arguments in one record:
 *
 *     floor.get(7, { orderBy: 'name' }, …)
 *       calls the handler's getDataByCBID(102, { orderBy: 'name', floorId: 7 }, …)
 *     surveyInstanceObject.valueData.submit(5, { statusId: 2 }, …)
 *       calls the handler's updateDataByCBID(134, { surveyInstanceObjectId: 5, submitData: { statusId: 2 } }, …)
 *
 * The parameters are declared with one of these functions:
 *
 *     idsOverQuery('floorId')          an id and a query, whose fields are added to the record.
 *                                      If the query has a field `floorId` too, the id overrides it.
 *     queryOverIds('surveyInstanceId') the same, but the query's field overrides the id
 *     withoutQuery('floorId')          only the listed parameters
 *     singleArgument('statusIds')      one parameter, which the handler gets as it is, not in a record
 */

/** The name of the parameter with the query. Other parameters are ids, records or forms. */
export const queryParameter = 'qParams'

/** The declaration of an offline operation. */
export interface OfflineOperation<CustomType = unknown> {
  /** One of `operationIds`. The offline data handler gets this id instead of the operation's name. */
  readonly id: number
  readonly isWrite: boolean
  readonly parameters: readonly string[]
  /**
   * The order in which the values of the parameters are merged into one record for the offline data handler. Later
   * values override earlier ones. If this field is missing, the operation has only one parameter, and the handler gets
   * its value instead of a record.
   */
  readonly mergedParameters?: readonly string[]
  readonly preference?: Preference
  /**
   * The parameters of the same operation in the catalogue, which is called if there is a network. By default, these are
   * all `parameters`. Other parameters are only passed to the offline data handler.
   */
  readonly catalogueParameters?: readonly string[]
  /** The path to the operation in the catalogue. By default, it is the same as in the tree of declarations. */
  readonly cataloguePath?: readonly string[]
  /**
   * This field only exists for TypeScript and has no value. Its type is the type of the operation's function, if that
   * differs from the function in the catalogue.
   */
  readonly customType?: CustomType
}

/**
 * Whether the server or the offline data handler responds to an operation when there is a network. Some framework
 * versions ignore this preference: see `routing.ts`.
 *
 * - `server`: prefers the server
 * - `handlerOnly`: never uses the server
 * - `handlerForNewPictures`: prefers the handler for pictures that the server doesn't have yet
 * - `chosenByCaller`: an additional last argument chooses the handler (true) or the server (false)
 * - `handlerIfRequested`: an additional last argument can only choose the handler (true)
 */
export type Preference = 'server' | 'handlerOnly' | 'handlerForNewPictures' | 'chosenByCaller' | 'handlerIfRequested'

type ParameterNames = Pick<OfflineOperation, 'parameters' | 'mergedParameters'>

/**
 * Declares ids and a query. The offline data handler gets both in one record. If the query has a field with the name of
 * an id, the record contains the id.
 */
export function idsOverQuery(...idNames: string[]): ParameterNames {
  return { parameters: [...idNames, queryParameter], mergedParameters: [queryParameter, ...idNames] }
}

/**
 * Declares ids and a query. The offline data handler gets both in one record. If the query has a field with the name of
 * an id, the record contains the query's field.
 */
export function queryOverIds(...idNames: string[]): ParameterNames {
  const parameters = [...idNames, queryParameter]
  return { parameters, mergedParameters: parameters }
}

/**
 * Declares parameters such as ids and forms. The offline data handler gets a record with one field for each of them.
 */
export function withoutQuery(...parameters: string[]): ParameterNames {
  return { parameters, mergedParameters: parameters }
}

/** Declares a single parameter. The offline data handler gets its value as it is, not in a record. */
export function singleArgument(parameter: string): ParameterNames {
  return { parameters: [parameter] }
}

type Options<CustomType> = Omit<OfflineOperation<CustomType>, 'id' | 'isWrite' | 'parameters' | 'mergedParameters'>

export function declareRead<CustomType = undefined>(
  id: number,
  parameterNames: ParameterNames,
  options: Options<CustomType> = {},
): OfflineOperation<CustomType> {
  return { id, isWrite: false, ...parameterNames, ...options }
}

export function declareWrite<CustomType = undefined>(
  id: number,
  parameterNames: ParameterNames,
  options: Options<CustomType> = {},
): OfflineOperation<CustomType> {
  return { id, isWrite: true, ...parameterNames, ...options }
}
