/** What becomes of a whole errand: its flows may take it on, or delete it. */
import { askContent } from '../catalogue/ask.ts'
import { dataSources } from '../catalogue/dataSources.ts'
import { button as formButton } from '../components/forms/button.ts'
import { after, type Result } from '../core/deferred.ts'
import { orFoundMade, orNone } from '../core/lostAnswers.ts'
import type { FailedResponse } from '../core/refusals.ts'
import type { ErrandUrls } from './errandUrls.ts'
import { discarded, editsSaved } from './saving.ts'

/** The errand as the server has it now: null when it is gone. */
export const readAgain = (errandId: number, { errandDataInfoGetFunction }: ErrandUrls) =>
  orNone(askContent(errandDataInfoGetFunction ?? dataSources.errand.dataInfo.get, errandId, undefined))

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
): Result<unknown, FailedResponse> {
  discarded.add(errandId)
  const deletion = orFoundMade(
    after(editsSaved(), request),
    () => readAgain(errandId, urls),
    errand => errand === null,
  )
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
