/** Finds out which fields of which record a change sets, so that an older value doesn't overwrite a newer one. */
import { type Id, sameId } from '../../core/ids.ts'
import { cbids } from '../../offline/operations/cbids.ts'
import type { Change, ServerRecord, WriteCall } from './change.ts'

/** `alternative` and `control` aren't records, but states of a survey object that have separate operations. */
export type RecordType = 'activity' | 'surveyObject' | 'alternative' | 'control' | 'qualityControl' | 'picture'

export interface ChangedFields {
  recordType: RecordType
  recordId: Id | undefined
  fields: ServerRecord
}

/** Returns undefined if the change creates or deletes a record. */
export function changedFieldsOf({ CBID, args }: WriteCall): ChangedFields | undefined {
  const { activityId, surveyInstanceObjectId: objectId } = args
  const { cleaningActivity = {}, qualityControl = {}, galleryImageFile = {} } = args
  switch (CBID) {
    case cbids.setActivityStatus:
      return { recordType: 'activity', recordId: activityId, fields: { statusId: args.statusId } }
    case cbids.setSpecialDone:
      return { recordType: 'activity', recordId: activityId, fields: { specialDone: args.specialDone } }
    case cbids.updateActivity:
      return { recordType: 'activity', recordId: cleaningActivity.id, fields: cleaningActivity }
    case cbids.submitValues:
      return { recordType: 'surveyObject', recordId: objectId, fields: { valueData: args.submitData ?? null } }
    case cbids.resetValues:
      return { recordType: 'surveyObject', recordId: objectId, fields: { valueData: null } }
    case cbids.changeAlternativeObject:
      return { recordType: 'alternative', recordId: objectId, fields: { chosen: args } }
    case cbids.controlSurveyObject:
      return { recordType: 'control', recordId: objectId, fields: { isControlled: true } }
    case cbids.reopenSurveyObject:
      return { recordType: 'control', recordId: objectId, fields: { isControlled: false } }
    case cbids.updateQualityControl:
      return { recordType: 'qualityControl', recordId: qualityControl.id, fields: qualityControl }
    case cbids.updatePicture:
      return { recordType: 'picture', recordId: galleryImageFile.id, fields: galleryImageFile }
    default:
      return undefined
  }
}

/** Returns the names of the fields that both changes set in the same record. */
export function commonFieldNames(change: WriteCall, otherChange: WriteCall): string[] {
  const changed = changedFieldsOf(change)
  const otherChanged = changedFieldsOf(otherChange)
  if (!changed || !otherChanged) return []
  const isSameRecord = changed.recordType === otherChanged.recordType && sameId(changed.recordId, otherChanged.recordId)
  if (!isSameRecord) return []
  return Object.keys(changed.fields).filter(name => name !== 'id' && name in otherChanged.fields)
}

export function haveCommonFields(change: WriteCall, otherChange: WriteCall): boolean {
  return commonFieldNames(change, otherChange).length > 0
}

/** Whether the user has changed the same fields again, so that uploading the change would overwrite newer values. */
export function isOutdated(change: Change, allChanges: readonly Change[]): boolean {
  const hasUploadedSuccessor = change.newerChanges !== undefined
  const laterChanges = allChanges.filter(({ number }) => number > change.number)
  return hasUploadedSuccessor || laterChanges.some(laterChange => haveCommonFields(laterChange, change))
}
