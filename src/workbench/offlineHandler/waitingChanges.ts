/** Applies changes to the server's responses, so that users see their own work before the server has it. */
import { type Id, sameId } from '../../core/ids.ts'
import { cbids } from '../../offline/operations/cbids.ts'
import { changedFieldsOf, type RecordType } from './changedFields.ts'
import { type Change, createPictureRecord, isWaiting, pictureIdIn, withServerPictureId } from './changes.ts'
import type { Queue } from './upload.ts'

interface ServerRecord {
  id?: Id
  [fieldName: string]: unknown
}

/**
 * Returns the records of a response as they are after a change. For a list of pictures, `ownerId` is the id of the
 * record to which they belong.
 */
type ApplyChange = (records: ServerRecord[], change: Change, ownerId: unknown) => ServerRecord[]

const applyToRecordsOfType =
  (recordType: RecordType): ApplyChange =>
  (records, change) => {
    const changed = changedFieldsOf(change)
    if (changed?.recordType !== recordType) return records
    return records.map(record => (sameId(record.id, changed.recordId) ? { ...record, ...changed.fields } : record))
  }

const applyToActivities = applyToRecordsOfType('activity')
const applyToSurveyObjects = applyToRecordsOfType('surveyObject')
const applyUpdateToPictures = applyToRecordsOfType('picture')

const applyToPictures: ApplyChange = (pictures, change, ownerId) =>
  change.CBID === cbids.removePicture
    ? pictures.filter(({ id }) => !sameId(id, pictureIdIn(change.args)))
    : applyUpdateToPictures(pictures, change, ownerId)

/** For the list of all pictures of a record: also adds the new pictures. */
const applyToPictureList =
  (uploadCBID: number, ownerIdName: string): ApplyChange =>
  (pictures, change, ownerId) => {
    if (change.CBID !== uploadCBID || !sameId(change.args[ownerIdName] as Id, ownerId as Id)) {
      return applyToPictures(pictures, change, ownerId)
    }
    // If the server has the picture already, its record is more complete.
    const isListed = pictures.some(({ id }) => sameId(id, change.pictureId))
    return isListed ? pictures : [...pictures, createPictureRecord(change)]
  }

/**
 * The read operations whose responses contain records that users can change. For lists of pictures, `ownerIdName` is
 * the name of the argument with the owner's id.
 */
const affectedOperations: Record<number, { applyChange: ApplyChange; ownerIdName?: string }> = {
  [cbids.activityDataInfosOnFloor]: { applyChange: applyToActivities },
  [cbids.activityInfosOnFloor]: { applyChange: applyToActivities },
  [cbids.activityInWorkspace]: { applyChange: applyToActivities },
  [cbids.activity]: { applyChange: applyToActivities },
  [cbids.activityInfos]: { applyChange: applyToActivities },
  [cbids.activityPictures]: {
    applyChange: applyToPictureList(cbids.uploadActivityPicture, 'activityId'),
    ownerIdName: 'activityId',
  },
  [cbids.picture]: { applyChange: applyToPictures },
  [cbids.supplementObjects]: { applyChange: applyToSurveyObjects },
  [cbids.surveyObjectPictures]: {
    applyChange: applyToPictureList(cbids.uploadSurveyObjectPicture, 'surveyInstanceObjectId'),
    ownerIdName: 'surveyInstanceObjectId',
  },
  [cbids.surveyObject]: { applyChange: applyToSurveyObjects },
  [cbids.surveyObjectsOnFloor]: { applyChange: applyToSurveyObjects },
}

export const affectedCBIDs = Object.keys(affectedOperations).map(Number)

/** Returns the response to a read operation with all changes applied that the server hasn't refused. */
export function applyChanges(
  CBID: number,
  args: unknown,
  response: unknown,
  { changes, serverPictureIds }: Pick<Queue, 'changes' | 'serverPictureIds'>,
): unknown {
  const operation = affectedOperations[CBID]
  if (!operation) return response
  const { applyChange, ownerIdName } = operation
  const hasResponse = response !== undefined && response !== null
  // Without a response, a list of pictures still contains the new ones.
  if (!hasResponse && !ownerIdName) return response

  const ownerId = ownerIdName && (args as Record<string, unknown>)[ownerIdName]
  let records = hasResponse ? ([response].flat() as ServerRecord[]) : []
  for (const change of changes.filter(isWaiting)) {
    const changeWithServerId = { ...change, args: withServerPictureId(change.args, serverPictureIds) }
    records = applyChange(records, changeWithServerId, ownerId)
  }
  if (!hasResponse && records.length === 0) return response
  return ownerIdName || Array.isArray(response) ? records : records[0]
}
