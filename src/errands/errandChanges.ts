/** What becomes of a whole errand: its flows may take it on, or delete it. */

import { dataSources } from '../catalogue/dataSources.ts'
import { fetchContent } from '../catalogue/serverCalls.ts'
import { discardDraft, recordKeyOf } from '../components/forms/comments/drafts.ts'
import { discardUnsentPictures } from '../components/forms/pictures/unsentPicture.ts'
import { chainResult, type Result } from '../core/deferred.ts'
import { refTypes } from '../core/enums.ts'
import type { FailedResponse } from '../core/failedResponse.ts'
import { nullIfNotFound, recheckIfFailed } from '../core/lostResponses.ts'
import { picturesOwner } from './errandPictures.ts'
import type { ErrandUrls } from './errandUrls.ts'
import { workOn } from './errandWork.ts'
import { editsSaved } from './saving.ts'

/** The errand as the server has it now: null when it is gone. */
export const readAgain = (errandId: number, { errandDataInfoGetFunction }: ErrandUrls) =>
  nullIfNotFound(fetchContent(errandDataInfoGetFunction ?? dataSources.errand.dataInfo.get, errandId, undefined))

/** Deletes an errand after its last edits. */
export function deleteErrand(
  errandId: number,
  urls: ErrandUrls,
  request: () => Result<unknown, FailedResponse>,
): Result<unknown, FailedResponse> {
  const work = workOn(errandId)
  const deletion = recheckIfFailed(
    chainResult(editsSaved(errandId), request),
    () => readAgain(errandId, urls),
    errand => errand === null,
  )
  work.deletion = deletion
  work.hold()
  return deletion.done(
    () => {
      // Nobody could find them any more, and they would hold the page.
      discardDraft(recordKeyOf({ entityType: refTypes.ERRAND, entityId: errandId }))
      discardUnsentPictures(picturesOwner(errandId))
      work.moveOn()
    },
    () => work.release(),
  )
}
