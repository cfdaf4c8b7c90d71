/** Creates the change for a call that the handler has received, and the response that the caller gets immediately. */
import { cbids } from '../../offline/operations/cbids.ts'
import type { NewChange, WriteArguments } from './change.ts'
import { createPictureRecord, createPictureUpload } from './newPictures.ts'

/** Creates a change that waits for upload. Copies the arguments, because the caller may modify them afterwards. */
export function createChange(CBID: number, originalArgs: unknown): NewChange {
  const { formData, ...otherArgs } = originalArgs as Record<string, unknown>
  const args: WriteArguments = structuredClone(otherArgs)
  if (formData instanceof FormData) return createPictureUpload(CBID, args, formData)
  return { CBID, args, state: 'waiting' }
}

/** Creates the response that the caller gets before the server has the change. It is like the server's response. */
export function createLocalResponse(change: NewChange): unknown {
  if (change.newPictureId) return createPictureRecord(change)
  const { cleaningActivity, qualityControl, galleryImageFile } = change.args
  switch (change.CBID) {
    case cbids.updateActivity:
      return cleaningActivity
    case cbids.updateQualityControl:
      return qualityControl
    case cbids.updatePicture:
      return galleryImageFile
    default:
      return true
  }
}
