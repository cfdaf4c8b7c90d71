/**
 * Tells the server's refusals apart. A refused request answers with a status and a JSON body that names the server's
 * exception and what is wrong with what.
 */
import { buildSettings } from '../platform/buildSettings.ts'

/** An answer that is no success. The status is 0 when none came. */
export interface FailedResponse {
  readonly status: number
  readonly statusText: string
  /** Absent where a file was asked for. */
  readonly responseText?: string | undefined
}

type Refusal = Omit<FailedResponse, 'statusText'>

/** Whether the server has answered at all. Frameworks 2.2 to 2.4 report a lost request with an error in the text's place. */
export const hasResponse = ({ status, responseText }: Refusal): boolean =>
  status > 0 && typeof responseText !== 'object'

export interface FailedResponseStates {
  responseStatus?: number | undefined
  exceptionType?: string | undefined
  entityType?: string | undefined
  errorType?: string | undefined
  referenceId?: string | number | undefined
  reason?: string | undefined
}

export const exceptionTypes = {
  badEntityException: `${buildSettings.serverExceptionPackage}.BadEntityException`,
  illegalOperationException: `${buildSettings.serverExceptionPackage}.IllegalOperationException`,
}

/** Whether a failure meets everything that the states name. One whose body is not JSON meets nothing. */
export function isFailedResponseMatching(
  failedResponse: Refusal,
  { responseStatus, ...states }: FailedResponseStates,
): boolean {
  let body: unknown
  try {
    body = JSON.parse(failedResponse.responseText ?? '')
  } catch (error) {
    console.error(error)
    return false
  }
  if (responseStatus !== undefined && failedResponse.status !== responseStatus) return false
  const fields = new Map(Object.entries(body ?? {}))
  return Object.entries(states).every(
    ([name, state]) => state === undefined || (fields.has(name) && String(fields.get(name)) === String(state)),
  )
}

/** The server refuses an entity that it was given. */
export function isFailedResponseMatchingBadEntityException(
  failedResponse: Refusal,
  { entityType, errorType, referenceId }: FailedResponseStates,
): boolean {
  const exceptionType = exceptionTypes.badEntityException
  return isFailedResponseMatching(failedResponse, {
    responseStatus: 400,
    exceptionType,
    entityType,
    errorType,
    referenceId,
  })
}

/** The server refuses an operation. */
export function isFailedResponseMatchingIllegalOperationException(
  failedResponse: Refusal,
  { reason }: FailedResponseStates,
): boolean {
  const exceptionType = exceptionTypes.illegalOperationException
  return isFailedResponseMatching(failedResponse, { responseStatus: 400, exceptionType, reason })
}
