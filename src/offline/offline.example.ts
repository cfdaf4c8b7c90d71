/**
 * Shows the demo's survey and cleaning round with or without a network, as an organisation's own page could do with an
 * offline data handler. All input is saved immediately. The last page lists the changes that the server doesn't have
 * yet.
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
import type { Bench, Example } from '../core/example.ts'
import type { FailedResponse } from '../core/failedResponse.ts'
import { trackLoads } from '../core/trackLoads.ts'
import {
  cleaning,
  type Floor,
  removePicture,
  type Status,
  survey,
  type Task,
  type TaskList,
  write,
} from '../workbench/demoTaskLists.ts'
import { type Change, isWaiting } from '../workbench/offlineHandler/change.ts'
import type { OfflineHandler } from '../workbench/offlineHandler/handler.ts'
import { isOutdated } from '../workbench/offlineHandler/recordUpdates.ts'
import markup from './offline.example.html?raw'
import { offline } from './offline.ts'
import { getOfflineDataHandler } from './offlineDataHandler.ts'
import { operationIds } from './operations/operationIds.ts'

const taskLists = [survey, cleaning]

/** Tracks the loads of each list, so that outdated responses are ignored. */
const loadsByList = new Map(taskLists.map(taskList => [taskList, trackLoads()]))

/** The names of all tasks that were shown. The keys have the name and the value of an argument, like `activityId 4`. */
const taskNames = new Map<string, string>()

const handler = () => getOfflineDataHandler() as OfflineHandler
const joinTexts = (...texts: (string | undefined)[]) => texts.filter(Boolean).join(' · ')
const createNotice = (text: string) => div('waitingChange', text)

function pageContentOf(pageName: string): HTMLElement {
  return document.querySelector<HTMLElement>(`[data-name="${pageName}"] > [data-role="pageContent"]`)!
}

function showFailure(failed: Partial<FailedResponse>): void {
  // After a 401, the workbench itself shows a button to sign in.
  if (failed.status !== 401) showErrorPopup(String(failed.responseText || failed.statusText || failed))
}

// The pages with the tasks

/** Loads the tasks and shows them on the list's page. */
async function showTasks(taskList: TaskList): Promise<void> {
  const load = loadsByList.get(taskList)!.start()
  const content = pageContentOf(taskList.pageName)
  if (!content.hasChildNodes()) content.append(newSpinner())
  try {
    const [statuses, floors] = await Promise.all([taskList.readStatuses(), taskList.readFloors()])
    if (!load.isOutdated) replaceTasks(content, taskList, statuses, floors)
  } catch (failure) {
    if (load.isOutdated) return
    content.querySelector('.busySign')?.replaceWith(createNotice('The server did not send the list.'))
    showFailure(failure as FailedResponse)
  }
}

/** Replaces the tasks on a page with those of a new response. Collapsed floors remain collapsed. */
function replaceTasks(content: HTMLElement, taskList: TaskList, statuses: Status[], floors: Floor[]): void {
  const formerBlocks = [...content.querySelectorAll('[data-role="gridViewBlock"]')]
  const collapsedStates = formerBlocks.map(block => gridViewBlock(block, 'isCollapsed'))
  const grid = newElementWithRole('gridView')
  for (const [index, floor] of floors.entries()) {
    const block = createFloorBlock(floor, taskList, statuses)
    if (collapsedStates[index]) gridViewBlock(block, 'collapse')
    grid.append(block)
  }
  emptyElement(content)
  content.append(floors.length > 0 ? grid : createNotice('This device has never read the list.'))
}

function createFloorBlock({ name, tasks }: Floor, taskList: TaskList, statuses: Status[]): HTMLElement {
  const block = newElementWithRole('gridViewBlock', { 'data-collapsible': 'true' })
  const header = newElementWithRole('gridViewBlockHeader')
  header.append(name)
  block.append(header)
  gridViewBlock(block, 'init')
  for (const task of tasks) {
    taskNames.set(`${taskList.pictureUpload.taskIdName} ${task.id}`, joinTexts(task.name, task.place))
    const item = createTaskItem(task, statuses)
    item.addEventListener('click', () => showTask(taskList, task, statuses))
    gridViewBlock(block, 'getItemsContainer')!.append(item)
  }
  return block
}

function createTaskItem(task: Task, statuses: Status[]): HTMLElement {
  const status = statuses.find(({ id }) => id === task.statusId)
  const specialText = task.specialDone ? 'Special' : ''
  const item = createGridViewItem('link')
  gridViewItem(item, 'setValue', [
    new Text(task.name),
    createDescriptionText(joinTexts(task.place, status?.name, specialText)),
  ])
  // A transparent stripe keeps items without a status aligned with the others.
  gridViewItem(item, 'setColor', status?.color ?? 'transparent')
  return item
}

/** Reads the picture lists of all survey objects, so that the handler caches them while there is a network. */
async function cachePictureLists(): Promise<void> {
  for (const { tasks } of await survey.readFloors()) {
    for (const { id } of tasks) await survey.readPictures(id)
  }
}

// The page of a single task

/** The list of the task that the user has opened last, and the element with the task's pictures. */
let openedTask: { taskList: TaskList; pictures: HTMLElement } | undefined

type SaveTask = (changedFields: Partial<Task>) => Promise<void>

function showTask(taskList: TaskList, task: Task, statuses: Status[]): void {
  const save: SaveTask = async changedFields => {
    const saving = taskList.save({ ...task }, changedFields)
    Object.assign(task, changedFields)
    await saving
    showTasks(taskList)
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
  if (taskList === cleaning) addSpecialCleaningField(box, task, save)
  else addCommentField(box, task, save)
  openedTask = { taskList, pictures: addPictures(box, taskList, task) }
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

function addPictures(box: HTMLElement, taskList: TaskList, task: Task): HTMLElement {
  const pictures = newElementWithRole('pictureSelect')
  box.append(pictures)
  pictureSelect(pictures, 'init', {
    offlineSupport: true,
    fnGetImages(showPictures) {
      taskList.readPictures(task.id).then(records => {
        showPictures(records.map(({ id, name }) => ({ galleryImageFileId: id, alt: name })))
      }, showFailure)
    },
    fnUploadImage(formData, onSuccess) {
      const { operationId, taskIdName } = taskList.pictureUpload
      write(operationId, { [taskIdName]: task.id, formData }).then(onSuccess)
    },
    fnOnClick(_event, { galleryImageFileId }) {
      askForConfirmation('Remove this picture?', 'Remove', async () => {
        await removePicture(galleryImageFileId!)
        pictureSelect(pictures, 'refresh')
      })
    },
  })
  return pictures
}

function askForConfirmation(question: string, buttonLabel: string, onConfirm: () => void): void {
  const actionButtons = newButton(null, { label: buttonLabel, onClick: onConfirm })
  const box = newPopup({ headerLabel: buttonLabel, closeButton: true, height: '20%', type: 'WARNING', actionButtons })
  popup(box, 'content', question)
}

// The page with the changes

const changeDescriptions: Record<number, string> = {
  [operationIds.setActivityStatus]: 'Cleaning',
  [operationIds.uploadActivityPicture]: 'New picture',
  [operationIds.removePicture]: 'Picture removed',
  [operationIds.setSpecialDone]: 'Special cleaning',
  [operationIds.submitValues]: 'Condition',
  [operationIds.uploadSurveyObjectPicture]: 'New picture',
}

/** Whether the lists must be loaded again as soon as all changes are uploaded: the server then has newer data. */
let mustReloadLists = false

async function showChanges(): Promise<void> {
  const changes = await handler().getChanges()
  const entries = changes.map(change => createChangeEntry(change, changes))
  if (entries.length === 0) entries.push(createNotice('The server has every change.'))
  pageContentOf('changes').replaceChildren(...entries)
  bars.changesItem.lastChild!.textContent = `Not sent: ${changes.length}`
  const hasWaitingChanges = changes.some(isWaiting)
  if (mustReloadLists && !hasWaitingChanges) {
    for (const taskList of taskLists) showTasks(taskList)
    // The uploaded pictures now have the server's ids instead of temporary ones.
    if (openedTask) pictureSelect(openedTask.pictures, 'refresh')
  }
  mustReloadLists = hasWaitingChanges
}

/** Describes a change and its state. Refused changes also have buttons to upload them again and to discard them. */
function createChangeEntry(change: Change, allChanges: readonly Change[]): HTMLElement {
  const entry = createNotice(joinTexts(changeDescriptions[change.CBID] ?? `Change ${change.CBID}`, taskNameOf(change)))
  if (isWaiting(change)) {
    addParagraph(entry, 'Waits for the server')
    return entry
  }
  addParagraph(entry, `Refused: ${change.refusalReason}`).className = 'refusal'
  if (isOutdated(change, allChanges)) addParagraph(entry, 'A newer value was entered since.')
  else newButton(entry, { label: 'Send again', onClick: () => handler().uploadAgain(change) })
  const discard = () => handler().discard(change)
  newButton(entry, { label: 'Discard', onClick: () => askForConfirmation('Discard this change?', 'Discard', discard) })
  return entry
}

/** Returns the name of the task that a change belongs to, if the change has the task's id and the task was shown. */
function taskNameOf({ args }: Change): string | undefined {
  const { activityId, surveyInstanceObjectId } = args
  return taskNames.get(`activityId ${activityId}`) ?? taskNames.get(`surveyInstanceObjectId ${surveyInstanceObjectId}`)
}

function addParagraph(entry: HTMLElement, text: string): HTMLElement {
  const paragraph = document.createElement('p')
  paragraph.append(text)
  entry.append(paragraph)
  return paragraph
}

// The example as a whole

/** Elements of the header and the footer. They can't always be found in the document: some pages remove the bars. */
let bars!: { backButton: HTMLElement; title: HTMLElement; changesItem: HTMLElement }

function openPage(pageName: string, title = 'Rounds'): void {
  bars.title.textContent = title
  bars.backButton.hidden = pageName !== 'task'
  activatePage(pageName)
}

function fillPages({ print }: Bench): void {
  handler().onQueueChange(showChanges)
  showChanges().catch(failure => {
    print(failure)
    // The lists can only be loaded when the user has signed in.
    mustReloadLists = true
  })
  for (const taskList of taskLists) showTasks(taskList)
  cachePictureLists().catch(() => console.warn('Not all lists of pictures could be cached.'))
}

export default {
  title: 'Work without a network',
  show(body, bench) {
    body.innerHTML = markup
    bars = {
      backButton: body.querySelector('[data-icon="back"]')!,
      title: body.querySelector('[data-role="pageHeaderTitle"]')!,
      changesItem: body.querySelector('[data-link="changes"]')!,
    }
    bars.backButton.addEventListener('click', () => openPage(openedTask!.taskList.pageName))
    const navigation = body.querySelector('[data-role="navBar"]')
    loadPageContainer(() => {
      const [container] = elementsOf(body.querySelector('[data-role="pageContainer"]'))
      listen(container!, 'activated', () => openPage(navBar(navigation, 'getActiveItemLink')!))
      openPage(survey.pageName)
      offline.init()
      fillPages(bench)
    })
  },
} satisfies Example
