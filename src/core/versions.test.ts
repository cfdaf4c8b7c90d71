import { expect, test } from 'vitest'
import { frameworkOf } from './framework.ts'
import { formAt } from './versions.ts'

test('a form has the changes of all versions up to the given one, and at least the fields of the oldest version', () => {
  const formByVersion = { '1.9': { list: 'inside', ok: 'ok' }, '1.16': { ok: 'Ok' }, '2.0': { list: 'popup' } }
  const forms = ['1.7', '1.9', '1.34', '2.6'].map(version =>
    formAt<{ list: string; ok: string }>(formByVersion, frameworkOf(version)),
  )
  expect(forms.map(({ list, ok }) => `${list} ${ok}`)).toEqual(['inside ok', 'inside ok', 'inside Ok', 'popup Ok'])
})
