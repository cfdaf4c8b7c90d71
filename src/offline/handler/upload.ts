/**
 * Hands the waiting changes to the server, the oldest first, each exactly once. The server knows no request by a number: a
 * change is marked before it is sent and leaves the queue with the server's answer, and one that is marked already is
 * sent in a way that does nothing twice.
 */
import { type Id, sameId } from '../../core/ids.ts'
import { cbids } from '../operations/cbids.ts'
import { type Change, isWaiting, type NewChange, pictureIn, verdictOn, withServerIds } from './changes.ts'
import { namesakesOf, removeCopies, sendPicture } from './pictures.ts'
import { Failure, type Server } from './server.ts'
import { isOlderBack, setsSame } from './values.ts'

export interface Queue {
  /** Waiting and refused ones. */
  changes: readonly Change[]
  unsettled: readonly Change[]
  /** The server's ids of pictures that were made here, by their first ones. */
  pictureIds: ReadonlyMap<string, Id>
}

export interface ChangeStore {
  read(): Promise<Queue>
  /** One that has a number gets its old place. */
  add(change: NewChange): Promise<void>
  /** Changes nothing when the change has been taken out. */
  replace(change: Change): Promise<void>
  /** The server has it. An unsettled one stays; the server's id of a picture is kept in the same step. */
  finish(change: Change, pictureId?: Id): Promise<void>
  remove(changes: readonly Change[]): Promise<void>
}

/** `next`: the queue may go on at once. */
export type Progress = 'next' | 'empty' | 'later' | 'signIn'

export async function sendNext(store: ChangeStore, server: Server): Promise<Progress> {
  const { changes, unsettled, pictureIds } = await store.read()
  const stored = changes.find(isWaiting)
  if (!stored) return 'empty'
  let change: Change = { ...stored, args: withServerIds(stored.args, pictureIds) }
  // Its picture stood before it in the queue, and isn't on the server.
  if (String(pictureIn(change.args)).includes('_')) {
    await store.replace({ ...stored, refusal: 'The picture itself is not on the server' })
    return 'next'
  }

  const wasSent = stored.isSent === true
  let request: NewChange | undefined
  let pictureId: Id | undefined
  try {
    if (!wasSent) {
      change = { ...change, isSent: true, ...(change.pictureId && { namesakes: await namesakesOf(change, server) }) }
      await store.replace(change)
    }
    if (change.pictureId) pictureId = await sendPicture(change, wasSent, [...pictureIds.values()], server)
    else {
      request = await requestFor(change, pictureIds, server)
      await server.ask(request.CBID, request.args)
    }
  } catch (failure) {
    if (!(failure instanceof Failure)) throw failure
    const progress = await judge(change, failure, wasSent, store, server)
    if (progress !== 'done') return progress
  }
  for (const other of [...changes, ...unsettled]) {
    if (other.number < change.number && setsSame(other, change)) await store.replace(withNewer(other, change))
  }
  // With all that the request has set, which may be more than the user did.
  await store.finish(wasSent ? { ...change, ...request, isUnsettled: true } : change, pictureId)
  return 'next'
}

/** An older change, refused or unsettled, knows what must stay if it still takes effect. */
function withNewer(older: Change, change: Change): Change {
  const others = older.newer?.filter(newer => !setsSame(newer, change)) ?? []
  return { ...older, newer: [...others, change] }
}

async function judge(sent: Change, failure: Failure, wasSent: boolean, store: ChangeStore, server: Server) {
  const verdict = verdictOn(sent, failure, wasSent)
  if (typeof verdict === 'object') {
    await store.replace({ ...sent, ...verdict })
    return 'next'
  }
  // A failure counts against the change only when the server is well otherwise.
  if (verdict === 'later' && failure.status !== 0 && (await isReachable(server))) {
    await store.replace({ ...sent, failures: (sent.failures ?? 0) + 1 })
  }
  return verdict
}

const isReachable = (server: Server) =>
  server.call(['ping']).then(
    () => true,
    () => false,
  )

/** Some records can only be sent whole: then with what the server knows of them. */
async function requestFor(
  { CBID, args }: NewChange,
  pictureIds: Queue['pictureIds'],
  server: Server,
): Promise<NewChange> {
  if (CBID === cbids.setSpecialDone) {
    const activity = await server.ask(cbids.activity, { activityId: args['activityId'] })
    return {
      CBID: cbids.updateActivity,
      args: { cleaningActivity: { ...(activity as object), specialDone: args['specialDone'] } },
    }
  }
  // The page has the record of a picture that was made here, which lacks what the server knows.
  if (CBID === cbids.updatePicture && [...pictureIds.values()].some(id => sameId(id, pictureIn(args)))) {
    const picture = await server.ask(cbids.picture, { galleryImageFileId: pictureIn(args) })
    return { CBID, args: { galleryImageFile: { ...(picture as object), ...(args['galleryImageFile'] as object) } } }
  }
  return { CBID, args }
}

/**
 * Settles the oldest unsettled change, once none of its tries can take effect any more. Only its own older value makes room
 * for the newer ones again: another person's stays.
 */
export async function settleNext(store: ChangeStore, server: Server): Promise<Progress> {
  const { unsettled, pictureIds } = await store.read()
  const [change] = unsettled
  if (!change) return 'empty'
  try {
    if (change.pictureId) await removeCopies(change, [...pictureIds.values()], server)
    for (const newer of change.newer ?? []) if (await isOlderBack(change, newer, server)) await store.add(newer)
  } catch (failure) {
    if (!(failure instanceof Failure)) throw failure
    if (!failure.isAnswer) return failure.status === 401 ? 'signIn' : 'later'
  }
  await store.remove([change])
  return 'next'
}
