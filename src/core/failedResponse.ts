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
 * Whether the server has responded at all. If there was no response, framework 2.4 reports the status 400 with an
 * `Error` as the `responseText`, and frameworks 2.2 and 2.3 report the `Error` itself.
 */
export const hasResponse = ({ status, responseText }: StatusAndBody): boolean =>
  status > 0 && typeof responseText !== 'object'

/** The status and the fields that a failed response must have. Undefined members are ignored. */
export interface ExpectedFailure {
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

/** Whether a failed response has the expected status and fields. False if its body isn't JSON. */
export function isFailedResponseMatching(
  failedResponse: StatusAndBody,
  { responseStatus, ...expectedFields }: ExpectedFailure,
): boolean {
  const fields = parseFields(failedResponse.responseText)
  if (!fields) return false
  if (responseStatus !== undefined && failedResponse.status !== responseStatus) return false
  return Object.entries(expectedFields).every(([name, expectedValue]) => {
    if (expectedValue === undefined) return true
    return fields.has(name) && String(fields.get(name)) === String(expectedValue)
  })
}

function parseFields(responseText: string | undefined): Map<string, unknown> | undefined {
  try {
    const body: unknown = JSON.parse(responseText ?? '')
    return new Map(Object.entries(body ?? {}))
  } catch (error) {
    console.error(error)
    return undefined
  }
}

/** Whether the server has refused a request because of the record that it contained. */
export function isFailedResponseMatchingBadEntityException(
  failedResponse: StatusAndBody,
  { entityType, errorType, referenceId }: ExpectedFailure,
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

/** Whether the server has refused a request because the operation isn't allowed. */
export function isFailedResponseMatchingIllegalOperationException(
  failedResponse: StatusAndBody,
  { reason }: ExpectedFailure,
): boolean {
  const exceptionType = exceptionTypes.illegalOperationException
  return isFailedResponseMatching(failedResponse, { responseStatus: 400, exceptionType, reason })
}
