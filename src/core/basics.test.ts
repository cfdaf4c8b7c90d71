import { expect, test } from 'vitest'
import { deferred, failedResult } from './deferred.ts'
import { compareVersions, frameworkOf } from './framework.ts'
import { sameId } from './ids.ts'
import { trackLoads } from './trackLoads.ts'

test('a result settles once, and runs callbacks in order or, if they are added later, at once', () => {
  const calls: unknown[] = []
  const { result, succeed, fail } = deferred<number, string>()
  result.done(value => calls.push(['first', value])).done(value => calls.push(['second', value]))
  succeed(7)
  fail('too late')
  result.done(value => calls.push(['late', value])).fail(() => calls.push('failed'))
  expect(calls).toEqual([
    ['first', 7],
    ['second', 7],
    ['late', 7],
  ])
})

test('a result can be awaited like a promise', async () => {
  const { result, succeed } = deferred<number, string>()
  const incremented = result.then(value => value + 1).finally(() => {})
  succeed(7)
  expect([await result, await incremented]).toEqual([7, 8])
  const refused = failedResult('refused')
  await expect((async () => refused)()).rejects.toBe('refused')
  expect(await refused.catch(reason => `${reason} and caught`)).toBe('refused and caught')
})

test('all loads but the latest are outdated, and all of them after the signal is aborted', () => {
  const lifetime = new AbortController()
  const loads = trackLoads(lifetime.signal)
  const firstLoad = loads.start()
  expect(firstLoad.isOutdated).toBe(false)
  const secondLoad = loads.start()
  expect([firstLoad.isOutdated, secondLoad.isOutdated]).toEqual([true, false])
  loads.ignoreAll()
  expect(secondLoad.isOutdated).toBe(true)
  const thirdLoad = loads.start()
  expect(thirdLoad.isOutdated).toBe(false)
  lifetime.abort()
  expect([thirdLoad.isOutdated, loads.start().isOutdated]).toEqual([true, true])
})

test.each([
  [7, '7', true],
  [0, null, false],
  [0, '0', true],
  [null, undefined, true],
  ['', 0, false],
])('sameId(%j, %j) is %j', (a, b, isSame) => {
  expect(sameId(a, b)).toBe(isSame)
})

test('each part of a version is compared as a number', () => {
  expect(['1.16', '2.0', '1.7', '1.30'].sort(compareVersions)).toEqual(['1.7', '1.16', '1.30', '2.0'])
  expect([frameworkOf('1.7').atLeast('1.16'), frameworkOf('2.6').atLeast('2.6')]).toEqual([false, true])
})
