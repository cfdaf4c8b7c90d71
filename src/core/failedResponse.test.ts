import { expect, test, vi } from 'vitest'
import {
  exceptionTypes,
  isFailedResponseMatchingBadEntityException as isBadEntity,
  isFailedResponseMatching,
  isFailedResponseMatchingIllegalOperationException as isIllegalOperation,
} from './failedResponse.ts'

const refusal = (body: unknown, status = 400) => ({ status, responseText: JSON.stringify(body) })

test('a refusal is told by its status, its exception and what the caller names', () => {
  const body = { exceptionType: exceptionTypes.badEntityException, errorType: 'UNCONFIRMED', referenceId: 17 }
  expect(isBadEntity(refusal(body), { errorType: 'UNCONFIRMED', referenceId: '17', responseStatus: 500 })).toBe(true)
  expect(isBadEntity(refusal(body), { errorType: 'ILLEGAL_STATE' })).toBe(false)
  expect(isBadEntity(refusal(body), { errorType: 'UNCONFIRMED', entityType: 'Errand' })).toBe(false)
  expect(isBadEntity(refusal(body, 500), {})).toBe(false)
  expect(isIllegalOperation(refusal(body), {})).toBe(false)
  const illegal = { exceptionType: exceptionTypes.illegalOperationException, reason: 'IN_USE' }
  expect(isIllegalOperation(refusal(illegal), { reason: 'IN_USE' })).toBe(true)
})

test('every JSON body meets no conditions, any other body meets none', () => {
  const error = vi.spyOn(console, 'error').mockImplementation(() => {})
  expect(isFailedResponseMatching(refusal(null, 500), {})).toBe(true)
  expect(isFailedResponseMatching(refusal(null), { reason: 'null' })).toBe(false)
  expect(error).not.toHaveBeenCalled()
  expect(isFailedResponseMatching({ status: 400, responseText: '<html>' }, {})).toBe(false)
  expect(error).toHaveBeenCalledOnce()
  error.mockRestore()
})
