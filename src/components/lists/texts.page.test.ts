import { expect, test, vi } from 'vitest'
import { newElementWithRole } from '../elements.ts'
import { createDescriptionText, createLabeledText, createSimpleText } from './factories.ts'
import { descriptionText, labeledText, simpleText } from './texts.ts'

const attack = '<img src=x onerror="document.title = \'taken\'">'

test('markup in a value is formatting, and nothing that acts', () => {
  const text = newElementWithRole('simpleText')
  simpleText(text, 'init', `12 m<span class="superscript">2</span> & more`)
  expect(text.querySelector('.value')!.innerHTML).toBe('12 m<span class="superscript">2</span> &amp; more')

  const acting = `${attack}<b id="nav" style="position: fixed" data-role="navBar" onclick="x()">b</b><form></form>`
  descriptionText(text, 'setValue', acting)
  expect(text.innerHTML).toBe('<img><b>b</b>')
})

test.each([
  [undefined, ''],
  [null, ''],
  ['', ''],
  [0, '0'],
  ['1 < 2', '1 < 2'],
])('the value %j is shown as %j', (value, shown) => {
  const text = newElementWithRole('labeledText', { 'data-label': 'Label:', 'data-format': 'text' })
  labeledText(text)
  labeledText(text, 'setValue', 'earlier')
  labeledText(text, 'setValue', value)
  expect(text.textContent).toBe(`Label:${shown}`)
  expect(createDescriptionText(value).textContent).toBe(shown)
})

test('there is one secondary value, made when it is first set', () => {
  const text = createSimpleText('A', 'text', '')
  const lines = () => [...text.querySelectorAll('.secondaryValue')].map(line => line.textContent)
  expect(lines()).toEqual([])
  simpleText(text, 'setSecondaryValue', 'B')
  simpleText(text, 'setSecondaryValue', 0)
  expect(lines()).toEqual(['0'])
})

test('what the factories are given stays as it is written, whatever its format', () => {
  for (const format of [undefined, 'text', 'area', 'date', 'integer']) {
    const text = createLabeledText(attack, attack, format, attack)
    expect([format, text.querySelector('img')]).toEqual([format, null])
    expect(text.querySelector('.value')!.textContent).toContain(attack)
  }
  expect(createLabeledText('Area', 12, 'area').querySelector('.value .superscript')!.textContent).toBe('2')
})

test('a second set-up changes nothing', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const text = createSimpleText('first')
  labeledText(text, 'init', 'Label', 'second')
  expect([text.textContent, warn.mock.calls.length]).toEqual(['first', 1])
})

test('a text that was destroyed can be set up again', () => {
  const text = createLabeledText('Name', 'Ada', undefined, 'Second floor')
  labeledText(text, 'destroy')
  labeledText(text, 'init', 'Name', 'Bo')
  expect(text.textContent).toBe('NameBo')
})
