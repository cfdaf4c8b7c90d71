/** Finds out which fields of which record a change sets, so that an older value doesn't overwrite a newer one. */
import { type Id, sameId } from '../../core/ids.ts'
import { cbids } from '../../offline/operations/cbids.ts'
import { type Change, type NewChange, pictureIdIn } from './changes.ts'
import type { Server } from './server.ts'

/** `alternative` and `control` are states of a survey object that are changed by operations of their own. */
export type RecordType = 'activity' | 'surveyObject' | 'alternative' | 'control' | 'qualityControl' | 'picture'
type Fields = Record<string, unknown>

interface ChangedFields {
  recordType: RecordType
  recordId: Id
  fields: Fields
}

/** Returns undefined if the change creates or deletes a record. */
export function changedFieldsOf({ CBID, args }: NewChange): ChangedFields | undefined {
  const { activityId, statusId, specialDone, surveyInstanceObjectId: objectId, submitData } = args
  const { cleaningActivity, qualityControl, galleryImageFile } = args as Record<string, Fields | undefined>
  const changedFields: Record<number, [RecordType, recordId: unknown, Fields | undefined]> = {
    [cbids.setActivityStatus]: ['activity', activityId, { statusId }],
    [cbids.updateActivity]: ['activity', cleaningActivity?.['id'], cleaningActivity],
    [cbids.setSpecialDone]: ['activity', activityId, { specialDone }],
    [cbids.submitValues]: ['surveyObject', objectId, { valueData: submitData ?? null }],
    [cbids.resetValues]: ['surveyObject', objectId, { valueData: null }],
    [cbids.changeAlternativeObject]: ['alternative', objectId, { chosen: args }],
    [cbids.controlSurveyObject]: ['control', objectId, { isControlled: true }],
    [cbids.reopenSurveyObject]: ['control', objectId, { isControlled: false }],
    [cbids.updateQualityControl]: ['qualityControl', qualityControl?.['id'], qualityControl],
    [cbids.updatePicture]: ['picture', pictureIdIn(args), galleryImageFile],
  }
  const [recordType, recordId, fields] = changedFields[CBID] ?? []
  return recordType && fields && { recordType, recordId: recordId as Id, fields }
}

/** Returns the names of the fields that both changes set in the same record. */
function commonFieldNames(change: NewChange, otherChange: NewChange): string[] {
  const [changed, otherChanged] = [changedFieldsOf(change), changedFieldsOf(otherChange)]
  if (!changed || changed.recordType !== otherChanged?.recordType) return []
  if (!sameId(changed.recordId, otherChanged.recordId)) return []
  return Object.keys(changed.fields).filter(name => name !== 'id' && name in otherChanged.fields)
}

export const haveCommonFields = (change: NewChange, otherChange: NewChange) =>
  commonFieldNames(change, otherChange).length > 0

/** Whether the user has changed the same fields again since. To send this change would overwrite the newer values. */
export const isOutdated = (change: Change, allChanges: readonly Change[]) =>
  change.newer !== undefined ||
  allChanges.some(other => other.number > change.number && haveCommonFields(other, change))

/** The operations that read a record of a type, with the names of their id arguments. */
const readOperations: Partial<Record<RecordType, [CBID: number, idName: string]>> = {
  activity: [cbids.activity, 'activityId'],
  surveyObject: [cbids.surveyObject, 'surveyInstanceObjectId'],
  picture: [cbids.picture, 'galleryImageFileId'],
}

/** Whether a field on the server has the older change's value again, although the newer change has set another one. */
export async function hasOverwritten(olderChange: NewChange, newerChange: NewChange, server: Server): Promise<boolean> {
  const { recordType, recordId, fields: olderFields } = changedFieldsOf(olderChange)!
  const [CBID, idName] = readOperations[recordType] ?? []
  if (!CBID) return false
  const storedFields = ((await server.callOperation(CBID, { [idName!]: recordId })) ?? {}) as Fields
  const newerFields = changedFieldsOf(newerChange)!.fields
  return commonFieldNames(olderChange, newerChange).some(
    name =>
      matchesStored(olderFields[name], storedFields[name]) && !matchesStored(newerFields[name], storedFields[name]),
  )
}

/** Whether the server's copy has the same value. The server may add fields to records, and store texts as numbers. */
function matchesStored(value: unknown, storedValue: unknown): boolean {
  if (typeof value !== 'object' || value === null) return String(storedValue ?? '') === String(value ?? '')
  return Object.entries(value).every(([name, fieldValue]) =>
    matchesStored(fieldValue, (storedValue as Fields | null | undefined)?.[name]),
  )
}
