/**
 * An errand that is loaded anew has a new card, made outside the document. People go on with the former one until the new
 * one can take its place: when nobody works on the former, and with all that was saved there.
 */
import type { ErrandDataInfo } from '../catalogue/records.ts'
import { deferred, type Result } from '../core/deferred.ts'
import type { FailedResponse } from '../core/refusals.ts'
import { bringHome } from './buttonsAhead.ts'
import { refresherOf } from './dependentFields.ts'
import { contentsOf } from './errandScreen.ts'
import { savesBegun } from './saving.ts'

/** The card that is to be replaced by this one, if there is one. */
export const formerOf = (card: HTMLElement, errand: ErrandDataInfo) =>
  card.isConnected ? undefined : contentsOf(errand).find(refresherOf)

/** The answer comes when the former card is not in use, and is newer than the last save. */
export function whenReplaceable<Value>(
  former: Element,
  ask: () => Result<Value, FailedResponse>,
): Result<Value, FailedResponse> {
  const { result, succeed, fail } = deferred<Value, FailedResponse>()
  const { whenQuiet } = refresherOf(former)!
  const begin = () => {
    const savesBefore = savesBegun
    const answer = ask()
    const end = () =>
      whenQuiet(() => {
        if (savesBegun === savesBefore) answer.done(succeed, fail)
        else begin()
      })
    answer.done(end, end)
  }
  begin()
  return result
}

/** Shows the new card. What had the focus may go with the former one, and its like stands on the new one. */
export function takeOver(card: HTMLElement, show: () => void): void {
  const focused = document.activeElement
  const tapped = bringHome(card)
  show()
  const isLost = document.activeElement === document.body
  if (isLost && focused?.id) document.getElementById(focused.id)?.focus({ preventScroll: true })
  tapped?.click()
}
