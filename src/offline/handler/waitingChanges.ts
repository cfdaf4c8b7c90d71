/** Lays the changes that the server doesn't have yet over what it has told, so that users see their work at once. */
import { type Id, sameId } from '../../core/ids.ts'
import { type Change, isWaiting, pictureIn, pictureRecordOf, withServerIds } from './changes.ts'
import type { Queue } from './upload.ts'

interface Entity {
  id?: Id
  [name: string]: unknown
}

/** What a change does to the entities that an operation answers: to one of them, or to their list. */
type Lay = (entities: Entity[], change: Change, owner: unknown) => Entity[]

const updated = (entities: Entity[], id: unknown, members: object) =>
  entities.map(entity => (sameId(entity.id, id as Id) ? { ...entity, ...members } : entity))

const activities: Lay = (entities, { CBID, args }) => {
  const { activityId, statusId, specialDone } = args
  const activity = args['cleaningActivity'] as Entity | undefined
  if (CBID === 114) return updated(entities, activityId, { statusId })
  if (CBID === 128) return updated(entities, activityId, { specialDone })
  return CBID === 116 ? updated(entities, activity?.id, activity!) : entities
}

const surveyObjects: Lay = (entities, { CBID, args }) => {
  const { surveyInstanceObjectId, submitData } = args
  if (CBID !== 134 && CBID !== 140) return entities
  return updated(entities, surveyInstanceObjectId, { valueData: submitData ?? null })
}

const picture: Lay = (entities, { CBID, args }) => {
  if (CBID === 120) return entities.filter(({ id }) => !sameId(id, pictureIn(args)))
  return CBID === 164 ? updated(entities, pictureIn(args), args['galleryImageFile'] as Entity) : entities
}

/** The owner's new pictures stand in the list too. */
const picturesOf =
  (uploadCBID: number, ownerName: string): Lay =>
  (entities, change, owner) =>
    change.CBID === uploadCBID && sameId(change.args[ownerName] as Id, owner as Id)
      ? [...entities.filter(({ id }) => !sameId(id, change.pictureId)), pictureRecordOf(change)]
      : picture(entities, change, owner)

/** By the operations whose answers they are laid over, each with the name of the id that it asks with. */
const lays: Record<number, { lay: Lay; owner?: string }> = {
  107: { lay: activities },
  108: { lay: activities },
  109: { lay: activities },
  110: { lay: activities },
  127: { lay: activities },
  118: { lay: picturesOf(119, 'activityId'), owner: 'activityId' },
  125: { lay: picture },
  133: { lay: surveyObjects },
  136: { lay: picturesOf(137, 'surveyInstanceObjectId'), owner: 'surveyInstanceObjectId' },
  139: { lay: surveyObjects },
  155: { lay: surveyObjects },
}

export const changingCBIDs = Object.keys(lays).map(Number)

export function withWaitingChanges(CBID: number, args: unknown, answer: unknown, queue: Queue): unknown {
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
