import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import '../components/theme.css'
import { type FakeServer, fakeServer, Refused } from '../../test/fakeServer.ts'
import { runOn } from '../../test/runOn.ts'
import type { TokenUser } from '../account/tokenUser.ts'
import { vorhold } from '../account/vorhold.ts'
import { dataSources } from '../catalogue/dataSources.ts'
import type { ErrandDataInfo, PhaseFlowInfo } from '../catalogue/records.ts'
import { emptyElement, removeElement } from '../components/elements.ts'
import { getDraft, recordKeyOf, setDraft, startSendingDraft } from '../components/forms/comments/drafts.ts'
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
import { errandDataUtils } from './errandData.ts'
import { refreshDocuments } from './errandDocuments.ts'
import { workOn } from './errandWork.ts'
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
  server = fakeServer({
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
  Object.assign(workOn(17), { deletion: failedResult(undefined) }).release()
  vi.restoreAllMocks()
})

const byId = (id: string) => document.getElementById(id)!
const labelsIn = (element: Element) =>
  [...element.querySelectorAll('input[type=button]')].map(it => (it as HTMLInputElement).value)
const button = (label: string) => document.querySelector<HTMLInputElement>(`input[type=button][value="${label}"]`)!
const executions = () => server.changes.filter(change => change.includes('/execute'))
const popups = () =>
  [...document.querySelectorAll('[data-role="popup"]')].map(it => it.querySelector('.content')!.textContent)
const refuse = (flowId: number, body: object) =>
  server.answer(
    `/errand/17/errandtypephasetypeflow/${flowId}/execute`,
    new Refused(400, { exceptionType: `${buildSettings.serverExceptionPackage}.BadEntityException`, ...body }),
  )

async function showButtons(info: Partial<ErrandDataInfo> = {}) {
  const actions = { goBack: vi.fn(), reload: vi.fn(), ready: vi.fn() }
  const controller = new CommonErrands(byId('card'))
  const wanted = { pictureButton: false }
  controller.initButtons(byId('buttons'), wanted, { ...errand, ...info }, actions.goBack, actions.reload, actions.ready)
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
])('in %s an errand that is %o has its buttons', async (version, info, expected) => {
  runOn(version)
  await showButtons(info)
  expect([...byId('buttons').querySelectorAll('[data-role=buttonGroup]')].map(labelsIn)).toEqual(expected)
})

test('the flows that move an errand on stand out among its buttons', async () => {
  const types = ['CLOSE', 'DIRECT', 'FINISH', 'SCRIPT', 'DIALOG', 'FORCEDEDIT', 'DELETE']
  server.answers['/errandtypephasetype/2/errandtypephasetypeflow/info'] = types.map((flowActionType, id) => ({
    id,
    label: flowActionType,
    flowActionType,
  }))
  await showButtons()
  const colours = new Map(labelsIn(byId('buttons')).map(label => [label, getComputedStyle(button(label)).color]))
  const loud = [...colours].filter(([, colour]) => colour === 'rgb(255, 255, 255)')
  expect(loud.map(([label]) => label)).toEqual(['DIRECT', 'FINISH', 'SCRIPT', 'DIALOG'])
})

test('a flow leaves when the edits before it are stored, and the errand is shown anew', async () => {
  const { reload } = await showButtons()
  const save = deferred<void, never>()
  putRecord(document.querySelector('.errandContentRow')!, 'onUpdatePromise', save.result)
  button('Start').click()
  button('Start').click()
  expect(executions()).toEqual([])
  save.succeed()
  expect(executions()).toEqual(['POST /errand/17/errandtypephasetypeflow/1/execute?forceExecute= null'])
  server.answer('/errand/17/errandtypephasetypeflow/1/execute', true)
  expect(reload.mock.calls).toEqual([[true]])
})

test.each(['Edit', 'Send'])('"%s", which shows the fields anew, waits for the edits before it', async label => {
  server.answers[flowsPath] = [...flows, { id: 5, label: 'Edit', flowActionType: 'FORCEDEDIT' }]
  const { reload } = await showButtons()
  const save = deferred<void, never>()
  putRecord(document.querySelector('.errandContentRow')!, 'onUpdatePromise', save.result)
  const asked = server.asked.length
  const begun = () => [reload.mock.calls, server.asked.length - asked]
  button(label).click()
  expect(begun()).toEqual([[], 0])
  save.succeed()
  expect(begun()).toEqual(label === 'Edit' ? [[[]], 0] : [[], 1])
})

test.each(['2.6', '2.1'])(
  'in %s a refused field is marked and brought into sight, and none of another errand',
  async version => {
    runOn(version)
    await showButtons({ finished: false })
    popup(newPopup(), 'content')!.innerHTML = `<div data-errandid="18">${row(10)}</div>`
    byId('buttons').querySelector<HTMLElement>('[id$="_flowButton_1"]')!.click()
    refuse(1, { errorType: 'MISSING_REQUIRED_VARIABLE_VALUE', referenceId: 10 })
    if (version === '2.6') expect(popups().at(-1)).toBe('It is mandatory to fill in the field marked in red.')
    const marked = [...document.querySelectorAll('[data-valuetypeid].error')]
    expect(marked.map(it => it.closest('[data-errandid]')!.id)).toEqual(['card'])
    await expect
      .poll(() => byId('errandGrid').scrollTop, { timeout: 5000 })
      .toBe(600 + byId('card').offsetTop - byId('errandGrid').offsetTop)
  },
)

test('a flow that asks is repeated with the confirmation, and not without it', async () => {
  await showButtons()
  const confirm = vi.spyOn(window, 'confirm').mockReturnValueOnce(false).mockReturnValueOnce(true)
  button('Start').click()
  refuse(1, { errorType: 'UNCONFIRMED', message: null })
  expect([executions().length, button('Start').disabled]).toEqual([1, false])
  button('Start').click()
  refuse(1, { errorType: 'UNCONFIRMED', message: 'Really?' })
  // Without a question, the flow's name asks.
  expect(confirm.mock.calls).toEqual([['Start'], ['Really?']])
  expect(executions().at(-1)).toContain('forceExecute=true')
})

/** Draws a text field into the card. */
async function showField() {
  const loaded = vi.fn()
  emptyElement(byId('card'))
  const field = { valueTypeId: 9, valueType: 'TEXT', label: 'Name', isValid: true }
  new CommonErrands(byId('card')).loadErrandValues(errand, [field], null, false, null, loaded)
  await expect.poll(() => loaded.mock.calls.length).toBe(1)
  return byId('card').querySelector('input')!
}

const phaseAfter = (currentPhaseTypeId: number) => ({ '/errand/17/datainfo': { ...errand, currentPhaseTypeId } })

test.each([
  ['has run after all when the errand has moved on', 3, 1, []],
  ['is told when the errand is as it was', 2, 0, ['Unkown error occured']],
])('a flow whose answer is lost %s', async (_outcome, phase, reloads, alerts) => {
  const alert = vi.spyOn(window, 'alert').mockReturnValue()
  const { reload } = await showButtons()
  button('Start').click()
  Object.assign(server.answers, phaseAfter(phase))
  server.answer('/errand/17/errandtypephasetypeflow/1/execute', 0)
  await expect.poll(() => [reload.mock.calls.length, alert.mock.calls.flat()]).toEqual([reloads, alerts])
})

test('a flow is not run when the edit that it waited for can’t be saved, and the next tap runs it', async () => {
  const field = await showField()
  await showButtons()
  server.answers['/errand/17/valuetype/9/value'] = 500
  field.focus()
  field.value = 'Nord'
  button('Start').click()
  await expect.poll(popups).toEqual(['Error occurred while saving: Nord'])
  expect([executions(), button('Start').disabled]).toEqual([[], false])
  button('Start').click()
  expect(executions()).toHaveLength(1)
})

test('an errand that is being deleted takes no edits and tells of none, and is left when it is gone', async () => {
  vi.spyOn(window, 'confirm').mockReturnValue(true)
  server.answers[flowsPath] = [{ id: 4, label: 'Remove', flowActionType: 'DELETE' }]
  const field = await showField()
  const { goBack } = await showButtons()
  server.answers['/errand/17/valuetype/9/value'] = 500
  field.focus()
  field.value = 'Nord'
  const isTaken = () => byId('card').inert
  button('Remove').click()
  await expect.poll(() => executions().length).toBe(1)
  expect([isTaken(), popups()]).toEqual([true, []])
  server.answer('/errand/17/errandtypephasetypeflow/4/execute', 500)
  // What was lost with it matters again.
  await expect.poll(popups).toEqual(['Error occurred while saving: Remove', 'Error occurred while saving: Nord'])
  expect([isTaken(), goBack.mock.calls.length]).toEqual([false, 0])
  const comments = recordKeyOf({ entityType: refTypes.ERRAND, entityId: 17 })
  const endSending = startSendingDraft(comments, { body: 'I’m here' })
  setDraft(comments, { body: 'I’ll come' })
  button('Remove').click()
  server.answers['/errand/17/datainfo'] = 404
  server.answer('/errand/17/errandtypephasetypeflow/4/execute', 0)
  await expect.poll(() => goBack.mock.calls.length).toBe(1)
  // Nobody could find a comment any more that would hold the page.
  expect(getDraft(comments)).toBeUndefined()
  endSending(false)
  expect(getDraft(comments)).toBeUndefined()
})

test('why a flow is refused is told when nobody types', async () => {
  const alert = vi.spyOn(window, 'alert').mockReturnValue()
  await showField()
  await showButtons()
  const field = document.body.appendChild(document.createElement('input'))
  button('Start').click()
  field.focus()
  refuse(1, { errorType: 'ILLEGAL_VARIABLE_VALUE', referenceId: 77 })
  expect([alert.mock.calls.length, popups(), button('Start').disabled]).toEqual([0, [], false])
  field.blur()
  await expect.poll(popups).toHaveLength(1)
  expect(alert).toHaveBeenCalledOnce()
})

const isAwake = () => [!byId('card').inert, ...['Start', 'Mark unread', 'Comments'].map(it => !button(it).disabled)]

test('from the tap on a flow until the errand stands there anew, only the ways out of it take a tap', async () => {
  server.answers[flowsPath] = [...flows, { id: 5, label: 'Edit', flowActionType: 'FORCEDEDIT' }]
  await showField()
  const { reload } = await showButtons()
  button('Start').click()
  expect(isAwake()).toEqual([false, false, false, true])
  server.answer('/errand/17/errandtypephasetypeflow/1/execute', true)
  expect([reload.mock.calls, isAwake()]).toEqual([[[true]], [false, false, false, true]])
  await showField()
  expect(isAwake()).toEqual([true, true, true, true])
  button('Edit').click()
  expect([reload.mock.calls.length, isAwake()]).toEqual([2, [false, false, false, true]])
  await showField()
  expect(isAwake()).toEqual([true, true, true, true])
  button('Start').click()
  refuse(1, { errorType: 'ILLEGAL_VARIABLE_VALUE', referenceId: 9 })
  expect(isAwake()).toEqual([true, true, true, true])
})

test('a flow that has done its work is not offered again, however long the errand can’t be loaded anew', async () => {
  await showField()
  await showButtons()
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  button('Start').click()
  server.answer('/errand/17/errandtypephasetypeflow/1/execute', true)
  vi.advanceTimersByTime(61_000)
  vi.useRealTimers()
  expect(isAwake()).toEqual([true, false, false, true])
  await showField()
  expect(isAwake()).toEqual([true, true, true, true])
})

test('what can’t be loaded anew with other fields to edit is as it was, with its flows', async () => {
  server.answers[flowsPath] = [...flows, { id: 5, label: 'Edit', flowActionType: 'FORCEDEDIT' }]
  await showField()
  await showButtons()
  button('Edit').click()
  expect(isAwake()).toEqual([false, false, false, true])
  removeElement(loadAnew().card)
  expect(isAwake()).toEqual([true, true, true, true])
})

/** Loads the errand as its host does: into a card outside the document. */
function loadAnew() {
  const fields = [{ valueTypeId: 9, valueType: 'TEXT', isValid: true }]
  server.answers['/errandtype/1/errandtypevisiblevaluetypeofphasetype/datainfo'] = fields
  const [card, show] = [document.createElement('div'), vi.fn()]
  card.setAttribute('data-errandid', '17')
  const controller = new CommonErrands(card)
  controller.initButtons(document.createElement('div'), { pictureButton: false }, errand, vi.fn(), vi.fn())
  controller.loadErrandValues(errand, fields, null, false, null, show)
  return { card, show }
}
const pause = () => new Promise(resolve => setTimeout(resolve, 50))

test.each([
  ['comes when the flow is refused', new Refused(500, {}), 1],
  ['stays away when the flow has moved it on', true, 0],
])('an errand that was being loaded anew when a flow was tapped %s', async (_outcome, answer, shown) => {
  vi.spyOn(window, 'alert').mockReturnValue()
  await showField()
  await showButtons()
  const { card, show } = loadAnew()
  button('Start').click()
  await pause()
  expect([show.mock.calls.length, executions().length]).toEqual([0, 1])
  server.answer('/errand/17/errandtypephasetypeflow/1/execute', answer)
  await pause()
  expect(show).toHaveBeenCalledTimes(shown)
  // Its host drops it for the next one, and only that ends the rest after a flow.
  removeElement(card)
  expect(byId('card').inert).toBe(shown === 0)
})

test('an errand that is loaded anew waits for the dialog that has taken the place of its card', async () => {
  await showField()
  await showButtons()
  const { show } = loadAnew()
  button('Send').click()
  await pause()
  expect(show).not.toHaveBeenCalled()
  document.querySelector<HTMLElement>('[data-role=dialogContainer] .closeButton')!.click()
  await expect.poll(() => show.mock.calls.length).toBe(1)
  // A host may hide the former card in the meantime.
  byId('card').hidden = true
  const second = loadAnew()
  await expect.poll(() => second.show.mock.calls.length).toBe(1)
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
    'a modal that its host covers meanwhile',
    (card: HTMLElement) => {
      const window = newModal()
      modal(window, 'content', card)
      modal(window, 'loading', true)
    },
  ],
  ['the page beneath a modal that is loading', () => modal(newModal(), 'loading', true)],
])('an errand in %s is loaded anew', async (_place, put) => {
  await showField()
  put(byId('card'))
  const { show } = loadAnew()
  await expect.poll(() => show.mock.calls.length).toBe(1)
  modal(document.querySelector('[data-role="modal"]'), 'close')
})

test("a row that is added in a flow's dialog opens its window there, and is on the card too", async () => {
  const articles = { valueTypeId: 9, valueType: 'ARTICLETABLE', isValid: true }
  const table = {
    id: 4,
    headerValues: ['Name'],
    headerValuesInApp: ['Name'],
    cells: [] as object[],
    displayAddRowButtonInMobileApplication: true,
  }
  Object.assign(server.answers, {
    '/errandtypephasetypeflow/2/errandtypevisiblevaluetypeofphasetype/datainfo': [articles],
    '/errand/17/errandarticletable/4/addrow': {},
    '/errand/17/valuetype/9/errandarticletable/datainfo': table,
  })
  emptyElement(byId('card'))
  new CommonErrands(byId('card')).loadErrandValues(errand, [articles])
  await showButtons()
  button('Send').click()
  const add = () => document.querySelector<HTMLElement>('[data-role="contentBody"] input[value="+"]')
  await expect.poll(add).not.toBeNull()
  table.cells = [{ rowIndex: 7, columnIndex: 0, valueType: 'HEADER1', valueTypeId: 90, errandValue: { id: 70 } }]
  add()!.click()
  await expect.poll(popups).toHaveLength(1)
  expect(byId('card').querySelectorAll('tbody tr')).toHaveLength(1)
})

test('who comes back while a flow runs sees what has become of the errand, or waits for a minute', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  const comeBack = () => {
    const card = document.createElement('div')
    card.setAttribute('data-errandid', '17')
    const show = vi.fn()
    errandDataUtils.getErrandInfo(card).done(show)
    return show
  }
  const run = () => {
    workOn(17).hold()
    vi.advanceTimersByTime(59_000)
  }
  run()
  const [first, asked] = [comeBack(), server.asked.length]
  workOn(17).moveOn()
  vi.advanceTimersByTime(1)
  expect([asked, first.mock.calls.length]).toEqual([0, 1])
  run()
  const second = comeBack()
  vi.advanceTimersByTime(990)
  expect(second).not.toHaveBeenCalled()
  vi.advanceTimersByTime(20)
  expect(second).toHaveBeenCalledTimes(1)
  // What is done by then is entered in time, and only the flow can't be run twice.
  const [content, flow] = [document.createElement('div'), document.createElement('input')]
  workOn(17).addContent(content)
  workOn(17).addButton(flow)
  expect([content.inert, flow.disabled]).toEqual([false, true])
  vi.useRealTimers()
})

test("a flow's dialog takes the card's place, and gives way when the refused field is on the card", async () => {
  const { reload } = await showButtons()
  const dialogContent = () => document.querySelector('[data-role=dialogContainer]')
  const fieldsPath = '/errandtypephasetypeflow/2/errandtypevisiblevaluetypeofphasetype/datainfo'
  const fields = server.answers[fieldsPath]
  delete server.answers[fieldsPath]
  button('Send').click()
  document.querySelector<HTMLElement>('[data-role=dialogContainer] .closeButton')!.click()
  button('Send').click()
  expect([byId('card').hidden, byId('buttons').firstElementChild!.checkVisibility()]).toEqual([true, false])
  server.answer(fieldsPath, fields)
  expect(server.asked.filter(address => address.includes('/values'))).toHaveLength(1)
  await expect.poll(() => dialogContent()!.querySelector('[data-valuetypeid="9"]')).not.toBeNull()
  expect([dialogContent()!.querySelector('h3')!.textContent, labelsIn(dialogContent()!)]).toEqual([
    'To whom?',
    ['Send it'],
  ])

  button('Send it').click()
  refuse(2, { errorType: 'ILLEGAL_VARIABLE_VALUE', referenceId: 9 })
  expect([dialogContent() !== null, popups()]).toEqual([true, []])
  button('Send it').click()
  refuse(2, { errorType: 'ILLEGAL_VARIABLE_VALUE', referenceId: 8 })
  expect([dialogContent(), document.querySelector('.error')!.getAttribute('data-valuetypeid')]).toEqual([null, '8'])
  expect(reload).not.toHaveBeenCalled()
})

test('what was chosen in a dialog that is closed is on the card too', async () => {
  await showField()
  await showButtons()
  button('Send').click()
  const inDialog = () => document.querySelector<HTMLInputElement>('[data-role=dialogContainer] input[type=text]')
  await expect.poll(inDialog).not.toBeNull()
  Object.assign(server.answers, {
    '/errand/17/valuetype/9/value': null,
    '/errand/17/valuetype/9/value/newdefault': {},
    '/errandtype/1/errandtypevisiblevaluetypeofphasetype/datainfo': [
      { valueTypeId: 9, valueType: 'TEXT', isValid: true },
    ],
    '/errand/17/values': { 9: { id: 109, value: 'Nord' } },
  })
  const label = document.querySelector<HTMLElement>('[data-role=dialogContainer] label')!
  label.click()
  // The card behind has the same field.
  expect([document.activeElement, inDialog()!.ariaLabel]).toEqual([inDialog(), 'Name:'])
  inDialog()!.value = 'Nord'
  document.querySelector<HTMLElement>('[data-role=dialogContainer] .closeButton')!.click()
  await expect.poll(() => byId('card').querySelector('input')!.value).toBe('Nord')
})

test('an errand that can’t be marked unread says so, unless only the answer was lost', async () => {
  await showButtons()
  const mark = (...answers: unknown[]) => {
    button('Mark unread').click()
    for (const answer of answers) server.waiting.shift()!.end(answer)
  }
  for (const answers of [[500], [{ id: 17 }, 500, { id: 17 }]]) {
    mark(...answers)
    await expect.poll(popups).toEqual(['Error occurred while saving: Mark unread'])
    popup(document.querySelector('[data-role="popup"]'), 'close')
  }
  mark(0)
  await expect.poll(() => server.waiting.length).toBe(1)
  server.waiting.shift()!.end({ id: 17, readByUserInCurrentPhase: false })
  expect(popups()).toEqual([])
})

test('a flow waits until the errand is marked unread, which stores all of it and would take the flow back', async () => {
  await showButtons()
  button('Mark unread').click()
  button('Start').click()
  server.answer('/errand/17', { id: 17, currentPhaseTypeId: 2 })
  expect(executions()).toEqual([])
  server.answer('/errand/17', { id: 17, currentPhaseTypeId: 2, readByUserInCurrentPhase: false })
  expect(executions()).toHaveLength(1)
})

test('flows that can’t be listed say so, and one that ends late leaves alone who has gone on', async () => {
  server.answers[flowsPath] = 500
  const { reload } = await showButtons()
  expect(byId('buttons').textContent).toBe('An error occured')
  server.answers[flowsPath] = flows
  byId('buttons').querySelector<HTMLElement>('.loadFailure input')!.click()
  await expect.poll(() => button('Start')).not.toBeNull()
  button('Start').click()
  byId('card').remove()
  server.answer('/errand/17/errandtypephasetypeflow/1/execute', true)
  expect(reload).not.toHaveBeenCalled()
})

test('who has left the errand is told of a refused flow by its name', async () => {
  await showButtons()
  button('Start').click()
  byId('card').remove()
  refuse(1, { errorType: 'MISSING_REQUIRED_VARIABLE_VALUE', referenceId: 8 })
  expect(popups()).toEqual(['Error occurred while saving: Start'])
})

test('an errand that was left gets no buttons or pictures any more', () => {
  delete server.answers['/errand/17/datainfo']
  const ready = vi.fn()
  new CommonErrands(byId('card')).initButtons(byId('buttons'), {}, errand, vi.fn(), vi.fn(), ready)
  removeElement(byId('card'))
  server.answer('/errand/17/datainfo', errand)
  expect([byId('buttons').childElementCount, ready.mock.calls.length]).toEqual([0, 0])
})

test("the phase's documents are drawn anew for the errand of the page alone", async () => {
  byId('buttons').innerHTML = '<div class="documentContent"></div>'
  const documents = byId('buttons').firstElementChild!
  server.answers['/errand/17/erranddocument'] = [
    { documentFileId: 1, name: '{"en":"Rules.pdf","sv":"Regler.pdf"}' },
    { documentFileId: 2, name: 'Plan.pdf' },
  ]
  refreshDocuments({ ...errand, id: 18 })
  refreshDocuments(errand)
  await expect.poll(() => labelsIn(documents)).toEqual(['Rules.pdf', 'Plan.pdf'])
  // Two pictures that are added one after the other.
  refreshDocuments(errand)
  refreshDocuments(errand)
  await expect.poll(() => labelsIn(documents)).toEqual(['Rules.pdf', 'Plan.pdf'])
  expect(server.asked).toEqual(Array(3).fill('/errand/17/erranddocument?phaseTypeId=2'))
})

test('a document without a name opens with the program for its type', async () => {
  const writeFile = vi.fn()
  window.bridge = { writeFile } as unknown as Bridge
  vi.spyOn(dataSources.documentFile.data, 'get').mockImplementation((_id, _query, onSuccess) =>
    onSuccess!('data:application/pdf;base64,QQ=='),
  )
  server.answers['/errand/17/erranddocument'] = [null, { documentFileId: 1, name: null }]
  new CommonErrands(byId('card')).initDocuments(errand, byId('buttons'))
  await expect.poll(() => labelsIn(byId('buttons'))).toEqual([''])
  byId('buttons').querySelector<HTMLElement>('input')!.click()
  expect(writeFile.mock.calls[0]![0].name).toBe('file.pdf')
})

test('pictures and documents that can’t be listed say so, and one tap asks for each again', async () => {
  const addresses = ['/errand/17/documentfile', '/errand/17/erranddocument']
  for (const address of addresses) server.answers[address] = 500
  const controller = new CommonErrands(byId('card'), undefined, byId('buttons'))
  controller.initPictureButton(errand).initDocuments(errand, byId('buttons'))
  const again = () => [...byId('buttons').querySelectorAll<HTMLElement>('.loadFailure input')]
  await expect.poll(() => again().length).toBe(2)
  for (const address of addresses) server.answers[address] = []
  for (const button of again()) button.click()
  await expect.poll(() => again().length).toBe(0)
})

const takePicture: Bridge['takePicture'] = (_request, onPicture) => onPicture('base64,aQ==')

test('a picture that is still being sent when the errand loads anew shows there in the end', async () => {
  window.bridge = { takePicture } as Bridge
  const showStrip = () => {
    emptyElement(byId('buttons'))
    new CommonErrands(byId('card'), undefined, byId('buttons')).initPictureButton(errand)
  }
  const lists = () => server.asked.filter(address => address.includes('includeGalleryImageFile')).length
  showStrip()
  document.querySelector<HTMLElement>('[id$="_cameraButton"]')!.click()
  showStrip()
  expect(lists()).toBe(2)
  server.waiting.find(({ address }) => !address.includes('includeGalleryImageFile'))!.end({})
  expect(lists()).toBe(3)
})

test('a picture that can’t be sent while the errand loads anew waits there for a tap', () => {
  window.bridge = { takePicture, onBackButton: vi.fn() as Bridge['onBackButton'] } as Bridge
  const [former, fresh] = [byId('buttons'), document.createElement('div')]
  for (const place of [former, fresh]) new CommonErrands(byId('card'), undefined, place).initPictureButton(errand)
  former.querySelector<HTMLElement>('[id$="_cameraButton"]')!.click()
  const endUpload = (answer: unknown) =>
    server.waiting.findLast(({ address }) => !address.includes('includeGalleryImageFile'))!.end(answer)
  emptyElement(former)
  former.append(fresh)
  endUpload(new Refused(400, {}))
  const unsent = () => document.querySelector<HTMLElement>('.unsentPicture')
  expect(unsent()!.className).toBe('unsentPicture failed')
  unsent()!.click()
  endUpload({})
  expect(unsent()).toBeNull()
})

test.each([
  ['2.6', 'is stored, and only the answer was lost', 0],
  ['2.1', 'is stored, and only the answer was lost', 0],
  ['2.6', 'belongs to an errand that is deleted', 400],
])('in %s nobody hears of a picture that %s', async (version, reason, status) => {
  runOn(version)
  if (reason.endsWith('deleted')) workOn(17).deletion = successfulResult(undefined)
  window.bridge = { takePicture } as Bridge
  new CommonErrands(byId('card'), undefined, byId('buttons')).initPictureButton(errand)
  document.querySelector<HTMLElement>('[id$="_cameraButton"]')!.click()
  const unsent = () => document.querySelector('.unsentPicture')
  const name = unsent()!.ariaLabel
  const upload = server.waiting.pop()!
  const others = server.waiting.length
  upload.end(status)
  if (!status) {
    await expect.poll(() => server.waiting.length).toBe(others + 1)
    server.waiting.pop()!.end([{ id: 1, name }])
  }
  await expect.poll(unsent).toBeNull()
})

test('a picture that can’t be sent while its errand is being deleted is kept when the errand stays', () => {
  const deletion = deferred()
  workOn(17).deletion = deletion.result
  window.bridge = { takePicture, onBackButton: vi.fn() as Bridge['onBackButton'] } as Bridge
  new CommonErrands(byId('card'), undefined, byId('buttons')).initPictureButton(errand)
  document.querySelector<HTMLElement>('[id$="_cameraButton"]')!.click()
  const unsent = document.querySelector('.unsentPicture')!
  server.waiting.pop()!.end(400)
  expect([unsent.className, popups()]).toEqual(['unsentPicture', []])
  deletion.fail(undefined)
  expect([unsent.className, popups()]).toEqual(['unsentPicture failed', [unsent.ariaLabel]])
})

test('an error report is made once, and "Cancel" deletes it after its edits, and before the popup closes', async () => {
  const element = byId('buttons')
  Object.assign(server.answers, {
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
  const [creation, ...others] = server.changes.filter(change => change.includes('newdefault'))
  expect([creation, others]).toEqual([
    `POST /errand/17/errand/newdefault?referenceTypeData=${encodeURIComponent(JSON.stringify(referenceTypeData))}&typeId=4 null`,
    [],
  ])
  server.answer('/errand/17/errand/newdefault', { id: 40 })
  await expect.poll(() => button('Cancel')).not.toBeNull()
  // The errand below is loaded anew.
  emptyElement(element)
  const save = deferred<void, never>()
  putRecord(document.querySelector('.errandContentRow')!, 'onUpdatePromise', save.result)
  button('Cancel').click()
  button('Cancel').click()
  const deletions = () => server.changes.filter(change => change.startsWith('DELETE'))
  expect([deletions(), button('Cancel').disabled]).toEqual([[], true])
  save.succeed()
  expect([deletions(), popups().length]).toEqual([['DELETE /errand/40 true'], 1])
  server.answer('/errand/40', true)
  expect(popups()).toEqual([])
})

test('the button for error reports is there without a network too, where that is asked for', async () => {
  const get = vi.fn((_query, onSuccess) => onSuccess({ errandTypeId: 4, errandTypeName: 'Fault', roleId: 2 }))
  hooks.offlineDataManager = { dataSources: { errandType: { errorReport: { setupData: { get } } } } }
  errorReportHandler(byId('buttons'), { offlineSupport: true })
  delete hooks.offlineDataManager
  expect(button('Create Fault')).not.toBeNull()
  expect(get.mock.calls[0]![0]).toEqual({ orderBy: 'rowIndex,columnIndex', orderAsc: true, lang: 'en' })
  expect(server.asked).toEqual([])
})

test("the page's own answer to the back button rests while an error report is open", async () => {
  server.answers['/errandtype/errorreport/setupdata'] = { errandTypeId: 4, errandTypeName: 'Error report', roleId: 2 }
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

test('an error report that cannot be made says so, and gives the errand back', async () => {
  server.answers['/errandtype/errorreport/setupdata'] = { errandTypeId: 4, errandTypeName: 'Error report', roleId: 2 }
  errorReportHandler(byId('buttons'))
  await expect.poll(() => button('Create Error report')).not.toBeNull()
  button('Create Error report').click()
  server.answer('/errand/newdefault', 500)
  expect([...document.querySelectorAll('[data-role=popup] .label')].map(it => it.textContent)).toEqual([
    'An error occured',
  ])
})
