/** Brings new pictures to the server, each once: a connection can break after a picture was stored, time and again. */
import { framework } from '../../core/framework.ts'
import { type Id, sameId } from '../../core/ids.ts'
import { pictureAddress } from '../../core/pictureAddress.ts'
import { cbids } from '../operations/cbids.ts'
import { type Change, type FormEntries, fileNameOf, formOf, type NewChange } from './changes.ts'
import { bytesOf, dataAddressOf, Failure, type Server } from './server.ts'

interface Picture {
  id: Id
  name: string
}

/** The pictures of the same name that the owner has. */
export async function namesakesOf(change: NewChange, server: Server): Promise<Id[]> {
  const { CBID, args } = change
  const [owner, id] =
    CBID === cbids.uploadActivityPicture
      ? ['cleaningActivity', args['activityId']]
      : ['surveyInstanceObject', args['surveyInstanceObjectId']]
  const pictures = (await server.call([owner, 'galleryImageFiles', 'get'], id, undefined)) as Picture[] | undefined
  return (pictures ?? []).filter(({ name }) => name === fileNameOf(change)).map(picture => picture.id)
}

/** Answers the id that the server has given. The other changes' pictures may look the same, and stay. */
export async function sendPicture(change: Change, wasSent: boolean, others: Id[], server: Server): Promise<Id> {
  const [arrived] = wasSent ? await copiesOf(change, others, server) : []
  const id = arrived ?? (await sendNew(change, server))
  await removeCopies(change, [...others, id], server)
  return id
}

async function sendNew(change: Change, server: Server): Promise<Id> {
  const { CBID, args } = change
  const stored = (await server.ask(CBID, { ...args, formData: formOf(change) })) as Partial<Picture> | undefined
  if (stored?.id === undefined) throw new Failure(200, "The answer isn't the server's")
  return stored.id
}

/** Browsers send a request once more by themselves when the connection breaks before the answer. */
export async function removeCopies(change: Change, kept: Id[], server: Server): Promise<void> {
  for (const id of await copiesOf(change, kept, server)) {
    await server.ask(cbids.removePicture, { galleryImageFileId: id }).catch(unlessAnswered)
  }
}

/** What was stored of a change since its first try. Other people's pictures can have the same name. */
async function copiesOf(change: Change, others: Id[], server: Server): Promise<Id[]> {
  const known = [...change.namesakes!, ...others]
  const isNew = (id: Id) => !known.some(other => sameId(other, id))
  const found = (await namesakesOf(change, server)).filter(isNew)
  const content = found.length > 0 && (await contentOf(change))
  if (!content) return []
  const copies = []
  for (const id of found) {
    const stored = await server.ask(cbids.pictureFile, { galleryImageFileId: id }).catch(unlessAnswered)
    if (stored && pictureAddress(stored as string) === pictureAddress(content)) copies.push(id)
  }
  return copies
}

function unlessAnswered(failure: Failure): undefined {
  if (!failure.isAnswer) throw failure
}

/** As the server would send it. */
export async function contentOf({ args }: NewChange): Promise<string | undefined> {
  const file = (args['formData'] as FormEntries).map(([, value]) => value).find(value => value instanceof Blob)
  if (!file) return undefined
  return framework.atLeast('2.2') ? dataAddressOf(file) : bytesOf(file)
}
