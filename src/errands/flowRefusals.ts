/** Shows the user why the server refuses a flow. */
import type { ErrandDataInfo } from '../catalogue/records.ts'
import { showErrorPopup } from '../components/overlays/errorPopup.ts'
import { findScrollableAncestor, scrollSmoothly } from '../components/scrolling.ts'
import { type FailedResponse, isFailedResponseMatchingBadEntityException } from '../core/failedResponse.ts'
import { locale } from '../core/locale.ts'
import { isShown } from '../core/siblings.ts'
import { contentsOf, screenForm } from './errandScreen.ts'

interface RefusalBody {
  /** The value type of the field that is to blame. */
  referenceId?: number | string
  /** The question to be confirmed. */
  message?: string | null
}

const errorTypes = {
  missing: 'MISSING_REQUIRED_VARIABLE_VALUE',
  illegal: 'ILLEGAL_VARIABLE_VALUE',
  unconfirmed: 'UNCONFIRMED',
}

export function readRefusal(failed: FailedResponse) {
  const kinds = Object.keys(errorTypes) as (keyof typeof errorTypes)[]
  const kind = kinds.find(it => isFailedResponseMatchingBadEntityException(failed, { errorType: errorTypes[it] }))
  let body: RefusalBody = {}
  try {
    body = JSON.parse(failed.responseText ?? '') ?? {}
  } catch {
    // Whatever came instead names no field.
  }
  return { kind, body }
}

/**
 * Marks the field that the server has refused, among those of the errand, and brings it into sight. What hides it can be
 * taken away before.
 */
export function signalError(errand: ErrandDataInfo, body: RefusalBody, uncover?: () => void): void {
  const find = (selector: string) => contentsOf(errand).flatMap(it => [...it.querySelectorAll<HTMLElement>(selector)])
  for (const field of find('.errandContentRow .error')) field.classList.remove('error')
  const { referenceId } = body
  const refused = referenceId == null ? [] : find(`[data-valuetypeid="${CSS.escape(String(referenceId))}"]`)
  if (refused.length === 0) {
    console.error(body)
    alert('Unkown error occured')
    return
  }
  for (const field of refused) field.classList.add('error')
  if (!refused.some(isShown)) uncover?.()
  const row = refused.find(isShown)?.closest('.errandContentRow')
  const scroller = row && findScrollableAncestor(row)
  if (!scroller) return
  const distance = row.getBoundingClientRect().top - scroller.getBoundingClientRect().top
  scrollSmoothly(scroller, scroller.scrollTop + distance, screenForm().scrollTime)
}

export function tellRefusal(kind: 'missing' | 'illegal'): void {
  const texts = locale.msgMobileCommon.errand
  const message =
    kind === 'missing' ? texts.missingRequiredVariableErrorMessage : texts.illegalVariableValueErrorMessage
  showErrorPopup(message, texts.executeFlowActionErrorHeader)
}
