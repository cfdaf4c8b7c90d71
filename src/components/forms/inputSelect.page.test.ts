import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import '../theme.css'
import { runOn } from '../../../test/runOn.ts'
import { emptyElement } from '../elements.ts'
import { pageContainer } from '../frame/pageContainer.ts'
import { type InputSelectOptions, inputSelect, newInputSelect } from './inputSelect.ts'

afterEach(() => void vi.restoreAllMocks())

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

const linesOf = (select: Element) => [...select.querySelectorAll('.valueContainer > p')].map(line => line.textContent)
const rows = () => [...document.querySelectorAll<HTMLElement>('.option:not([hidden])')]
const chosen = () => rows().flatMap((row, index) => (row.classList.contains('selected') ? [index] : []))
const tap = (...indices: number[]) => {
  for (const index of indices) rows()[index]!.click()
}
const ok = () => document.querySelector<HTMLElement>('input[type="button"]')!
const type = (text: string) => userEvent.fill(document.querySelector('[id^="search_"]')!, text)

test.each<[InputSelectOptions['selectedValue'], string[]]>([
  [undefined, ['']],
  [[], []],
  ['2', ['Fjordvik']],
  [
    [4, 9, 1],
    ['R&D', '', 'Bergen'],
  ],
  [answer => answer(3), ['Nordby (north)']],
])('the value %j shows the lines %j', (selectedValue, lines) => {
  expect(linesOf(newSelect({ selectedValue }))).toEqual(lines)
})

test('the lines show a choice once it is saved, in the order of the options', async () => {
  const saves: (() => void)[] = []
  const onSubmitFn = (accept: () => void) => saves.push(accept)
  const select = newSelect({ selectedValue: [2], multiSelect: true, label: 'Town', onSubmitFn })
  select.click()
  await expect.poll(() => rows()[2]!.textContent).toBe('Nordby (north)')
  tap(2, 0)
  ok().click()
  expect([rows().length, linesOf(select)]).toEqual([0, ['Fjordvik']])
  // That save failed. What was tapped is still there, and can be sent again.
  select.click()
  expect(chosen()).toEqual([0, 1, 2])
  tap(1)
  ok().click()
  saves[1]!()
  expect(linesOf(select)).toEqual(['Bergen', 'Nordby (north)'])
  expect(content.querySelectorAll('label')).toHaveLength(1)
})

test('while a choice is being saved the user may go on choosing, and the lines show what is saved', () => {
  const saves: (() => void)[] = []
  const select = newSelect({ selectedValue: 1, onSubmitFn: accept => saves.push(accept) })
  for (const index of [1, 2]) {
    select.click()
    tap(index)
    ok().click()
  }
  select.click()
  tap(3)
  saves[0]!()
  expect([linesOf(select), chosen()]).toEqual([['Fjordvik'], [3]])
  saves[1]!()
  expect([linesOf(select), chosen()]).toEqual([['Nordby (north)'], [3]])
})

test.each<[string, InputSelectOptions, number[], number[]]>([
  ['a single choice takes the place of the former one', {}, [2], [2]],
  ['and is cleared by a second tap', {}, [1], []],
  ['unless it may not be empty', { nullable: false }, [1], [1]],
  ['several are chosen one by one', { multiSelect: true }, [0, 3, 0], [1, 3]],
])('%s', (_, options, taps, expected) => {
  const select = newSelect({ selectedValue: 2, ...options })
  select.click()
  tap(...taps)
  expect(chosen()).toEqual(expected)
  expect(inputSelect(select, 'getSelected')!.map(({ value }) => Number(value) - 1)).toEqual(expected)
})

test('the filter is a pattern, and one that is not finished yet changes nothing', async () => {
  newSelect({}).click()
  const shown = () => rows().map(row => row.textContent)
  await expect.poll(shown).toEqual(names)
  for (const [text, expected] of [
    ['  ', names],
    ['R', ['Bergen', 'Fjordvik', 'Nordby (north)', 'R&D']],
    ['rd', ['Fjordvik', 'Nordby (north)']],
    ['(', ['Fjordvik', 'Nordby (north)']],
    ['^n|d$', ['Nordby (north)', 'R&D']],
  ] as const) {
    await type(text)
    expect([text, shown()]).toEqual([text, expected])
  }
})

test('an answer that comes after a tap shows its line and marks nothing, and one for a former set-up is dropped', () => {
  const answers: ((value: number) => void)[] = []
  const selectedValue: InputSelectOptions['selectedValue'] = answer => answers.push(answer)
  const select = newSelect({ selectedValue })
  select.click()
  tap(0)
  answers[0]!(2)
  expect([linesOf(select), chosen()]).toEqual([['Fjordvik'], [0]])
  inputSelect(select, { selectedValue })
  answers[0]!(3)
  expect(linesOf(select)).toEqual([])
  answers[1]!(4)
  expect(linesOf(select)).toEqual(['R&D'])
})

test('the list is headed by the name, without the mark of a required field, and closes with its select', () => {
  const label = 'R&amp;D <span class="requiredClass">*</span>:'
  const select = newSelect({ id: '17_42', label, forceAppendLabel: true })
  // A dialog over the page may repeat a field with its id.
  newSelect({ id: '17_42', label: 'Other' })
  expect([...content.querySelectorAll('label')].map(element => element.textContent)).toEqual(['R&D *:', 'Other'])
  select.click()
  expect(document.querySelector('[data-role="popup"] .header .label')!.textContent!.trim()).toBe('R&D')
  expect(inputSelect(select, 'getOptionContainer')!.contains(rows()[0]!)).toBe(true)
  emptyElement(content)
  expect(document.querySelector('[data-role="popup"]')).toBe(null)
})

test('a set-up that disables a select takes its tap away, and one that enables it gives it back', () => {
  const onClick = vi.fn()
  const select = newSelect({ selectedValue: 1 })
  select.addEventListener('click', onClick)
  inputSelect(select, { disabled: true })
  select.click()
  expect([rows().length, select.classList.contains('disabled'), linesOf(select)]).toEqual([0, true, ['Bergen']])
  inputSelect(select, { disabled: false })
  select.click()
  expect([rows().length, onClick.mock.calls.length]).toEqual([4, 2])
})

test.each(['1.33', '2.6'])('in %s the keyboard opens the list, filters it, chooses and confirms', async version => {
  runOn(version)
  const select = newSelect({ selectedValue: 2, label: 'Town' })
  select.focus()
  await userEvent.keyboard('{Enter}nor{ArrowDown} {Tab}{Enter}')
  expect([linesOf(select), document.activeElement]).toEqual([['Nordby (north)'], select])
})

test.each([
  [390, 508, 100, 4],
  [844, 140, 100, 1],
  [360, 440, 180, 3],
])('over a keyboard, %i x %i pixels show the filter in %i % text, and %i options', async (width, left, size, count) => {
  await page.viewport(width, 844)
  document.documentElement.style.fontSize = `${size}%`
  const keyboard = vi.spyOn(visualViewport!, 'height', 'get').mockReturnValue(left)
  visualViewport!.dispatchEvent(new Event('resize'))
  newSelect({ label: 'Town' }).click()
  const inSight = [document.querySelector('[id^="search_"]')!, ...rows().slice(0, count)]
  for (const element of inSight) {
    const { x, y, bottom } = element.getBoundingClientRect()
    expect(element.contains(document.elementFromPoint(x + 44, y + 22))).toBe(true)
    expect(bottom).toBeLessThanOrEqual(left)
  }
  keyboard.mockRestore()
  visualViewport!.dispatchEvent(new Event('resize'))
  document.documentElement.style.fontSize = ''
  await page.viewport(412, 800)
})

test('of thousands of options, those near the screen have their rows filled', async () => {
  const options = Array.from({ length: 3000 }, (_, value) => ({ value, outputValue: `Room ${value}` }))
  newSelect({ options }).click()
  const filled = () => document.querySelectorAll('.option > table').length
  await expect.poll(filled).toBeGreaterThan(10)
  expect([rows().length, filled() < 300]).toEqual([3000, true])
  rows()[2900]!.scrollIntoView()
  await expect.poll(() => rows()[2900]!.textContent).toBe('Room 2900')
  await type('77$')
  await expect
    .poll(() =>
      rows()
        .map(row => row.textContent)
        .slice(0, 2),
    )
    .toEqual(['Room 77', 'Room 177'])
})

test('what an organisation calls options on its own page keeps its look', () => {
  content.innerHTML = '<p class="option selected">Soup</p>'
  const { cursor, backgroundColor } = getComputedStyle(content.firstElementChild!)
  expect([cursor, backgroundColor]).toEqual(['auto', 'rgba(0, 0, 0, 0)'])
})

test('up to framework 1.33 the options take the place of a part of the page', async () => {
  runOn('1.33')
  content.innerHTML = '<div style="height: 500px; overflow: auto"><div style="height: 2000px"></div></div>'
  const scroller = content.firstElementChild as HTMLElement
  const part = scroller.firstElementChild as HTMLElement
  const select = newInputSelect(part, {
    options: newOptions(),
    parentElementContainer: part,
    scrollElementContainer: scroller,
  })
  scroller.scrollTop = 300
  select.click()
  await expect.poll(() => rows()[3]?.textContent).toBe('R&D')
  expect([part.hidden, part.nextElementSibling!.id]).toEqual([true, `optionContainer_${select.id}`])
  tap(3)
  expect((ok() as HTMLInputElement).value).toBe('Ok')
  ok().click()
  expect([part.hidden, scroller.scrollTop, part.nextElementSibling, linesOf(select)]).toEqual([
    false,
    300,
    null,
    ['R&D'],
  ])
})
