/*
 * Checks how a label renders its text and description, as plain text or as markup, and what a
 * second set-up leaves behind.
 */
import { expect, test } from 'vitest'
import { label, newLabel, newLabelBefore } from './label.ts'

const attack = '<img src="x" onerror="document.title = \'taken\'">'

test('shows its label as text, or as markup without scripts', () => {
  document.body.innerHTML = '<input id="name">'
  const field = document.querySelector('input')!
  newLabelBefore(field, { label: `Name ${attack}`, for: 'name' })
  expect(field.labels![0]!.textContent).toBe(`Name ${attack}`)
  expect(field.previousElementSibling!.children).toHaveLength(0)

  const labelWithMarkup = newLabel(document.body, {
    label: `Name <span class="requiredClass">*</span>${attack}`,
    forceAppendLabel: true,
  })
  // The image element is kept, but loses its attributes, so no handler can run.
  expect(labelWithMarkup.innerHTML).toBe('Name <span class="requiredClass">*</span><img>')
})

test('replaces its text and description in a second set-up, and shows no description without a text', () => {
  const element = newLabel(document.body, { description: 'In metres' })
  // Without a label text, the set-up ends before it reaches the description.
  expect(element.innerHTML).toBe('')
  // Setting the text in the second round also removes the first description, so only one remains.
  for (const text of ['Width', 'Height']) label(element, { label: text, description: 'In <b>metres</b>' })
  expect(element.innerHTML).toBe('Height<div class="description">In &lt;b&gt;metres&lt;/b&gt;</div>')
})
