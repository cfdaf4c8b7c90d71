/*
 * Checks the text field through its component function: clearing, a second set-up, insertion into
 * a container, and the attributes set in different framework versions.
 */
import { expect, test } from 'vitest'
import { setFrameworkVersion } from '../../../test/frameworkVersion.ts'
import { inputText, newInputText } from './inputText.ts'

test('is cleared by null and the empty text, but not by undefined', () => {
  const field = newInputText(document.body, { value: 'A & <b>' })
  for (const emptyValue of [null, '']) {
    // An explicit `undefined` counts as a read, so the text is returned and stays in place.
    expect(inputText(field, 'value', undefined)).toBe('A & <b>')
    inputText(field, 'value', emptyValue)
    expect(inputText(field, 'value')).toBe('')
    inputText(field, 'value', 'A & <b>')
  }
})

test('replaces its label in a second set-up, and keeps the options that are left out', () => {
  document.body.innerHTML = ''
  const field = newInputText(document.body, { label: 'Name', disabled: true }) as HTMLInputElement
  inputText(field, { label: 'Room', forceAppendLabel: undefined })
  expect([...field.labels!].map(label => label.textContent)).toEqual(['Room'])
  // The two children are the field and its single label. A label that was added instead of
  // replaced would make three.
  expect([document.body.childElementCount, field.disabled]).toEqual([2, true])
})

test('is created in a new container if the container is given as markup', () => {
  const field = newInputText('<div class="row">', { label: 'Name' })
  expect([field.parentElement!.outerHTML, field.isConnected]).toEqual([
    `<div class="row"><label for="${field.id}">Name</label>${field.outerHTML}</div>`,
    false,
  ])
})

// A version uses the latest settings at or below it: 2.6 falls under the entry for 1.33, so `type`
// and `name` are ignored again, as in 1.28.
test.each([
  ['1.26', [null, 'text', null]],
  ['1.28', ['Room', 'text', null]],
  ['1.32', ['Room', 'email', 'to']],
  ['2.6', ['Room', 'text', null]],
])('in framework %s, has the placeholder, type and name %j', (version, attributes) => {
  setFrameworkVersion(version)
  const field = newInputText(document.body, { placeholder: 'Room', type: 'email', name: 'to' })
  expect(['placeholder', 'type', 'name'].map(name => field.getAttribute(name))).toEqual(attributes)
})
