/** Applies changes to the server's responses, so that users see their own changes before these are uploaded. */
import { type Id, sameId } from '../../core/ids.ts'
import { operationIds } from '../../offline/operations/operationIds.ts'
import { type Change, isWaiting, type ServerRecord } from './change.ts'
import { createPictureRecord, replaceTemporaryPictureId } from './newPictures.ts'
import { type RecordType, recordUpdateOf } from './recordUpdates.ts'
import type { Queue } from './store.ts'

/** A read operation whose response contains records that users can change. */
interface ReadOperation {
  recordType: RecordType
  /** Set if the response is the list of all pictures of an activity or a survey object. */
  pictureOwner?: PictureOwner
}

interface PictureOwner {
  /** The name of the argument with the owner's id. */
  idName: 'activityId' | 'surveyInstanceObjectId'
  uploadOperationId: number
}

const activityOwner: PictureOwner = { idName: 'activityId', uploadOperationId: operationIds.uploadActivityPicture }
const surveyObjectOwner: PictureOwner = {
  idName: 'surveyInstanceObjectId',
  uploadOperationId: operationIds.uploadSurveyObjectPicture,
}

interface ReadCall extends ReadOperation {
  args: unknown
}

const operationsWithEditableRecords: Record<number, ReadOperation> = {
  [operationIds.activityDataInfosOnFloor]: { recordType: 'activity' },
  [operationIds.activityInfosOnFloor]: { recordType: 'activity' },
  [operationIds.activityInWorkspace]: { recordType: 'activity' },
  [operationIds.activity]: { recordType: 'activity' },
  [operationIds.activityInfos]: { recordType: 'activity' },
  [operationIds.activityPictures]: { recordType: 'picture', pictureOwner: activityOwner },
  [operationIds.picture]: { recordType: 'picture' },
  [operationIds.supplementObjects]: { recordType: 'surveyObject' },
  [operationIds.surveyObjectPictures]: { recordType: 'picture', pictureOwner: surveyObjectOwner },
  [operationIds.surveyObject]: { recordType: 'surveyObject' },
  [operationIds.surveyObjectsOnFloor]: { recordType: 'surveyObject' },
}

export const operationIdsWithEditableRecords = Object.keys(operationsWithEditableRecords).map(Number)

/** Returns the response to a read operation with all waiting changes of the queue applied. */
export function applyWaitingChanges(operationId: number, args: unknown, response: unknown, queue: Queue): unknown {
  const waitingChanges = queue.changes.filter(isWaiting).map(change => ({
    ...change,
    args: replaceTemporaryPictureId(change.args, queue.serverPictureIds),
  }))
  return applyChanges(operationId, args, response, waitingChanges)
}

/** Returns the response to a read operation with the given changes applied. */
export function applyChanges(
  operationId: number,
  args: unknown,
  response: unknown,
  changes: readonly Change[],
): unknown {
  const operation = operationsWithEditableRecords[operationId]
  if (!operation) return response
  const readCall: ReadCall = { ...operation, args }
  if (Array.isArray(response)) return applyToRecords(response, changes, readCall)
  const isResponseMissing = response === undefined || response === null
  if (isResponseMissing) {
    // Without a response, a list of pictures still contains those that were added on this device.
    const picturesAddedHere = applyToRecords([], changes, readCall)
    return picturesAddedHere.length > 0 ? picturesAddedHere : response
  }
  const [changedRecord] = applyToRecords([response as ServerRecord], changes, readCall)
  return changedRecord
}

function applyToRecords(records: ServerRecord[], changes: readonly Change[], readCall: ReadCall): ServerRecord[] {
  let changedRecords = records
  for (const change of changes) changedRecords = applyChange(changedRecords, change, readCall)
  return changedRecords
}

function applyChange(records: ServerRecord[], change: Change, readCall: ReadCall): ServerRecord[] {
  if (addsPictureToResponse(change, readCall)) return addNewPicture(records, change)
  const { recordType } = readCall
  const removesPicture = recordType === 'picture' && change.CBID === operationIds.removePicture
  if (removesPicture) return records.filter(({ id }) => !sameId(id, change.args.galleryImageFileId))
  const update = recordUpdateOf(change)
  if (update?.recordType !== recordType) return records
  return records.map(record => (sameId(record.id, update.recordId) ? { ...record, ...update.fields } : record))
}

/** Whether a change adds a picture to the activity or survey object whose pictures the call reads. */
function addsPictureToResponse(change: Change, { pictureOwner, args: readArgs }: ReadCall): boolean {
  if (!pictureOwner) return false
  const { idName, uploadOperationId } = pictureOwner
  const ownerId = (readArgs as Record<string, Id | undefined>)[idName]
  return change.CBID === uploadOperationId && sameId(change.args[idName], ownerId)
}

function addNewPicture(pictures: ServerRecord[], pictureUpload: Change): ServerRecord[] {
  // If the picture is already in the server's list, its record there has more fields than the one of this device.
  const isListed = pictures.some(({ id }) => sameId(id, pictureUpload.newPictureId))
  return isListed ? pictures : [...pictures, createPictureRecord(pictureUpload)]
}
