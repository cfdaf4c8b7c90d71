/**
 * Functions that declare the offline operations: operations of the catalogue that also work without a network. Each has
 * the same path in `operations.ts` as in the catalogue.
 */

/** An operation that is called with `parameters`, then `onSuccess` and `events`, like those of the catalogue. */
export interface OfflineOperation<CustomType = unknown> {
  /** One of `cbids`. The handler only knows an operation by its number. */
  readonly CBID: number
  readonly isWrite: boolean
  readonly parameters: readonly string[]
  /**
   * The parameters whose values are merged into one record for the handler. Later ones override earlier ones. If this
   * is absent, the handler gets the value of the only parameter itself.
   */
  readonly mergedParameters?: readonly string[]
  readonly preference?: Preference
  /** The parameters that are passed on to the catalogue's operation, if not all. */
  readonly catalogueParameters?: readonly string[]
  /** The path of the catalogue's operation, if it isn't the same. */
  readonly cataloguePath?: readonly string[]
  /** Never set: it only gives the compiler the operation's type, if it differs from the catalogue's. */
  readonly customType?: CustomType
}

/**
 * Whether an operation prefers the server or the handler when there is a network. `routing.ts` decides, depending on
 * the framework version.
 *
 * - `server`: prefers the server
 * - `handler`: always uses the handler, never the server
 * - `handlerForNewPictures`: prefers the handler if the picture's id is temporary, because this device has created it
 * - `chosenByCaller`: an additional last argument chooses the handler (true) or the server (false)
 * - `handlerIfRequested`: an additional last argument can only choose the handler (true)
 */
export type Preference = 'server' | 'handler' | 'handlerForNewPictures' | 'chosenByCaller' | 'handlerIfRequested'

type ParameterNames = Pick<OfflineOperation, 'parameters' | 'mergedParameters'>

/** For operations with ids and a query (`qParams`). In the handler's record, the ids override fields of the query. */
export function idsOverQuery(...idNames: string[]): ParameterNames {
  return { parameters: [...idNames, 'qParams'], mergedParameters: ['qParams', ...idNames] }
}

/** For operations with ids and a query (`qParams`). In the handler's record, fields of the query override the ids. */
export function queryOverIds(...idNames: string[]): ParameterNames {
  const parameters = [...idNames, 'qParams']
  return { parameters, mergedParameters: parameters }
}

/** For operations without a query. */
export function withoutQuery(...parameters: string[]): ParameterNames {
  return { parameters, mergedParameters: parameters }
}

/** For operations whose only argument is passed to the handler as it is, not in a record. */
export function singleArgument(parameter: string): ParameterNames {
  return { parameters: [parameter] }
}

type Options<CustomType> = Omit<OfflineOperation<CustomType>, 'CBID' | 'isWrite' | 'parameters' | 'mergedParameters'>

export function declareRead<CustomType = undefined>(
  CBID: number,
  parameterNames: ParameterNames,
  options: Options<CustomType> = {},
): OfflineOperation<CustomType> {
  return { CBID, isWrite: false, ...parameterNames, ...options }
}

export function declareWrite<CustomType = undefined>(
  CBID: number,
  parameterNames: ParameterNames,
  options: Options<CustomType> = {},
): OfflineOperation<CustomType> {
  return { CBID, isWrite: true, ...parameterNames, ...options }
}
