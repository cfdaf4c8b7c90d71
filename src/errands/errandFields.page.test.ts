import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { type FakeServer, startFakeServer } from '../../test/fakeServer.ts'
import { disableMonthInputs } from '../../test/olderBrowser.ts'
import type { TokenUser } from '../account/tokenUser.ts'
import { vorhold } from '../account/vorhold.ts'
import type { ErrandDataInfo, ErrandField } from '../catalogue/records.ts'
import { removeElement } from '../components/elements.ts'
import { pageContainer } from '../components/frame/pageContainer.ts'
import { popup } from '../components/overlays/popup.ts'
import '../components/theme.css'
import { setFrameworkVersion } from '../../test/frameworkVersion.ts'
import { type Result, successfulResult } from '../core/deferred.ts'
import { hasUnsavedWork } from '../core/unsavedWork.ts'
import { CommonErrands } from './commonErrands.ts'
import { saveAllEdits, waitForUpdatesToFinish } from './saving.ts'

const fieldsPath = '/errandtype/5/errandtypevisiblevaluetypeofphasetype/datainfo'
let server: FakeServer
let card: HTMLElement

const errand: ErrandDataInfo = { id: 17, typeId: 5, currentPhaseTypeId: 2 }
const user = { userGroupReadonly: false } as TokenUser

beforeEach(() => {
  document.body.innerHTML = `
    <div data-role="pageContainer"><div data-role="page" data-name="errand"><div data-role="pageContent">
      <div id="card" data-errandid="17" data-errandroleid="3"></div><button>Below</button>
    </div></div></div>`
  pageContainer(document.body.firstElementChild)
  pageContainer(document.body.firstElementChild, 'activatePage', 'errand')
  card = document.getElementById('card')!
  vi.spyOn(vorhold, 'currentUser').mockReturnValue(successfulResult(user))
  vi.spyOn(console, 'error')
    .mockReset()
    .mockImplementation(() => {})
  server = startFakeServer({ '/errand/17/datainfo': errand, '/errandtype/5': { id: 5, codeRegistryType: 'STANDARD' } })
})

afterEach(async () => {
  // A pending save would send requests to the server of the next test.
  await waitFor(waitForUpdatesToFinish())
  vi.restoreAllMocks()
  for (const element of document.querySelectorAll('[data-role="popup"]')) popup(element, 'close')
})

/** Loads fields with the value types 1, 2, 3 … and the given stored values into the card. */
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
  server.responses['/errand/17/values'] = Object.fromEntries(values)
  for (const [id, value] of values) server.responses[`/errand/17/valuetype/${id}/value`] = value
  const loaded = vi.fn()
  new CommonErrands(card).loadErrandValues(errand, dataInfos, null, false, reload, loaded)
  await expect.poll(() => loaded.mock.calls.length).toBe(1)
}

const rows = () => [...card.querySelectorAll<HTMLElement>('.errandContentRow')]
const widget = (valueTypeId: number) => document.querySelector<HTMLInputElement>(`[data-valuetypeid="${valueTypeId}"]`)!
const buttonBelowFields = () => document.querySelector('button')!
const textIn = (element: HTMLElement) => (element as HTMLInputElement).value ?? element.textContent
const popupTexts = () =>
  [...document.querySelectorAll('[data-role="popup"] > .window > .content')].map(content => content.textContent)
/** The bodies of the requests that have changed values. */
const sentValues = () =>
  server.changes.filter(change => /\/value/.test(change)).map(change => JSON.parse(change.replace(/^\S+ \S+ /, '')))

async function enter(valueTypeId: number, text: string): Promise<void> {
  await userEvent.fill(widget(valueTypeId), text)
  buttonBelowFields().focus()
}

test('shows the fields in order with their stored values, after a single request for all values', async () => {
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
  expect(server.requests.filter(path => /value/.test(path))).toHaveLength(1)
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
])(
  'in %s, %j with the stored value %j shows %j, and saves the entry %j as %j',
  async (version, field, stored, shown, entry, saved) => {
    setFrameworkVersion(version)
    await load([field], [stored])
    await expect.poll(() => textIn(widget(1))).toBe(shown)
    await enter(1, entry)
    await expect.poll(sentValues).toEqual([{ id: 101, value: saved[0], searchableValue: saved[1] }])
  },
)

test.each([
  ['INTEGER', '12', '12-3'],
  ['INTEGER', '12', '12,5'],
  ['DATE_YEAR', String(Date.UTC(2020, 0)), '20'],
])(
  'marks an invalid entry and doesn’t save it: %s with the stored value %j and the entry %j',
  async (valueType, stored, entry) => {
    await load([{ valueType }], [stored])
    widget(1).select()
    await userEvent.keyboard(entry)
    buttonBelowFields().focus()
    expect([widget(1).className, server.changes]).toEqual(['error', []])
    await enter(1, '2021')
    await expect.poll(() => sentValues().length).toBe(1)
    expect(widget(1).className).toBe('')
  },
)

test('marks a date without its time and doesn’t save it', async () => {
  disableMonthInputs()
  await load([{ valueType: 'DATE_DATETIME' }], [String(Date.UTC(2024, 2, 5))])
  widget(1).focus()
  await userEvent.keyboard('{Delete}')
  buttonBelowFields().focus()
  expect([widget(1).className, server.changes]).toEqual(['error', []])
})

test.each([
  ['1.35', undefined, 'is created by the next edit'],
  ['2.2', '', 'is created by the next edit'],
  ['2.6', '', 'is created by the next edit'],
  ['2.6', undefined, 'is created by the next edit'],
  ['2.4', 404, 'is created by the next edit'],
  ['2.6', 404, 'is created by the next edit'],
  ['1.35', 500, 'is unknown, and the next edit can’t be saved'],
  ['2.3', 500, 'is unknown, and the next edit can’t be saved'],
  ['2.4', 0, 'is unknown, and the next edit can’t be saved'],
  ['2.6', 0, 'is unknown, and the next edit can’t be saved'],
  ['2.6', 'no JSON', 'is unknown, and the next edit can’t be saved'],
])(
  'in %s, if the server responds to the request for a value with %j, the value %s',
  async (version, response, outcome) => {
    setFrameworkVersion(version)
    const alert = vi.spyOn(window, 'alert').mockReturnValue()
    await load([{}])
    await expect.poll(() => rows()[0]!.inert).toBe(false)
    server.responses['/errand/17/valuetype/1/value'] = response
    server.responses['/errand/17/valuetype/1/value/newdefault'] = {}
    await enter(1, 'new')
    if (outcome.startsWith('is created')) await expect.poll(() => server.changes).toHaveLength(1)
    else {
      await expect.poll(() => vi.mocked(console.error).mock.calls.flat().join()).toContain('Failed to save changes')
      expect(server.changes).toEqual([])
      expect([...popupTexts(), ...alert.mock.calls.flat()]).toEqual(['Error occurred while saving: new'])
      expect(alert.mock.calls).toHaveLength(version === '1.35' ? 1 : 0)
      expect(widget(1).value).toBe('new')
    }
  },
)

test.each(['2.4', '2.2', '1.35'])(
  'in %s, shows one message for all fields whose values can’t be loaded, and one tap loads them again',
  async version => {
    setFrameworkVersion(version)
    const radio = { valueType: 'RADIOBUTTON_VERTICAL', outputValue: ['One', 'Two'], possibleSelectValues: [1, 2] }
    const loading = load([{}, {}, radio, {}], ['a', 'b', '2', 'd'])
    const paths = [2, 3].map(id => `/errand/17/valuetype/${id}/value`)
    const values = paths.map(path => server.responses[path])
    for (const path of paths) server.responses[path] = 500
    await loading
    const messages = () => [...card.querySelectorAll('.loadFailure')].filter(message => message.checkVisibility())
    await expect
      .poll(() => rows().map(({ textContent }) => textContent))
      .toEqual(['', 'An error occured', 'An error occured', ''])
    expect([messages().length, card.querySelectorAll('[data-valuetypeid]').length]).toEqual([1, 2])
    for (const [index, path] of paths.entries()) server.responses[path] = values[index]
    messages()[0]!.querySelector('input')!.click()
    await expect.poll(() => widget(2)?.value).toBe('b')
    await expect.poll(() => rows()[2]!.querySelectorAll('input')[1]?.checked).toBe(true)
    expect([messages(), widget(4).value]).toEqual([[], 'd'])
  },
)

test('keeps the value of a dependent field if the new one fails to load, and retries with the next tap', async () => {
  setFrameworkVersion('2.4')
  await load([{}, { valueTypeDependancies: '1' }], ['a', 'b'])
  await expect.poll(() => widget(2).value).toBe('b')
  const path = '/errand/17/valuetype/2/value'
  server.responses[path] = 500
  server.responses[fieldsPath] = [{ valueTypeId: 2, valueType: 'TEXT', isValid: true, label: 'New' }]
  await enter(1, 'changed')
  await expect.poll(() => server.requests.filter(requestedPath => requestedPath === path).length).toBe(2)
  await new Promise(resolve => setTimeout(resolve, 20))
  expect([widget(2).value, rows()[1]!.inert, card.textContent]).toEqual(['b', false, ''])
  server.responses[path] = { id: 102, value: 'B' }
  await userEvent.click(buttonBelowFields())
  await expect.poll(() => rows()[1]!.textContent).toBe('New:')
  expect(widget(2).value).toBe('B')
})

test('sends the saves of a field one after the other, and lets flows wait for all of them', async () => {
  await load([{}, {}], ['a', 'b'])
  const path = '/errand/17/valuetype/1/value'
  delete server.responses[path]
  const finished = vi.fn()
  await enter(1, 'first')
  await enter(1, 'second')
  waitForUpdatesToFinish().done(finished)
  const respondToNextRequest = async (response: unknown) => {
    await expect.poll(() => server.pendingRequests.length).toBe(1)
    server.respond(path, response)
  }
  const stored = { id: 101, value: 'a' }
  await respondToNextRequest(stored)
  await respondToNextRequest(stored)
  expect([sentValues().map(({ value }) => value), finished.mock.calls.length]).toEqual([['first'], 0])
  await respondToNextRequest(stored)
  await respondToNextRequest(500)
  // The field reads the value again, in case it was saved in spite of the failure.
  await respondToNextRequest(stored)
  await expect.poll(() => finished.mock.calls.length).toBe(1)
})

test('saves the typed text after the pending saves if the errand is removed', async () => {
  await load([{}], ['a'])
  const path = '/errand/17/valuetype/1/value'
  delete server.responses[path]
  await enter(1, 'first')
  await userEvent.fill(widget(1), 'last')
  removeElement(card)
  for (const response of [{ id: 101 }, {}, { id: 101 }, {}]) {
    await expect.poll(() => server.pendingRequests.length).toBe(1)
    server.respond(path, response)
  }
  expect(sentValues().map(({ value }) => value)).toEqual(['first', 'last'])
})

test('shows that a save has failed only when the user has stopped typing', async () => {
  await load([{}, {}], ['a', 'b'])
  server.responses['/errand/17/valuetype/1/value'] = 500
  await userEvent.fill(widget(1), 'refused')
  await userEvent.click(widget(2))
  await waitFor(waitForUpdatesToFinish())
  await userEvent.keyboard('x')
  expect([popupTexts(), widget(2).value]).toEqual([[], 'bx'])
  buttonBelowFields().focus()
  await expect.poll(popupTexts).toEqual(['Error occurred while saving: refused'])
})

test('ignores a failed save if the user has changed the field again, and lets flows continue', async () => {
  await load([{}], ['a'])
  const path = '/errand/17/valuetype/1/value'
  delete server.responses[path]
  await enter(1, 'refused')
  await enter(1, 'accepted')
  const areEditsSaved = vi.fn()
  saveAllEdits(17).done(areEditsSaved)
  const oldValue = { id: 101, value: 'a' }
  // The first save reads the value again after its failure. The second one reads the value, then updates it.
  for (const response of [500, oldValue, oldValue, {}]) {
    await expect.poll(() => server.pendingRequests.length).toBe(1)
    server.respond(path, response)
  }
  await expect.poll(() => areEditsSaved.mock.calls).toEqual([[true]])
  expect(popupTexts()).toEqual([])
})

test.each([
  ['2.6', 'DATE', '2024-03-06', '06-03-2024'],
  ['2.2', 'DATE_YEAR_MONTH', '2024-04', '04-2024'],
  ['2.6', 'DATE_YEAR', '2021', '2021'],
])('in %s, the message about a refused %s of %s names it %s', async (version, valueType, entry, text) => {
  setFrameworkVersion(version)
  await load([{ valueType }], [''])
  await expect.poll(() => rows()[0]!.inert).toBe(false)
  server.responses['/errand/17/valuetype/1/value'] = 500
  await enter(1, entry)
  await expect.poll(popupTexts).toEqual([`Error occurred while saving: ${text}`])
})

test.each([
  ['a', 'PUT'],
  [null, 'POST'],
])('sends an edit of %j again if its request was lost, without a message', async (stored, method) => {
  await load([{}], [stored])
  const path = '/errand/17/valuetype/1/value'
  const oldValue = server.responses[path] ?? undefined
  delete server.responses[path]
  await enter(1, 'b')
  const lost = 0
  const responses = [
    // The first request is lost, and the value is unchanged.
    ...[oldValue, lost, oldValue],
    // The response to the second request is lost, but the value is saved.
    ...[oldValue, lost, { id: 101, value: 'b' }],
  ]
  for (const response of responses) {
    await expect.poll(() => server.pendingRequests.length).toBe(1)
    server.pendingRequests.pop()!.respond(response)
  }
  await waitFor(waitForUpdatesToFinish())
  expect([server.changes.map(change => change.split(' ')[0]), popupTexts()]).toEqual([[method, method], []])
})

test('saves an entry again that could not be saved when the user comes back to its field and leaves it', async () => {
  await load([{}], ['a'])
  const path = '/errand/17/valuetype/1/value'
  server.responses[path] = 500
  await enter(1, 'b')
  await expect.poll(popupTexts).toEqual(['Error occurred while saving: b'])
  popup(document.querySelector('[data-role="popup"]'), 'close')
  server.responses[path] = { id: 101, value: 'a' }
  for (let visit = 0; visit < 2; visit++) {
    widget(1).focus()
    buttonBelowFields().focus()
    await waitFor(waitForUpdatesToFinish())
  }
  expect(sentValues().map(({ value }) => value)).toEqual(['b'])
})

const waitFor = (result: Result<unknown, never>) => new Promise(resolve => void result.done(resolve))

const choices = { valueType: 'SELECT', outputValue: ['One', 'Two'], possibleSelectValues: [1, 2] }
const shownChoicesIn = (valueTypeId: number) =>
  [...widget(valueTypeId).querySelectorAll('p')].map(line => line.textContent)
const option = (text: string) =>
  [...document.querySelectorAll<HTMLElement>('.option')].find(element => element.textContent === text)!
const okButton = () => document.querySelector<HTMLElement>('[data-role="popup"] .footer input')!

test.each<[Partial<ErrandField>, unknown, string[], string[], unknown[]]>([
  [choices, '1', ['One'], ['Two'], ['2', 'Two']],
  [choices, '1', ['One'], ['One'], ['', '']],
  [{ ...choices, valueType: 'MULTISELECT' }, '[2]', ['Two'], ['One'], ['[1,2]', '["One","Two"]']],
  [{ valueType: 'BOOLEAN' }, 'false', ['No'], ['Yes'], ['true', 'true']],
  [{ valueType: 'BUILDING', possibleSelectValues: { 10: 'Ten', 2: 'Two' } }, '10', ['Ten'], ['Two'], ['2', 'Two']],
  [{ valueType: 'BUILDING', possibleSelectValues: { 10: null, 2: 'Two' } }, '10', [''], ['Two'], ['2', 'Two']],
  // The stored choice isn't offered any more. Without a change, "Ok" keeps it.
  [choices, '9', [''], [], []],
  [choices, '9', [''], ['Two'], ['2', 'Two']],
  [{ ...choices, valueType: 'MULTISELECT' }, '[1,9]', ['One', ''], [], []],
  // The field took a single choice before, or the stored value isn't a text.
  [{ ...choices, valueType: 'MULTISELECT' }, '2', ['Two'], ['One'], ['[1,2]', '["One","Two"]']],
  [{ ...choices, valueType: 'MULTISELECT' }, 'Two', [''], [], []],
  [{ ...choices, valueType: 'MULTISELECT' }, [2], ['Two'], ['One'], ['[1,2]', '["One","Two"]']],
  [{ valueType: 'BOOLEAN' }, false, ['No'], ['Yes'], ['true', 'true']],
])('%j with the stored value %j shows %j, and after taps on %j saves %j', async (field, stored, shown, taps, saved) => {
  await load([field], [stored])
  expect(shownChoicesIn(1)).toEqual(shown)
  widget(1).click()
  await expect.poll(() => document.querySelectorAll('.option span').length).toBeGreaterThan(0)
  for (const text of taps) option(text).click()
  okButton().click()
  if (saved.length > 0) await expect.poll(sentValues).toEqual([{ id: 101, value: saved[0], searchableValue: saved[1] }])
  else await expect.poll(() => document.querySelector('[data-role="popup"]')).toBe(null)
  expect(server.changes).toHaveLength(saved.length / 2)
})

test('shows a popup if the server refuses a choice, and keeps the previous choice', async () => {
  await load([choices, {}], ['1'])
  const path = '/errand/17/valuetype/1/value'
  delete server.responses[path]
  widget(1).click()
  await expect.poll(() => option('Two')).toBeTruthy()
  option('Two').click()
  okButton().click()
  await expect.poll(() => document.querySelector('[data-role="popup"]')).toBe(null)
  widget(2).focus()
  // The app reads the stored value before it saves the new one, and again after the failure.
  server.respond(path, 500)
  server.respond(path, 500)
  await waitFor(waitForUpdatesToFinish())
  // The popup waits until the user has stopped typing. Until then, the choice counts as unsaved work.
  expect([popupTexts(), hasUnsavedWork()]).toEqual([[], true])
  buttonBelowFields().focus()
  await expect.poll(popupTexts).toEqual(['Error occurred while saving: Two'])
  expect([shownChoicesIn(1), hasUnsavedWork()]).toEqual([['One'], false])
})

test.each([
  [{ outputValue: ['One', 'Two'], possibleSelectValues: ['1', '2'] }, ['1', '2']],
  [{ possibleSelectValues: { 1: 'One', 2: 'Two' } }, ['1', '2']],
  [{ possibleSelectValues: ['One', 'Two'] }, ['0', '1']],
  [{ outputValue: ['One', 'Two'], possibleSelectValues: [1, null] }, ['1', '']],
])(
  'radio buttons for %j save the values %j, independently of the same field in another row',
  async (choices, values) => {
    const field = { valueType: 'RADIOBUTTON_VERTICAL', ...choices }
    await load([field, { ...field, valueTypeId: 1 }], [values[0]!, values[0]!])
    const [first, second] = rows().map(row => [...row.querySelectorAll('input')])
    expect(first!.map(({ checked }) => checked)).toEqual([true, false])
    second![1]!.labels![0]!.click()
    await expect.poll(sentValues).toEqual([{ id: 101, value: values[1], searchableValue: 'Two' }])
    expect(first!.map(({ checked }) => checked)).toEqual([true, false])
  },
)

test('saves a radio button again that could not be saved when the user taps it again', async () => {
  await load([{ valueType: 'RADIOBUTTON_VERTICAL', outputValue: ['One', 'Two'], possibleSelectValues: [1, 2] }], ['1'])
  const path = '/errand/17/valuetype/1/value'
  server.responses[path] = 500
  const tap = () => rows()[0]!.querySelectorAll('input')[1]!.click()
  tap()
  await expect.poll(popupTexts).toEqual(['Error occurred while saving: Two'])
  server.responses[path] = { id: 101 }
  tap()
  await waitFor(waitForUpdatesToFinish())
  tap()
  expect(sentValues().map(({ value }) => value)).toEqual(['2'])
})

test('hides the fields below a loading field until it is loaded, or has failed to load', async () => {
  await load([{}, { valueType: 'CODEREGISTRY' }, {}])
  const visibilities = () => [...rows(), buttonBelowFields()].map(element => element.checkVisibility())
  expect(visibilities()).toEqual([true, true, false, false])
  const path = '/standardcoderegistry/uilistdata'
  server.respond(path, 500)
  expect([rows()[1]!.textContent, ...visibilities()]).toEqual(['An error occured', true, true, true, true])
  rows()[1]!.querySelector('input')!.click()
  // An entry without an id can't be saved, so it isn't offered.
  server.respond(path, { data: [{ code: 'E0' }, { id: 1, code: 'E1', name: 'Check cable' }] })
  widget(2).click()
  const offeredChoices = () => [...document.querySelectorAll('.option')].map(option => option.textContent)
  await expect.poll(offeredChoices).toEqual(['E1 - Check cable'])
})

test('refreshes dependent fields after a save, but the one in which the user is typing only afterwards', async () => {
  const dependentField = { valueTypeDependancies: '12,1', label: 'Old' }
  await load(
    [{}, dependentField, { ...dependentField, isValid: false }, { valueTypeDependancies: '12' }],
    ['a', 'b', 'c', 'd'],
  )
  const newFields = [1, 2, 3].map(valueTypeId => ({ valueTypeId, valueType: 'TEXT', isValid: true, label: 'New' }))
  server.responses['/errand/17/values'] = {
    1: { id: 101, value: 'A' },
    2: { id: 102, value: 'B' },
    3: { id: 103, value: 'C' },
  }
  await userEvent.fill(widget(1), 'changed')
  await userEvent.click(widget(2))
  await userEvent.keyboard('typing')
  const focusedField = widget(2)
  await expect.poll(() => server.pendingRequests.length).toBe(1)
  expect(server.pendingRequests[0]!.url).toContain(
    'withinValueTypeIds%5B%5D=1&withinValueTypeIds%5B%5D=2&withinValueTypeIds%5B%5D=3',
  )
  server.respond(fieldsPath, newFields)
  await expect.poll(() => widget(3).value).toBe('C')
  expect([rows().map(row => row.hidden), widget(1).value, widget(4).value]).toEqual([
    [false, false, false, false],
    'A',
    'd',
  ])
  expect([widget(2), document.activeElement, focusedField.value]).toEqual([focusedField, focusedField, 'btyping'])

  // When the user leaves the field, it saves the text and is refreshed afterwards.
  server.responses['/errand/17/values'] = { 2: { id: 102, value: 'btyping' } }
  server.responses[fieldsPath] = newFields.slice(1, 2)
  buttonBelowFields().focus()
  await expect.poll(() => rows()[1]!.textContent).toBe('New:')
  expect([widget(2).value, sentValues().map(({ value }) => value)]).toEqual(['btyping', ['changed', 'btyping']])
})

test('doesn’t lose the tap on a field that is refreshed while the user presses it', async () => {
  await load([{}, { ...choices, valueTypeDependancies: '1' }], ['a', '1'])
  const newFields = [{ ...choices, valueTypeId: 2, isValid: true, label: 'New' }]
  await enter(1, 'changed')
  await expect.poll(() => server.pendingRequests.length).toBe(1)
  widget(2).addEventListener('mousedown', () => server.respond(fieldsPath, newFields))
  await userEvent.click(widget(2))
  await expect.poll(() => option('Two')).toBeTruthy()
  server.responses[fieldsPath] = newFields
  popup(document.querySelector('[data-role="popup"]'), 'close')
  await expect.poll(() => rows()[1]!.textContent).toBe('New:One')
})

test('keeps an entry that could not be saved when its field is refreshed', async () => {
  await load([{}, { valueTypeDependancies: '1' }], ['a', 'b'])
  server.responses['/errand/17/valuetype/2/value'] = 500
  await enter(2, 'refused')
  await expect.poll(popupTexts).toHaveLength(1)
  popup(document.querySelector('[data-role="popup"]'), 'close')
  server.responses[fieldsPath] = [{ valueTypeId: 2, valueType: 'TEXT', isValid: true, label: 'New' }]
  await enter(1, 'changed')
  await expect.poll(() => rows()[1]!.textContent).toBe('New:')
  expect(widget(2).value).toBe('refused')
  server.responses['/errand/17/valuetype/2/value'] = { id: 102 }
  widget(2).focus()
  buttonBelowFields().focus()
  await expect.poll(() => sentValues().map(({ value }) => value)).toEqual(['changed', 'refused'])
})

test('ignores the response to a refresh that was requested before the last save of the field', async () => {
  await load([{}, { valueTypeDependancies: '1' }], ['a', 'b'])
  const newFields = [{ valueTypeId: 2, valueType: 'TEXT', isValid: true }]
  await enter(1, 'changed')
  await expect.poll(() => server.pendingRequests.length).toBe(1)
  await enter(2, 'newer')
  await expect.poll(() => sentValues().length).toBe(2)
  await waitFor(waitForUpdatesToFinish())
  server.responses['/errand/17/values'] = { 2: { id: 102, value: 'newer' } }
  server.responses[fieldsPath] = newFields
  const shownValues = new Set<string>()
  const observer = new MutationObserver(() => shownValues.add(widget(2)?.value))
  observer.observe(card, { childList: true, subtree: true })
  server.respond(fieldsPath, newFields)
  await expect.poll(() => shownValues.size).toBeGreaterThan(0)
  expect([...shownValues]).toEqual(['newer'])
})

test('covers the page only after the tap that ended an edit has reached its button', async () => {
  await load([{}], ['a'])
  const path = '/errand/17/valuetype/1/value'
  delete server.responses[path]
  const onClick = vi.fn()
  buttonBelowFields().addEventListener('click', onClick)
  await userEvent.fill(widget(1), 'b')
  await userEvent.click(buttonBelowFields())
  const isCovered = () => document.querySelector('.loadingAnimation') !== null
  await expect.poll(isCovered).toBe(true)
  expect(onClick).toHaveBeenCalledTimes(1)
  server.respond(path, { id: 101 })
  await expect.poll(() => server.pendingRequests.length).toBe(1)
  expect(isCovered()).toBe(true)
  server.respond(path, {})
  await expect.poll(isCovered).toBe(false)
})

test('doesn’t cover the options of a select that opens while a text is being saved', async () => {
  const choices = { valueType: 'SELECT', outputValue: ['Oak'], possibleSelectValues: ['1'] }
  await load([{}, choices], ['a', '1'])
  const path = '/errand/17/valuetype/1/value'
  delete server.responses[path]
  await userEvent.fill(widget(1), 'b')
  await userEvent.click(widget(2))
  await new Promise(resolve => setTimeout(resolve, 50))
  const isCovered = () => document.querySelector('.loadingAnimation') !== null
  expect([server.pendingRequests.length, isCovered()]).toEqual([1, false])
  popup(document.querySelector('[data-role="popup"]'), 'close')
  await expect.poll(isCovered).toBe(true)
  server.responses[path] = {}
  server.respond(path, { id: 101 })
  await expect.poll(isCovered).toBe(false)
})

const leaveWithPointer = async () => {
  widget(1).dispatchEvent(new MouseEvent('mouseleave'))
  await expect.poll(() => server.pendingRequests.length).toBe(1)
  await userEvent.click(widget(2))
}

test.each([
  ['the pointer leaves it', 'TEXTAREA', leaveWithPointer, 'bx'],
  ['the user presses Tab', 'TEXT', () => userEvent.tab(), 'x'],
])(
  'saves a text when %s, and covers the page only when the user has stopped typing in the next field',
  async (_event, valueType, leaveField, textInNextField) => {
    await load([{ valueType }, {}], ['a', 'b'])
    const path = '/errand/17/valuetype/1/value'
    delete server.responses[path]
    await userEvent.fill(widget(1), 'changed')
    await leaveField()
    await userEvent.keyboard('x')
    await new Promise(resolve => setTimeout(resolve))
    expect(server.pendingRequests).toHaveLength(1)
    expect([widget(2).value, document.querySelector('.loadingAnimation')]).toEqual([textInNextField, null])
    buttonBelowFields().focus()
    await expect.poll(() => document.querySelector('.loadingAnimation')).not.toBeNull()
    server.responses[path] = {}
    server.respond(path, { id: 101 })
    await expect.poll(() => document.querySelector('.loadingAnimation')).toBeNull()
  },
)

test('reloads the errand after the save of a field on which it depends, when the user has stopped typing', async () => {
  const reload = vi.fn()
  await load([{ refreshOnUpdate: true }, {}], ['a', 'b'], reload)
  await userEvent.fill(widget(1), 'changed')
  widget(2).focus()
  await expect.poll(() => server.changes).toHaveLength(1)
  await new Promise(resolve => setTimeout(resolve, 50))
  expect(reload).not.toHaveBeenCalled()
  buttonBelowFields().focus()
  await expect.poll(() => reload.mock.calls.length).toBe(1)
})

test('shows a reloaded card when the user has stopped typing in the old one, with all saved values', async () => {
  const kinds = ['TEXT', 'TEXT', 'CODEREGISTRY']
  server.responses['/standardcoderegistry/uilistdata'] = { data: [{ id: 1, code: 'E1', name: 'Check cable' }] }
  await load(
    kinds.map(valueType => ({ valueType })),
    ['a', 'b', '1'],
  )
  await expect.poll(() => shownChoicesIn(3)).toEqual(['E1 - Check cable'])
  delete server.responses['/standardcoderegistry/uilistdata']
  const values = (second: string) => ({ 1: { id: 101, value: 'a' }, 2: { id: 102, value: second } })
  const fields = kinds.map((valueType, index) => ({ valueTypeId: index + 1, valueType, isValid: true }))
  server.responses['/errand/17/values'] = values('b')
  server.responses[fieldsPath] = fields
  await userEvent.fill(widget(2), 'typing')
  const newCard = document.createElement('div')
  newCard.setAttribute('data-errandid', '17')
  const replaceCard = vi.fn(() => {
    removeElement(card)
    document.body.append(newCard)
  })
  new CommonErrands(newCard).loadErrandValues(errand, fields, null, false, null, replaceCard)
  await expect.poll(() => server.requests.filter(path => path.startsWith(fieldsPath)).length).toBe(1)
  await userEvent.keyboard(' on')
  expect(replaceCard).not.toHaveBeenCalled()
  server.responses['/errand/17/values'] = values('typing on')
  buttonBelowFields().focus()
  await expect.poll(() => replaceCard.mock.calls.length).toBe(1)
  expect([widget(2).value, sentValues().map(({ value }) => value)]).toEqual(['typing on', ['typing on']])
  // The choices of this field are still loading: until then, the new card shows a copy of the old field.
  expect(shownChoicesIn(3)).toEqual(['E1 - Check cable'])
})

const isUserAskedBeforeLeaving = () => !window.dispatchEvent(new Event('beforeunload', { cancelable: true }))

test('saves the typed text when the page is hidden, and the browser asks before leaving until then', async () => {
  await load([{}], ['a'])
  expect(isUserAskedBeforeLeaving()).toBe(false)
  await userEvent.fill(widget(1), 'b')
  expect(isUserAskedBeforeLeaving()).toBe(true)
  await waitFor(waitForUpdatesToFinish())
  expect(isUserAskedBeforeLeaving()).toBe(false)
  await userEvent.keyboard('c')
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  document.dispatchEvent(new Event('visibilitychange'))
  await waitFor(waitForUpdatesToFinish())
  expect(sentValues().map(({ value }) => value)).toEqual(['b', 'bc'])
})

test('doesn’t reload an errand that the user has left when one of its saves ends', async () => {
  const reload = vi.fn()
  await load([{ refreshOnUpdate: true }], ['a'], reload)
  const path = '/errand/17/valuetype/1/value'
  delete server.responses[path]
  await enter(1, 'changed')
  removeElement(card)
  await expect.poll(() => server.pendingRequests.length).toBe(1)
  server.respond(path, { id: 101 })
  await expect.poll(() => server.pendingRequests.length).toBe(1)
  server.respond(path, {})
  expect(reload).not.toHaveBeenCalled()
})

test.each([[undefined], [null], [''], [[null]]])(
  'shows no fields if the host passes %j as their list',
  async fieldList => {
    server.responses['/errand/17/values'] = {}
    const loaded = vi.fn()
    const controller = new CommonErrands(card).loadErrandValues(errand, fieldList as never, null, false, null, loaded)
    await expect.poll(() => loaded.mock.calls.length).toBe(1)
    expect([rows(), controller.getErrandTypeVisibleValueTypeOfPhaseTypeDataInfos()]).toEqual([[], []])
  },
)

test('makes fields of finished and registered errands read-only, even if the host’s record is incomplete', async () => {
  server.responses['/errand/17/datainfo'] = { ...errand, finished: true, origin: 'ERRAND_APPLICATION' }
  await load([{}, { readonlyInFinishedPhase: true }, { readonlyFromRegisterApplication: true }])
  expect([1, 2, 3].map(id => widget(id).disabled)).toEqual([false, true, true])
})

test('disables all fields for users who may only read', async () => {
  vi.spyOn(vorhold, 'currentUser').mockReturnValue(successfulResult({ ...user, userGroupReadonly: true }))
  await load([{}, choices, { valueType: 'TEXTAREA' }], ['a', '1', 'b'])
  expect([widget(1).disabled, widget(2).className, widget(3).isContentEditable]).toEqual([
    true,
    'selectContainer disabled',
    false,
  ])
})

test('loads fields again after a failure, and builds them only once if the card is emptied meanwhile', async () => {
  const dataInfos = [{ valueTypeId: 1, valueType: 'TEXT', isValid: true }]
  const [onSuccess, onFailure] = [vi.fn(), vi.fn()]
  const controller = new CommonErrands(card)
  server.responses['/errand/17/values'] = 500
  controller.loadErrandValues(errand, dataInfos, null, false, null, onSuccess, onFailure)
  await expect.poll(() => card.textContent).toBe('An error occured')
  server.responses['/errand/17/values'] = {}
  card.querySelector('input')!.click()
  card.replaceChildren()
  controller.loadErrandValues(errand, dataInfos, null, false, null, onSuccess, onFailure)
  await expect.poll(() => onSuccess.mock.calls.length).toBe(1)
  expect([rows().length, onFailure.mock.calls.length]).toEqual([1, 1])
})
