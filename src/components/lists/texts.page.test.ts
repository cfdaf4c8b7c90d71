import { expect, test, vi } from 'vitest'
import { newElementWithRole } from '../elements.ts'
import { createDescriptionText, createLabeledText, createSimpleText } from './factories.ts'
import { descriptionText, labeledText, simpleText } from './texts.ts'

const maliciousMarkup = '<img src=x onerror="document.title = \'taken\'">'

test('keeps formatting markup in values, and removes everything else', () => {
  const text = newElementWithRole('simpleText')
  simpleText(text, 'init', `12 m<span class="superscript">2</span> & more`)
  expect(text.querySelector('.value')!.innerHTML).toBe('12 m<span class="superscript">2</span> &amp; more')

  const unsafeMarkup = `${maliciousMarkup}<b id="nav" style="position: fixed" data-role="navBar" onclick="x()">b</b><form></form>`
  descriptionText(text, 'setValue', unsafeMarkup)
  expect(text.innerHTML).toBe('<img><b>b</b>')
})

test.each([
  [undefined, ''],
  [null, ''],
  ['', ''],
  [0, '0'],
  ['1 < 2', '1 < 2'],
])('shows the value %j as %j', (value, shown) => {
  const text = newElementWithRole('labeledText', { 'data-label': 'Label:', 'data-format': 'text' })
  labeledText(text)
  labeledText(text, 'setValue', 'earlier')
  labeledText(text, 'setValue', value)
  expect(text.textContent).toBe(`Label:${shown}`)
  expect(createDescriptionText(value).textContent).toBe(shown)
})

test('creates the line for the secondary value when it is first set', () => {
  const text = createSimpleText('A', 'text', '')
  const lines = () => [...text.querySelectorAll('.secondaryValue')].map(line => line.textContent)
  expect(lines()).toEqual([])
  simpleText(text, 'setSecondaryValue', 'B')
  simpleText(text, 'setSecondaryValue', 0)
  expect(lines()).toEqual(['0'])
})

test('the factories show all strings as they are, in every format', () => {
  for (const format of [undefined, 'text', 'area', 'date', 'integer']) {
    const text = createLabeledText(maliciousMarkup, maliciousMarkup, format, maliciousMarkup)
    expect([format, text.querySelector('img')]).toEqual([format, null])
    expect(text.querySelector('.value')!.textContent).toContain(maliciousMarkup)
  }
  expect(createLabeledText('Area', 12, 'area').querySelector('.value .superscript')!.textContent).toBe('2')
})

test('ignores a second set-up', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const text = createSimpleText('first')
  labeledText(text, 'init', 'Label', 'second')
  expect([text.textContent, warn.mock.calls.length]).toEqual(['first', 1])
})

test('a destroyed text can be set up again', () => {
  const text = createLabeledText('Name', 'Ada', undefined, 'Second floor')
  labeledText(text, 'destroy')
  labeledText(text, 'init', 'Name', 'Bo')
  expect(text.textContent).toBe('NameBo')
})
