/** Applies changes to the server's responses, so that users see their own changes before these are uploaded. */
import { type Id, sameId } from '../../core/ids.ts'
import { cbids } from '../../offline/operations/cbids.ts'
import { type Change, isWaiting, type ServerRecord } from './change.ts'
import { createPictureRecord, replaceTemporaryPictureId } from './newPictures.ts'
import { type RecordType, recordUpdateOf } from './recordUpdates.ts'
import type { Queue } from './store.ts'

/** A read operation whose response contains records that users can change. */
interface AffectedOperation {
  recordType: RecordType
  /** Set if the response is the list of all pictures of an activity or a survey object. */
  pictureOwner?: PictureOwner
}

interface PictureOwner {
  /** The name of the argument with the owner's id. */
  idName: 'activityId' | 'surveyInstanceObjectId'
  /** The number of the operation that uploads a picture. */
  uploadCBID: number
}

const activityOwner: PictureOwner = { idName: 'activityId', uploadCBID: cbids.uploadActivityPicture }
const surveyObjectOwner: PictureOwner = {
  idName: 'surveyInstanceObjectId',
  uploadCBID: cbids.uploadSurveyObjectPicture,
}

const affectedOperations: Record<number, AffectedOperation> = {
  [cbids.activityDataInfosOnFloor]: { recordType: 'activity' },
  [cbids.activityInfosOnFloor]: { recordType: 'activity' },
  [cbids.activityInWorkspace]: { recordType: 'activity' },
  [cbids.activity]: { recordType: 'activity' },
  [cbids.activityInfos]: { recordType: 'activity' },
  [cbids.activityPictures]: { recordType: 'picture', pictureOwner: activityOwner },
  [cbids.picture]: { recordType: 'picture' },
  [cbids.supplementObjects]: { recordType: 'surveyObject' },
  [cbids.surveyObjectPictures]: { recordType: 'picture', pictureOwner: surveyObjectOwner },
  [cbids.surveyObject]: { recordType: 'surveyObject' },
  [cbids.surveyObjectsOnFloor]: { recordType: 'surveyObject' },
}

export const affectedCBIDs = Object.keys(affectedOperations).map(Number)

/** Returns the response to a read operation with all waiting changes of the queue applied. */
export function applyWaitingChanges(CBID: number, args: unknown, response: unknown, queue: Queue): unknown {
  const waitingChanges = queue.changes.filter(isWaiting).map(change => ({
    ...change,
    args: replaceTemporaryPictureId(change.args, queue.serverPictureIds),
  }))
  return applyChanges(CBID, args, response, waitingChanges)
}

/** Returns the response to a read operation with the given changes applied. */
export function applyChanges(CBID: number, args: unknown, response: unknown, changes: readonly Change[]): unknown {
  const operation = affectedOperations[CBID]
  if (!operation) return response
  if (Array.isArray(response)) return applyToRecords(response, changes, operation, args)
  const hasResponse = response !== undefined && response !== null
  if (hasResponse) {
    const [record] = applyToRecords([response as ServerRecord], changes, operation, args)
    return record
  }
  // Without a response, a list of pictures still contains those that were added on this device.
  const newPictures = operation.pictureOwner ? applyToRecords([], changes, operation, args) : []
  return newPictures.length > 0 ? newPictures : response
}

function applyToRecords(
  records: ServerRecord[],
  changes: readonly Change[],
  operation: AffectedOperation,
  args: unknown,
): ServerRecord[] {
  let changedRecords = records
  for (const change of changes) changedRecords = applyChange(changedRecords, change, operation, args)
  return changedRecords
}

/**
 * Applies a change to the records in the response to a read operation. `readArgs` are the arguments of that operation.
 */
function applyChange(
  records: ServerRecord[],
  change: Change,
  { recordType, pictureOwner }: AffectedOperation,
  readArgs: unknown,
): ServerRecord[] {
  const addsPicture = pictureOwner !== undefined && isUploadFor(pictureOwner, readArgs, change)
  if (addsPicture) return addNewPicture(records, change)
  const removesPicture = recordType === 'picture' && change.CBID === cbids.removePicture
  if (removesPicture) return records.filter(({ id }) => !sameId(id, change.args.galleryImageFileId))
  const update = recordUpdateOf(change)
  if (update?.recordType !== recordType) return records
  return records.map(record => (sameId(record.id, update.recordId) ? { ...record, ...update.fields } : record))
}

/** Whether a change adds a picture to the record whose pictures are read with `readArgs`. */
function isUploadFor({ idName, uploadCBID }: PictureOwner, readArgs: unknown, { CBID, args }: Change): boolean {
  const ownerId = (readArgs as Record<string, Id | undefined>)[idName]
  return CBID === uploadCBID && sameId(args[idName], ownerId)
}

function addNewPicture(pictures: ServerRecord[], pictureUpload: Change): ServerRecord[] {
  // If the picture is already in the server's list, its record there has more fields than the one of this device.
  const isListed = pictures.some(({ id }) => sameId(id, pictureUpload.newPictureId))
  return isListed ? pictures : [...pictures, createPictureRecord(pictureUpload)]
}
