/** The page of an errand, as a host app builds it: no page of the app has one. Errands 17 to 22 are the demo's. */
import './errandPage.example.css'
import '../components/forms/input.ts'
import '../components/forms/paddingBox.ts'
import { dataSources } from '../catalogue/dataSources.ts'
import type { ErrandDataInfo } from '../catalogue/records.ts'
import { div, emptyElement, newElement, removeElement } from '../components/elements.ts'
import { newCommentBox } from '../components/forms/comments/commentBox.ts'
import { exampleUsers } from '../components/forms/examplePage.ts'
import { activatePage } from '../components/frame/activatePage.ts'
import { loadPageContainer } from '../components/frame/loadPageContainer.ts'
import { createGridViewItem, createSimpleText } from '../components/lists/factories.ts'
import '../components/lists/gridView.ts'
import { gridViewBlock } from '../components/lists/gridViewBlock.ts'
import { gridViewItem } from '../components/lists/gridViewItem.ts'
import viewerMarkup from '../components/overlays/pageGalleryImageViewer.html?raw'
import { registerComponent } from '../core/component.ts'
import { listen } from '../core/events.ts'
import type { Example } from '../core/example.ts'
import { hooks } from '../core/hooks.ts'
import { getRecord, putRecord, removeRecord } from '../core/records.ts'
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
  dataSources.errands.dataInfos.get(undefined, answer => {
    const items = gridViewBlock(byId('errands'), 'getItemsContainer')!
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
  })
}

/** The comments name the errand that they lead to; from its pictures, people come back to the errand as they left it. */
function followPages({ detail }: CustomEvent<{ pageName: string }>): void {
  if (detail.pageName === 'errands') {
    byId('errandCard')?.remove()
    listErrands()
  }
  const wanted = Number(getRecord(byId('pageErrand'), 'errandId'))
  const shown = Number(byId('errandCard')?.getAttribute('data-errandid'))
  if (detail.pageName === 'pageErrand' && wanted !== shown) showErrand(wanted)
}

/**
 * A new card each time: the errand's records stay on a card for as long as it lives. While an errand is loaded anew, the
 * former card stays in sight, so that nothing jumps.
 */
function showErrand(id: number): void {
  const buttons = byId('errandButtons')
  const documents = document.querySelector<HTMLElement>('#pageErrand .documentContent')!
  const card = newElement('errandCard', {
    id: 'errandCard',
    'data-errandid': String(id),
    'data-errandroleid': errandRoleId,
  })
  const loading = div('busySign')
  const putCard = () => {
    const former = byId('errandCard')
    const focused = document.activeElement?.id
    if (former === card) return
    if (former) removeElement(former)
    buttons.before(card)
    if (focused) byId(focused)?.focus({ preventScroll: true })
  }
  if (byId('errandCard')?.getAttribute('data-errandid') !== String(id)) {
    card.append(loading)
    putCard()
  }

  const reload = (dontTriggerReadUpdate?: boolean) => {
    if (dontTriggerReadUpdate === true) removeRecord(buttons, 'forced_edit')
    showErrand(id)
  }
  const controller = new CommonErrands(card, documents)
  errandDataUtils.getErrandInfo(card).done(errand => {
    // Another errand was chosen meanwhile.
    if (Number(getRecord(byId('pageErrand'), 'errandId')) !== id) return
    byId('errandName').textContent = (errand as ListedErrand).name
    const fetchFields = controller.getUrls().errandTypeVisibleValueTypeOfPhaseTypeDataInfosGetFunction
    fetchFields(errand.typeId, errand.currentPhaseTypeId, fieldsQuery(id, card), fields => {
      loading.remove()
      const isForced = getRecord(buttons, 'forced_edit') === true
      controller.loadErrandValues(errand, fields, null, isForced, reload, putCard, putCard)
    })
    emptyElement(buttons)
    emptyElement(documents)
    controller.initButtons(buttons, undefined, errand, goBack, reload)
    controller.initDocuments(errand, documents)
  })
}

export default {
  title: 'An errand from its report to its end',
  show(body, { print }) {
    body.innerHTML = markup
    body.firstElementChild!.insertAdjacentHTML('beforeend', viewerMarkup)
    // The host's own answer to the back button; a popup has its own.
    const backButtonFunction = () => {
      if (!body.querySelector('[data-role="popup"]')) goBack()
    }
    Object.assign(hooks, { app: { backButtonFunction } })
    document.addEventListener('backbutton', backButtonFunction)
    bridge()?.onBackButton(() => document.dispatchEvent(new Event('backbutton')))
    loadPageContainer(() => {
      const container = byId('mainPageContainer')
      container.addEventListener('click', ({ target }) => {
        if ((target as Element).closest('#galleryImageViewerBackButton')) activatePage('pageErrand', undefined, true)
      })
      listen(container, 'pageActivated', followPages)
      print('Choose an errand.')
      activatePage('errands')
    })
  },
} satisfies Example
