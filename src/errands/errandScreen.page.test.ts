import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import '../components/theme.css'
import { ErrorResponse, type FakeServer, startFakeServer } from '../../test/fakeServer.ts'
import { setFrameworkVersion } from '../../test/frameworkVersion.ts'
import type { TokenUser } from '../account/tokenUser.ts'
import { vorhold } from '../account/vorhold.ts'
import { dataSources } from '../catalogue/dataSources.ts'
import type { ErrandDataInfo, ErrandField, PhaseFlowInfo } from '../catalogue/records.ts'
import { emptyElement, removeElement } from '../components/elements.ts'
import {
  getDraft,
  recordKeyOf,
  restoreDraft,
  setDraft,
  startSendingDraft,
} from '../components/forms/comments/drafts.ts'
import { pageContainer } from '../components/frame/pageContainer.ts'
import { dialog } from '../components/overlays/dialog.ts'
import { modal, newModal } from '../components/overlays/modal.ts'
import { newPopup, popup } from '../components/overlays/popup.ts'
import { deferred, failedResult, successfulResult } from '../core/deferred.ts'
import { refTypes } from '../core/enums.ts'
import { hooks } from '../core/hooks.ts'
import { putRecord } from '../core/records.ts'
import type { Bridge } from '../platform/bridge.ts'
import { buildSettings } from '../platform/buildSettings.ts'
import { CommonErrands } from './commonErrands.ts'
import { refreshAllFields } from './dependentFields.ts'
import { errandDataUtils } from './errandData.ts'
import { refreshDocuments } from './errandDocuments.ts'
import { errandStateOf } from './errandState.ts'
import { errorReportHandler } from './errorReportHandler.ts'

let server: FakeServer
const errand: ErrandDataInfo = { id: 17, typeId: 1, currentPhaseTypeId: 2 }
const user = { userOrganisationAdmin: true } as TokenUser
const flows: PhaseFlowInfo[] = [
  { id: 1, label: '{"en":"Start","sv":"Börja"}', flowActionType: 'DIRECT' },
  { id: 2, label: 'Send', flowActionType: 'DIALOG', flowActionHeader: 'To whom?', flowActionOkButtonLabel: 'Send it' },
  { id: 3, label: 'Open again', flowActionType: 'SCRIPT', forFinishedPhase: true },
  { id: 4, label: 'Remove', flowActionType: 'DELETE', forFinishedPhase: true },
]
const flowsPath = '/errandtypephasetype/2/errandtypephasetypeflow/info'
const row = (valueTypeId: number) =>
  `<form class="errandContentRow" style="height: 300px"><input data-valuetypeid="${valueTypeId}"></form>`

beforeEach(() => {
  document.body.innerHTML = `
    <div data-role="pageContainer"><div id="pageErrand" data-role="page" data-name="errand"><div data-role="pageContent">
      <div id="errandGrid" style="height: 200px; overflow: auto"><div>
        <div id="card" data-errandid="17" data-errandroleid="5">${[8, 9, 10].map(row).join('')}</div>
      </div></div>
      <div id="buttons"></div>
    </div></div></div>`
  pageContainer(document.body.firstElementChild)
  pageContainer(document.body.firstElementChild, 'activatePage', 'errand')
  vi.spyOn(vorhold, 'currentUser').mockReturnValue(successfulResult(user))
  vi.spyOn(console, 'error').mockImplementation(() => {})
  server = startFakeServer({
    '/errand/17/datainfo': errand,
    [flowsPath]: flows,
    '/errandtypephasetypeflow/2/errandtypevisiblevaluetypeofphasetype/datainfo': [
      { valueTypeId: 9, valueType: 'TEXT', label: 'Name', isValid: true },
    ],
    '/errandtype/1': { id: 1 },
    '/errand/17/values': { 9: null },
  })
})

afterEach(() => {
  emptyElement(document.body)
  delete window.bridge
  Object.assign(errandStateOf(17), { deletion: failedResult(undefined) }).unlock()
  vi.restoreAllMocks()
})

const byId = (id: string) => document.getElementById(id)!
const labelsIn = (element: Element) =>
  [...element.querySelectorAll<HTMLInputElement>('input[type=button]')].map(({ value }) => value)
const button = (label: string) => document.querySelector<HTMLInputElement>(`input[type=button][value="${label}"]`)!
const executions = () => server.changes.filter(change => change.includes('/execute'))
const popupTexts = () =>
  [...document.querySelectorAll('[data-role="popup"]')].map(popup => popup.querySelector('.content')!.textContent)
const refuse = (flowId: number, body: object) =>
  server.respond(
    `/errand/17/errandtypephasetypeflow/${flowId}/execute`,
    new ErrorResponse(400, { exceptionType: `${buildSettings.serverExceptionPackage}.BadEntityException`, ...body }),
  )

async function showButtons(info: Partial<ErrandDataInfo> = {}) {
  const actions = { goBack: vi.fn(), reload: vi.fn(), ready: vi.fn() }
  const controller = new CommonErrands(byId('card'))
  const buttonsToInit = { pictureButton: false }
  controller.initButtons(
    byId('buttons'),
    buttonsToInit,
    { ...errand, ...info },
    actions.goBack,
    actions.reload,
    actions.ready,
  )
  await expect.poll(() => actions.ready.mock.calls.length).toBe(1)
  return actions
}

test.each([
  ['2.6', {}, [['Mark unread', 'Comments', 'Start', 'Send']]],
  ['2.6', { finished: true, useUnreadButton: false }, [['Comments', 'Open again']]],
  [
    '2.4',
    {},
    [
      ['Mark unread', 'Comments'],
      ['Start', 'Send'],
    ],
  ],
  ['2.1', {}, [['Mark unread'], []]],
  [
    '1.38',
    { finished: false, useUnreadButton: false },
    [['Mark unread'], [flows[0]!.label, 'Send', 'Open again', 'Remove']],
  ],
])('in %s, an errand with %o has the buttons of that version', async (version, info, expected) => {
  setFrameworkVersion(version)
  await showButtons(info)
  expect([...byId('buttons').querySelectorAll('[data-role=buttonGroup]')].map(labelsIn)).toEqual(expected)
})

test('emphasises the flows that move an errand to another phase', async () => {
  const types = ['CLOSE', 'DIRECT', 'FINISH', 'SCRIPT', 'DIALOG', 'FORCEDEDIT', 'DELETE']
  server.responses['/errandtypephasetype/2/errandtypephasetypeflow/info'] = types.map((flowActionType, id) => ({
    id,
    label: flowActionType,
    flowActionType,
  }))
  await showButtons()
  const colours = new Map(labelsIn(byId('buttons')).map(label => [label, getComputedStyle(button(label)).color]))
  const emphasised = [...colours].filter(([, colour]) => colour === 'rgb(255, 255, 255)')
  expect(emphasised.map(([label]) => label)).toEqual(['DIRECT', 'FINISH', 'SCRIPT', 'DIALOG'])
})

test('runs a flow once when the pending saves have ended, and reloads the errand', async () => {
  const { reload } = await showButtons()
  const save = deferred<void, never>()
  putRecord(document.querySelector('.errandContentRow')!, 'onUpdatePromise', save.result)
  button('Start').click()
  button('Start').click()
  expect(executions()).toEqual([])
  save.succeed()
  expect(executions()).toEqual(['POST /errand/17/errandtypephasetypeflow/1/execute?forceExecute= null'])
  server.respond('/errand/17/errandtypephasetypeflow/1/execute', true)
  expect(reload.mock.calls).toEqual([[true]])
})

test.each(['Edit', 'Send'])('"%s" loads fields when the pending saves have ended', async label => {
  server.responses[flowsPath] = [...flows, { id: 5, label: 'Edit', flowActionType: 'FORCEDEDIT' }]
  const { reload } = await showButtons()
  const save = deferred<void, never>()
  putRecord(document.querySelector('.errandContentRow')!, 'onUpdatePromise', save.result)
  const requestCount = server.requests.length
  const begunLoads = () => [reload.mock.calls, server.requests.length - requestCount]
  button(label).click()
  expect(begunLoads()).toEqual([[], 0])
  save.succeed()
  expect(begunLoads()).toEqual(label === 'Edit' ? [[[]], 0] : [[], 1])
})

test.each(['2.6', '2.1'])(
  'in %s, marks a refused field and scrolls to it, but not to the same field of another errand',
  async version => {
    setFrameworkVersion(version)
    await showButtons({ finished: false })
    popup(newPopup(), 'content')!.innerHTML = `<div data-errandid="18">${row(10)}</div>`
    byId('buttons').querySelector<HTMLElement>('[id$="_flowButton_1"]')!.click()
    refuse(1, { errorType: 'MISSING_REQUIRED_VARIABLE_VALUE', referenceId: 10 })
    if (version === '2.6') expect(popupTexts().at(-1)).toBe('It is mandatory to fill in the field marked in red.')
    const marked = [...document.querySelectorAll('[data-valuetypeid].error')]
    expect(marked.map(field => field.closest('[data-errandid]')!.id)).toEqual(['card'])
    await expect
      .poll(() => byId('errandGrid').scrollTop, { timeout: 5000 })
      .toBe(600 + byId('card').offsetTop - byId('errandGrid').offsetTop)
  },
)

test('runs a flow again if the user confirms the server’s question', async () => {
  await showButtons()
  const confirm = vi.spyOn(window, 'confirm').mockReturnValueOnce(false).mockReturnValueOnce(true)
  button('Start').click()
  refuse(1, { errorType: 'UNCONFIRMED', message: null })
  expect([executions().length, button('Start').disabled]).toEqual([1, false])
  button('Start').click()
  refuse(1, { errorType: 'UNCONFIRMED', message: 'Really?' })
  // If the server sends no question, the label of the flow is shown.
  expect(confirm.mock.calls).toEqual([['Start'], ['Really?']])
  expect(executions().at(-1)).toContain('forceExecute=true')
})

/** Loads a field into the card. */
async function showField(valueType = 'TEXT', options: Partial<ErrandField> = {}) {
  const loaded = vi.fn()
  emptyElement(byId('card'))
  const field = { valueTypeId: 9, valueType, label: 'Name', isValid: true, ...options }
  new CommonErrands(byId('card')).loadErrandValues(errand, [field], null, false, null, loaded)
  await expect.poll(() => loaded.mock.calls.length).toBe(1)
  return byId('card').querySelector('input')!
}

/** The values and texts that were sent for the field. */
const savedValues = () => {
  const saves = server.changes.filter(change => change.includes('/valuetype/9/value'))
  return saves
    .map(change => JSON.parse(change.split(' ')[2]!))
    .map(({ value, searchableValue }) => [value, searchableValue])
}

const phaseAfter = (currentPhaseTypeId: number) => ({ '/errand/17/datainfo': { ...errand, currentPhaseTypeId } })

test.each([
  ['reloads the errand if its phase has changed', 3, 1, []],
  ['shows a failure if its phase is unchanged', 2, 0, ['Unkown error occured']],
])('a flow whose response is lost %s', async (_outcome, phase, reloads, alerts) => {
  const alert = vi.spyOn(window, 'alert').mockReturnValue()
  const { reload } = await showButtons()
  button('Start').click()
  Object.assign(server.responses, phaseAfter(phase))
  server.respond('/errand/17/errandtypephasetypeflow/1/execute', 0)
  await expect.poll(() => [reload.mock.calls.length, alert.mock.calls.flat()]).toEqual([reloads, alerts])
})

test('reloads the errand if the server refuses a flow because another user has run one', async () => {
  const alert = vi.spyOn(window, 'alert').mockReturnValue()
  const { reload } = await showButtons()
  Object.assign(server.responses, phaseAfter(3))
  button('Start').click()
  refuse(1, { errorType: 'MISSING_REQUIRED_VARIABLE_VALUE', referenceId: 77 })
  await expect.poll(() => reload.mock.calls.length).toBe(1)
  expect([alert.mock.calls, popupTexts()]).toEqual([[], []])
})

test('doesn’t run a flow if the last edit can’t be saved, and saves the edit again with the next tap', async () => {
  const field = await showField()
  await showButtons()
  server.responses['/errand/17/valuetype/9/value'] = 500
  field.focus()
  field.value = 'Nord'
  button('Start').click()
  await expect.poll(popupTexts).toEqual(['Error occurred while saving: Nord'])
  expect([executions(), button('Start').disabled]).toEqual([[], false])
  server.responses['/errand/17/valuetype/9/value'] = {}
  button('Start').click()
  await expect.poll(() => executions().length).toBe(1)
  expect(savedValues()).toEqual([['Nord', 'Nord']])
})

test.each([
  ['saves a failed choice again with its text', true, [['2', 'Two']]],
  ['ignores a failed choice that is now hidden', false, []],
])('if a field was rebuilt, a flow %s', async (_outcome, isValid, expected) => {
  const choices = { outputValue: ['One', 'Two'], possibleSelectValues: [1, 2] }
  await showField('RADIOBUTTON_VERTICAL', choices)
  await showButtons()
  server.responses['/errand/17/valuetype/9/value'] = 500
  byId('card').querySelectorAll('input')[1]!.click()
  await expect.poll(popupTexts).toEqual(['Error occurred while saving: Two'])
  popup(document.querySelector('[data-role="popup"]'), 'close')
  server.responses['/errandtype/1/errandtypevisiblevaluetypeofphasetype/datainfo'] = [
    { valueTypeId: 9, valueType: 'RADIOBUTTON_VERTICAL', label: 'Rebuilt', isValid, ...choices },
  ]
  refreshAllFields(byId('card'))
  await expect.poll(() => byId('card').textContent).toContain('Rebuilt')
  server.responses['/errand/17/valuetype/9/value'] = {}
  button('Start').click()
  await expect.poll(() => executions().length).toBe(1)
  expect(savedValues()).toEqual(expected)
})

test('doesn’t run a flow while a field has an invalid entry, and explains why', async () => {
  const field = await showField('INTEGER')
  await showButtons()
  field.focus()
  field.value = '12.5'
  button('Start').click()
  await expect.poll(popupTexts).toEqual(['The value in the field marked in red is illegal.'])
  expect([field.className, executions()]).toEqual(['error', []])
  popup(document.querySelector('[data-role="popup"]'), 'close')

  // The dialog of another flow hides the card. It is closed, so that the user sees the entry.
  button('Send').click()
  await expect.poll(() => button('Send it')).toBeTruthy()
  button('Send it').click()
  await expect.poll(() => byId('card').hidden).toBe(false)
  expect([field.className, executions()]).toEqual(['error', []])
  field.focus()
  field.value = ''
  button('Start').click()
  await expect.poll(() => executions().length).toBe(1)
})

test('locks an errand that is being deleted, shows no failed saves, and leaves it when it is deleted', async () => {
  vi.spyOn(window, 'confirm').mockReturnValue(true)
  server.responses[flowsPath] = [{ id: 4, label: 'Remove', flowActionType: 'DELETE' }]
  const field = await showField()
  const { goBack } = await showButtons()
  server.responses['/errand/17/valuetype/9/value'] = 500
  field.focus()
  field.value = 'Nord'
  const areFieldsDisabled = () => byId('card').inert
  button('Remove').click()
  await expect.poll(() => executions().length).toBe(1)
  expect([areFieldsDisabled(), popupTexts()]).toEqual([true, []])
  server.respond('/errand/17/errandtypephasetypeflow/4/execute', 500)
  // The errand still exists, so the failed save matters again.
  await expect.poll(popupTexts).toEqual(['Error occurred while saving: Remove', 'Error occurred while saving: Nord'])
  expect([areFieldsDisabled(), goBack.mock.calls.length]).toEqual([false, 0])
  const comments = recordKeyOf({ entityType: refTypes.ERRAND, entityId: 17 })
  const unsentComment = { body: 'I’m here' }
  startSendingDraft(comments, unsentComment)
  setDraft(comments, { body: 'I’ll come' })
  button('Remove').click()
  server.responses['/errand/17/datainfo'] = 404
  server.respond('/errand/17/errandtypephasetypeflow/4/execute', 0)
  await expect.poll(() => goBack.mock.calls.length).toBe(1)
  // The unsent comment is gone. It would make the browser ask before it closes the page.
  expect(getDraft(comments)).toBeUndefined()
  restoreDraft(comments, unsentComment)
  expect(getDraft(comments)).toBeUndefined()
})

test('shows why a flow was refused when the user has stopped typing', async () => {
  const alert = vi.spyOn(window, 'alert').mockReturnValue()
  await showField()
  await showButtons()
  const field = document.body.appendChild(document.createElement('input'))
  button('Start').click()
  field.focus()
  refuse(1, { errorType: 'ILLEGAL_VARIABLE_VALUE', referenceId: 77 })
  await expect.poll(() => button('Start').disabled).toBe(false)
  expect([alert.mock.calls.length, popupTexts()]).toEqual([0, []])
  field.blur()
  await expect.poll(popupTexts).toHaveLength(1)
  expect(alert).toHaveBeenCalledOnce()
})

/** Whether the fields, a flow, "Mark unread" and "Comments" can be used. */
const enabledParts = () => [
  !byId('card').inert,
  ...['Start', 'Mark unread', 'Comments'].map(label => !button(label).disabled),
]

test('disables everything but "Comments" from the tap on a flow until the errand is reloaded', async () => {
  server.responses[flowsPath] = [...flows, { id: 5, label: 'Edit', flowActionType: 'FORCEDEDIT' }]
  await showField()
  const { reload } = await showButtons()
  button('Start').click()
  expect(enabledParts()).toEqual([false, false, false, true])
  server.respond('/errand/17/errandtypephasetypeflow/1/execute', true)
  expect([reload.mock.calls, enabledParts()]).toEqual([[[true]], [false, false, false, true]])
  await showField()
  expect(enabledParts()).toEqual([true, true, true, true])
  button('Edit').click()
  expect([reload.mock.calls.length, enabledParts()]).toEqual([2, [false, false, false, true]])
  await showField()
  expect(enabledParts()).toEqual([true, true, true, true])
  button('Start').click()
  refuse(1, { errorType: 'ILLEGAL_VARIABLE_VALUE', referenceId: 9 })
  expect(enabledParts()).toEqual([true, true, true, true])
})

test('enables the fields after a minute if the errand isn’t reloaded, but not the flow that has run', async () => {
  await showField()
  await showButtons()
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  button('Start').click()
  server.respond('/errand/17/errandtypephasetypeflow/1/execute', true)
  vi.advanceTimersByTime(61_000)
  vi.useRealTimers()
  expect(enabledParts()).toEqual([true, false, false, true])
  await showField()
  expect(enabledParts()).toEqual([true, true, true, true])
})

test('enables an errand again if it can’t be reloaded for forced edit', async () => {
  server.responses[flowsPath] = [...flows, { id: 5, label: 'Edit', flowActionType: 'FORCEDEDIT' }]
  await showField()
  await showButtons()
  button('Edit').click()
  expect(enabledParts()).toEqual([false, false, false, true])
  removeElement(reloadErrand().card)
  expect(enabledParts()).toEqual([true, true, true, true])
})

/** Reloads the errand like a host: into a card that isn't in the document. */
function reloadErrand() {
  const fields = [{ valueTypeId: 9, valueType: 'TEXT', isValid: true }]
  server.responses['/errandtype/1/errandtypevisiblevaluetypeofphasetype/datainfo'] = fields
  const [card, show] = [document.createElement('div'), vi.fn()]
  card.setAttribute('data-errandid', '17')
  const controller = new CommonErrands(card)
  controller.initButtons(document.createElement('div'), { pictureButton: false }, errand, vi.fn(), vi.fn())
  controller.loadErrandValues(errand, fields, null, false, null, show)
  return { card, show }
}
const pause = () => new Promise(resolve => setTimeout(resolve, 50))

test.each([
  ['shows it if the flow is refused', new ErrorResponse(500, {}), 1],
  ['cancels it if the flow succeeds', true, 0],
])('a reload that began before the tap on a flow waits for the flow, and %s', async (_outcome, response, showCount) => {
  vi.spyOn(window, 'alert').mockReturnValue()
  await showField()
  await showButtons()
  const { card, show } = reloadErrand()
  button('Start').click()
  await pause()
  expect([show.mock.calls.length, executions().length]).toEqual([0, 1])
  server.respond('/errand/17/errandtypephasetypeflow/1/execute', response)
  await pause()
  expect(show).toHaveBeenCalledTimes(showCount)
  // The host removes the cancelled card. The errand stays locked until it is reloaded after the flow.
  removeElement(card)
  expect(byId('card').inert).toBe(showCount === 0)
})

test('shows a reloaded errand when the dialog of a flow is closed', async () => {
  await showField()
  await showButtons()
  const { show } = reloadErrand()
  button('Send').click()
  await pause()
  expect(show).not.toHaveBeenCalled()
  document.querySelector<HTMLElement>('[data-role=dialogContainer] .closeButton')!.click()
  await expect.poll(() => show.mock.calls.length).toBe(1)
  // A host may hide the old card in the meantime.
  byId('card').hidden = true
  const secondReload = reloadErrand()
  await expect.poll(() => secondReload.show.mock.calls.length).toBe(1)
})

test.each([
  [
    'a dialog of its host',
    (card: HTMLElement) => {
      const opener = byId('buttons').appendChild(document.createElement('button'))
      const list = byId('errandGrid').appendChild(document.createElement('div'))
      dialog(opener, 'init', { parentElementContainer: list, contentElement: card })
      opener.click()
    },
  ],
  [
    'a modal that its host covers in the meantime',
    (card: HTMLElement) => {
      const window = newModal()
      modal(window, 'content', card)
      modal(window, 'loading', true)
    },
  ],
  ['the page beneath a modal that is loading', () => modal(newModal(), 'loading', true)],
])('reloads an errand in %s', async (_place, moveCard) => {
  await showField()
  moveCard(byId('card'))
  const { show } = reloadErrand()
  await expect.poll(() => show.mock.calls.length).toBe(1)
  modal(document.querySelector('[data-role="modal"]'), 'close')
})

test("opens the editor of a row that is added in a flow's dialog, and shows the row on the card, too", async () => {
  const articles = { valueTypeId: 9, valueType: 'ARTICLETABLE', isValid: true }
  const table = {
    id: 4,
    headerValues: ['Name'],
    headerValuesInApp: ['Name'],
    cells: [] as object[],
    displayAddRowButtonInMobileApplication: true,
  }
  Object.assign(server.responses, {
    '/errandtypephasetypeflow/2/errandtypevisiblevaluetypeofphasetype/datainfo': [articles],
    '/errand/17/errandarticletable/4/addrow': {},
    '/errand/17/valuetype/9/errandarticletable/datainfo': table,
  })
  emptyElement(byId('card'))
  new CommonErrands(byId('card')).loadErrandValues(errand, [articles])
  await showButtons()
  button('Send').click()
  const addButton = () => document.querySelector<HTMLElement>('[data-role="contentBody"] input[value="+"]')
  await expect.poll(addButton).not.toBeNull()
  table.cells = [{ rowIndex: 7, columnIndex: 0, valueType: 'HEADER1', valueTypeId: 90, errandValue: { id: 70 } }]
  addButton()!.click()
  await expect.poll(popupTexts).toHaveLength(1)
  expect(byId('card').querySelectorAll('tbody tr')).toHaveLength(1)
})

test('loads an errand when the pending flow has ended, or after a minute', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  const openErrand = () => {
    const card = document.createElement('div')
    card.setAttribute('data-errandid', '17')
    const show = vi.fn()
    errandDataUtils.getErrandInfo(card).done(show)
    return show
  }
  const runFlowFor59Seconds = () => {
    errandStateOf(17).lock()
    vi.advanceTimersByTime(59_000)
  }
  runFlowFor59Seconds()
  const onFirstLoad = openErrand()
  const requestsDuringFlow = server.requests.length
  errandStateOf(17).markOutdated()
  vi.advanceTimersByTime(1)
  expect([requestsDuringFlow, onFirstLoad.mock.calls.length]).toEqual([0, 1])
  runFlowFor59Seconds()
  const onSecondLoad = openErrand()
  vi.advanceTimersByTime(990)
  expect(onSecondLoad).not.toHaveBeenCalled()
  vi.advanceTimersByTime(20)
  expect(onSecondLoad).toHaveBeenCalledTimes(1)
  // The fields can be used again, but not the flow: it must not run twice.
  const [content, flow] = [document.createElement('div'), document.createElement('input')]
  errandStateOf(17).addContent(content)
  errandStateOf(17).disableWhileLocked(flow)
  expect([content.inert, flow.disabled]).toEqual([false, true])
  vi.useRealTimers()
})

test("opens a flow's dialog in place of the card, and closes it if the refused field is on the card", async () => {
  const { reload } = await showButtons()
  const dialogContent = () => document.querySelector('[data-role=dialogContainer]')
  const fieldsPath = '/errandtypephasetypeflow/2/errandtypevisiblevaluetypeofphasetype/datainfo'
  const fields = server.responses[fieldsPath]
  delete server.responses[fieldsPath]
  button('Send').click()
  document.querySelector<HTMLElement>('[data-role=dialogContainer] .closeButton')!.click()
  button('Send').click()
  expect([byId('card').hidden, byId('buttons').firstElementChild!.checkVisibility()]).toEqual([true, false])
  server.respond(fieldsPath, fields)
  expect(server.requests.filter(path => path.includes('/values'))).toHaveLength(1)
  await expect.poll(() => dialogContent()!.querySelector('[data-valuetypeid="9"]')).not.toBeNull()
  expect([dialogContent()!.querySelector('h3')!.textContent, labelsIn(dialogContent()!)]).toEqual([
    'To whom?',
    ['Send it'],
  ])

  button('Send it').click()
  refuse(2, { errorType: 'ILLEGAL_VARIABLE_VALUE', referenceId: 9 })
  expect([dialogContent() !== null, popupTexts()]).toEqual([true, []])
  button('Send it').click()
  refuse(2, { errorType: 'ILLEGAL_VARIABLE_VALUE', referenceId: 8 })
  expect([dialogContent(), document.querySelector('.error')!.getAttribute('data-valuetypeid')]).toEqual([null, '8'])
  expect(reload).not.toHaveBeenCalled()
})

test('after a dialog is closed, the card shows its entry, and not an older one that could not be saved', async () => {
  const cardField = await showField()
  await showButtons()
  server.responses['/errand/17/valuetype/9/value'] = 500
  cardField.focus()
  cardField.value = 'Syd'
  cardField.blur()
  await expect.poll(popupTexts).toEqual(['Error occurred while saving: Syd'])
  popup(document.querySelector('[data-role="popup"]'), 'close')
  button('Send').click()
  const dialogField = () => document.querySelector<HTMLInputElement>('[data-role=dialogContainer] input[type=text]')
  await expect.poll(dialogField).not.toBeNull()
  Object.assign(server.responses, {
    '/errand/17/valuetype/9/value': null,
    '/errand/17/valuetype/9/value/newdefault': {},
    '/errandtype/1/errandtypevisiblevaluetypeofphasetype/datainfo': [
      { valueTypeId: 9, valueType: 'TEXT', isValid: true },
    ],
    '/errand/17/values': { 9: { id: 109, value: 'Nord' } },
  })
  const label = document.querySelector<HTMLElement>('[data-role=dialogContainer] label')!
  label.click()
  // The hidden card has a field with the same id.
  expect([document.activeElement, dialogField()!.ariaLabel]).toEqual([dialogField(), 'Name:'])
  dialogField()!.value = 'Nord'
  document.querySelector<HTMLElement>('[data-role=dialogContainer] .closeButton')!.click()
  await expect.poll(() => byId('card').querySelector('input')!.value).toBe('Nord')
})

test('shows a failure if the errand can’t be marked as unread, unless only the response was lost', async () => {
  await showButtons()
  const markUnread = (...responses: unknown[]) => {
    button('Mark unread').click()
    for (const response of responses) server.pendingRequests.shift()!.respond(response)
  }
  for (const responses of [[500], [{ id: 17 }, 500, { id: 17 }]]) {
    markUnread(...responses)
    await expect.poll(popupTexts).toEqual(['Error occurred while saving: Mark unread'])
    popup(document.querySelector('[data-role="popup"]'), 'close')
  }
  markUnread(0)
  await expect.poll(() => server.pendingRequests.length).toBe(1)
  server.pendingRequests.shift()!.respond({ id: 17, readByUserInCurrentPhase: false })
  expect(popupTexts()).toEqual([])
})

test('runs a flow after "Mark unread", which saves the whole errand and would undo the flow', async () => {
  await showButtons()
  button('Mark unread').click()
  button('Start').click()
  server.respond('/errand/17', { id: 17, currentPhaseTypeId: 2 })
  expect(executions()).toEqual([])
  server.respond('/errand/17', { id: 17, currentPhaseTypeId: 2, readByUserInCurrentPhase: false })
  expect(executions()).toHaveLength(1)
})

test('loads the flows again after a failure, and doesn’t reload an errand that the user has left', async () => {
  server.responses[flowsPath] = 500
  const { reload } = await showButtons()
  expect(byId('buttons').textContent).toBe('An error occured')
  server.responses[flowsPath] = flows
  byId('buttons').querySelector<HTMLElement>('.loadFailure input')!.click()
  await expect.poll(() => button('Start')).not.toBeNull()
  button('Start').click()
  byId('card').remove()
  server.respond('/errand/17/errandtypephasetypeflow/1/execute', true)
  expect(reload).not.toHaveBeenCalled()
})

test('names the refused flow if the user has left the errand', async () => {
  await showButtons()
  button('Start').click()
  byId('card').remove()
  refuse(1, { errorType: 'MISSING_REQUIRED_VARIABLE_VALUE', referenceId: 8 })
  expect(popupTexts()).toEqual(['Error occurred while saving: Start'])
})

test('builds no buttons or pictures if the errand was removed before it was loaded', () => {
  delete server.responses['/errand/17/datainfo']
  const ready = vi.fn()
  new CommonErrands(byId('card')).initButtons(byId('buttons'), {}, errand, vi.fn(), vi.fn(), ready)
  removeElement(byId('card'))
  server.respond('/errand/17/datainfo', errand)
  expect([byId('buttons').childElementCount, ready.mock.calls.length]).toEqual([0, 0])
})

test('refreshes the documents only for the errand that is on the page', async () => {
  byId('buttons').innerHTML = '<div class="documentContent"></div>'
  const documents = byId('buttons').firstElementChild!
  server.responses['/errand/17/erranddocument'] = [
    { documentFileId: 1, name: '{"en":"Rules.pdf","sv":"Regler.pdf"}' },
    { documentFileId: 2, name: 'Plan.pdf' },
  ]
  refreshDocuments({ ...errand, id: 18 })
  refreshDocuments(errand)
  await expect.poll(() => labelsIn(documents)).toEqual(['Rules.pdf', 'Plan.pdf'])
  // Two refreshes at the same time, for example after two pictures were added.
  refreshDocuments(errand)
  refreshDocuments(errand)
  await expect.poll(() => labelsIn(documents)).toEqual(['Rules.pdf', 'Plan.pdf'])
  expect(server.requests).toEqual(Array(3).fill('/errand/17/erranddocument?phaseTypeId=2'))
})

test('opens a document without a name as a file of its type', async () => {
  const writeFile = vi.fn()
  window.bridge = { writeFile } as unknown as Bridge
  vi.spyOn(dataSources.documentFile.data, 'get').mockImplementation((_id, _query, onSuccess) =>
    onSuccess!('data:application/pdf;base64,QQ=='),
  )
  server.responses['/errand/17/erranddocument'] = [null, { documentFileId: 1, name: null }]
  new CommonErrands(byId('card')).initDocuments(errand, byId('buttons'))
  await expect.poll(() => labelsIn(byId('buttons'))).toEqual([''])
  byId('buttons').querySelector<HTMLElement>('input')!.click()
  expect(writeFile.mock.calls[0]![0].name).toBe('file.pdf')
})

test('shows messages if pictures and documents can’t be loaded, and loads each again with one tap', async () => {
  const paths = ['/errand/17/documentfile', '/errand/17/erranddocument']
  for (const path of paths) server.responses[path] = 500
  const controller = new CommonErrands(byId('card'), undefined, byId('buttons'))
  controller.initPictureButton(errand).initDocuments(errand, byId('buttons'))
  const retryButtons = () => [...byId('buttons').querySelectorAll<HTMLElement>('.loadFailure input')]
  await expect.poll(() => retryButtons().length).toBe(2)
  for (const path of paths) server.responses[path] = []
  for (const button of retryButtons()) button.click()
  await expect.poll(() => retryButtons().length).toBe(0)
})

const takePicture: Bridge['takePicture'] = (_request, onPicture) => onPicture('base64,aQ==')

test('shows a picture that was uploaded during a reload in the new strip', async () => {
  window.bridge = { takePicture } as Bridge
  const showStrip = () => {
    emptyElement(byId('buttons'))
    new CommonErrands(byId('card'), undefined, byId('buttons')).initPictureButton(errand)
  }
  const listRequestCount = () => server.requests.filter(path => path.includes('includeGalleryImageFile')).length
  showStrip()
  document.querySelector<HTMLElement>('[id$="_cameraButton"]')!.click()
  showStrip()
  expect(listRequestCount()).toBe(2)
  server.pendingRequests.find(({ url }) => !url.includes('includeGalleryImageFile'))!.respond({})
  expect(listRequestCount()).toBe(3)
})

test('offers a picture that could not be uploaded during a reload in the new strip again', () => {
  window.bridge = { takePicture, onBackButton: vi.fn() as Bridge['onBackButton'] } as Bridge
  const oldContainer = byId('buttons')
  const newContainer = document.createElement('div')
  for (const container of [oldContainer, newContainer]) {
    new CommonErrands(byId('card'), undefined, container).initPictureButton(errand)
  }
  oldContainer.querySelector<HTMLElement>('[id$="_cameraButton"]')!.click()
  const endUpload = (response: unknown) =>
    server.pendingRequests.findLast(({ url }) => !url.includes('includeGalleryImageFile'))!.respond(response)
  emptyElement(oldContainer)
  oldContainer.append(newContainer)
  endUpload(new ErrorResponse(400, {}))
  const unsent = () => document.querySelector<HTMLElement>('.unsentPicture')
  expect(unsent()!.className).toBe('unsentPicture failed')
  unsent()!.click()
  endUpload({})
  expect(unsent()).toBeNull()
})

test.each([
  ['2.6', 'if only the response was lost', 0],
  ['2.1', 'if only the response was lost', 0],
  ['2.6', 'if the errand is deleted', 400],
])('in %s, shows no failure for a picture %s', async (version, reason, status) => {
  setFrameworkVersion(version)
  if (reason.endsWith('deleted')) errandStateOf(17).deletion = successfulResult(undefined)
  window.bridge = { takePicture } as Bridge
  new CommonErrands(byId('card'), undefined, byId('buttons')).initPictureButton(errand)
  document.querySelector<HTMLElement>('[id$="_cameraButton"]')!.click()
  const unsent = () => document.querySelector('.unsentPicture')
  const name = unsent()!.ariaLabel
  const upload = server.pendingRequests.pop()!
  const otherRequestCount = server.pendingRequests.length
  upload.respond(status)
  if (!status) {
    await expect.poll(() => server.pendingRequests.length).toBe(otherRequestCount + 1)
    server.pendingRequests.pop()!.respond([{ id: 1, name }])
  }
  await expect.poll(unsent).toBeNull()
})

test('keeps a picture that could not be uploaded if the deletion of the errand fails', () => {
  const deletion = deferred()
  errandStateOf(17).deletion = deletion.result
  window.bridge = { takePicture, onBackButton: vi.fn() as Bridge['onBackButton'] } as Bridge
  new CommonErrands(byId('card'), undefined, byId('buttons')).initPictureButton(errand)
  document.querySelector<HTMLElement>('[id$="_cameraButton"]')!.click()
  const unsent = document.querySelector('.unsentPicture')!
  server.pendingRequests.pop()!.respond(400)
  expect([unsent.className, popupTexts()]).toEqual(['unsentPicture', []])
  deletion.fail(undefined)
  expect([unsent.className, popupTexts()]).toEqual(['unsentPicture failed', [unsent.ariaLabel]])
})

test('creates one error report with two taps, and "Cancel" deletes it after its pending saves', async () => {
  const element = byId('buttons')
  Object.assign(server.responses, {
    '/errandtype/errorreport/setupdata': { errandTypeId: 4, errandTypeName: 'Error report', roleId: 2 },
    '/errand/40/errorreport/datainfo': {
      ...errand,
      id: 40,
      typeId: 4,
      currentPhaseTypeId: 31,
      usePictureButton: false,
    },
    '/errandtypephasetype/errandtypephasetypeflow/errorreport/info': [],
    '/errandtype/errandtypevisiblevaluetypeofphasetype/errorreport/datainfo': [],
    '/errandtype/4': { id: 4 },
    '/errand/40/values': {},
  })
  const referenceTypeData = { TITLE: { value: 'Lamp', searchableValue: 'Lamp' } }
  const report = document.createElement('div')
  element.append(report)
  errorReportHandler(report, { referenceTypeData, creatorRefType: 1, creatorId: 17 })
  await expect.poll(() => button('Create Error report')).not.toBeNull()
  button('Create Error report').click()
  button('Create Error report').click()
  const [creation, ...otherCreations] = server.changes.filter(change => change.includes('newdefault'))
  expect([creation, otherCreations]).toEqual([
    `POST /errand/17/errand/newdefault?referenceTypeData=${encodeURIComponent(JSON.stringify(referenceTypeData))}&typeId=4 null`,
    [],
  ])
  server.respond('/errand/17/errand/newdefault', { id: 40 })
  await expect.poll(() => button('Cancel')).not.toBeNull()
  // The errand below the popup is reloaded.
  emptyElement(element)
  const save = deferred<void, never>()
  putRecord(document.querySelector('.errandContentRow')!, 'onUpdatePromise', save.result)
  button('Cancel').click()
  button('Cancel').click()
  const deletions = () => server.changes.filter(change => change.startsWith('DELETE'))
  expect([deletions(), button('Cancel').disabled]).toEqual([[], true])
  save.succeed()
  expect([deletions(), popupTexts().length]).toEqual([['DELETE /errand/40 true'], 1])
  server.respond('/errand/40', true)
  expect(popupTexts()).toEqual([])
})

test('shows the button for error reports without a network if `offlineSupport` is set', async () => {
  const get = vi.fn((_query, onSuccess) => onSuccess({ errandTypeId: 4, errandTypeName: 'Fault', roleId: 2 }))
  hooks.offlineDataManager = { dataSources: { errandType: { errorReport: { setupData: { get } } } } }
  errorReportHandler(byId('buttons'), { offlineSupport: true })
  delete hooks.offlineDataManager
  expect(button('Create Fault')).not.toBeNull()
  expect(get.mock.calls[0]![0]).toEqual({ orderBy: 'rowIndex,columnIndex', orderAsc: true, lang: 'en' })
  expect(server.requests).toEqual([])
})

test("doesn't call the page's own back button function while an error report is open", async () => {
  server.responses['/errandtype/errorreport/setupdata'] = { errandTypeId: 4, errandTypeName: 'Error report', roleId: 2 }
  const backButtonFunction = vi.fn()
  const pressBack = () => document.dispatchEvent(new Event('backbutton'))
  vi.stubGlobal('$', { app: { backButtonFunction } })
  document.addEventListener('backbutton', backButtonFunction)
  const element = byId('buttons')
  errorReportHandler(element)
  await expect.poll(() => button('Create Error report')).not.toBeNull()
  button('Create Error report').click()
  pressBack()
  expect(backButtonFunction).not.toHaveBeenCalled()
  errorReportHandler(element, 'closeAndReset')
  pressBack()
  expect(backButtonFunction).toHaveBeenCalledOnce()
  vi.unstubAllGlobals()
})

test('shows a failure if an error report can’t be created, and closes its popup', async () => {
  server.responses['/errandtype/errorreport/setupdata'] = { errandTypeId: 4, errandTypeName: 'Error report', roleId: 2 }
  errorReportHandler(byId('buttons'))
  await expect.poll(() => button('Create Error report')).not.toBeNull()
  button('Create Error report').click()
  server.respond('/errand/newdefault', 500)
  const popupLabels = [...document.querySelectorAll('[data-role=popup] .label')].map(label => label.textContent)
  expect(popupLabels).toEqual(['An error occured'])
})
