/**
 * Uploads new pictures so that the server has each of them only once, even if the connection breaks before the response
 * and a picture must be uploaded again.
 */
import { type Id, sameId } from '../../core/ids.ts'
import { imageDataUrl } from '../../core/imageDataUrl.ts'
import { operationIds } from '../../offline/operations/operationIds.ts'
import type { NewChange } from './change.ts'
import { createFormData, fileNameOf, readPictureContent } from './newPictures.ts'
import { createForeignResponseError, type RequestError, type Server } from './server.ts'

interface PictureRecord {
  id: Id
  name: string
}

/**
 * Uploads a new picture and returns its id on the server. If an earlier request has already stored the picture, returns
 * the id of that copy instead. `otherPictureIds` are the pictures that other changes have uploaded. They don't count as
 * copies, even if they look the same.
 */
export async function uploadPictureOnce(
  pictureUpload: NewChange,
  wasSentBefore: boolean,
  otherPictureIds: Id[],
  server: Server,
): Promise<Id> {
  const earlierCopyIds = wasSentBefore ? await findCopiesOnServer(pictureUpload, otherPictureIds, server) : []
  const pictureId = earlierCopyIds[0] ?? (await uploadPicture(pictureUpload, server))
  // There can be further copies: browsers repeat an upload by themselves if the connection breaks before the response.
  await deleteCopiesOnServer(pictureUpload, [...otherPictureIds, pictureId], server)
  return pictureId
}

async function uploadPicture(pictureUpload: NewChange, server: Server): Promise<Id> {
  const args = { ...pictureUpload.args, formData: createFormData(pictureUpload) }
  const response = await server.callById(pictureUpload.CBID, args)
  const id = (response as Partial<PictureRecord> | undefined)?.id
  if (id === undefined) throw createForeignResponseError()
  return id
}

export async function deleteCopiesOnServer(pictureUpload: NewChange, keptIds: Id[], server: Server): Promise<void> {
  for (const galleryImageFileId of await findCopiesOnServer(pictureUpload, keptIds, server)) {
    await server.callById(operationIds.removePicture, { galleryImageFileId }).catch(ignoreIfProcessed)
  }
}

/**
 * Returns the ids of a new picture's copies on the server, except `otherPictureIds`. Also compares the contents,
 * because other people may have uploaded pictures with the same name.
 */
async function findCopiesOnServer(pictureUpload: NewChange, otherPictureIds: Id[], server: Server): Promise<Id[]> {
  const idsBeforeUpload = pictureUpload.sameNamePictureIds!
  const excludedIds = [...idsBeforeUpload, ...otherPictureIds]
  const copyIds: Id[] = []
  for (const pictureId of await findPicturesWithSameName(pictureUpload, server)) {
    const isOtherPicture = excludedIds.some(excludedId => sameId(excludedId, pictureId))
    if (!isOtherPicture && (await hasSameContent(pictureUpload, pictureId, server))) copyIds.push(pictureId)
  }
  return copyIds
}

/**
 * Returns the ids of the server's pictures that belong to the same object and have the same name as the new picture.
 */
export async function findPicturesWithSameName(pictureUpload: NewChange, server: Server): Promise<Id[]> {
  const { CBID: operationId, args } = pictureUpload
  const isOfActivity = operationId === operationIds.uploadActivityPicture
  const ownerType = isOfActivity ? 'cleaningActivity' : 'surveyInstanceObject'
  const ownerId = isOfActivity ? args.activityId : args.surveyInstanceObjectId
  const response = await server.callByPath([ownerType, 'galleryImageFiles', 'get'], ownerId, undefined)
  const pictures = (response as PictureRecord[] | undefined) ?? []
  const fileName = fileNameOf(pictureUpload)
  return pictures.filter(({ name }) => name === fileName).map(({ id }) => id)
}

/** Whether a picture on the server has the same content as a new one. */
async function hasSameContent(pictureUpload: NewChange, galleryImageFileId: Id, server: Server): Promise<boolean> {
  const newContent = await readPictureContent(pictureUpload)
  if (!newContent) return false
  const request = server.callById(operationIds.pictureFile, { galleryImageFileId })
  const serverContent = (await request.catch(ignoreIfProcessed)) as string | undefined
  return Boolean(serverContent) && imageDataUrl(serverContent!) === imageDataUrl(newContent)
}

/**
 * Ignores the error of a request that the server has processed. The picture may no longer exist, for example. All other
 * errors are thrown again, so that the whole upload is repeated later.
 */
function ignoreIfProcessed(failure: RequestError): undefined {
  if (!failure.wasProcessed) throw failure
}
