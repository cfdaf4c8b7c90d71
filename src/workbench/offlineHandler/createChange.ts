/**
 * When a page saves something, the offline data handler doesn't wait for the server. It stores the change on the
 * device, and responds immediately. This file creates the stored change and the response.
 */
import { operationIds } from '../../offline/operations/operationIds.ts'
import type { NewChange, WriteArguments } from './change.ts'
import { createPictureRecord, createPictureUpload } from './newPictures.ts'

/** Creates a change that waits for upload. Copies the arguments, because the caller may modify them afterwards. */
export function createChange(operationId: number, originalArgs: unknown): NewChange {
  const { formData, ...otherArgs } = originalArgs as Record<string, unknown>
  const args: WriteArguments = structuredClone(otherArgs)
  if (formData instanceof FormData) return createPictureUpload(operationId, args, formData)
  return { CBID: operationId, args, state: 'waiting' }
}

/** Creates the response that the caller gets before the server has the change. It is like the server's response. */
export function createLocalResponse(change: NewChange): unknown {
  if (change.newPictureId) return createPictureRecord(change)
  const { cleaningActivity, qualityControl, galleryImageFile } = change.args
  switch (change.CBID) {
    case operationIds.updateActivity:
      return cleaningActivity
    case operationIds.updateQualityControl:
      return qualityControl
    case operationIds.updatePicture:
      return galleryImageFile
    default:
      return true
  }
}
