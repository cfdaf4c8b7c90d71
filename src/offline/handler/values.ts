/** What changes set, by which an older value is told from a newer one. */
import { type Id, sameId } from '../../core/ids.ts'
import { cbids } from '../operations/cbids.ts'
import { type Change, type NewChange, pictureIn } from './changes.ts'
import type { Server } from './server.ts'

export type Kind = 'activity' | 'surveyObject' | 'alternative' | 'control' | 'qualityControl' | 'picture'
type Members = Record<string, unknown>

/** Members of one record. */
interface Values {
  kind: Kind
  id: Id
  members: Members
}

/** None where a change makes or removes something. */
export function valuesIn({ CBID, args }: NewChange): Values | undefined {
  const { activityId, statusId, specialDone, surveyInstanceObjectId: objectId, submitData } = args
  const { cleaningActivity, qualityControl, galleryImageFile } = args as Record<string, Members | undefined>
  const values: Record<number, [Kind, id: unknown, Members | undefined]> = {
    [cbids.setActivityStatus]: ['activity', activityId, { statusId }],
    [cbids.updateActivity]: ['activity', cleaningActivity?.['id'], cleaningActivity],
    [cbids.setSpecialDone]: ['activity', activityId, { specialDone }],
    [cbids.submitValues]: ['surveyObject', objectId, { valueData: submitData ?? null }],
    [cbids.resetValues]: ['surveyObject', objectId, { valueData: null }],
    [cbids.changeAlternativeObject]: ['alternative', objectId, { chosen: args }],
    [cbids.controlSurveyObject]: ['control', objectId, { isControlled: true }],
    [cbids.reopenSurveyObject]: ['control', objectId, { isControlled: false }],
    [cbids.updateQualityControl]: ['qualityControl', qualityControl?.['id'], qualityControl],
    [cbids.updatePicture]: ['picture', pictureIn(args), galleryImageFile],
  }
  const [kind, id, members] = values[CBID] ?? []
  return kind && members && { kind, id: id as Id, members }
}

/** The names of what two changes both set. */
function namesInBoth(one: NewChange, other: NewChange): string[] {
  const [first, second] = [valuesIn(one), valuesIn(other)]
  if (!first || first.kind !== second?.kind || !sameId(first.id, second.id)) return []
  return Object.keys(first.members).filter(name => name !== 'id' && name in second.members)
}

export const setsSame = (one: NewChange, other: NewChange) => namesInBoth(one, other).length > 0

/** Whether a later change of the user's has set the same: this one would put an older value over it. */
export const isOutdated = (change: Change, changes: readonly Change[]) =>
  change.newer !== undefined || changes.some(other => other.number > change.number && setsSame(other, change))

/** The operations that read these records, with the names of their ids. */
const readings: Partial<Record<Kind, [CBID: number, id: string]>> = {
  activity: [cbids.activity, 'activityId'],
  surveyObject: [cbids.surveyObject, 'surveyInstanceObjectId'],
  picture: [cbids.picture, 'galleryImageFileId'],
}

/** Whether the server has what the older change has set, and not what the newer one has set since. */
export async function isOlderBack(older: NewChange, newer: NewChange, server: Server): Promise<boolean> {
  const { kind, id, members } = valuesIn(older)!
  const [CBID, idName] = readings[kind] ?? []
  if (!CBID) return false
  const stored = ((await server.ask(CBID, { [idName!]: id })) ?? {}) as Members
  const set = valuesIn(newer)!.members
  return namesInBoth(older, newer).some(name => holds(stored[name], members[name]) && !holds(stored[name], set[name]))
}

/** Servers may add members of their own, and make a number of a text. */
function holds(stored: unknown, set: unknown): boolean {
  if (typeof set !== 'object' || set === null) return String(stored ?? '') === String(set ?? '')
  return Object.entries(set).every(([name, value]) => holds((stored as Members | null | undefined)?.[name], value))
}
