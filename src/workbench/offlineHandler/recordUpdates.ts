/**
 * Describes each change as an update of some fields of a record. Two changes to the same field can then be recognised,
 * so that an older value doesn't overwrite a newer one.
 */
import { type Id, sameId } from '../../core/ids.ts'
import { operationIds } from '../../offline/operations/operationIds.ts'
import type { Change, ServerRecord, WriteCall } from './change.ts'

/**
 * The types of records that changes update. `alternative` and `control` aren't records on the server, but states of a
 * survey object. They are separate types here, because each state has its own operations.
 */
export type RecordType = 'activity' | 'surveyObject' | 'alternative' | 'control' | 'qualityControl' | 'picture'

export interface RecordUpdate {
  recordType: RecordType
  recordId: Id | undefined
  fields: ServerRecord
}

/** Returns the update that a change makes. Undefined if the change creates or deletes a record instead. */
export function recordUpdateOf({ CBID: operationId, args }: WriteCall): RecordUpdate | undefined {
  const { activityId, surveyInstanceObjectId: objectId } = args
  const { cleaningActivity = {}, qualityControl = {}, galleryImageFile = {} } = args
  switch (operationId) {
    case operationIds.setActivityStatus:
      return { recordType: 'activity', recordId: activityId, fields: { statusId: args.statusId } }
    case operationIds.setSpecialDone:
      return { recordType: 'activity', recordId: activityId, fields: { specialDone: args.specialDone } }
    case operationIds.updateActivity:
      return { recordType: 'activity', recordId: cleaningActivity.id, fields: cleaningActivity }
    case operationIds.submitValues:
      return { recordType: 'surveyObject', recordId: objectId, fields: { valueData: args.submitData ?? null } }
    case operationIds.resetValues:
      return { recordType: 'surveyObject', recordId: objectId, fields: { valueData: null } }
    case operationIds.changeAlternativeObject:
      return { recordType: 'alternative', recordId: objectId, fields: { chosen: args } }
    case operationIds.controlSurveyObject:
      return { recordType: 'control', recordId: objectId, fields: { isControlled: true } }
    case operationIds.reopenSurveyObject:
      return { recordType: 'control', recordId: objectId, fields: { isControlled: false } }
    case operationIds.updateQualityControl:
      return { recordType: 'qualityControl', recordId: qualityControl.id, fields: qualityControl }
    case operationIds.updatePicture:
      return { recordType: 'picture', recordId: galleryImageFile.id, fields: galleryImageFile }
    default:
      return undefined
  }
}

/** Returns the names of the fields that both changes set in the same record. */
export function commonFieldNames(change: WriteCall, otherChange: WriteCall): string[] {
  const update = recordUpdateOf(change)
  const otherUpdate = recordUpdateOf(otherChange)
  if (!update || !otherUpdate) return []
  const isSameRecord = update.recordType === otherUpdate.recordType && sameId(update.recordId, otherUpdate.recordId)
  if (!isSameRecord) return []
  return Object.keys(update.fields).filter(name => name !== 'id' && name in otherUpdate.fields)
}

export function haveCommonFields(change: WriteCall, otherChange: WriteCall): boolean {
  return commonFieldNames(change, otherChange).length > 0
}

/** Whether the user has changed the same fields again since, so that this change would overwrite newer values. */
export function isOutdated(change: Change, queuedChanges: readonly Change[]): boolean {
  const isNewerChangeUploaded = change.newerChanges !== undefined
  const isNewerChangeQueued = queuedChanges.some(
    queuedChange => queuedChange.number > change.number && haveCommonFields(queuedChange, change),
  )
  return isNewerChangeUploaded || isNewerChangeQueued
}
