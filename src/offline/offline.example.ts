/**
 * Shows the demo's survey and cleaning round with or without a network, as an organisation's own page could do it with
 * a handler. All input is saved at once. The last page lists the changes that the server doesn't have yet.
 */
import './offline.example.css'
import '../components/forms/paddingBox.ts'
import '../components/lists/gridView.ts'
import { div, emptyElement, newElementWithRole } from '../components/elements.ts'
import { newButton } from '../components/forms/button.ts'
import { inputBoolean, newInputBoolean } from '../components/forms/inputBoolean.ts'
import { newInputRadiobuttonGroup } from '../components/forms/inputRadiobuttonGroup.ts'
import { inputTextArea, newInputTextArea } from '../components/forms/inputTextArea.ts'
import { pictureSelect } from '../components/forms/pictures/pictureSelect.ts'
import { activatePage } from '../components/frame/activatePage.ts'
import { loadPageContainer } from '../components/frame/loadPageContainer.ts'
import { navBar } from '../components/frame/navBar.ts'
import { newSpinner } from '../components/frame/spinner.ts'
import { createDescriptionText, createGridViewItem } from '../components/lists/factories.ts'
import { gridViewBlock } from '../components/lists/gridViewBlock.ts'
import { gridViewItem } from '../components/lists/gridViewItem.ts'
import { showErrorPopup } from '../components/overlays/errorPopup.ts'
import { newPopup, popup } from '../components/overlays/popup.ts'
import { elementsOf } from '../core/component.ts'
import { listen } from '../core/events.ts'
import type { Example } from '../core/example.ts'
import type { FailedResponse } from '../core/failedResponse.ts'
import { hooks } from '../core/hooks.ts'
import { trackLoads } from '../core/trackLoads.ts'
import {
  cleaning,
  type Floor,
  removePicture,
  type Status,
  survey,
  type Task,
  type Work,
  write,
} from '../workbench/exampleWork.ts'
import { isOutdated } from '../workbench/offlineHandler/changedFields.ts'
import { type Change, isWaiting } from '../workbench/offlineHandler/changes.ts'
import type { OfflineHandler } from '../workbench/offlineHandler/handler.ts'
import markup from './offline.example.html?raw'
import { offline } from './offline.ts'
import { cbids } from './operations/cbids.ts'

const works = [survey, cleaning]
/** The names of all tasks shown so far. The keys have the form `activityId 4`, as changes refer to the task. */
const taskNames = new Map<string, string>()
/** Numbers the loads of each list, so that outdated responses are ignored. */
const latestLoads = new Map(works.map(work => [work, trackLoads()]))

const handler = () => hooks.offlineDataHandler as OfflineHandler
const pageContentOf = (pageName: string) =>
  document.querySelector<HTMLElement>(`[data-name="${pageName}"] > [data-role="pageContent"]`)!
const showFailure = (failed: Partial<FailedResponse>) => {
  // After a 401, the workbench itself shows a button to sign in.
  if (failed.status !== 401) showErrorPopup(String(failed.responseText || failed.statusText || failed))
}
const joinTexts = (...texts: (string | undefined)[]) => texts.filter(Boolean).join(' · ')

const createNotice = (text: string) => div('waitingChange', text)

/** Loads the tasks and shows them as a list, in which collapsed floors remain collapsed. */
async function showTasks(work: Work): Promise<void> {
  const isLatest = latestLoads.get(work)!.start()
  const content = pageContentOf(work.pageName)
  if (!content.hasChildNodes()) content.append(newSpinner())
  try {
    const [statuses, floors] = await Promise.all([work.readStatuses(), work.readFloors()])
    if (!isLatest()) return
    const grid = newElementWithRole('gridView')
    const collapsedStates = [...content.querySelectorAll('[data-role="gridViewBlock"]')].map(block =>
      gridViewBlock(block, 'isCollapsed'),
    )
    floors.forEach((floor, index) => {
      const block = createFloorBlock(floor, work, statuses ?? [])
      if (collapsedStates[index]) gridViewBlock(block, 'collapse')
      grid.append(block)
    })
    emptyElement(content)
    content.append(floors.length > 0 ? grid : createNotice('This device has never read the list.'))
  } catch (failure) {
    if (!isLatest()) return
    content.querySelector('.busySign')?.replaceWith(createNotice('The server did not send the list.'))
    showFailure(failure as FailedResponse)
  }
}

/** Reads the picture lists of all survey objects, so that the handler caches them while there is a network. */
async function cachePictureLists(): Promise<void> {
  for (const { tasks } of await survey.readFloors()) for (const { id } of tasks) await survey.readPictures(id)
}

function createFloorBlock({ name, tasks }: Floor, work: Work, statuses: Status[]): HTMLElement {
  const block = newElementWithRole('gridViewBlock', { 'data-collapsible': 'true' })
  const header = newElementWithRole('gridViewBlockHeader')
  header.append(name)
  block.append(header)
  gridViewBlock(block)
  for (const task of tasks) {
    taskNames.set(`${work.pictureUpload.taskIdName} ${task.id}`, joinTexts(task.name, task.place))
    const status = statuses.find(({ id }) => id === task.statusId)
    const item = createGridViewItem('link')
    const description = createDescriptionText(joinTexts(task.place, status?.name, task.specialDone ? 'Special' : ''))
    gridViewItem(item, 'setValue', [new Text(task.name), description])
    // A transparent stripe keeps items without a status aligned with the others.
    gridViewItem(item, 'setColor', status?.color ?? 'transparent')
    item.addEventListener('click', () => showTask(work, task, statuses))
    gridViewBlock(block, 'getItemsContainer')!.append(item)
  }
  return block
}

/**
 * Elements of the header and the footer. They are kept here, because pages without these bars remove them from the
 * document.
 */
let [backButton, title, changesItem]: HTMLElement[] = []

function openPage(pageName: string, titleText = 'Rounds'): void {
  title!.textContent = titleText
  backButton!.hidden = pageName !== 'task'
  activatePage(pageName)
}

/** The last opened task: the list that it belongs to, and the element with its pictures. */
let openedTask: { work: Work; pictures: HTMLElement } | undefined

type SaveTask = (changedFields: Partial<Task>) => Promise<void>

function showTask(work: Work, task: Task, statuses: Status[]): void {
  const save: SaveTask = async changedFields => {
    const saving = work.save({ ...task }, changedFields)
    Object.assign(task, changedFields)
    await saving
    showTasks(work)
  }
  const box = newElementWithRole('paddingBox', { 'data-topBottomPadded': 'true' })
  emptyElement(pageContentOf('task'))
  pageContentOf('task').append(box)
  newInputRadiobuttonGroup(box, {
    label: 'Status',
    name: 'status',
    buttons: statuses.map(({ id, name }) => ({ label: name, value: id, onChange: () => save({ statusId: id }) })),
    value: setValue => setValue(task.statusId),
  })
  if (work === cleaning) addSpecialCleaningField(box, task, save)
  else addCommentField(box, task, save)
  openedTask = { work, pictures: addPictures(box, work, task) }
  openPage('task', joinTexts(task.name, task.place))
}

function addSpecialCleaningField(box: HTMLElement, task: Task, save: SaveTask): void {
  const field = newInputBoolean(box, {
    label: 'Special cleaning',
    falseLabel: 'Not done',
    trueLabel: 'Done',
    value: task.specialDone === true,
  })
  field.addEventListener('change', () => save({ specialDone: inputBoolean(field, 'value') === true }))
}

/**
 * Adds a field for the comment, and a notice that is shown while the comment can't be saved because there is no status.
 */
function addCommentField(box: HTMLElement, task: Task, save: SaveTask): void {
  const field = newInputTextArea(box, { label: 'Comment, kept with the status', value: task.comment, rows: 2 })
  const notice = div('', 'Not kept yet: choose a status.')
  const updateNotice = () => {
    notice.hidden = task.statusId !== undefined || !task.comment
  }
  updateNotice()
  field.after(notice)
  box.addEventListener('change', updateNotice)
  field.addEventListener('change', () => save({ comment: String(inputTextArea(field, 'value') ?? '') }))
}

function addPictures(box: HTMLElement, work: Work, task: Task): HTMLElement {
  const pictures = newElementWithRole('pictureSelect')
  box.append(pictures)
  pictureSelect(pictures, {
    offlineSupport: true,
    fnGetImages: show =>
      work
        .readPictures(task.id)
        .then(
          records => show((records ?? []).map(({ id, name }) => ({ galleryImageFileId: id, alt: name }))),
          showFailure,
        ),
    fnUploadImage(formData, onSuccess) {
      const { CBID, taskIdName } = work.pictureUpload
      write(CBID, { [taskIdName]: task.id, formData }).then(onSuccess)
    },
    fnOnClick: (_event, { galleryImageFileId }) =>
      askForConfirmation('Remove this picture?', 'Remove', async () => {
        await removePicture(galleryImageFileId!)
        pictureSelect(pictures, 'refresh')
      }),
  })
  return pictures
}

function askForConfirmation(question: string, label: string, act: () => void): void {
  const actionButtons = newButton(null, { label, onClick: act })
  const box = newPopup({ headerLabel: label, closeButton: true, height: '20%', type: 'WARNING', actionButtons })
  popup(box, 'content', question)
}

const changeDescriptions: Record<number, string> = {
  [cbids.setActivityStatus]: 'Cleaning',
  [cbids.uploadActivityPicture]: 'New picture',
  [cbids.removePicture]: 'Picture removed',
  [cbids.setSpecialDone]: 'Special cleaning',
  [cbids.submitValues]: 'Condition',
  [cbids.uploadSurveyObjectPicture]: 'New picture',
}

function createChangeEntry(change: Change, _index: number, changes: readonly Change[]): HTMLElement {
  const { CBID, args, refusal } = change
  const taskIdNames = ['activityId', 'surveyInstanceObjectId']
  const changedTaskNames = taskIdNames.map(idName => taskNames.get(`${idName} ${args[idName]}`))
  const entry = div('waitingChange', joinTexts(changeDescriptions[CBID] ?? `Change ${CBID}`, ...changedTaskNames))
  const addParagraph = (text: string) => {
    const paragraph = document.createElement('p')
    paragraph.append(text)
    entry.append(paragraph)
    return paragraph
  }
  if (isWaiting(change)) {
    addParagraph('Waits for the server')
    return entry
  }
  addParagraph(`Refused: ${refusal}`).className = 'refusal'
  if (isOutdated(change, changes)) addParagraph('A newer value was entered since.')
  else newButton(entry, { label: 'Send again', onClick: () => handler().sendAgain(change) })
  const discard = () => handler().discard(change)
  newButton(entry, { label: 'Discard', onClick: () => askForConfirmation('Discard this change?', 'Discard', discard) })
  return entry
}

/** Whether to load the lists again as soon as no changes are waiting: the server then has newer data than the page. */
let mustReloadLists = false

async function showChanges(): Promise<void> {
  const changes = await handler().getChanges()
  pageContentOf('changes').replaceChildren(
    ...(changes.length > 0 ? changes.map(createChangeEntry) : [createNotice('The server has every change.')]),
  )
  changesItem!.lastChild!.textContent = `Not sent: ${changes.length}`
  const hasWaitingChanges = changes.some(isWaiting)
  if (mustReloadLists && !hasWaitingChanges) {
    for (const work of works) showTasks(work)
    // New pictures have got their final ids from the server.
    if (openedTask) pictureSelect(openedTask.pictures, 'refresh')
  }
  mustReloadLists = hasWaitingChanges
}

export default {
  title: 'Work without a network',
  show(body, { print }) {
    body.innerHTML = markup
    const barElements = '[data-icon="back"], [data-role="pageHeaderTitle"], [data-link="changes"]'
    ;[backButton, title, changesItem] = body.querySelectorAll<HTMLElement>(barElements)
    backButton!.addEventListener('click', () => openPage(openedTask!.work.pageName))
    const navigation = body.querySelector('[data-role="navBar"]')
    loadPageContainer(() => {
      const [container] = elementsOf(body.querySelector('[data-role="pageContainer"]'))
      listen(container!, 'activated', () => openPage(navBar(navigation, 'getActiveItemLink')!))
      openPage(survey.pageName)
      offline.init()
      handler().onQueueChange(showChanges)
      showChanges().catch(failure => {
        print(failure)
        // Nothing could be loaded without a signed-in user.
        mustReloadLists = true
      })
      for (const work of works) showTasks(work)
      cachePictureLists().catch(() => console.warn('Not all pictures are at hand.'))
    })
  },
} satisfies Example
