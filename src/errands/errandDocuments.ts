/** The documents that come with a phase of an errand: one button for each, which opens it on the device. */
import './errandButtons.css'
import { dataSources } from '../catalogue/dataSources.ts'
import type { ErrandDataInfo, ErrandDocument } from '../catalogue/records.ts'
import { fetchList } from '../catalogue/serverCalls.ts'
import { div, removeElement } from '../components/elements.ts'
import { newButton } from '../components/forms/button.ts'
import { newButtonGroup } from '../components/forms/buttonGroup.ts'
import { newLoadFailure } from '../components/loadFailure.ts'
import { openDocument } from '../components/overlays/openDocument.ts'
import { framework } from '../core/framework.ts'
import { sameId } from '../core/ids.ts'
import documentPicture from './document.svg?inline'
import { inLanguage } from './labels.ts'

const groupClass = 'downloadLink_errandDocumentFile'

interface Controller {
  getDocumentContent(): HTMLElement | null | undefined
}

/** Before framework 2.2 the documents stand in the controller's own place for them. */
export function initDocuments<Self extends Controller>(
  this: Self,
  { id, currentPhaseTypeId }: ErrandDataInfo,
  documentContent?: HTMLElement | null,
): Self {
  const container = framework.atLeast('2.2') ? documentContent : this.getDocumentContent()
  // Gone when the container was emptied: whoever did it draws the documents anew.
  const place = div(groupClass)
  container?.append(place)
  const load = () => {
    fetchList(dataSources.errand.errandDocument.get, id, { phaseTypeId: currentPhaseTypeId }).done(
      documents => {
        if (!container || place.parentNode !== container) return
        place.remove()
        for (const errandDocument of documents) addDocument(container, errandDocument)
      },
      () => place.append(newLoadFailure(load)),
    )
  }
  load()
  return this
}

function addDocument(container: HTMLElement, { documentFileId, name }: ErrandDocument): void {
  const group = newButtonGroup(container, { styleClass: `flowButtonGroup ${groupClass}` })
  newButton(group, {
    id: `errandDocumentFileId_${documentFileId}`,
    label: inLanguage(name),
    styleClass: 'flowButton errandDocumentFile quiet',
    iconUrl: documentPicture,
    iconPosition: 'right',
    onClick: () => openDocument(documentFileId, name, inLanguage(name)),
  })
}

/** Draws the documents of the errand's page anew, when it is this errand that the page shows. */
export function refreshDocuments(errand: ErrandDataInfo): void {
  const page = document.getElementById('pageErrand')
  // A popup with an errand of its own stands inside the page.
  const card = [...(page?.querySelectorAll('#errandGrid [data-errandid]') ?? [])].find(
    it => !it.closest('[data-role="popup"]'),
  )
  if (!sameId(card?.getAttribute('data-errandid'), errand.id)) return
  for (const area of page!.querySelectorAll<HTMLElement>('.documentContent')) {
    for (const former of area.querySelectorAll(`.${groupClass}`)) removeElement(former)
    initDocuments.call({ getDocumentContent: () => area }, errand, area)
  }
}
