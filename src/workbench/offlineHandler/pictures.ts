/**
 * Uploads new pictures so that the server stores each of them once, even if the connection repeatedly breaks between
 * the upload and the response.
 */
import { framework } from '../../core/framework.ts'
import { type Id, sameId } from '../../core/ids.ts'
import { imageDataUrl } from '../../core/imageDataUrl.ts'
import { cbids } from '../../offline/operations/cbids.ts'
import { type Change, createFormData, type FormEntries, fileNameOf, type NewChange } from './changes.ts'
import { RequestError, type Server, toByteText, toDataUrl } from './server.ts'

interface PictureRecord {
  id: Id
  name: string
}

/** Returns the ids of all pictures on the server that have the same owner and the same name as the new picture. */
export async function findPicturesWithSameName(change: NewChange, server: Server): Promise<Id[]> {
  const { CBID, args } = change
  const [ownerType, ownerId] =
    CBID === cbids.uploadActivityPicture
      ? ['cleaningActivity', args['activityId']]
      : ['surveyInstanceObject', args['surveyInstanceObjectId']]
  const response = await server.callCatalogue([ownerType, 'galleryImageFiles', 'get'], ownerId, undefined)
  const pictures = (response as PictureRecord[] | undefined) ?? []
  return pictures.filter(({ name }) => name === fileNameOf(change)).map(({ id }) => id)
}

/**
 * Uploads a new picture, unless an earlier request has stored it already, and deletes duplicates. Returns its id on the
 * server. `otherPictureIds` are the pictures of other changes: they are never deleted, even if they look the same.
 */
export async function uploadPictureOnce(
  change: Change,
  wasSentBefore: boolean,
  otherPictureIds: Id[],
  server: Server,
): Promise<Id> {
  const [storedId] = wasSentBefore ? await findStoredCopies(change, otherPictureIds, server) : []
  const id = storedId ?? (await uploadPicture(change, server))
  // The browser may have repeated the upload by itself, because the connection broke before the response.
  await deleteStoredCopies(change, [...otherPictureIds, id], server)
  return id
}

async function uploadPicture(change: Change, server: Server): Promise<Id> {
  const { CBID, args } = change
  const response = await server.callOperation(CBID, { ...args, formData: createFormData(change) })
  const id = (response as Partial<PictureRecord> | undefined)?.id
  if (id === undefined) throw new RequestError(200, "The answer isn't the server's")
  return id
}

/** Deletes the copies of a new picture on the server, except those with the ids `keptIds`. */
export async function deleteStoredCopies(change: Change, keptIds: Id[], server: Server): Promise<void> {
  for (const id of await findStoredCopies(change, keptIds, server)) {
    await server.callOperation(cbids.removePicture, { galleryImageFileId: id }).catch(rethrowUnlessHandled)
  }
}

/**
 * Returns the ids of the pictures that the requests of this change have stored, except `ignoredIds`. Compares the
 * content too: other people may have uploaded pictures with the same name.
 */
async function findStoredCopies(change: Change, ignoredIds: Id[], server: Server): Promise<Id[]> {
  const knownIds = [...change.namesakes!, ...ignoredIds]
  const isNew = (id: Id) => !knownIds.some(knownId => sameId(knownId, id))
  const newIds = (await findPicturesWithSameName(change, server)).filter(isNew)
  const content = newIds.length > 0 && (await readPictureContent(change))
  if (!content) return []
  const copyIds = []
  for (const id of newIds) {
    const storedContent = await server
      .callOperation(cbids.pictureFile, { galleryImageFileId: id })
      .catch(rethrowUnlessHandled)
    if (storedContent && imageDataUrl(storedContent as string) === imageDataUrl(content)) copyIds.push(id)
  }
  return copyIds
}

/**
 * Ignores the failure if the server has dealt with the request. Otherwise the whole change must be tried again later.
 */
function rethrowUnlessHandled(failure: RequestError): undefined {
  if (!failure.wasHandledByServer) throw failure
}

/**
 * Returns the content of a new picture in the same format as the server: until framework 2.1 as bytes, then as data
 * URL.
 */
export async function readPictureContent({ args }: NewChange): Promise<string | undefined> {
  const file = (args['formData'] as FormEntries).map(([, value]) => value).find(value => value instanceof Blob)
  if (!file) return undefined
  return framework.atLeast('2.2') ? toDataUrl(file) : toByteText(file)
}
