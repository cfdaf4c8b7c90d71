import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { type FakeServer, startFakeServer } from '../../test/fakeServer.ts'
import type { TokenUser } from '../account/tokenUser.ts'
import { vorhold } from '../account/vorhold.ts'
import type { ArticleCell, ArticleTable, ErrandField } from '../catalogue/records.ts'
import { removeElement } from '../components/elements.ts'
import { pageContainer } from '../components/frame/pageContainer.ts'
import { newModal } from '../components/overlays/modal.ts'
import { popup } from '../components/overlays/popup.ts'
import '../components/theme.css'
import { setFrameworkVersion } from '../../test/frameworkVersion.ts'
import { successfulResult } from '../core/deferred.ts'
import { hasUnsavedWork, saveTypedText } from '../core/unsavedWork.ts'
import { cellText, rowsOf, summaryOf } from './articleData.ts'
import { CommonErrands } from './commonErrands.ts'
import { saveAllEdits } from './saving.ts'

const tablePath = '/errand/17/valuetype/9/errandarticletable/datainfo'
let server: FakeServer

/** Creates a cell whose value has the given text. */
const cell = (
  rowIndex: number,
  columnIndex: number,
  text: string,
  options: Partial<ArticleCell> = {},
): ArticleCell => ({
  rowIndex,
  columnIndex,
  valueType: 'TEXT',
  valueTypeId: 90 + columnIndex,
  errandValue: { id: rowIndex * 10 + columnIndex, value: text, searchableValue: text },
  ...options,
})
const choice = { valueType: 'SELECT', outputValue: ['Oak', 'Pine'], possibleSelectValues: ['Oak', 'Pine'] }

const table = (cells: ArticleCell[], options: Partial<ArticleTable> = {}): ArticleTable => ({
  id: 4,
  headerValues: ['Name{REQUIRED}', 'Hidden', 'Kind'],
  headerValuesInApp: ['Kind', 'Name{REQUIRED}'],
  cells,
  displayAddRowButton: true,
  displayAddRowButtonInMobileApplication: true,
  displayDeleteButtonInMobileApplication: true,
  ...options,
})

beforeEach(() => {
  document.body.innerHTML = `
    <div data-role="pageContainer"><div data-role="page" data-name="errand"><div data-role="pageContent">
      <div id="card" data-errandid="17" data-errandroleid="3"></div>
    </div></div></div>`
  pageContainer(document.body.firstElementChild)
  pageContainer(document.body.firstElementChild, 'activatePage', 'errand')
  vi.spyOn(vorhold, 'currentUser').mockReturnValue(successfulResult({} as TokenUser))
  server = startFakeServer({
    '/errand/17/datainfo': { id: 17, typeId: 5 },
    '/errandtype/5': { id: 5 },
    '/errand/17/values': { 8: null },
  })
})

afterEach(() => {
  vi.restoreAllMocks()
  for (const element of document.querySelectorAll('[data-role="popup"]')) popup(element, 'close')
})

/** Loads an errand with an article table into the card. */
async function load(articleTable: ArticleTable, readonly = false, otherFields: ErrandField[] = []) {
  server.responses[tablePath] = articleTable
  const field = { valueTypeId: 9, valueType: 'ARTICLETABLE', label: 'Articles', isValid: true, readonly }
  new CommonErrands(document.getElementById('card')!).loadErrandValues({ id: 17, typeId: 5, currentPhaseTypeId: 2 }, [
    ...otherFields,
    field,
  ])
  await expect.poll(() => document.querySelectorAll('#card table').length).toBe(1)
}

const shownRows = () => [...document.querySelectorAll<HTMLTableRowElement>('#card tbody tr')]
const shownTexts = () => shownRows().map(row => [...row.cells].map(({ textContent }) => textContent))
const editor = () => document.querySelector<HTMLElement>('[data-role="popup"]')
const inEditor = (valueTypeId: number) =>
  editor()!.querySelector<HTMLInputElement>(`[data-valuetypeid="${valueTypeId}"]`)!
const buttons = () => [
  ...document.querySelectorAll<HTMLInputElement>('#card .buttonContainer input, .popupButtonGroup input'),
]
const button = (label: string) => buttons().find(({ value }) => value === label)!

test('shows the rows in the server’s order, with the columns for the app', async () => {
  await load(table([cell(7, 0, 'Door'), cell(3, 0, 'Lamp'), cell(7, 2, 'Oak'), cell(7, 1, 'secret')]))
  expect([...document.querySelectorAll('th')].map(({ textContent }) => textContent)).toEqual(['Name *', 'Kind'])
  expect(shownTexts()).toEqual([
    ['Door', 'Oak'],
    ['Lamp', ''],
  ])
  shownRows()[1]!.click()
  expect(editor()!.querySelector('.header')!.textContent).toContain('Table row 2 information')
  expect(inEditor(90).value).toBe('Lamp')
})

test('shows the other cells if one is incomplete, and accepts indexes that are texts', async () => {
  const incomplete = [
    null,
    cell(7, 0, 'Door', { errandValue: null! }),
    cell(7, 2, 'Oak', { rowIndex: '7' as never, columnIndex: '2' as never }),
    cell(7, 2, 'Pine', { columnIndex: null! }),
    cell(7, 0, 'Gate', { rowIndex: undefined! }),
    cell(3, 0, 'Lamp'),
  ]
  await load(table(incomplete as ArticleCell[], { displaySummary: true, summary: '[null,{"label":"Rows","value":2}]' }))
  expect(shownTexts()).toEqual([
    ['', 'Oak'],
    ['Lamp', ''],
  ])
  expect(document.querySelector('.sumContainer')!.textContent).toBe('Rows2')
  shownRows()[0]!.click()
  const fields = [...editor()!.querySelectorAll<HTMLInputElement>('[data-valuetypeid]')]
  // The value of the first cell has no id. Without it, an edit would be saved in another row.
  expect(fields.map(({ value, disabled }) => [value, disabled])).toEqual([
    ['', true],
    ['Oak', false],
    ['Pine', false],
  ])
})

test('shows an empty table if the server sends no lists, and can add rows to it', async () => {
  const missingLists = { cells: null!, headerValues: null!, headerValuesInApp: null! }
  await load(table([], missingLists))
  button('+').click()
  server.responses[tablePath] = table([cell(8, 0, 'New')])
  server.respond('/errand/17/errandarticletable/4/addrow', {})
  await expect.poll(() => editor() && inEditor(90).value).toBe('New')
})

test('shows each amount of the summary beside its label, even if the label is long', async () => {
  const labels = ['Ordered parts with their freight', 'Rows', '', 'M'.repeat(80), 'Sum']
  const summary = JSON.stringify(labels.map(label => ({ label, doubleValue: 1234.5, unit: 'EUR' })))
  document.getElementById('card')!.style.width = '20em'
  await load(table([], { displaySummary: true, summary }))
  const topsOf = (name: string) =>
    [...document.querySelectorAll(`.${name}`)].map(line => line.getBoundingClientRect().top)
  expect(topsOf('sumValue')).toEqual(topsOf('sumLabel'))
  expect(new Set(topsOf('sumLabel')).size).toBe(labels.length)
  const { scrollWidth, clientWidth } = document.querySelector('.sumContainer')!
  expect(scrollWidth).toBe(clientWidth)
})

test('fits the fields of a row into the row editor if the text is large', async () => {
  document.documentElement.style.fontSize = '250%'
  await load(table([cell(7, 0, 'Door', { valueType: 'DATE' })]))
  shownRows()[0]!.click()
  const content = popup(editor()!, 'content')!
  expect(content.scrollWidth).toBe(content.clientWidth)
  document.documentElement.style.fontSize = ''
})

test.each([
  ['2.6', undefined, '2', ['1 5 ', '2 3 ']],
  ['2.1', false, '1', ['1 5 ', '2 3 ']],
  ['2.0', false, null, ['  3', '  4', '  5']],
])(
  'in %s, with sortAscending %j, marks the rows and the newest one for scripts',
  async (version, sortAscending, lastIndex, rows) => {
    setFrameworkVersion(version)
    await load(table([cell(5, 0, 'Door'), cell(3, 0, 'Lamp')], { sortAscending }))
    const marks = ['index', 'rowIndex', 'cellRowIndex']
    expect(shownRows().map(row => marks.map(mark => row.getAttribute(mark)).join(' '))).toEqual(rows)
    expect(document.querySelector('[data-role="dataTable"]')!.getAttribute('lastIndex')).toBe(lastIndex)
  },
)

test('saves an edited cell immediately, and refreshes the table and the other cells of the row', async () => {
  await load(table([cell(7, 0, 'Door'), cell(7, 2, 'Oak', choice), cell(3, 0, 'Lamp')]))
  shownRows()[0]!.click()
  Object.assign(server.responses, {
    '/errandvalue/70': { id: null, value: 'Door' },
    '/errand/17/valuetype/90/value': {},
    [tablePath]: table([cell(7, 0, 'Gate'), cell(7, 2, 'Pine', choice), cell(3, 0, 'Lamp')]),
  })
  await userEvent.fill(inEditor(90), 'Gate')
  editor()!.querySelector<HTMLElement>('.window')!.focus()
  await expect.poll(() => shownTexts()[0]).toEqual(['Gate', 'Pine'])
  await expect.poll(() => inEditor(92).textContent).toBe('Pine')
  expect(server.changes).toEqual([
    'PUT /errand/17/valuetype/90/value {"id":70,"value":"Gate","searchableValue":"Gate"}',
  ])
  expect(server.requests.some(path => path.endsWith('datainfo?contextValue=Gate'))).toBe(true)
})

test('an edit in one table leaves the other table of the errand unchanged', async () => {
  await load(table([cell(7, 0, 'Door')]), false, [{ valueTypeId: 12, valueType: 'ARTICLETABLE', isValid: true }])
  server.respond('/errand/17/valuetype/12/errandarticletable/datainfo', table([cell(2, 0, 'Saw')]))
  await expect.poll(shownTexts).toEqual([
    ['Saw', ''],
    ['Door', ''],
  ])
  shownRows()[1]!.click()
  Object.assign(server.responses, {
    '/errandvalue/70': { id: 70, value: 'Door' },
    '/errand/17/valuetype/90/value': {},
    [tablePath]: table([cell(7, 0, 'Gate')]),
  })
  await userEvent.fill(inEditor(90), 'Gate')
  popup(editor(), 'close')
  await expect.poll(() => shownTexts().at(-1)).toEqual(['Gate', ''])
  expect(shownTexts()[0]).toEqual(['Saw', ''])
})

test('shows the entered value if the user closes the row editor and opens it again immediately', async () => {
  await load(table([cell(7, 0, 'Door')]))
  shownRows()[0]!.click()
  server.responses['/errandvalue/70'] = { id: 70, value: 'Door' }
  await userEvent.fill(inEditor(90), 'Gate')
  popup(editor(), 'close')
  await expect.poll(() => server.changes.length).toBe(1)
  server.responses[tablePath] = 500
  shownRows()[0]!.click()
  server.respond('/errand/17/valuetype/90/value', {})
  const retryButton = () => editor()!.querySelector<HTMLElement>('.loadFailure input')
  await expect.poll(retryButton).not.toBeNull()
  expect(inEditor(90)).toBeNull()
  server.responses[tablePath] = table([cell(7, 0, 'Gate')])
  retryButton()!.click()
  await expect.poll(() => inEditor(90)?.value).toBe('Gate')
})

test('adds only one row with two quick taps, and opens its editor; deletes only one row, too', async () => {
  await load(table([cell(7, 0, 'Door')]))
  button('+').click()
  button('+').click()
  server.responses[tablePath] = table([cell(7, 0, 'Door'), cell(8, 0, 'New')])
  server.respond('/errand/17/errandarticletable/4/addrow', {})
  await expect.poll(() => editor() && inEditor(90).value).toBe('New')
  server.responses[tablePath] = table([cell(7, 0, 'Door')])
  button('Delete').click()
  button('Delete').click()
  server.respond('/errand/17/errandarticletable/4/deleterow', {})
  await expect.poll(shownTexts).toEqual([['Door', '']])
  expect([editor(), server.changes.map(change => change.split(' ').slice(0, 2).join(' '))]).toEqual([
    null,
    ['POST /errand/17/errandarticletable/4/addrow', 'DELETE /errand/17/errandarticletable/4/deleterow?rowIndex=8'],
  ])
})

test('opens the editor of a new row if the errand is in a modal', async () => {
  const modal = newModal()
  modal.querySelector('.content')!.append(document.getElementById('card')!)
  await load(table([cell(7, 0, 'Door')]))
  button('+').click()
  server.responses[tablePath] = table([cell(7, 0, 'Door'), cell(8, 0, 'New')])
  server.respond('/errand/17/errandarticletable/4/addrow', {})
  await expect.poll(() => editor() && inEditor(90).value).toBe('New')
  removeElement(modal)
})

test('opens no editor if the table can’t be loaded after a row was added', async () => {
  await load(table([cell(7, 0, 'Door')]))
  delete server.responses[tablePath]
  button('+').click()
  server.respond('/errand/17/errandarticletable/4/addrow', {})
  server.respond(tablePath, 500)
  expect([editor(), button('+').disabled]).toEqual([null, false])
})

const windowTexts = () =>
  [...document.querySelectorAll('[data-role="popup"] .content')].map(content => content.textContent)

test.each([
  ['shows a failure if the server has not added the row', [7], ['Error occurred while saving: Articles']],
  ['opens the new row if only the response was lost', [7, 8], ['Name']],
])('after a failed request to add a row, %s', async (_outcome, storedRows, windows) => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  await load(table([cell(7, 0, 'Door')]))
  button('+').click()
  server.responses[tablePath] = table(storedRows.map(row => cell(row, 0, 'New', { valueType: 'HEADER1' })))
  server.respond('/errand/17/errandarticletable/4/addrow', 0)
  await expect.poll(windowTexts).toEqual(windows)
  expect(button('+').disabled).toBe(false)
})

test.each([
  ['shows a failure if the row still exists', [7, 8], ['Name:', 'Error occurred while saving: Articles']],
  ['closes the editor if only the response was lost', [8], []],
])('after a failed request to delete a row, %s', async (_outcome, storedRows, windows) => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  await load(table([cell(7, 0, 'Door'), cell(8, 0, 'Lamp')]))
  shownRows()[0]!.click()
  server.responses[tablePath] = table(storedRows.map(row => cell(row, 0, 'Stored')))
  button('Delete').click()
  server.respond('/errand/17/errandarticletable/4/deleterow', 0)
  await expect.poll(windowTexts).toEqual(windows)
  await expect.poll(shownTexts).toHaveLength(storedRows.length)
})

test('opens the editor of a new row when the user has stopped typing, but not if they have left', async () => {
  await load(table([cell(7, 0, 'Door')]), false, [{ valueTypeId: 8, valueType: 'TEXT', isValid: true }])
  const addRow = async () => {
    button('+').click()
    textField.focus()
    server.respond('/errand/17/errandarticletable/4/addrow', {})
    await expect.poll(() => button('+').disabled).toBe(false)
  }
  const textField = document.querySelector<HTMLElement>('[data-valuetypeid="8"]')!
  await addRow()
  expect(editor()).toBeNull()
  textField.blur()
  await expect.poll(editor).not.toBeNull()
  popup(editor(), 'close')
  button('+').click()
  removeElement(document.getElementById('card'))
  server.respond('/errand/17/errandarticletable/4/addrow', {})
  await new Promise(resolve => setTimeout(resolve, 20))
  expect(editor()).toBeNull()
})

test('opens the rows of a read-only table, but has no buttons to change them', async () => {
  await load(table([cell(7, 0, 'Door')]), true)
  shownRows()[0]!.click()
  expect([buttons(), inEditor(90).disabled]).toEqual([[], true])
})

test('shows a message if the table can’t be loaded after an edit, and loads it again with one tap', async () => {
  await load(table([cell(7, 0, 'Door')]))
  shownRows()[0]!.click()
  Object.assign(server.responses, {
    '/errandvalue/70': { id: 70 },
    '/errand/17/valuetype/90/value': {},
    [tablePath]: 500,
  })
  await userEvent.fill(inEditor(90), 'Gate')
  popup(editor(), 'close')
  const retryButton = () => document.querySelector<HTMLElement>('#card .loadFailure input')
  await expect.poll(retryButton).not.toBeNull()
  server.responses[tablePath] = table([cell(7, 0, 'Gate')])
  retryButton()!.click()
  await expect.poll(shownTexts).toEqual([['Gate', '']])
  expect(retryButton()).toBeNull()
})

test('deletes a row after its last edit is saved, and doesn’t run a waiting flow if that fails', async () => {
  await load(table([cell(7, 0, 'Door')]))
  shownRows()[0]!.click()
  server.responses['/errandvalue/70'] = { id: 70 }
  await userEvent.fill(inEditor(90), 'Gate')
  button('Delete').click()
  const deletionCount = () => server.changes.filter(change => change.startsWith('DELETE')).length
  await expect.poll(() => server.changes.length).toBe(1)
  expect(deletionCount()).toBe(0)
  server.respond('/errand/17/valuetype/90/value', {})
  expect(deletionCount()).toBe(1)
  const runFlow = vi.fn()
  saveAllEdits(17).done(runFlow)
  expect(runFlow).not.toHaveBeenCalled()
  server.respond('/errand/17/errandarticletable/4/deleterow', 500)
  await expect.poll(() => runFlow.mock.calls).toEqual([[false]])
  button('Delete').click()
  server.respond('/errand/17/errandarticletable/4/deleterow', {})
  expect(document.querySelectorAll('.deletePopupButton')).toHaveLength(0)
})

test('before framework 2.5, saves the cells with "Ok", and keeps the editor open if one is refused', async () => {
  setFrameworkVersion('2.4')
  vi.spyOn(console, 'error').mockImplementation(() => {})
  await load(table([cell(7, 0, 'Door'), cell(7, 1, 'Left')]))
  shownRows()[0]!.click()
  const row = editor()!
  await userEvent.fill(inEditor(90), 'Gate')
  await userEvent.fill(inEditor(91), 'Right')
  button('Ok').focus()
  saveTypedText()
  expect([server.changes, hasUnsavedWork()]).toEqual([[], true])
  Object.assign(server.responses, {
    '/errandvalue/70': { id: 70 },
    '/errandvalue/71': { id: 71 },
    '/errand/17/valuetype/90/value': 500,
    '/errand/17/valuetype/91/value': {},
  })
  button('Ok').click()
  expect(popup(row, 'content')!.inert).toBe(true)
  await expect.poll(() => button('Ok').disabled).toBe(false)
  expect(popup(row, 'content')!.inert).toBe(false)
  expect([server.changes.length, row.isConnected]).toEqual([2, true])
  server.responses['/errand/17/valuetype/90/value'] = {}
  button('Ok').click()
  await expect.poll(() => row.isConnected).toBe(false)
  expect(server.changes.map(change => JSON.parse(change.split(' ')[2]!).value)).toEqual(['Right', 'Gate', 'Gate'])
  expect(hasUnsavedWork()).toBe(false)
})

test('before framework 2.5, "Ok" keeps the editor open while a cell has an invalid entry', async () => {
  setFrameworkVersion('2.4')
  await load(table([cell(7, 0, '12', { valueType: 'INTEGER' })]))
  shownRows()[0]!.click()
  await userEvent.fill(inEditor(90), '12.5')
  button('Ok').click()
  await expect.poll(() => button('Ok').disabled).toBe(false)
  expect([editor()?.isConnected, inEditor(90).className]).toEqual([true, 'error'])
})

test.each<[Partial<ArticleCell>, string | null, string]>([
  [{ valueType: 'FLOAT' }, '1234.5', '1,234.50'],
  [{ valueType: 'FLOAT' }, '', ''],
  [{ valueType: 'DATE' }, String(Date.UTC(2024, 2, 5)), '05-03-2024'],
  [{ valueType: 'DATE_YEAR' }, String(Date.UTC(2024, 0)), '2024'],
  [{ valueType: 'DATE' }, null, ''],
  [{ valueType: 'BOOLEAN' }, 'true', 'Yes'],
  [{ valueType: 'SELECT' }, 'Oak', ''],
  [{ ...choice }, 'Oak', 'Oak'],
  [{ valueType: 'HEADER1', outputValue: '<b>Part</b> one' }, 'x', 'Part one'],
])('a cell of the kind %j with the value %j shows %j', (options, value, text) => {
  const errandValue = { id: 1, value, searchableValue: value }
  expect(cellText(cell(1, 0, '', { ...options, errandValue }))).toBe(text)
})

test('reads incomplete entries of the summary, and before framework 2.1 fills the gaps between row indexes', () => {
  const summary = '[{"label":"Sum","doubleValue":12,"unit":"kr"},{"label":"Rows","value":0},{"value":null}]'
  expect(summaryOf(table([], { displaySummary: true, summary }))).toEqual([
    { label: 'Sum', value: '12.00 kr' },
    { label: 'Rows', value: '0' },
    { label: '', value: '' },
  ])
  setFrameworkVersion('2.0')
  expect(
    rowsOf(table([cell(5, 0, 'b'), cell(3, 0, 'a')])).map(({ rowIndex, cells }) => [rowIndex, cells.length]),
  ).toEqual([
    [3, 1],
    [4, 0],
    [5, 1],
  ])
})
