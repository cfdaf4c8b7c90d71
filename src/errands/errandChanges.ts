/** Changes of a whole errand. The server may have made one although its answer was lost. */
import { askContent } from '../catalogue/ask.ts'
import { dataSources } from '../catalogue/dataSources.ts'
import type { ErrandDataInfo } from '../catalogue/records.ts'
import { button as formButton } from '../components/forms/button.ts'
import { after, deferred, type Result } from '../core/deferred.ts'
import type { FailedResponse } from '../core/refusals.ts'
import type { ErrandUrls } from './errandUrls.ts'
import { discarded, editsSaved } from './saving.ts'

/**
 * The outcome of a change: unless the server has refused it, a failure counts only when the errand, read again, is as it
 * was. `isMade` is given null for an errand that is gone.
 */
export function outcomeOf(
  change: Result<unknown, FailedResponse>,
  errandId: number,
  { errandDataInfoGetFunction = dataSources.errand.dataInfo.get }: ErrandUrls,
  isMade: (errand: ErrandDataInfo | null) => boolean,
): Result<void, FailedResponse> {
  const { result, succeed, fail } = deferred<void, FailedResponse>()
  change.done(
    () => succeed(),
    failed => {
      const end = (errand: ErrandDataInfo | null) => (isMade(errand) ? succeed() : fail(failed))
      // Where no answer came, there is no text either.
      if (failed.status === 400 && typeof failed.responseText === 'string') return fail(failed)
      askContent(errandDataInfoGetFunction, errandId, undefined).done(end, ({ status }) =>
        status === 404 ? end(null) : fail(failed),
      )
    },
  )
  return result
}

interface Deletion {
  errandId: number
  urls: ErrandUrls
  /** What shows the errand. */
  screen: HTMLElement
  button: HTMLElement
}

/**
 * Deletes an errand after its last edits. From then on its screen takes no more of them, and nobody hears of those that
 * come to nothing.
 */
export function deleteErrand(
  { errandId, urls, screen, button }: Deletion,
  request: () => Result<unknown, FailedResponse>,
): Result<void, FailedResponse> {
  discarded.add(errandId)
  const deletion = outcomeOf(after(editsSaved(), request), errandId, urls, errand => errand === null)
  const rest = (isResting: boolean) => {
    screen.inert = isResting
    formButton(button, 'disabled', isResting)
  }
  rest(true)
  return deletion.fail(() => {
    discarded.delete(errandId)
    rest(false)
  })
}
