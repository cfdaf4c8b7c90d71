/** Shows the user why a flow isn't run: the server has refused it, or a field has an invalid entry. */

import type { ErrandDataInfo } from '../catalogue/records.ts'
import { showErrorPopup } from '../components/overlays/errorPopup.ts'
import { findScrollableAncestor, scrollSmoothly } from '../components/scrolling.ts'
import { type FailedResponse, isFailedResponseMatchingBadEntityException } from '../core/failedResponse.ts'
import { locale } from '../core/locale.ts'
import { isShown } from '../core/siblings.ts'
import { cardAndDialogsOf, type ErrandScreen, isErrandOpen } from './errandScreen.ts'
import { screenBehaviour } from './screenBehaviour.ts'

interface RefusalBody {
  /** The `valueTypeId` of the field that the server doesn't accept. */
  referenceId?: number | string
  /** A question that the user has to confirm. */
  message?: string | null
}

/** The server's reasons for refusing a flow. Other failures, such as a lost response, have no reason. */
type RefusalReason = 'missingValue' | 'illegalValue' | 'unconfirmed'

const errorTypes: Record<RefusalReason, string> = {
  missingValue: 'MISSING_REQUIRED_VARIABLE_VALUE',
  illegalValue: 'ILLEGAL_VARIABLE_VALUE',
  unconfirmed: 'UNCONFIRMED',
}

interface Refusal {
  reason: RefusalReason | undefined
  body: RefusalBody
}

export function readRefusal(failed: FailedResponse): Refusal {
  const reasons = Object.keys(errorTypes) as RefusalReason[]
  const reason = reasons.find(reason =>
    isFailedResponseMatchingBadEntityException(failed, { errorType: errorTypes[reason] }),
  )
  return { reason, body: parseRefusalBody(failed.responseText) }
}

function parseRefusalBody(responseText: string | undefined): RefusalBody {
  try {
    return JSON.parse(responseText ?? '') ?? {}
  } catch {
    return {}
  }
}

/** Whether the refusal is neither a question to the user nor about a field on the errand's screen. */
export const isUnexplained = (errand: ErrandDataInfo, { reason, body }: Refusal) =>
  isErrandOpen(errand) && reason !== 'unconfirmed' && findRefusedFields(errand, body).length === 0

interface RefusedFlow {
  /** Closes the dialog from which the flow was run. Missing if the flow has no dialog. */
  closeDialog?(): void
}

/**
 * Marks the field that the server doesn't accept, and opens a popup with the reason. If the flow was run from a dialog,
 * there is no popup.
 */
export function explainRefusal(errand: ErrandDataInfo, { reason, body }: Refusal, { closeDialog }: RefusedFlow): void {
  markRefusedFields(errand, body, closeDialog)
  if (reason) openRefusalPopup(reason, closeDialog)
}

/**
 * If a field has an invalid entry, scrolls to it and explains that the flow isn't run. The server can't refuse the flow,
 * because invalid entries aren't sent. Returns whether there is an invalid entry.
 */
export function explainInvalidEntry({ errand, card }: ErrandScreen, { closeDialog }: RefusedFlow): boolean {
  const invalidFields = findInErrand(errand, '.errandContentRow:not([hidden]) [aria-invalid="true"]')
  // The card is hidden while a dialog is open over it.
  const fieldsOnScreen = invalidFields.filter(field => isShown(field) || card.contains(field))
  if (fieldsOnScreen.length === 0) return false
  showFields(fieldsOnScreen, closeDialog)
  openRefusalPopup('illegalValue', closeDialog)
  return true
}

/** Marks the field that the server doesn't accept, and shows it. */
function markRefusedFields(errand: ErrandDataInfo, body: RefusalBody, closeDialog?: () => void): void {
  const previouslyRefused = findInErrand(errand, '.errandContentRow .error:not([aria-invalid="true"])')
  for (const field of previouslyRefused) field.classList.remove('error')
  const refusedFields = findRefusedFields(errand, body)
  if (refusedFields.length === 0) {
    console.error(body)
    alert('Unkown error occured')
    return
  }
  for (const field of refusedFields) field.classList.add('error')
  showFields(refusedFields, closeDialog)
}

/** Scrolls to the first of the fields. If an open dialog hides all of them, calls `closeDialog` before. */
function showFields(fieldElements: HTMLElement[], closeDialog?: () => void): void {
  const areHiddenByDialog = !fieldElements.some(isShown)
  if (areHiddenByDialog) closeDialog?.()
  scrollToFirstShown(fieldElements)
}

/** Finds the field that the server names in its response. Both the card and a dialog can show this field. */
function findRefusedFields(errand: ErrandDataInfo, { referenceId }: RefusalBody): HTMLElement[] {
  if (referenceId == null) return []
  return findInErrand(errand, `[data-valuetypeid="${CSS.escape(String(referenceId))}"]`)
}

const findInErrand = (errand: ErrandDataInfo, selector: string) =>
  cardAndDialogsOf(errand).flatMap(container => [...container.querySelectorAll<HTMLElement>(selector)])

function scrollToFirstShown(fieldElements: HTMLElement[]): void {
  const row = fieldElements.find(isShown)?.closest('.errandContentRow')
  const scroller = row && findScrollableAncestor(row)
  if (!scroller) return
  const distance = row.getBoundingClientRect().top - scroller.getBoundingClientRect().top
  scrollSmoothly(scroller, scroller.scrollTop + distance, screenBehaviour().scrollTime)
}

function openRefusalPopup(reason: RefusalReason, closeDialog?: () => void): void {
  const isRunFromDialog = closeDialog !== undefined
  if (isRunFromDialog || !screenBehaviour().explainsRefusals) return
  const texts = locale.msgMobileCommon.errand
  const message =
    reason === 'missingValue' ? texts.missingRequiredVariableErrorMessage : texts.illegalVariableValueErrorMessage
  showErrorPopup(message, texts.executeFlowActionErrorHeader)
}
