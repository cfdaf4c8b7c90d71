/**
 * The demo's survey and cleaning round, with or without a network: what a page of a host looks like that brings a handler.
 * Everything is saved at once; what the server doesn't have yet stands on the last page.
 */
import './offline.example.css'
import '../components/forms/paddingBox.ts'
import '../components/lists/gridView.ts'
import { div, emptyElement, newElement } from '../components/elements.ts'
import { newButton } from '../components/forms/button.ts'
import { inputBoolean, newInputBoolean } from '../components/forms/inputBoolean.ts'
import { newInputRadiobuttonGroup } from '../components/forms/inputRadiobuttonGroup.ts'
import { inputTextArea, newInputTextArea } from '../components/forms/inputTextArea.ts'
import { pictureSelect } from '../components/forms/pictures/pictureSelect.ts'
import { activatePage } from '../components/frame/activatePage.ts'
import { busySign } from '../components/frame/busySign.ts'
import { loadPageContainer } from '../components/frame/loadPageContainer.ts'
import { navBar } from '../components/frame/navBar.ts'
import { createDescriptionText, createGridViewItem } from '../components/lists/factories.ts'
import { gridViewBlock } from '../components/lists/gridViewBlock.ts'
import { gridViewItem } from '../components/lists/gridViewItem.ts'
import { newErrorPopup } from '../components/overlays/errorPopup.ts'
import { newPopup, popup } from '../components/overlays/popup.ts'
import { elementsOf } from '../core/component.ts'
import { listen } from '../core/events.ts'
import type { Example } from '../core/example.ts'
import { hooks } from '../core/hooks.ts'
import { latest } from '../core/latest.ts'
import type { FailedResponse } from '../core/refusals.ts'
import { cleaning, type Floor, removePicture, type Status, survey, type Task, type Work, write } from './exampleWork.ts'
import { type Change, isWaiting } from './handler/changes.ts'
import type { OfflineHandler } from './handler/handler.ts'
import { isOutdated } from './handler/values.ts'
import markup from './offline.example.html?raw'
import { offline } from './offline.ts'
import { cbids } from './operations/cbids.ts'

const works = [survey, cleaning]
/** What changes are about, as far as the lists have been read. */
const names = new Map<string, string>()
const loads = new Map(works.map(work => [work, latest()]))

const handler = () => hooks.offlineDataHandler as OfflineHandler
const contentOf = (page: string) =>
  document.querySelector<HTMLElement>(`[data-name="${page}"] > [data-role="pageContent"]`)!
const tell = (failed: Partial<FailedResponse>) => {
  // The workbench asks for the sign-in, and the work goes on.
  if (failed.status !== 401) newErrorPopup(String(failed.responseText || failed.statusText || failed))
}
const joined = (...texts: (string | undefined)[]) => texts.filter(Boolean).join(' · ')

const newNotice = (text: string) => div('waitingChange', text)

async function showTasks(work: Work): Promise<void> {
  const isNewest = loads.get(work)!.start()
  const content = contentOf(work.page)
  if (!content.hasChildNodes()) content.append(busySign())
  try {
    const [statuses, floors] = await Promise.all([work.statuses(), work.floors()])
    if (!isNewest()) return
    const grid = newElement('gridView')
    const folded = [...content.querySelectorAll('[data-role="gridViewBlock"]')].map(block =>
      gridViewBlock(block, 'isCollapsed'),
    )
    floors.forEach((floor, index) => {
      const block = newFloor(floor, work, statuses ?? [])
      if (folded[index]) gridViewBlock(block, 'collapse')
      grid.append(block)
    })
    emptyElement(content)
    content.append(floors.length > 0 ? grid : newNotice('This device has never read the list.'))
  } catch (failure) {
    if (!isNewest()) return
    content.querySelector('.busySign')?.replaceWith(newNotice('The server did not send the list.'))
    tell(failure as FailedResponse)
  }
}

/** Read now, so that they are at hand in every room. */
async function readPictures(): Promise<void> {
  for (const { tasks } of await survey.floors()) for (const { id } of tasks) await survey.pictures(id)
}

function newFloor({ name, tasks }: Floor, work: Work, statuses: Status[]): HTMLElement {
  const block = newElement('gridViewBlock', { 'data-collapsible': 'true' })
  const header = newElement('gridViewBlockHeader')
  header.append(name)
  block.append(header)
  gridViewBlock(block)
  for (const task of tasks) {
    names.set(`${work.upload[1]} ${task.id}`, joined(task.name, task.place))
    const status = statuses.find(({ id }) => id === task.statusId)
    const item = createGridViewItem('link')
    const description = createDescriptionText(joined(task.place, status?.name, task.specialDone ? 'Special' : ''))
    gridViewItem(item, 'setValue', [new Text(task.name), description])
    // Without a status it has room for the stripe, as the others do.
    gridViewItem(item, 'setColor', status?.color ?? 'transparent')
    item.addEventListener('click', () => showTask(work, task, statuses))
    gridViewBlock(block, 'getItemsContainer')!.append(item)
  }
  return block
}

/** Of the bars, which leave the document with a page that doesn't use them. */
let [backButton, title, changesItem]: HTMLElement[] = []

function openPage(name: string, headline = 'Rounds'): void {
  title!.textContent = headline
  backButton!.hidden = name !== 'task'
  activatePage(name)
}

let shown: { work: Work; pictures: HTMLElement } | undefined

function showTask(work: Work, task: Task, statuses: Status[]): void {
  const save = async (changed: Partial<Task>) => {
    const saved = work.save({ ...task }, changed)
    Object.assign(task, changed)
    await saved
    showTasks(work)
  }
  const box = newElement('paddingBox', { 'data-topBottomPadded': 'true' })
  emptyElement(contentOf('task'))
  contentOf('task').append(box)
  newInputRadiobuttonGroup(box, {
    label: 'Status',
    name: 'status',
    buttons: statuses.map(({ id, name }) => ({ label: name, value: id, onChange: () => save({ statusId: id }) })),
    value: answer => answer(task.statusId),
  })
  if (work === cleaning) {
    const special = newInputBoolean(box, {
      label: 'Special cleaning',
      falseLabel: 'Not done',
      trueLabel: 'Done',
      value: task.specialDone === true,
    })
    special.addEventListener('change', () => save({ specialDone: inputBoolean(special, 'value') === true }))
  } else {
    const comment = newInputTextArea(box, { label: 'Comment, kept with the status', value: task.comment, rows: 2 })
    const notice = div('', 'Not kept yet: choose a status.')
    const showNotice = () => {
      notice.hidden = task.statusId !== undefined || !task.comment
    }
    showNotice()
    comment.after(notice)
    box.addEventListener('change', showNotice)
    comment.addEventListener('change', () => save({ comment: String(inputTextArea(comment, 'value') ?? '') }))
  }
  const pictures = newElement('pictureSelect')
  box.append(pictures)
  pictureSelect(pictures, {
    offlineSupport: true,
    fnGetImages: show =>
      work
        .pictures(task.id)
        .then(found => show((found ?? []).map(({ id, name }) => ({ galleryImageFileId: id, alt: name }))), tell),
    fnUploadImage(formData, onSuccess) {
      const [CBID, owner] = work.upload
      write(CBID, { [owner]: task.id, formData }).then(onSuccess)
    },
    fnOnClick: (_event, { galleryImageFileId }) =>
      askWhether('Remove this picture?', 'Remove', async () => {
        await removePicture(galleryImageFileId!)
        pictureSelect(pictures, 'refresh')
      }),
  })
  shown = { work, pictures }
  openPage('task', joined(task.name, task.place))
}

function askWhether(question: string, label: string, act: () => void): void {
  const actionButtons = newButton(null, { label, onClick: act })
  const box = newPopup({ headerLabel: label, closeButton: true, height: '20%', type: 'WARNING', actionButtons })
  popup(box, 'content', question)
}

const subjects: Record<number, string> = {
  [cbids.setActivityStatus]: 'Cleaning',
  [cbids.uploadActivityPicture]: 'New picture',
  [cbids.removePicture]: 'Picture removed',
  [cbids.setSpecialDone]: 'Special cleaning',
  [cbids.submitValues]: 'Condition',
  [cbids.uploadSurveyObjectPicture]: 'New picture',
}

function newLine(change: Change, _index: number, changes: readonly Change[]): HTMLElement {
  const { CBID, args, refusal } = change
  const about = ['activityId', 'surveyInstanceObjectId'].map(owner => names.get(`${owner} ${args[owner]}`))
  const line = div('waitingChange', joined(subjects[CBID] ?? `Change ${CBID}`, ...about))
  const tellState = (text: string) => {
    const state = document.createElement('p')
    state.append(text)
    line.append(state)
    return state
  }
  if (isWaiting(change)) {
    tellState('Waits for the server')
    return line
  }
  tellState(`Refused: ${refusal}`).className = 'refusal'
  if (isOutdated(change, changes)) tellState('A newer value was entered since.')
  else newButton(line, { label: 'Send again', onClick: () => handler().sendAgain(change) })
  const discard = () => handler().discard(change)
  newButton(line, { label: 'Discard', onClick: () => askWhether('Discard this change?', 'Discard', discard) })
  return line
}

/** Once nothing waits, the server knows more than the page shows. */
let isBehind = false

async function showChanges(): Promise<void> {
  const changes = await handler().changes()
  contentOf('changes').replaceChildren(
    ...(changes.length > 0 ? changes.map(newLine) : [newNotice('The server has every change.')]),
  )
  changesItem!.lastChild!.textContent = `Not sent: ${changes.length}`
  const isAnyWaiting = changes.some(isWaiting)
  // Pictures have the ids now that the server gave them.
  if (isBehind && !isAnyWaiting) {
    for (const work of works) showTasks(work)
    if (shown) pictureSelect(shown.pictures, 'refresh')
  }
  isBehind = isAnyWaiting
}

export default {
  title: 'Work without a network',
  show(body, { print }) {
    body.innerHTML = markup
    const inBars = '[data-icon="back"], [data-role="pageHeaderTitle"], [data-link="changes"]'
    ;[backButton, title, changesItem] = body.querySelectorAll<HTMLElement>(inBars)
    backButton!.addEventListener('click', () => openPage(shown!.work.page))
    const navigation = body.querySelector('[data-role="navBar"]')
    loadPageContainer(() => {
      const [container] = elementsOf(body.querySelector('[data-role="pageContainer"]'))
      listen(container!, 'activated', () => openPage(navBar(navigation, 'getActiveItemLink')!))
      openPage(survey.page)
      offline.init()
      handler().onChange(showChanges)
      showChanges().catch(failure => {
        print(failure)
        // Without a user nothing could be read.
        isBehind = true
      })
      for (const work of works) showTasks(work)
      readPictures().catch(() => console.warn('Not all pictures are at hand.'))
    })
  },
} satisfies Example
