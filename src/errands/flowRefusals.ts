/** Shows the user why the server has refused to run a flow. */

import type { ErrandDataInfo } from '../catalogue/records.ts'
import { showErrorPopup } from '../components/overlays/errorPopup.ts'
import { findScrollableAncestor, scrollSmoothly } from '../components/scrolling.ts'
import { type FailedResponse, isFailedResponseMatchingBadEntityException } from '../core/failedResponse.ts'
import { locale } from '../core/locale.ts'
import { isShown } from '../core/siblings.ts'
import { cardAndDialogsOf } from './errandScreen.ts'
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
  const isRunFromDialog = closeDialog !== undefined
  const canOpenPopup = screenBehaviour().explainsRefusals && !isRunFromDialog
  if (reason && canOpenPopup) openRefusalPopup(reason)
}

/**
 * Marks the field that the server doesn't accept, and scrolls to it. If an open dialog hides the field, calls
 * `closeDialog` first.
 */
function markRefusedFields(errand: ErrandDataInfo, body: RefusalBody, closeDialog?: () => void): void {
  for (const field of findInErrand(errand, '.errandContentRow .error')) field.classList.remove('error')
  const refusedFields = findRefusedFields(errand, body)
  if (refusedFields.length === 0) {
    console.error(body)
    alert('Unkown error occured')
    return
  }
  for (const field of refusedFields) field.classList.add('error')
  const areHiddenByDialog = !refusedFields.some(isShown)
  if (areHiddenByDialog) closeDialog?.()
  scrollToFirstShown(refusedFields)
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

function openRefusalPopup(reason: RefusalReason): void {
  const texts = locale.msgMobileCommon.errand
  const message =
    reason === 'missingValue' ? texts.missingRequiredVariableErrorMessage : texts.illegalVariableValueErrorMessage
  showErrorPopup(message, texts.executeFlowActionErrorHeader)
}
