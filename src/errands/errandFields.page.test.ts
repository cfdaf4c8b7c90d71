import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { type FakeServer, fakeServer } from '../../test/fakeServer.ts'
import { lackMonths } from '../../test/olderBrowser.ts'
import type { TokenUser } from '../account/tokenUser.ts'
import { vorhold } from '../account/vorhold.ts'
import type { ErrandDataInfo, ErrandField } from '../catalogue/records.ts'
import { removeElement } from '../components/elements.ts'
import { pageContainer } from '../components/frame/pageContainer.ts'
import { popup } from '../components/overlays/popup.ts'
import '../components/theme.css'
import { runOn } from '../../test/runOn.ts'
import { type Result, successfulResult } from '../core/deferred.ts'
import { CommonErrands } from './commonErrands.ts'
import { waitForUpdatesToFinish } from './saving.ts'

const fieldsPath = '/errandtype/5/errandtypevisiblevaluetypeofphasetype/datainfo'
let server: FakeServer
let card: HTMLElement

const errand: ErrandDataInfo = { id: 17, typeId: 5, currentPhaseTypeId: 2 }
const user = { userGroupReadonly: false } as TokenUser

beforeEach(() => {
  document.body.innerHTML = `
    <div data-role="pageContainer"><div data-role="page" data-name="errand"><div data-role="pageContent">
      <div id="card" data-errandid="17" data-errandroleid="3"></div><button>Elsewhere</button>
    </div></div></div>`
  pageContainer(document.body.firstElementChild)
  pageContainer(document.body.firstElementChild, 'activatePage', 'errand')
  card = document.getElementById('card')!
  vi.spyOn(vorhold, 'currentUser').mockReturnValue(successfulResult(user))
  vi.spyOn(console, 'error')
    .mockReset()
    .mockImplementation(() => {})
  server = fakeServer({ '/errand/17/datainfo': errand, '/errandtype/5': { id: 5, codeRegistryType: 'STANDARD' } })
})

afterEach(async () => {
  // A save that goes on would ask the next test's server, and its errand would wait for the answer.
  await waitFor(waitForUpdatesToFinish())
  vi.restoreAllMocks()
  for (const element of document.querySelectorAll('[data-role="popup"]')) popup(element, 'close')
})

/** Fields with the value types 1, 2, 3 …, and what is stored in them. */
async function load(fields: Partial<ErrandField>[], stored: unknown[] = [], reload?: () => void) {
  const dataInfos = fields.map((field, index) => ({
    valueTypeId: index + 1,
    valueType: 'TEXT',
    isValid: true,
    ...field,
  }))
  const values = dataInfos.map(({ valueTypeId }, index) => [
    valueTypeId,
    stored[index] == null ? null : { id: 100 + valueTypeId, value: stored[index] },
  ])
  server.answers['/errand/17/values'] = Object.fromEntries(values)
  for (const [id, value] of values) server.answers[`/errand/17/valuetype/${id}/value`] = value
  const loaded = vi.fn()
  new CommonErrands(card).loadErrandValues(errand, dataInfos, null, false, reload, loaded)
  await expect.poll(() => loaded.mock.calls.length).toBe(1)
}

const rows = () => [...card.querySelectorAll<HTMLElement>('.errandContentRow')]
const widget = (valueTypeId: number) => document.querySelector<HTMLInputElement>(`[data-valuetypeid="${valueTypeId}"]`)!
const elsewhere = () => document.querySelector('button')!
const shownIn = (element: HTMLElement) => (element as HTMLInputElement).value ?? element.textContent
const popups = () =>
  [...document.querySelectorAll('[data-role="popup"] > .window > .content')].map(it => it.textContent)
const bodies = () =>
  server.changes.filter(change => /\/value/.test(change)).map(change => JSON.parse(change.replace(/^\S+ \S+ /, '')))

async function enter(valueTypeId: number, text: string): Promise<void> {
  await userEvent.fill(widget(valueTypeId), text)
  elsewhere().focus()
}

test('fields stand in their order, with what is stored in them, after one request for all values', async () => {
  await load(
    [
      { label: 'Name', isRequired: true },
      { valueType: 'EMPTYBLOCK' },
      { valueType: 'HEADER2', label: '{"en":"Part","no":"Del"}', outputValue: '{"en":" <b>one</b>","no":" en"}' },
      { isValid: false },
    ],
    ['Lamp <b>', null, null, 'hidden'],
  )
  expect(rows().map(row => [row.hidden, row.textContent])).toEqual([
    [false, 'Name *:'],
    [false, 'Part one'],
    [true, ''],
  ])
  expect([widget(1).value, widget(4).value]).toEqual(['Lamp <b>', 'hidden'])
  expect(server.asked.filter(address => /value/.test(address))).toHaveLength(1)
})

const day = Date.UTC(2024, 2, 5)

test.each<[string, Partial<ErrandField>, string, string, string, unknown[]]>([
  ['2.6', { valueType: 'TEXT' }, 'a', 'a', 'b', ['b', 'b']],
  ['2.6', { valueType: 'TEXTAREA' }, 'one\ntwo', 'one\ntwo', 'three', ['three', 'three']],
  ['2.5', { valueType: 'TEXTAREA' }, 'one\ntwo', 'one\ntwo', 'three', ['three', 'three']],
  ['2.6', { valueType: 'INTEGER' }, '12.9', '12', '', ['', '']],
  ['2.6', { valueType: 'INTEGER' }, '0', '', '7', ['7', '7']],
  ['2.6', { valueType: 'FLOAT' }, '0', '0.00', '2.5', ['2.5', '2.5']],
  ['2.4', { valueType: 'FLOAT' }, '3.14159', '3.14159', '7', ['7', '7']],
  [
    '2.6',
    { valueType: 'DATE_YEAR' },
    String(Date.UTC(2020, 0)),
    '2020',
    '2021',
    [String(Date.UTC(2021, 0)), Date.UTC(2021, 0)],
  ],
  ['2.6', { valueType: 'DATE_YEAR' }, '', '', '0090', [String(Date.parse('0090')), Date.parse('0090')]],
  ['2.6', { valueType: 'DATE' }, String(day), '2024-03-05', '2024-03-06', [String(day + 86_400_000), day + 86_400_000]],
  ['2.6', { valueType: 'DATE' }, String(day), '2024-03-05', '', ['', '']],
  [
    '2.6',
    { valueType: 'DATE_YEAR_MONTH' },
    String(Date.UTC(2024, 2)),
    '2024-03',
    '2024-04',
    [String(Date.UTC(2024, 3)), Date.UTC(2024, 3)],
  ],
])('in %s, %j with %j shows %j, and %j is saved as %j', async (version, field, stored, shown, entry, saved) => {
  runOn(version)
  await load([field], [stored])
  await expect.poll(() => shownIn(widget(1))).toBe(shown)
  await enter(1, entry)
  await expect.poll(bodies).toEqual([{ id: 101, value: saved[0], searchableValue: saved[1] }])
})

test.each([
  ['INTEGER', '12', '12-3'],
  ['INTEGER', '12', '12,5'],
  ['DATE_YEAR', String(Date.UTC(2020, 0)), '20'],
])('an entry that can’t be meant as %s is marked, and what is stored stays', async (valueType, stored, entry) => {
  await load([{ valueType }], [stored])
  widget(1).select()
  await userEvent.keyboard(entry)
  elsewhere().focus()
  expect([widget(1).className, server.changes]).toEqual(['error', []])
  await enter(1, '2021')
  await expect.poll(() => bodies().length).toBe(1)
  expect(widget(1).className).toBe('')
})

test('where people type a date with its time, half of it is marked, and what is stored stays', async () => {
  lackMonths()
  await load([{ valueType: 'DATE_DATETIME' }], [String(Date.UTC(2024, 2, 5))])
  widget(1).focus()
  await userEvent.keyboard('{Delete}')
  elsewhere().focus()
  expect([widget(1).className, server.changes]).toEqual(['error', []])
})

test.each([
  ['1.35', undefined, 'is none: the field creates one'],
  ['2.2', '', 'is none: the field creates one'],
  ['2.6', '', 'is none: the field creates one'],
  ['2.6', undefined, 'is none: the field creates one'],
  ['2.4', 404, 'is none: the field creates one'],
  ['2.6', 404, 'is none: the field creates one'],
  ['1.35', 500, 'is unknown: the field says that it failed'],
  ['2.3', 500, 'is unknown: the field says that it failed'],
  ['2.4', 0, 'is unknown: the field says that it failed'],
  ['2.6', 0, 'is unknown: the field says that it failed'],
  ['2.6', 'no JSON', 'is unknown: the field says that it failed'],
])('in %s, a value that the server answers with %j %s', async (version, answer, outcome) => {
  runOn(version)
  const alert = vi.spyOn(window, 'alert').mockReturnValue()
  await load([{}])
  await expect.poll(() => rows()[0]!.inert).toBe(false)
  server.answers['/errand/17/valuetype/1/value'] = answer
  server.answers['/errand/17/valuetype/1/value/newdefault'] = {}
  await enter(1, 'new')
  if (outcome.startsWith('is none')) await expect.poll(() => server.changes).toHaveLength(1)
  else {
    await expect.poll(() => vi.mocked(console.error).mock.calls.flat().join()).toContain('Failed to save changes')
    expect(server.changes).toEqual([])
    expect([...popups(), ...alert.mock.calls.flat()]).toEqual(['Error occurred while saving: new'])
    expect(alert.mock.calls).toHaveLength(version === '1.35' ? 1 : 0)
    expect(widget(1).value).toBe('new')
  }
})

test.each(['2.4', '2.2', '1.35'])(
  'in %s, one message stands for all fields whose values can’t be read, and one tap asks for them',
  async version => {
    runOn(version)
    const radio = { valueType: 'RADIOBUTTON_VERTICAL', outputValue: ['One', 'Two'], possibleSelectValues: [1, 2] }
    const loading = load([{}, {}, radio, {}], ['a', 'b', '2', 'd'])
    const addresses = [2, 3].map(id => `/errand/17/valuetype/${id}/value`)
    const values = addresses.map(address => server.answers[address])
    for (const address of addresses) server.answers[address] = 500
    await loading
    const messages = () => [...card.querySelectorAll('.loadFailure')].filter(it => it.checkVisibility())
    await expect
      .poll(() => rows().map(({ textContent }) => textContent))
      .toEqual(['', 'An error occured', 'An error occured', ''])
    expect([messages().length, card.querySelectorAll('[data-valuetypeid]').length]).toEqual([1, 2])
    for (const [index, address] of addresses.entries()) server.answers[address] = values[index]
    messages()[0]!.querySelector('input')!.click()
    await expect.poll(() => widget(2)?.value).toBe('b')
    await expect.poll(() => rows()[2]!.querySelectorAll('input')[1]?.checked).toBe(true)
    expect([messages(), widget(4).value]).toEqual([[], 'd'])
  },
)

test('a field keeps its value while the new one can’t be read, and has its turn with the next tap', async () => {
  runOn('2.4')
  await load([{}, { valueTypeDependancies: '1' }], ['a', 'b'])
  await expect.poll(() => widget(2).value).toBe('b')
  const address = '/errand/17/valuetype/2/value'
  server.answers[address] = 500
  server.answers[fieldsPath] = [{ valueTypeId: 2, valueType: 'TEXT', isValid: true, label: 'New' }]
  await enter(1, 'changed')
  await expect.poll(() => server.asked.filter(it => it === address).length).toBe(2)
  await new Promise(resolve => setTimeout(resolve, 20))
  expect([widget(2).value, rows()[1]!.inert, card.textContent]).toEqual(['b', false, ''])
  server.answers[address] = { id: 102, value: 'B' }
  await userEvent.click(elsewhere())
  await expect.poll(() => rows()[1]!.textContent).toBe('New:')
  expect(widget(2).value).toBe('B')
})

test('the saves of a field follow one another, and a flow waits for all of them', async () => {
  await load([{}, {}], ['a', 'b'])
  const address = '/errand/17/valuetype/1/value'
  delete server.answers[address]
  const finished = vi.fn()
  await enter(1, 'first')
  await enter(1, 'second')
  waitForUpdatesToFinish().done(finished)
  const answerNext = async (answer: unknown) => {
    await expect.poll(() => server.waiting.length).toBe(1)
    server.answer(address, answer)
  }
  const stored = { id: 101, value: 'a' }
  await answerNext(stored)
  await answerNext(stored)
  expect([bodies().map(({ value }) => value), finished.mock.calls.length]).toEqual([['first'], 0])
  await answerNext(stored)
  await answerNext(500)
  // Whether it was saved all the same.
  await answerNext(stored)
  await expect.poll(() => finished.mock.calls.length).toBe(1)
})

test('what is being typed when the errand is taken away is saved, after the saves before it', async () => {
  await load([{}], ['a'])
  const address = '/errand/17/valuetype/1/value'
  delete server.answers[address]
  await enter(1, 'first')
  await userEvent.fill(widget(1), 'last')
  removeElement(card)
  for (const answer of [{ id: 101 }, {}, { id: 101 }, {}]) {
    await expect.poll(() => server.waiting.length).toBe(1)
    server.answer(address, answer)
  }
  expect(bodies().map(({ value }) => value)).toEqual(['first', 'last'])
})

test('a failed save is told when nobody types, since the popup would take the letters', async () => {
  await load([{}, {}], ['a', 'b'])
  server.answers['/errand/17/valuetype/1/value'] = 500
  await userEvent.fill(widget(1), 'refused')
  await userEvent.click(widget(2))
  await waitFor(waitForUpdatesToFinish())
  await userEvent.keyboard('x')
  expect([popups(), widget(2).value]).toEqual([[], 'bx'])
  elsewhere().focus()
  await expect.poll(popups).toEqual(['Error occurred while saving: refused'])
})

test.each([
  ['2.6', 'DATE', '2024-03-06', '06-03-2024'],
  ['2.2', 'DATE_YEAR_MONTH', '2024-04', '04-2024'],
  ['2.6', 'DATE_YEAR', '2021', '2021'],
])('in %s, a refused %s of %s is told as %s', async (version, valueType, entry, text) => {
  runOn(version)
  await load([{ valueType }], [''])
  await expect.poll(() => rows()[0]!.inert).toBe(false)
  server.answers['/errand/17/valuetype/1/value'] = 500
  await enter(1, entry)
  await expect.poll(popups).toEqual([`Error occurred while saving: ${text}`])
})

test.each([
  ['a', 'PUT'],
  [null, 'POST'],
])('an edit of %j whose request is lost is sent again, and nobody hears of it', async (stored, method) => {
  await load([{}], [stored])
  const address = '/errand/17/valuetype/1/value'
  const former = server.answers[address] ?? undefined
  delete server.answers[address]
  await enter(1, 'b')
  const [neverArrives, onlyItsAnswerIsLost] = [0, 0]
  const [read, look] = [former, former]
  for (const answer of [read, neverArrives, look, read, onlyItsAnswerIsLost, { id: 101, value: 'b' }]) {
    await expect.poll(() => server.waiting.length).toBe(1)
    server.waiting.pop()!.end(answer)
  }
  await waitFor(waitForUpdatesToFinish())
  expect([server.changes.map(change => change.split(' ')[0]), popups()]).toEqual([[method, method], []])
})

test('an entry that could not be saved is sent again by who comes back to its field', async () => {
  await load([{}], ['a'])
  const address = '/errand/17/valuetype/1/value'
  server.answers[address] = 500
  await enter(1, 'b')
  await expect.poll(popups).toEqual(['Error occurred while saving: b'])
  popup(document.querySelector('[data-role="popup"]'), 'close')
  server.answers[address] = { id: 101, value: 'a' }
  for (let visit = 0; visit < 2; visit++) {
    widget(1).focus()
    elsewhere().focus()
    await waitFor(waitForUpdatesToFinish())
  }
  expect(bodies().map(({ value }) => value)).toEqual(['b'])
})

const waitFor = (result: Result<unknown, never>) => new Promise(resolve => void result.done(resolve))

const choices = { valueType: 'SELECT', outputValue: ['One', 'Two'], possibleSelectValues: [1, 2] }
const linesOf = (valueTypeId: number) => [...widget(valueTypeId).querySelectorAll('p')].map(line => line.textContent)
const option = (text: string) =>
  [...document.querySelectorAll<HTMLElement>('.option')].find(it => it.textContent === text)!
const ok = () => document.querySelector<HTMLElement>('[data-role="popup"] .footer input')!

test.each<[Partial<ErrandField>, unknown, string[], string[], unknown[]]>([
  [choices, '1', ['One'], ['Two'], ['2', 'Two']],
  [choices, '1', ['One'], ['One'], ['', '']],
  [{ ...choices, valueType: 'MULTISELECT' }, '[2]', ['Two'], ['One'], ['[1,2]', '["One","Two"]']],
  [{ valueType: 'BOOLEAN' }, 'false', ['No'], ['Yes'], ['true', 'true']],
  [{ valueType: 'BUILDING', possibleSelectValues: { 10: 'Ten', 2: 'Two' } }, '10', ['Ten'], ['Two'], ['2', 'Two']],
  [{ valueType: 'BUILDING', possibleSelectValues: { 10: null, 2: 'Two' } }, '10', [''], ['Two'], ['2', 'Two']],
  // What is stored is not offered any more: whoever only confirms means to keep it.
  [choices, '9', [''], [], []],
  [{ ...choices, valueType: 'MULTISELECT' }, '[1,9]', ['One', ''], [], []],
  // It took one choice before, or what is stored is no text.
  [{ ...choices, valueType: 'MULTISELECT' }, '2', ['Two'], ['One'], ['[1,2]', '["One","Two"]']],
  [{ ...choices, valueType: 'MULTISELECT' }, 'Two', [''], [], []],
  [{ ...choices, valueType: 'MULTISELECT' }, [2], ['Two'], ['One'], ['[1,2]', '["One","Two"]']],
  [{ valueType: 'BOOLEAN' }, false, ['No'], ['Yes'], ['true', 'true']],
])('%j with %j shows %j, and after taps on %j it saves %j', async (field, stored, shown, taps, saved) => {
  await load([field], [stored])
  expect(linesOf(1)).toEqual(shown)
  widget(1).click()
  await expect.poll(() => document.querySelectorAll('.option span').length).toBeGreaterThan(0)
  for (const text of taps) option(text).click()
  ok().click()
  if (saved.length > 0) await expect.poll(bodies).toEqual([{ id: 101, value: saved[0], searchableValue: saved[1] }])
  else await expect.poll(() => document.querySelector('[data-role="popup"]')).toBe(null)
  expect(server.changes).toHaveLength(saved.length / 2)
})

test('a refused choice opens a popup, and the field keeps the earlier one', async () => {
  await load([choices], ['1'])
  server.answers['/errand/17/valuetype/1/value'] = 500
  widget(1).click()
  await expect.poll(() => option('Two')).toBeTruthy()
  option('Two').click()
  ok().click()
  await expect.poll(popups).toEqual(['Error occurred while saving: Two'])
  expect(linesOf(1)).toEqual(['One'])
})

test.each([
  [{ outputValue: ['One', 'Two'], possibleSelectValues: ['1', '2'] }, ['1', '2']],
  [{ possibleSelectValues: { 1: 'One', 2: 'Two' } }, ['1', '2']],
  [{ possibleSelectValues: ['One', 'Two'] }, ['0', '1']],
  [{ outputValue: ['One', 'Two'], possibleSelectValues: [1, null] }, ['1', '']],
])('radio buttons of %j save %j and their texts, apart from the same field elsewhere', async (choices, values) => {
  const field = { valueType: 'RADIOBUTTON_VERTICAL', ...choices }
  await load([field, { ...field, valueTypeId: 1 }], [values[0]!, values[0]!])
  const [first, second] = rows().map(row => [...row.querySelectorAll('input')])
  expect(first!.map(({ checked }) => checked)).toEqual([true, false])
  second![1]!.labels![0]!.click()
  await expect.poll(bodies).toEqual([{ id: 101, value: values[1], searchableValue: 'Two' }])
  expect(first!.map(({ checked }) => checked)).toEqual([true, false])
})

test('a radio button that could not be saved is saved by a second tap', async () => {
  await load([{ valueType: 'RADIOBUTTON_VERTICAL', outputValue: ['One', 'Two'], possibleSelectValues: [1, 2] }], ['1'])
  const address = '/errand/17/valuetype/1/value'
  server.answers[address] = 500
  const tap = () => rows()[0]!.querySelectorAll('input')[1]!.click()
  tap()
  await expect.poll(popups).toEqual(['Error occurred while saving: Two'])
  server.answers[address] = { id: 101 }
  tap()
  await waitFor(waitForUpdatesToFinish())
  tap()
  expect(bodies().map(({ value }) => value)).toEqual(['2'])
})

test('what follows a field that waits for data of its own comes after it, also when these can’t be loaded', async () => {
  await load([{}, { valueType: 'CODEREGISTRY' }, {}])
  const shown = () => [...rows(), elsewhere()].map(part => part.checkVisibility())
  expect(shown()).toEqual([true, true, false, false])
  const address = '/standardcoderegistry/uilistdata'
  server.answer(address, 500)
  expect([rows()[1]!.textContent, ...shown()]).toEqual(['An error occured', true, true, true, true])
  rows()[1]!.querySelector('input')!.click()
  // What has no id could not be stored.
  server.answer(address, { data: [{ code: 'E0' }, { id: 1, code: 'E1', name: 'Check cable' }] })
  widget(2).click()
  const offered = () => [...document.querySelectorAll('.option')].map(it => it.textContent)
  await expect.poll(offered).toEqual(['E1 - Check cable'])
})

test('a saved field renews those that depend on it, and leaves alone what is being typed', async () => {
  const dependant = { valueTypeDependancies: '12,1', label: 'Old' }
  await load([{}, dependant, { ...dependant, isValid: false }, { valueTypeDependancies: '12' }], ['a', 'b', 'c', 'd'])
  const fresh = [1, 2, 3].map(valueTypeId => ({ valueTypeId, valueType: 'TEXT', isValid: true, label: 'New' }))
  server.answers['/errand/17/values'] = {
    1: { id: 101, value: 'A' },
    2: { id: 102, value: 'B' },
    3: { id: 103, value: 'C' },
  }
  await userEvent.fill(widget(1), 'changed')
  await userEvent.click(widget(2))
  await userEvent.keyboard('typing')
  const typedInto = widget(2)
  await expect.poll(() => server.waiting.length).toBe(1)
  expect(server.waiting[0]!.address).toContain(
    'withinValueTypeIds%5B%5D=1&withinValueTypeIds%5B%5D=2&withinValueTypeIds%5B%5D=3',
  )
  server.answer(fieldsPath, fresh)
  await expect.poll(() => widget(3).value).toBe('C')
  expect([rows().map(row => row.hidden), widget(1).value, widget(4).value]).toEqual([
    [false, false, false, false],
    'A',
    'd',
  ])
  expect([widget(2), document.activeElement, typedInto.value]).toEqual([typedInto, typedInto, 'btyping'])

  // Left, the field saves what was typed, and has its turn then.
  server.answers['/errand/17/values'] = { 2: { id: 102, value: 'btyping' } }
  server.answers[fieldsPath] = fresh.slice(1, 2)
  elsewhere().focus()
  await expect.poll(() => rows()[1]!.textContent).toBe('New:')
  expect([widget(2).value, bodies().map(({ value }) => value)]).toEqual(['btyping', ['changed', 'btyping']])
})

test('a tap reaches the field that is renewed while the button is down', async () => {
  await load([{}, { ...choices, valueTypeDependancies: '1' }], ['a', '1'])
  const fresh = [{ ...choices, valueTypeId: 2, isValid: true, label: 'New' }]
  await enter(1, 'changed')
  await expect.poll(() => server.waiting.length).toBe(1)
  widget(2).addEventListener('mousedown', () => server.answer(fieldsPath, fresh))
  await userEvent.click(widget(2))
  await expect.poll(() => option('Two')).toBeTruthy()
  server.answers[fieldsPath] = fresh
  popup(document.querySelector('[data-role="popup"]'), 'close')
  await expect.poll(() => rows()[1]!.textContent).toBe('New:One')
})

test('an entry that could not be saved stays when its field is renewed', async () => {
  await load([{}, { valueTypeDependancies: '1' }], ['a', 'b'])
  server.answers['/errand/17/valuetype/2/value'] = 500
  await enter(2, 'refused')
  await expect.poll(popups).toHaveLength(1)
  popup(document.querySelector('[data-role="popup"]'), 'close')
  server.answers[fieldsPath] = [{ valueTypeId: 2, valueType: 'TEXT', isValid: true, label: 'New' }]
  await enter(1, 'changed')
  await expect.poll(() => rows()[1]!.textContent).toBe('New:')
  expect(widget(2).value).toBe('refused')
  server.answers['/errand/17/valuetype/2/value'] = { id: 102 }
  widget(2).focus()
  elsewhere().focus()
  await expect.poll(() => bodies().map(({ value }) => value)).toEqual(['changed', 'refused'])
})

test('an answer that is older than a save does not bring the former value back', async () => {
  await load([{}, { valueTypeDependancies: '1' }], ['a', 'b'])
  const fresh = [{ valueTypeId: 2, valueType: 'TEXT', isValid: true }]
  await enter(1, 'changed')
  await expect.poll(() => server.waiting.length).toBe(1)
  await enter(2, 'newer')
  await expect.poll(() => bodies().length).toBe(2)
  await waitFor(waitForUpdatesToFinish())
  server.answers['/errand/17/values'] = { 2: { id: 102, value: 'newer' } }
  server.answers[fieldsPath] = fresh
  const shown = new Set<string>()
  const watch = new MutationObserver(() => shown.add(widget(2)?.value))
  watch.observe(card, { childList: true, subtree: true })
  server.answer(fieldsPath, fresh)
  await expect.poll(() => shown.size).toBeGreaterThan(0)
  expect([...shown]).toEqual(['newer'])
})

test('the tap that ends an edit reaches its button, before the page is covered', async () => {
  await load([{}], ['a'])
  const address = '/errand/17/valuetype/1/value'
  delete server.answers[address]
  const onClick = vi.fn()
  elsewhere().addEventListener('click', onClick)
  await userEvent.fill(widget(1), 'b')
  await userEvent.click(elsewhere())
  const isCovered = () => document.querySelector('.loadingAnimation') !== null
  await expect.poll(isCovered).toBe(true)
  expect(onClick).toHaveBeenCalledTimes(1)
  server.answer(address, { id: 101 })
  await expect.poll(() => server.waiting.length).toBe(1)
  expect(isCovered()).toBe(true)
  server.answer(address, {})
  await expect.poll(isCovered).toBe(false)
})

test('the options of a select that open while a text is being saved stand free', async () => {
  const choices = { valueType: 'SELECT', outputValue: ['Oak'], possibleSelectValues: ['1'] }
  await load([{}, choices], ['a', '1'])
  const address = '/errand/17/valuetype/1/value'
  delete server.answers[address]
  await userEvent.fill(widget(1), 'b')
  await userEvent.click(widget(2))
  await new Promise(resolve => setTimeout(resolve, 50))
  const isCovered = () => document.querySelector('.loadingAnimation') !== null
  expect([server.waiting.length, isCovered()]).toEqual([1, false])
  popup(document.querySelector('[data-role="popup"]'), 'close')
  await expect.poll(isCovered).toBe(true)
  server.answers[address] = {}
  server.answer(address, { id: 101 })
  await expect.poll(isCovered).toBe(false)
})

const leaveWithPointer = async () => {
  widget(1).dispatchEvent(new MouseEvent('mouseleave'))
  await expect.poll(() => server.waiting.length).toBe(1)
  await userEvent.click(widget(2))
}

test.each([
  ['the pointer leaves', 'TEXTAREA', leaveWithPointer, 'bx'],
  ['a key leads out of', 'TEXT', () => userEvent.tab(), 'x'],
])('a text that %s is saved, and the page stays free for who types on', async (_way, valueType, leave, typed) => {
  await load([{ valueType }, {}], ['a', 'b'])
  const address = '/errand/17/valuetype/1/value'
  delete server.answers[address]
  await userEvent.fill(widget(1), 'changed')
  await leave()
  await userEvent.keyboard('x')
  await new Promise(resolve => setTimeout(resolve))
  expect(server.waiting).toHaveLength(1)
  expect([widget(2).value, document.querySelector('.loadingAnimation')]).toEqual([typed, null])
  elsewhere().focus()
  await expect.poll(() => document.querySelector('.loadingAnimation')).not.toBeNull()
  server.answers[address] = {}
  server.answer(address, { id: 101 })
  await expect.poll(() => document.querySelector('.loadingAnimation')).toBeNull()
})

test('a save that changes the whole errand loads it anew when nobody is typing', async () => {
  const reload = vi.fn()
  await load([{ refreshOnUpdate: true }, {}], ['a', 'b'], reload)
  await userEvent.fill(widget(1), 'changed')
  widget(2).focus()
  await expect.poll(() => server.changes).toHaveLength(1)
  await new Promise(resolve => setTimeout(resolve, 50))
  expect(reload).not.toHaveBeenCalled()
  elsewhere().focus()
  await expect.poll(() => reload.mock.calls.length).toBe(1)
})

test('a new card waits for who works on the former one, and shows what was there and saved', async () => {
  const kinds = ['TEXT', 'TEXT', 'CODEREGISTRY']
  server.answers['/standardcoderegistry/uilistdata'] = { data: [{ id: 1, code: 'E1', name: 'Check cable' }] }
  await load(
    kinds.map(valueType => ({ valueType })),
    ['a', 'b', '1'],
  )
  await expect.poll(() => linesOf(3)).toEqual(['E1 - Check cable'])
  delete server.answers['/standardcoderegistry/uilistdata']
  const values = (second: string) => ({ 1: { id: 101, value: 'a' }, 2: { id: 102, value: second } })
  const fields = kinds.map((valueType, index) => ({ valueTypeId: index + 1, valueType, isValid: true }))
  server.answers['/errand/17/values'] = values('b')
  server.answers[fieldsPath] = fields
  await userEvent.fill(widget(2), 'typing')
  const fresh = document.createElement('div')
  fresh.setAttribute('data-errandid', '17')
  const replace = vi.fn(() => {
    removeElement(card)
    document.body.append(fresh)
  })
  new CommonErrands(fresh).loadErrandValues(errand, fields, null, false, null, replace)
  await expect.poll(() => server.asked.filter(address => address.startsWith(fieldsPath)).length).toBe(1)
  await userEvent.keyboard(' on')
  expect(replace).not.toHaveBeenCalled()
  server.answers['/errand/17/values'] = values('typing on')
  elsewhere().focus()
  await expect.poll(() => replace.mock.calls.length).toBe(1)
  expect([widget(2).value, bodies().map(({ value }) => value)]).toEqual(['typing on', ['typing on']])
  // Its codes are still on their way.
  expect(linesOf(3)).toEqual(['E1 - Check cable'])
})

const asksBeforeLeaving = () => !window.dispatchEvent(new Event('beforeunload', { cancelable: true }))

test('what is being typed is saved when the page is hidden, and who leaves it is asked until it is stored', async () => {
  await load([{}], ['a'])
  expect(asksBeforeLeaving()).toBe(false)
  await userEvent.fill(widget(1), 'b')
  expect(asksBeforeLeaving()).toBe(true)
  await waitFor(waitForUpdatesToFinish())
  expect(asksBeforeLeaving()).toBe(false)
  await userEvent.keyboard('c')
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  document.dispatchEvent(new Event('visibilitychange'))
  await waitFor(waitForUpdatesToFinish())
  expect(bodies().map(({ value }) => value)).toEqual(['b', 'bc'])
})

test('an errand that was left is not shown again by a save that ends late', async () => {
  const reload = vi.fn()
  await load([{ refreshOnUpdate: true }], ['a'], reload)
  const address = '/errand/17/valuetype/1/value'
  delete server.answers[address]
  await enter(1, 'changed')
  removeElement(card)
  await expect.poll(() => server.waiting.length).toBe(1)
  server.answer(address, { id: 101 })
  await expect.poll(() => server.waiting.length).toBe(1)
  server.answer(address, {})
  expect(reload).not.toHaveBeenCalled()
})

test.each([[undefined], [null], [''], [[null]]])('a host that gives %j in place of fields has none', async given => {
  server.answers['/errand/17/values'] = {}
  const loaded = vi.fn()
  const controller = new CommonErrands(card).loadErrandValues(errand, given as never, null, false, null, loaded)
  await expect.poll(() => loaded.mock.calls.length).toBe(1)
  expect([rows(), controller.getErrandTypeVisibleValueTypeOfPhaseTypeDataInfos()]).toEqual([[], []])
})

test('a finished errand, or one from the register, closes fields also where its host’s record says neither', async () => {
  server.answers['/errand/17/datainfo'] = { ...errand, finished: true, origin: 'ERRAND_APPLICATION' }
  await load([{}, { readonlyInFinishedPhase: true }, { readonlyFromRegisterApplication: true }])
  expect([1, 2, 3].map(id => widget(id).disabled)).toEqual([false, true, true])
})

test('who may only read sees every field disabled', async () => {
  vi.spyOn(vorhold, 'currentUser').mockReturnValue(successfulResult({ ...user, userGroupReadonly: true }))
  await load([{}, choices, { valueType: 'TEXTAREA' }], ['a', '1', 'b'])
  expect([widget(1).disabled, widget(2).className, widget(3).isContentEditable]).toEqual([
    true,
    'selectContainer disabled',
    false,
  ])
})

test('fields that can’t be loaded are asked for again, and only the last load of an emptied card draws', async () => {
  const dataInfos = [{ valueTypeId: 1, valueType: 'TEXT', isValid: true }]
  const [onSuccess, onFailure] = [vi.fn(), vi.fn()]
  const controller = new CommonErrands(card)
  server.answers['/errand/17/values'] = 500
  controller.loadErrandValues(errand, dataInfos, null, false, null, onSuccess, onFailure)
  await expect.poll(() => card.textContent).toBe('An error occured')
  server.answers['/errand/17/values'] = {}
  card.querySelector('input')!.click()
  card.replaceChildren()
  controller.loadErrandValues(errand, dataInfos, null, false, null, onSuccess, onFailure)
  await expect.poll(() => onSuccess.mock.calls.length).toBe(1)
  expect([rows().length, onFailure.mock.calls.length]).toEqual([1, 1])
})
