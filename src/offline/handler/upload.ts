/**
 * Hands the waiting changes to the server, the oldest first, each exactly once. The server knows no request by a number: a
 * change is marked before it is sent and leaves the queue with the server's answer, and one that is marked already is
 * sent in a way that does nothing twice.
 */
import { type Id, sameId } from '../../core/ids.ts'
import {
  type Change,
  fileNameOf,
  formOf,
  isWaiting,
  type NewChange,
  pictureIn,
  verdictOn,
  withServerIds,
} from './changes.ts'
import { Failure, type Server } from './server.ts'

export interface Queue {
  changes: readonly Change[]
  /** The server's ids of pictures that were made here, by their first ones. */
  pictureIds: ReadonlyMap<string, Id>
}

export interface ChangeStore {
  read(): Promise<Queue>
  add(change: NewChange): Promise<void>
  /** Changes nothing when the change has been taken out. */
  replace(change: Change): Promise<void>
  /** Takes changes out, and keeps the server's id of a picture in the same step. */
  remove(changes: readonly Change[], pictureId?: Id): Promise<void>
}

/** `next`: the queue may go on at once. */
export type Progress = 'next' | 'empty' | 'later' | 'signIn'

export async function sendNext(store: ChangeStore, server: Server): Promise<Progress> {
  const { changes, pictureIds } = await store.read()
  const stored = changes.find(isWaiting)
  if (!stored) return 'empty'
  const change = { ...stored, args: withServerIds(stored.args, pictureIds) }
  // Its picture stood before it in the queue, and isn't on the server.
  if (String(pictureIn(change.args)).includes('_')) {
    await store.replace({ ...stored, refusal: 'The picture itself is not on the server' })
    return 'next'
  }

  const wasSent = stored.isSent === true
  const sent = { ...stored, isSent: true }
  await store.replace(sent)
  let pictureId: Id | undefined
  try {
    pictureId = await send(change, pictureIds, wasSent, server)
  } catch (failure) {
    if (!(failure instanceof Failure)) throw failure
    return settle(sent, failure, wasSent, store, server)
  }
  await store.remove([stored], pictureId)
  return 'next'
}

async function settle(sent: Change, failure: Failure, wasSent: boolean, store: ChangeStore, server: Server) {
  const verdict = verdictOn(sent, failure, wasSent)
  if (verdict === 'done') await store.remove([sent])
  else if (typeof verdict === 'object') await store.replace({ ...sent, ...verdict })
  else {
    // A failure counts against the change only when the server is well otherwise.
    if (verdict === 'later' && failure.status !== 0 && (await isReachable(server))) {
      await store.replace({ ...sent, failures: (sent.failures ?? 0) + 1 })
    }
    return verdict
  }
  return 'next'
}

const isReachable = (server: Server) =>
  server.call(['ping']).then(
    () => true,
    () => false,
  )

/** Answers the id of a new picture. */
async function send(
  change: Change,
  pictureIds: Queue['pictureIds'],
  wasSent: boolean,
  server: Server,
): Promise<Id | undefined> {
  const { CBID, args } = change
  if (change.pictureId) return sendPicture(change, wasSent, server)
  if (CBID === 128) {
    const activity = await server.ask(110, { activityId: args['activityId'] })
    await server.ask(116, { cleaningActivity: { ...(activity as object), specialDone: args['specialDone'] } })
  } else if (CBID === 164 && [...pictureIds.values()].some(id => sameId(id, pictureIn(args)))) {
    // The page has the record of a picture that was made here, which lacks what the server knows.
    const picture = await server.ask(125, { galleryImageFileId: pictureIn(args) })
    await server.ask(164, { galleryImageFile: { ...(picture as object), ...(args['galleryImageFile'] as object) } })
  } else await server.ask(CBID, args)
  return undefined
}

interface Picture {
  id: Id
  name: string
}

async function sendPicture(change: Change, wasSent: boolean, server: Server): Promise<Id> {
  const { CBID, args } = change
  const [owner, ownerId] =
    CBID === 119 ? ['cleaningActivity', args['activityId']] : ['surveyInstanceObject', args['surveyInstanceObjectId']]
  const readNamesakes = async () => {
    const pictures = await server.call([owner, 'galleryImageFiles', 'get'], ownerId, undefined)
    return ((pictures ?? []) as Picture[]).filter(({ name }) => name === fileNameOf(change))
  }

  const before = await readNamesakes()
  if (wasSent && before[0]) return before[0].id
  const sent = (await server.ask(CBID, { ...args, formData: formOf(change) })) as Partial<Picture> | undefined
  if (sent?.id === undefined) throw new Failure(200, "The answer isn't the server's")
  // Where a connection breaks before the answer, browsers may send a request once more by themselves.
  try {
    const known = [...before.map(({ id }) => id), sent.id]
    const doubles = (await readNamesakes()).filter(({ id }) => !known.some(other => sameId(other, id)))
    for (const { id: galleryImageFileId } of doubles) await server.ask(120, { galleryImageFileId })
  } catch (failure) {
    console.warn('The picture may be on the server twice.', failure)
  }
  return sent.id
}
