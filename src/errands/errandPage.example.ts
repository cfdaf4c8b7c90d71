/** The page of an errand, as a host app builds it: no page of the app has one. Errands 17 to 22 are the demo's. */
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

/** The caretaker's. */
const errandRoleId = '1'

const byId = (id: string) => document.getElementById(id)!
const goBack = () => activatePage('errands')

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
  { setUp: 'always' },
)

function listErrands(): void {
  const items = gridViewBlock(byId('errands'), 'getItemsContainer')!
  callServer(dataSources.errands.dataInfos.get, undefined).done(
    answer => {
      emptyElement(items)
      for (const { id, name, typeName } of answer as ListedErrand[]) {
        const item = createGridViewItem('link')
        gridViewItem(item, 'setValue', createSimpleText(name, 'text', `${id} · ${typeName}`))
        item.addEventListener('click', () => {
          putRecord(byId('pageErrand'), 'errandId', id)
          activatePage('pageErrand')
        })
        items.append(item)
      }
    },
    () => setLoadFailure(items, listErrands),
  )
}

/** The comments name the errand that they lead to; from its pictures, people come back to the errand as they left it. */
function followPages({ detail }: CustomEvent<{ pageName: string }>): void {
  if (detail.pageName === 'errands') {
    expectScreen(undefined)
    emptyElement(byId('errand'))
    listErrands()
  }
  const wanted = Number(getRecord(byId('pageErrand'), 'errandId'))
  if (detail.pageName === 'pageErrand' && wanted !== shownId()) showErrand(wanted)
}

const shownId = () => Number(byId('errandCard')?.getAttribute('data-errandid'))

/** In the header, which is outside the document while another page is shown. */
let errandName: HTMLElement

/** The errand that is on its way, with all that belongs to it. */
let coming: HTMLElement | undefined

/**
 * An errand that was left, or asked for once more, doesn't come. What is taken away goes with `removeElement` or
 * `emptyElement`: they end what lives on it, `remove()` alone would not.
 */
function expectScreen(screen: HTMLElement | undefined): void {
  removeElement(coming)
  coming = screen
}

/** Shows an errand on a screen of its own, also anew: people go on with the former one until the new one is complete. */
function showErrand(id: number, isForcedEdit = false): void {
  const place = byId('errand')
  const card = newElementWithRole('errandCard', {
    id: 'errandCard',
    'data-errandid': String(id),
    'data-errandroleid': errandRoleId,
  })
  const [buttons, documents] = [div('errandButtons'), div('documentContent')]
  putRecord(buttons, 'forced_edit', isForcedEdit)
  const screen = div('', card, buttons, documents)
  expectScreen(screen)
  if (shownId() !== id) {
    errandName.textContent = ''
    emptyElement(place)
    place.append(newSpinner())
  }

  const show = () => {
    coming = undefined
    emptyElement(place)
    place.append(screen)
  }
  const fail = () => {
    if (coming !== screen) return
    expectScreen(undefined)
    // A former errand stays, and the failure stands below it.
    if (!shownId()) emptyElement(place)
    setLoadFailure(place, () => showErrand(id, isForcedEdit))
  }
  const reload = (isMovedOn?: boolean) => {
    // Locked fields are locked again after a flow.
    if (isMovedOn === true) putRecord(buttons, 'forced_edit', false)
    showErrand(id, getRecord(buttons, 'forced_edit'))
  }

  const controller = new CommonErrands(card, documents)
  errandDataUtils.getErrandInfo(card).done(errand => {
    if (coming !== screen) return
    errandName.textContent = (errand as ListedErrand).name
    const getFields = controller.getUrls().errandTypeVisibleValueTypeOfPhaseTypeDataInfosGetFunction
    const fields = fetchList(getFields, errand.typeId, errand.currentPhaseTypeId, fieldsQuery(id, card))
    controller.initDocuments(errand, documents)
    controller.initButtons(buttons, undefined, errand, goBack, reload, () => {
      fields.done(list => {
        if (coming === screen) controller.loadErrandValues(errand, list, null, isForcedEdit, reload, show, fail)
      }, fail)
    })
  }, fail)
}

export default {
  title: 'An errand from its report to its end',
  show(body, { print }) {
    body.innerHTML = markup
    errandName = byId('errandName')
    body.firstElementChild!.insertAdjacentHTML('beforeend', viewerMarkup)
    // The host's own answer to the back button; a popup has its own.
    const backButtonFunction = () => {
      if (!body.querySelector('[data-role="popup"]')) goBack()
    }
    window.$ = { app: { backButtonFunction } }
    document.addEventListener('backbutton', backButtonFunction)
    bridge()?.onBackButton(() => document.dispatchEvent(new Event('backbutton')))
    loadPageContainer(() => {
      const container = byId('mainPageContainer')
      container.addEventListener('click', ({ target }) => {
        if ((target as Element).closest('#galleryImageViewerBackButton')) activatePage('pageErrand', undefined, true)
      })
      // The bar's one item stands for the list, and is the active one on every page.
      listen(container, 'activeItemTapped', goBack)
      listen(container, 'pageActivated', followPages)
      print('Choose an errand.')
      activatePage('errands')
    })
  },
} satisfies Example
