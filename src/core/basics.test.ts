import { expect, test } from 'vitest'
import { deferred, failedResult } from './deferred.ts'
import { compareVersions, frameworkOf } from './framework.ts'
import { sameId } from './ids.ts'
import { trackLoads } from './trackLoads.ts'

test('a result runs waiting callbacks in order, late ones at once, and settles only once', () => {
  const heard: unknown[] = []
  const { result, succeed, fail } = deferred<number, string>()
  result.done(value => heard.push(['first', value])).done(value => heard.push(['second', value]))
  succeed(7)
  fail('too late')
  result.done(value => heard.push(['late', value])).fail(() => heard.push('failed'))
  expect(heard).toEqual([
    ['first', 7],
    ['second', 7],
    ['late', 7],
  ])
})

test('a script awaits a result as it would a promise', async () => {
  const { result, succeed } = deferred<number, string>()
  const next = result.then(value => value + 1).finally(() => {})
  succeed(7)
  expect([await result, await next]).toEqual([7, 8])
  const refused = failedResult('refused')
  await expect((async () => refused)()).rejects.toBe('refused')
  expect(await refused.catch(reason => `${reason} and heard`)).toBe('refused and heard')
})

test('only the newest load counts', () => {
  const life = new AbortController()
  const loads = trackLoads(life.signal)
  const first = loads.start()
  expect(first()).toBe(true)
  const second = loads.start()
  expect([first(), second()]).toEqual([false, true])
  loads.ignoreAll()
  expect(second()).toBe(false)
  const third = loads.start()
  life.abort()
  expect([third(), loads.start()()]).toEqual([false, false])
})

test.each([
  [7, '7', true],
  [0, null, false],
  [0, '0', true],
  [null, undefined, true],
  ['', 0, false],
])('the ids %j and %j are the same: %j', (a, b, same) => {
  expect(sameId(a, b)).toBe(same)
})

test('versions are compared by their parts', () => {
  expect(['1.16', '2.0', '1.7', '1.30'].sort(compareVersions)).toEqual(['1.7', '1.16', '1.30', '2.0'])
  expect([frameworkOf('1.7').atLeast('1.16'), frameworkOf('2.6').atLeast('2.6')]).toEqual([false, true])
})
