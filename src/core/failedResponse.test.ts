import { expect, test, vi } from 'vitest'
import {
  exceptionTypes,
  isFailedResponseMatchingBadEntityException as isBadEntity,
  isFailedResponseMatching,
  isFailedResponseMatchingIllegalOperationException as isIllegalOperation,
} from './failedResponse.ts'

const failedResponse = (body: unknown, status = 400) => ({ status, responseText: JSON.stringify(body) })

test("compares a response's status, exception and other fields with the expected ones", () => {
  const body = { exceptionType: exceptionTypes.badEntityException, errorType: 'UNCONFIRMED', referenceId: 17 }
  expect(isBadEntity(failedResponse(body), { errorType: 'UNCONFIRMED', referenceId: '17', responseStatus: 500 })).toBe(
    true,
  )
  expect(isBadEntity(failedResponse(body), { errorType: 'ILLEGAL_STATE' })).toBe(false)
  expect(isBadEntity(failedResponse(body), { errorType: 'UNCONFIRMED', entityType: 'Errand' })).toBe(false)
  expect(isBadEntity(failedResponse(body, 500), {})).toBe(false)
  expect(isIllegalOperation(failedResponse(body), {})).toBe(false)
  const illegal = { exceptionType: exceptionTypes.illegalOperationException, reason: 'IN_USE' }
  expect(isIllegalOperation(failedResponse(illegal), { reason: 'IN_USE' })).toBe(true)
})

test('if nothing is expected, matches all responses with a JSON body, and no others', () => {
  const error = vi.spyOn(console, 'error').mockImplementation(() => {})
  expect(isFailedResponseMatching(failedResponse(null, 500), {})).toBe(true)
  expect(isFailedResponseMatching(failedResponse(null), { reason: 'null' })).toBe(false)
  expect(error).not.toHaveBeenCalled()
  expect(isFailedResponseMatching({ status: 400, responseText: '<html>' }, {})).toBe(false)
  expect(error).toHaveBeenCalledOnce()
  error.mockRestore()
})
