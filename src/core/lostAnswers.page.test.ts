import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { deferred, failed, succeeded } from './deferred.ts'
import { orFoundMade, orMadeAgain } from './lostAnswers.ts'
import type { FailedResponse } from './refusals.ts'

const lost = { status: 0, statusText: 'error', responseText: '' }
/** Frameworks 2.2 to 2.4 hand on an error instead. */
const lostWithError = { status: 400, statusText: 'Bad Request', responseText: new TypeError() } as never
const refused = { ...lost, status: 400 }
const broken = { ...lost, status: 500 }

let requests: string[]
let isMade: boolean
const ends = vi.fn()

/** What becomes of each request: the last one goes on for all that follow. */
type Fate = { isMade?: boolean; failure?: FailedResponse }
const change =
  (...fates: Fate[]) =>
  () => {
    requests.push('change')
    const fate = fates.length > 1 ? fates.shift()! : fates[0]!
    isMade ||= fate.isMade === true
    return fate.failure ? failed(fate.failure) : succeeded('answer')
  }
const look = () => {
  requests.push('look')
  return navigator.onLine ? succeeded(isMade) : failed(lost)
}
const asFound = (found: boolean) => found

beforeEach(() => {
  vi.useFakeTimers()
  requests = []
  isMade = false
  ends.mockReset()
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test.each<[string, Fate[], string, unknown]>([
  ['was made, and only its answer lost, counts', [{ isMade: true, failure: lost }], 'change look', undefined],
  ['never arrived is made again', [{ failure: lost }, { isMade: true }], 'change look change', 'answer'],
  ['never arrived is made again', [{ failure: lostWithError }, { isMade: true }], 'change look change', 'answer'],
  [
    'is made by the second request counts',
    [{ failure: lost }, { isMade: true, failure: lost }],
    'change look change look',
    undefined,
  ],
  ['is lost twice has failed', [{ failure: lost }], 'change look change look', lost],
  ['the server refuses has failed', [{ failure: refused }], 'change', refused],
  ['the server stumbles over is not sent again', [{ failure: broken }], 'change look', broken],
])('a change that %s', (_outcome, fates, sent, end) => {
  orMadeAgain(change(...fates), look, asFound).done(ends, ends)
  vi.runAllTimers()
  expect([requests.join(' '), ends.mock.calls]).toEqual([sent, [[end]]])
})

test('a change that must not be made twice is only looked for', () => {
  orFoundMade(change({ failure: lost })(), look, asFound).done(ends, ends)
  vi.runAllTimers()
  expect([requests.join(' '), ends.mock.calls]).toEqual(['change look', [[lost]]])
})

test.each([
  ['is back within ten seconds', 8000, 'change look change', 'answer'],
  ['stays away', 15_000, 'change look', lost],
])('the look waits for a network that %s', (_when, absence, sent, end) => {
  const isOnline = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  setTimeout(() => {
    isOnline.mockReturnValue(true)
    dispatchEvent(new Event('online'))
  }, absence)
  orMadeAgain(change({ failure: lost }, { isMade: true }), look, asFound).done(ends, ends)
  vi.advanceTimersByTime(11_000)
  expect([requests.join(' '), ends.mock.calls]).toEqual([sent, [[end]]])
  vi.runAllTimers()
  expect(requests.join(' ')).toBe(sent)
})

test('a server that was silent for a minute is not asked for the change again, and not waited for as long', () => {
  const silent = deferred<string, FailedResponse>()
  setTimeout(() => silent.fail(lost), 60_500)
  const looked = deferred<boolean>()
  orMadeAgain(
    () => silent.result,
    () => looked.result,
    asFound,
  ).done(ends, ends)
  vi.advanceTimersByTime(72_000)
  expect(ends.mock.calls).toEqual([[lost]])
})
