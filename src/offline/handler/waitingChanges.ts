/** Lays the changes that the server doesn't have yet over what it has told, so that users see their work at once. */
import { type Id, sameId } from '../../core/ids.ts'
import { cbids } from '../operations/cbids.ts'
import { type Change, isWaiting, pictureIn, pictureRecordOf, withServerIds } from './changes.ts'
import type { Queue } from './upload.ts'
import { type Kind, valuesIn } from './values.ts'

interface Entity {
  id?: Id
  [name: string]: unknown
}

/** What a change does to the entities that an operation answers: to one of them, or to their list. */
type Lay = (entities: Entity[], change: Change, owner: unknown) => Entity[]

const values =
  (kind: Kind): Lay =>
  (entities, change) => {
    const set = valuesIn(change)
    if (set?.kind !== kind) return entities
    return entities.map(entity => (sameId(entity.id, set.id) ? { ...entity, ...set.members } : entity))
  }

const activities = values('activity')
const surveyObjects = values('surveyObject')

const picture: Lay = (entities, change, owner) =>
  change.CBID === cbids.removePicture
    ? entities.filter(({ id }) => !sameId(id, pictureIn(change.args)))
    : values('picture')(entities, change, owner)

/** The owner's new pictures stand in the list too. */
const picturesOf =
  (uploadCBID: number, ownerName: string): Lay =>
  (entities, change, owner) => {
    if (change.CBID !== uploadCBID || !sameId(change.args[ownerName] as Id, owner as Id)) {
      return picture(entities, change, owner)
    }
    // The server may know it already, and more of it.
    return entities.some(({ id }) => sameId(id, change.pictureId)) ? entities : [...entities, pictureRecordOf(change)]
  }

/** By the operations whose answers they are laid over, each with the name of the id that it asks with. */
const lays: Record<number, { lay: Lay; owner?: string }> = {
  [cbids.activityDataInfosOnFloor]: { lay: activities },
  [cbids.activityInfosOnFloor]: { lay: activities },
  [cbids.activityInWorkspace]: { lay: activities },
  [cbids.activity]: { lay: activities },
  [cbids.activityInfos]: { lay: activities },
  [cbids.activityPictures]: { lay: picturesOf(cbids.uploadActivityPicture, 'activityId'), owner: 'activityId' },
  [cbids.picture]: { lay: picture },
  [cbids.supplementObjects]: { lay: surveyObjects },
  [cbids.surveyObjectPictures]: {
    lay: picturesOf(cbids.uploadSurveyObjectPicture, 'surveyInstanceObjectId'),
    owner: 'surveyInstanceObjectId',
  },
  [cbids.surveyObject]: { lay: surveyObjects },
  [cbids.surveyObjectsOnFloor]: { lay: surveyObjects },
}

export const changingCBIDs = Object.keys(lays).map(Number)

export function withWaitingChanges(
  CBID: number,
  args: unknown,
  answer: unknown,
  queue: Pick<Queue, 'changes' | 'pictureIds'>,
): unknown {
  const found = lays[CBID]
  const isKnown = answer !== undefined && answer !== null
  // A list that was never read still has the pictures that were made here.
  if (!found || !(isKnown || found.owner)) return answer
  const owner = found.owner && (args as Record<string, unknown>)[found.owner]
  const entities = queue.changes
    .filter(isWaiting)
    .map(change => ({ ...change, args: withServerIds(change.args, queue.pictureIds) }))
    .reduce<Entity[]>((laid, change) => found.lay(laid, change, owner), isKnown ? ([answer].flat() as Entity[]) : [])
  if (!isKnown && entities.length === 0) return answer
  return found.owner || Array.isArray(answer) ? entities : entities[0]
}
