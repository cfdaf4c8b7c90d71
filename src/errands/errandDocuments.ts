/** Shows a button for each document of the errand's phase. The button opens the document on the device. */

import './errandButtons.css'
import { dataSources } from '../catalogue/dataSources.ts'
import type { ErrandDataInfo, ErrandDocument } from '../catalogue/records.ts'
import { fetchList } from '../catalogue/serverCalls.ts'
import { div, removeElement } from '../components/elements.ts'
import { newButton } from '../components/forms/button.ts'
import { newButtonGroup } from '../components/forms/buttonGroup.ts'
import { newLoadFailure } from '../components/loadFailure.ts'
import { openDocument } from '../components/overlays/openDocument.ts'
import { sameId } from '../core/ids.ts'
import documentPicture from './document.svg?inline'
import { translateLabel } from './labels.ts'
import { screenBehaviour } from './screenBehaviour.ts'

const groupClass = 'downloadLink_errandDocumentFile'

interface DocumentController {
  getDocumentContent(): HTMLElement | null | undefined
}

export function initDocuments<Self extends DocumentController>(
  this: Self,
  errand: ErrandDataInfo,
  containerArgument?: HTMLElement | null,
): Self {
  const usesArgument = screenBehaviour().documentContainerFrom === 'argument'
  const container = usesArgument ? containerArgument : this.getDocumentContent()
  if (container) loadDocuments(container, errand)
  return this
}

function loadDocuments(container: HTMLElement, errand: ErrandDataInfo): void {
  const placeholder = div(groupClass)
  container.append(placeholder)
  const load = () => {
    fetchList(dataSources.errand.errandDocument.get, errand.id, { phaseTypeId: errand.currentPhaseTypeId }).done(
      documents => {
        // If the placeholder was removed, `refreshDocuments` is already loading the documents again.
        const isOutdated = placeholder.parentNode !== container
        if (isOutdated) return
        placeholder.remove()
        for (const errandDocument of documents) addDocumentButton(container, errandDocument)
      },
      () => placeholder.append(newLoadFailure(load)),
    )
  }
  load()
}

function addDocumentButton(container: HTMLElement, { documentFileId, name }: ErrandDocument): void {
  const group = newButtonGroup(container, { styleClass: `flowButtonGroup ${groupClass}` })
  newButton(group, {
    id: `errandDocumentFileId_${documentFileId}`,
    label: translateLabel(name),
    styleClass: 'flowButton errandDocumentFile quiet',
    iconUrl: documentPicture,
    iconPosition: 'right',
    onClick: () => openDocument(documentFileId, name, translateLabel(name)),
  })
}

/** Loads the documents on the errand page again, if that page shows the given errand. */
export function refreshDocuments(errand: ErrandDataInfo): void {
  const errandPage = document.getElementById('pageErrand')
  if (!errandPage || !sameId(findErrandIdOn(errandPage), errand.id)) return
  for (const documentContent of errandPage.querySelectorAll<HTMLElement>('.documentContent')) {
    for (const oldGroup of documentContent.querySelectorAll(`.${groupClass}`)) removeElement(oldGroup)
    initDocuments.call({ getDocumentContent: () => documentContent }, errand, documentContent)
  }
}

function findErrandIdOn(errandPage: HTMLElement): string | null | undefined {
  const cards = [...errandPage.querySelectorAll('#errandGrid [data-errandid]')]
  // The page can also contain the card of an error report, which is shown in a popup. That card is skipped.
  const cardOfPage = cards.find(card => !card.closest('[data-role="popup"]'))
  return cardOfPage?.getAttribute('data-errandid')
}
