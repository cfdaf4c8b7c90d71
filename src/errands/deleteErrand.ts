/** Deletes an errand after saving its last edits. */

import type { ErrandDataInfo } from '../catalogue/records.ts'
import { fetchContent } from '../catalogue/serverCalls.ts'
import { discardDraft, recordKeyOf } from '../components/forms/comments/drafts.ts'
import { discardUnsentPictures } from '../components/forms/pictures/unsentPicture.ts'
import { chainResult, type Result } from '../core/deferred.ts'
import { refTypes } from '../core/enums.ts'
import type { FailedResponse } from '../core/failedResponse.ts'
import { checkRecordIfFailed, nullIfNotFound } from '../core/lostResponses.ts'
import { picturesOwner } from './errandPictures.ts'
import { errandStateOf } from './errandState.ts'
import { type ErrandUrls, errandOperationsOf } from './errandUrls.ts'
import { saveAllEdits } from './saving.ts'

export function fetchErrandIfExists(errandId: number, urls: ErrandUrls): Result<ErrandDataInfo | null, FailedResponse> {
  const { getErrandInfo } = errandOperationsOf(urls)
  return nullIfNotFound(fetchContent(getErrandInfo, errandId, undefined))
}

/** Saves all edits of the errand, then calls `sendDeletion`. The errand is locked until the deletion has ended. */
export function deleteErrand(
  errandId: number,
  urls: ErrandUrls,
  sendDeletion: () => Result<unknown, FailedResponse>,
): Result<unknown, FailedResponse> {
  const errandState = errandStateOf(errandId)
  const response = chainResult(saveAllEdits(errandId), sendDeletion)
  const fetchErrand = () => fetchErrandIfExists(errandId, urls)
  const isDeleted = (errand: ErrandDataInfo | null) => errand === null
  const deletion = checkRecordIfFailed(response, fetchErrand, isDeleted)
  errandState.deletion = deletion
  errandState.lock()
  return deletion.done(
    () => {
      discardUnsentWork(errandId)
      errandState.markOutdated()
    },
    () => errandState.unlock(),
  )
}

/**
 * Discards the comments and pictures of a deleted errand that weren't sent. Otherwise, the browser would warn the user
 * of unsaved work when the page is closed.
 */
function discardUnsentWork(errandId: number): void {
  discardDraft(recordKeyOf({ entityType: refTypes.ERRAND, entityId: errandId }))
  discardUnsentPictures(picturesOwner(errandId))
}
