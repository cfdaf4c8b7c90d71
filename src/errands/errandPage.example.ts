/** The page of an errand, built as an organisation's page would do it. The app itself has no such page. */

import './errandPage.example.css'
import '../components/forms/input.ts'
import '../components/forms/paddingBox.ts'
import { dataSources } from '../catalogue/dataSources.ts'
import type { ErrandDataInfo } from '../catalogue/records.ts'
import { callServer, fetchList } from '../catalogue/serverCalls.ts'
import { div, emptyElement, newElementWithRole, removeElement } from '../components/elements.ts'
import { newCommentBox } from '../components/forms/comments/commentBox.ts'
import { exampleUsers } from '../components/forms/examplePage.ts'
import { activatePage } from '../components/frame/activatePage.ts'
import { loadPageContainer } from '../components/frame/loadPageContainer.ts'
import { newSpinner } from '../components/frame/spinner.ts'
import { createGridViewItem, createSimpleText } from '../components/lists/factories.ts'
import '../components/lists/gridView.ts'
import viewerMarkup from '../components/forms/pictures/pageGalleryImageViewer.html?raw'
import { gridViewBlock } from '../components/lists/gridViewBlock.ts'
import { gridViewItem } from '../components/lists/gridViewItem.ts'
import { setLoadFailure } from '../components/loadFailure.ts'
import { registerComponent } from '../core/component.ts'
import { listen } from '../core/events.ts'
import type { Example } from '../core/example.ts'
import { getRecord, putRecord } from '../core/records.ts'
import { bridge } from '../platform/bridge.ts'
import { CommonErrands } from './commonErrands.ts'
import { errandDataUtils } from './errandData.ts'
import markup from './errandPage.example.html?raw'
import { fieldsQuery } from './errandUrls.ts'
import './errorReportHandler.ts'

interface ListedErrand extends ErrandDataInfo {
  name: string
  typeName: string
}

/** The role of a caretaker on the demo's server. */
const errandRoleId = '1'

const byId = (id: string) => document.getElementById(id)!
const openErrandList = () => activatePage('errands')

registerComponent(
  'pageComments',
  {
    init(page, entityType: number, entityId: number) {
      const content = page.querySelector<HTMLElement>('[data-role="pageContent"]')!
      emptyElement(content)
      const header = `<span>Errand ${entityId}</span>`
      newCommentBox(content, { entityType, entityId, taggables: exampleUsers, header })
    },
  },
  {},
  { runInit: 'always' },
)

function loadErrandList(): void {
  const items = gridViewBlock(byId('errands'), 'getItemsContainer')!
  callServer(dataSources.errands.dataInfos.get, undefined).done(
    errands => {
      emptyElement(items)
      for (const errand of errands as ListedErrand[]) items.append(createListItem(errand))
    },
    () => setLoadFailure(items, loadErrandList),
  )
}

function createListItem({ id, name, typeName }: ListedErrand): HTMLElement {
  const item = createGridViewItem('link')
  gridViewItem(item, 'setValue', createSimpleText(name, 'text', `${id} · ${typeName}`))
  item.addEventListener('click', () => {
    putRecord(byId('pageErrand'), 'errandId', id)
    activatePage('pageErrand')
  })
  return item
}

function onPageActivated({ detail: { pageName } }: CustomEvent<{ pageName: string }>): void {
  if (pageName === 'errands') {
    cancelLoading()
    emptyElement(byId('errand'))
    loadErrandList()
  }
  if (pageName === 'pageErrand') {
    // The comments page sets this record, too. A user who comes back from the pictures finds the errand as they left
    // it.
    const errandId = Number(getRecord(byId('pageErrand'), 'errandId'))
    if (errandId !== shownErrandId()) loadErrand(errandId)
  }
}

const shownErrandId = () => Number(byId('errandCard')?.getAttribute('data-errandid'))

/** Shows the errand's name in the header, which isn't in the document while another page is shown. */
let errandName: HTMLElement

/** The screen that is being loaded. It isn't in the document yet. */
let loadingScreen: HTMLElement | undefined

/** Use `removeElement` or `emptyElement` to remove a card: unlike `remove()`, they end its listeners. */
function cancelLoading(): void {
  removeElement(loadingScreen)
  loadingScreen = undefined
}

/** Loads an errand into a new screen. On a reload, the old screen can be used until the new one is complete. */
function loadErrand(id: number, isForcedEdit = false): void {
  const container = byId('errand')
  const card = newElementWithRole('errandCard', {
    id: 'errandCard',
    'data-errandid': String(id),
    'data-errandroleid': errandRoleId,
  })
  const buttons = div('errandButtons')
  const documents = div('documentContent')
  putRecord(buttons, 'forced_edit', isForcedEdit)
  const screen = div('', card, buttons, documents)
  cancelLoading()
  loadingScreen = screen
  const isReload = shownErrandId() === id
  if (!isReload) {
    errandName.textContent = ''
    emptyElement(container)
    container.append(newSpinner())
  }

  const showScreen = () => {
    loadingScreen = undefined
    emptyElement(container)
    container.append(screen)
  }
  const showFailure = () => {
    if (loadingScreen !== screen) return
    cancelLoading()
    // After a failed reload, the old screen stays, with the message below it.
    if (!shownErrandId()) emptyElement(container)
    setLoadFailure(container, () => loadErrand(id, isForcedEdit))
  }
  const reload = (isAfterFlow?: boolean) => {
    if (isAfterFlow === true) putRecord(buttons, 'forced_edit', false)
    loadErrand(id, getRecord(buttons, 'forced_edit'))
  }

  const controller = new CommonErrands(card, documents)
  errandDataUtils.getErrandInfo(card).done(errand => {
    if (loadingScreen !== screen) return
    errandName.textContent = (errand as ListedErrand).name
    const getFields = controller.getUrls().errandTypeVisibleValueTypeOfPhaseTypeDataInfosGetFunction
    const fieldsResult = fetchList(getFields, errand.typeId, errand.currentPhaseTypeId, fieldsQuery(id, card))
    controller.initDocuments(errand, documents)
    controller.initButtons(buttons, undefined, errand, openErrandList, reload, () => {
      fieldsResult.done(fields => {
        if (loadingScreen !== screen) return
        controller.loadErrandValues(errand, fields, null, isForcedEdit, reload, showScreen, showFailure)
      }, showFailure)
    })
  }, showFailure)
}

export default {
  title: 'An errand from its report to its end',
  show(body, { print }) {
    body.innerHTML = markup
    errandName = byId('errandName')
    body.firstElementChild!.insertAdjacentHTML('beforeend', viewerMarkup)
    const backButtonFunction = () => {
      // Popups have their own listener for the back button.
      const isPopupOpen = body.querySelector('[data-role="popup"]') !== null
      if (!isPopupOpen) openErrandList()
    }
    window.$ = { app: { backButtonFunction } }
    document.addEventListener('backbutton', backButtonFunction)
    bridge()?.onBackButton(() => document.dispatchEvent(new Event('backbutton')))
    loadPageContainer(() => {
      const container = byId('mainPageContainer')
      container.addEventListener('click', ({ target }) => {
        if ((target as Element).closest('#galleryImageViewerBackButton')) activatePage('pageErrand', undefined, true)
      })
      // The bar's only item is active on every page, and always leads to the list.
      listen(container, 'activeItemTapped', openErrandList)
      listen(container, 'pageActivated', onPageActivated)
      print('Choose an errand.')
      activatePage('errands')
    })
  },
} satisfies Example
