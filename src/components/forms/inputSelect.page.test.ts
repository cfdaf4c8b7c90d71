/*
 * Checks a select from its set-up to the saved result: opening it, filtering and clicking rows,
 * submitting, and showing the new value. Two states are compared throughout: the texts shown in
 * the select, and the rows selected in the open list, which may be ahead of them until a save is
 * accepted. Each test starts with a newly built and activated page, and selects are created in its
 * content element. Rows are addressed by their index among the visible rows, which is the option's
 * value minus 1 while the standard options are unfiltered.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import '../theme.css'
import { setFrameworkVersion } from '../../../test/frameworkVersion.ts'
import { emptyElement } from '../elements.ts'
import { pageContainer } from '../frame/pageContainer.ts'
import { type InputSelectOptions, inputSelect, newInputSelect } from './inputSelect.ts'

let content: HTMLElement

beforeEach(() => {
  document.body.innerHTML =
    '<div data-role="pageContainer"><div data-role="page" data-name="form"><div data-role="pageContent"></div></div></div>'
  pageContainer(document.body.firstElementChild)
  pageContainer(document.body.firstElementChild, 'activatePage', 'form')
  content = document.querySelector<HTMLElement>('[data-role="pageContent"]')!
})

const names = ['Bergen', 'Fjordvik', 'Nordby (north)', 'R&D']
const newOptions = () => names.map((outputValue, index) => ({ value: index + 1, outputValue }))
const newSelect = (options: InputSelectOptions) => newInputSelect(content, { options: newOptions(), ...options })

const selectedTexts = (select: Element) => [...select.querySelectorAll('.valueContainer > p')].map(p => p.textContent)
/**
 * Rows that the filter excludes stay in the document but are hidden, so they have to be left out
 * here.
 */
const visibleRows = () => [...document.querySelectorAll<HTMLElement>('.option:not([hidden])')]
const visibleTexts = () => visibleRows().map(row => row.textContent)
const indicesOfSelectedRows = () =>
  visibleRows().flatMap((row, index) => (row.classList.contains('selected') ? [index] : []))
const clickRows = (...indices: number[]) => {
  for (const index of indices) visibleRows()[index]!.click()
}
const okButton = () => document.querySelector<HTMLInputElement>('input[type="button"]')!
const filterField = () => document.querySelector('[id^="search_"]')!

// No value gives one empty text, but an empty array gives none. Values in an array keep their
// given order, and the unknown 9 leaves an empty text between the others. The text "2" matches the
// number 2.
test.each<[InputSelectOptions['selectedValue'], string[]]>([
  [undefined, ['']],
  [[], []],
  ['2', ['Fjordvik']],
  [
    [4, 9, 1],
    ['R&D', '', 'Bergen'],
  ],
  [callback => callback(3), ['Nordby (north)']],
])('shows the value %j as %j', (selectedValue, texts) => {
  expect(selectedTexts(newSelect({ selectedValue }))).toEqual(texts)
})

test('shows a selection when it is saved, in the order of the options', async () => {
  const acceptCallbacks: (() => void)[] = []
  const onSubmitFn = (accept: () => void) => acceptCallbacks.push(accept)
  const select = newSelect({ selectedValue: [2], multiSelect: true, label: 'Town', onSubmitFn })
  select.click()
  // Rows get their text only after the list has opened, so the test waits for it.
  await expect.poll(() => visibleRows()[2]!.textContent).toBe('Nordby (north)')
  clickRows(2, 0)
  okButton().click()
  // Submitting closes the list, but the select keeps its old text until the accept callback is
  // called.
  expect([visibleRows().length, selectedTexts(select)]).toEqual([0, ['Fjordvik']])
  // That save has failed. The selection is still there and can be submitted again.
  select.click()
  expect(indicesOfSelectedRows()).toEqual([0, 1, 2])
  clickRows(1)
  okButton().click()
  // Only the second submission is accepted. "Nordby (north)" was clicked before "Bergen", yet the
  // result follows the order of the options.
  acceptCallbacks[1]!()
  expect(selectedTexts(select)).toEqual(['Bergen', 'Nordby (north)'])
  expect(content.querySelectorAll('label')).toHaveLength(1)
})

test('shows the saved selection while the user is already making another one', () => {
  const acceptCallbacks: (() => void)[] = []
  const select = newSelect({ selectedValue: 1, onSubmitFn: accept => acceptCallbacks.push(accept) })
  // Leaves two submissions waiting: "Fjordvik" (row 1), then "Nordby (north)" (row 2). Each accept
  // callback must show the selection it was submitted with, not the current one, and must leave
  // row 3 selected in the open list.
  for (const index of [1, 2]) {
    select.click()
    clickRows(index)
    okButton().click()
  }
  select.click()
  clickRows(3)
  acceptCallbacks[0]!()
  expect([selectedTexts(select), indicesOfSelectedRows()]).toEqual([['Fjordvik'], [3]])
  acceptCallbacks[1]!()
  expect([selectedTexts(select), indicesOfSelectedRows()]).toEqual([['Nordby (north)'], [3]])
})

// All cases start with value 2, which is row 1. In the last one, the clicks select row 0, select
// row 3 and clear row 0 again, which leaves rows 1 and 3.
test.each<[string, InputSelectOptions, number[], number[]]>([
  ['replaces a single selection', {}, [2], [2]],
  ['clears a single selection with a second click', {}, [1], []],
  ['keeps a single selection that must not be empty', { nullable: false }, [1], [1]],
  ['selects and clears each of several options', { multiSelect: true }, [0, 3, 0], [1, 3]],
])('%s', (_title, options, clickedRows, selectedRows) => {
  const select = newSelect({ selectedValue: 2, ...options })
  select.click()
  clickRows(...clickedRows)
  expect(indicesOfSelectedRows()).toEqual(selectedRows)
  // `getSelected` returns the clicked selection, although nothing has been submitted yet.
  expect(inputSelect(select, 'getSelected')!.map(({ value }) => Number(value) - 1)).toEqual(selectedRows)
})

test('filters the options by a regular expression, and ignores an incomplete one', async () => {
  newSelect({}).click()
  await expect.poll(visibleTexts).toEqual(names)
  // The order of these filters matters: "(" isn't a valid expression, so the rows found by "rd"
  // before it must remain. A blank filter shows all options, and case is ignored: "^n|d$" finds
  // "Nordby (north)" by its beginning and "R&D" by its end.
  for (const [filter, matchingNames] of [
    ['  ', names],
    ['R', ['Bergen', 'Fjordvik', 'Nordby (north)', 'R&D']],
    ['rd', ['Fjordvik', 'Nordby (north)']],
    ['(', ['Fjordvik', 'Nordby (north)']],
    ['^n|d$', ['Nordby (north)', 'R&D']],
  ] as const) {
    await userEvent.fill(filterField(), filter)
    expect([filter, visibleTexts()]).toEqual([filter, matchingNames])
  }
})

test('shows a value that is provided after a click, but keeps the clicked option selected', () => {
  const callbacks: ((value: number) => void)[] = []
  const selectedValue: InputSelectOptions['selectedValue'] = callback => callbacks.push(callback)
  const select = newSelect({ selectedValue })
  select.click()
  clickRows(0)
  // The late value changes the text in the select, but "Bergen", which the user has clicked, stays
  // selected in the list.
  callbacks[0]!(2)
  expect([selectedTexts(select), indicesOfSelectedRows()]).toEqual([['Fjordvik'], [0]])
  // A second set-up asks for the value again, which adds the callback at index 1 and makes the one
  // at index 0 obsolete. Until the new one is called, the select shows no text at all.
  inputSelect(select, { selectedValue })
  // The callback of an earlier set-up is ignored.
  callbacks[0]!(3)
  expect(selectedTexts(select)).toEqual([])
  callbacks[1]!(4)
  expect(selectedTexts(select)).toEqual(['R&D'])
})

test('opens a popup with its label, without the mark of a required field, and closes it when it is removed', () => {
  const label = 'R&amp;D <span class="requiredClass">*</span>:'
  const select = newSelect({ id: '17_42', label, forceAppendLabel: true })
  // A dialog over the page may contain a field with the same id.
  newSelect({ id: '17_42', label: 'Other' })
  expect([...content.querySelectorAll('label')].map(element => element.textContent)).toEqual(['R&D *:', 'Other'])
  select.click()
  // The heading of the popup leaves out the colon as well as the mark, while the label on the page
  // keeps both.
  expect(document.querySelector('[data-role="popup"] .header .label')!.textContent!.trim()).toBe('R&D')
  expect(inputSelect(select, 'getOptionContainer')!.contains(visibleRows()[0]!)).toBe(true)
  emptyElement(content)
  expect(document.querySelector('[data-role="popup"]')).toBe(null)
})

test('doesn’t open while it is disabled', () => {
  const onClick = vi.fn()
  const select = newSelect({ selectedValue: 1 })
  select.addEventListener('click', onClick)
  // Passing only `disabled` keeps the options and the selected value of the first set-up.
  inputSelect(select, { disabled: true })
  select.click()
  expect([visibleRows().length, select.classList.contains('disabled'), selectedTexts(select)]).toEqual([
    0,
    true,
    ['Bergen'],
  ])
  inputSelect(select, { disabled: false })
  select.click()
  // The listener is called for both clicks, so being disabled prevents the opening but not the
  // event.
  expect([visibleRows().length, onClick.mock.calls.length]).toEqual([4, 2])
})

// The two versions present the options differently. Enter opens the list, and "nor" goes into the
// filter and leaves one row. The arrow key moves to that row, the space selects it, Tab reaches
// the OK button and Enter submits. Afterwards, the focus must be back on the select.
test.each(['1.33', '2.6'])('can be opened, filtered, changed and submitted with the keyboard in %s', async version => {
  setFrameworkVersion(version)
  const select = newSelect({ selectedValue: 2, label: 'Town' })
  select.focus()
  await userEvent.keyboard('{Enter}nor{ArrowDown} {Tab}{Enter}')
  expect([selectedTexts(select), document.activeElement]).toEqual([['Nordby (north)'], select])
})

// The columns are the viewport's width, the height left above the keyboard, the text size in
// percent and the number of options that must fit.
test.each([
  [390, 508, 100, 4],
  [844, 140, 100, 1],
  [360, 440, 180, 3],
])(
  'on %i x %i pixels above a phone’s keyboard, with text at %i %, shows the filter and %i options',
  async (...args) => {
    const [viewportWidth, visibleHeight, textSize, optionCount] = args
    await page.viewport(viewportWidth, 844)
    document.documentElement.style.fontSize = `${textSize}%`
    // The window stays 844 pixels high and only the visual viewport reports less, as with an open
    // keyboard: 508 means that 336 pixels are covered. Replacing the getter raises no event, so
    // `resize` is dispatched by hand.
    const heightSpy = vi.spyOn(visualViewport!, 'height', 'get').mockReturnValue(visibleHeight)
    visualViewport!.dispatchEvent(new Event('resize'))
    newSelect({ label: 'Town' }).click()
    for (const element of [filterField(), ...visibleRows().slice(0, optionCount)]) {
      const { x, y, bottom } = element.getBoundingClientRect()
      // The element at this point must be the row or filter itself, which fails if something else
      // covers it.
      expect(element.contains(document.elementFromPoint(x + 44, y + 22))).toBe(true)
      expect(bottom).toBeLessThanOrEqual(visibleHeight)
    }
    heightSpy.mockRestore()
    visualViewport!.dispatchEvent(new Event('resize'))
    document.documentElement.style.fontSize = ''
    await page.viewport(412, 800)
  },
)

test('fills only the rows near the viewport if it has thousands of options', async () => {
  const options = Array.from({ length: 3000 }, (_, value) => ({ value, outputValue: `Room ${value}` }))
  newSelect({ options }).click()
  // A row contains a table only once it has been filled, so this tells filled rows from empty
  // ones.
  const filledRowCount = () => document.querySelectorAll('.option > table').length
  await expect.poll(filledRowCount).toBeGreaterThan(10)
  // All 3,000 rows exist from the start, but only a small part of them has content. Scrolling to a
  // row or filtering fills further rows a little later, hence the polling below.
  expect([visibleRows().length, filledRowCount() < 300]).toEqual([3000, true])
  visibleRows()[2900]!.scrollIntoView()
  await expect.poll(() => visibleRows()[2900]!.textContent).toBe('Room 2900')
  await userEvent.fill(filterField(), '77$')
  await expect.poll(() => visibleTexts().slice(0, 2)).toEqual(['Room 77', 'Room 177'])
})

test('doesn’t style elements with the class `option` on an organisation’s page', () => {
  content.innerHTML = '<p class="option selected">Soup</p>'
  // The theme's styles are loaded in this test, so a rule for `.option` that isn't limited to the
  // select would change these defaults.
  const { cursor, backgroundColor } = getComputedStyle(content.firstElementChild!)
  expect([cursor, backgroundColor]).toEqual(['auto', 'rgba(0, 0, 0, 0)'])
})

test('shows the options in place of a part of the page up to framework 1.33', async () => {
  setFrameworkVersion('1.33')
  content.innerHTML = '<div style="height: 500px; overflow: auto"><div style="height: 2000px"></div></div>'
  const scroller = content.firstElementChild as HTMLElement
  const replacedPart = scroller.firstElementChild as HTMLElement
  // The select is inside the part that its own list replaces, so it is hidden while the list is
  // open.
  const select = newInputSelect(replacedPart, {
    options: newOptions(),
    parentElementContainer: replacedPart,
    scrollElementContainer: scroller,
  })
  scroller.scrollTop = 300
  select.click()
  await expect.poll(() => visibleRows()[3]?.textContent).toBe('R&D')
  expect([replacedPart.hidden, replacedPart.nextElementSibling!.id]).toEqual([true, `optionContainer_${select.id}`])
  clickRows(3)
  expect(okButton().value).toBe('Ok')
  okButton().click()
  // Closing the list removes it, shows the replaced part again and restores the scroll position
  // from before the opening.
  expect([replacedPart.hidden, scroller.scrollTop, replacedPart.nextElementSibling, selectedTexts(select)]).toEqual([
    false,
    300,
    null,
    ['R&D'],
  ])
})
