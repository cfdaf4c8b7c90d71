/**
 * Failed responses of the data servers. If a server refuses a request, the body of its response is JSON that names the
 * server's exception and the reason.
 */
import { buildSettings } from '../platform/buildSettings.ts'

export interface FailedResponse {
  /** 0 if there was no response. */
  readonly status: number
  readonly statusText: string
  /** Missing if the request was for a file. */
  readonly responseText?: string | undefined
}

type StatusAndBody = Pick<FailedResponse, 'status' | 'responseText'>

/**
 * Whether the server has responded at all. In frameworks 2.2 to 2.4, a request without a response has the status 400,
 * and an `Error` as its `responseText`.
 */
export const hasResponse = ({ status, responseText }: StatusAndBody): boolean =>
  status > 0 && typeof responseText !== 'object'

/** The conditions that a failed response can be compared with. Undefined ones are ignored. */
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

/** Whether a failed response meets all conditions. A response whose body isn't JSON never does. */
export function isFailedResponseMatching(
  failedResponse: StatusAndBody,
  { responseStatus, ...expectedFields }: FailedResponseStates,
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
  return Object.entries(expectedFields).every(
    ([name, expected]) => expected === undefined || (fields.has(name) && String(fields.get(name)) === String(expected)),
  )
}

/** Whether the server has refused the record that the request contained. */
export function isFailedResponseMatchingBadEntityException(
  failedResponse: StatusAndBody,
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

/** Whether the server has refused the operation itself. */
export function isFailedResponseMatchingIllegalOperationException(
  failedResponse: StatusAndBody,
  { reason }: FailedResponseStates,
): boolean {
  const exceptionType = exceptionTypes.illegalOperationException
  return isFailedResponseMatching(failedResponse, { responseStatus: 400, exceptionType, reason })
}
