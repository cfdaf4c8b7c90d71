/** Shows the user why the server has refused to run a flow. */

import type { ErrandDataInfo } from '../catalogue/records.ts'
import { showErrorPopup } from '../components/overlays/errorPopup.ts'
import { findScrollableAncestor, scrollSmoothly } from '../components/scrolling.ts'
import { type FailedResponse, isFailedResponseMatchingBadEntityException } from '../core/failedResponse.ts'
import { locale } from '../core/locale.ts'
import { isShown } from '../core/siblings.ts'
import { contentsOf } from './errandScreen.ts'
import { screenForm } from './screenForm.ts'

interface RefusalBody {
  /** The value type of the field that the server doesn't accept. */
  referenceId?: number | string
  /** A question that the user has to confirm. */
  message?: string | null
}

/** Why the server has refused a flow. Other failures have no reason. */
type RefusalReason = 'missingValue' | 'illegalValue' | 'unconfirmed'

const errorTypes: Record<RefusalReason, string> = {
  missingValue: 'MISSING_REQUIRED_VARIABLE_VALUE',
  illegalValue: 'ILLEGAL_VARIABLE_VALUE',
  unconfirmed: 'UNCONFIRMED',
}

export function readRefusal(failed: FailedResponse): { reason: RefusalReason | undefined; body: RefusalBody } {
  const reasons = Object.keys(errorTypes) as RefusalReason[]
  const reason = reasons.find(reason =>
    isFailedResponseMatchingBadEntityException(failed, { errorType: errorTypes[reason] }),
  )
  return { reason, body: parseRefusalBody(failed.responseText) }
}

/** Returns an empty record if the response isn't JSON. */
function parseRefusalBody(responseText: string | undefined): RefusalBody {
  try {
    return JSON.parse(responseText ?? '') ?? {}
  } catch {
    return {}
  }
}

/**
 * Marks the field that the server doesn't accept, and scrolls to it. If the field is hidden, `closeDialog` is called
 * first, because the open dialog may hide it.
 */
export function signalError(errand: ErrandDataInfo, body: RefusalBody, closeDialog?: () => void): void {
  const findAll = (selector: string) =>
    contentsOf(errand).flatMap(content => [...content.querySelectorAll<HTMLElement>(selector)])
  for (const field of findAll('.errandContentRow .error')) field.classList.remove('error')

  const { referenceId } = body
  const refusedFields = referenceId == null ? [] : findAll(`[data-valuetypeid="${CSS.escape(String(referenceId))}"]`)
  if (refusedFields.length === 0) {
    console.error(body)
    alert('Unkown error occured')
    return
  }
  for (const field of refusedFields) field.classList.add('error')
  if (!refusedFields.some(isShown)) closeDialog?.()
  const row = refusedFields.find(isShown)?.closest('.errandContentRow')
  if (row) scrollToRow(row)
}

function scrollToRow(row: Element): void {
  const scroller = findScrollableAncestor(row)
  if (!scroller) return
  const distance = row.getBoundingClientRect().top - scroller.getBoundingClientRect().top
  scrollSmoothly(scroller, scroller.scrollTop + distance, screenForm().scrollTime)
}

export function openRefusalPopup(reason: 'missingValue' | 'illegalValue'): void {
  const texts = locale.msgMobileCommon.errand
  const message =
    reason === 'missingValue' ? texts.missingRequiredVariableErrorMessage : texts.illegalVariableValueErrorMessage
  showErrorPopup(message, texts.executeFlowActionErrorHeader)
}
