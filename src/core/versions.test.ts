import { expect, test } from 'vitest'
import { frameworkOf } from './framework.ts'
import { behaviourAt } from './versions.ts'

test('a behaviour has the changes of all versions up to the given one, and at least the fields of the oldest version', () => {
  const behaviourByVersion = { '1.9': { list: 'inside', ok: 'ok' }, '1.16': { ok: 'Ok' }, '2.0': { list: 'popup' } }
  const behaviours = ['1.7', '1.9', '1.34', '2.6'].map(version =>
    behaviourAt<{ list: string; ok: string }>(behaviourByVersion, frameworkOf(version)),
  )
  expect(behaviours.map(({ list, ok }) => `${list} ${ok}`)).toEqual(['inside ok', 'inside ok', 'inside Ok', 'popup Ok'])
})
