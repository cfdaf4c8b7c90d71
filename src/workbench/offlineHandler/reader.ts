/**
 * Runs read operations, with or without a network. The waiting changes are applied to all responses, so that users see
 * their own work before the server has it.
 */
import { imageDataUrl } from '../../core/imageDataUrl.ts'
import { cbids } from '../../offline/operations/cbids.ts'
import { pictureIdIn } from '../../offline/operations/pictureIds.ts'
import { applyWaitingChanges } from './applyChanges.ts'
import { type Change, isUnverified, type WriteArguments } from './change.ts'
import { createPictureRecord, readPictureContent, replaceTemporaryPictureId } from './newPictures.ts'
import type { ResponseCache } from './responseCache.ts'
import type { SharedQueue } from './sharedQueue.ts'

export interface Reader {
  /** Returns the response to a read operation. Undefined if neither the server nor the device has one. */
  read(CBID: number, args: unknown): Promise<unknown>
  /** Caches a response that the page has got from the server itself. Returns it with the changes that it lacks. */
  receive(CBID: number, args: unknown, response: unknown, requestedAt?: number): unknown
}

const addressCBIDs = [cbids.thumbnailAddress, cbids.pictureFileAddress]

export function createReader(queue: SharedQueue, responseCache: ResponseCache): Reader {
  async function read(CBID: number, originalArgs: unknown): Promise<unknown> {
    const args = (originalArgs ?? {}) as Record<string, unknown>
    if (CBID === cbids.thumbnailAddress) return readAsDataUrl(cbids.thumbnail, args)
    if (CBID === cbids.pictureFileAddress) return readAsDataUrl(cbids.pictureFile, args)
    if (CBID === cbids.activityGeneralInfo) return readActivityGeneralInfo(args)

    await queue.openSession()
    const newPicture = findNewPicture(args)
    if (newPicture) return readNewPicture(CBID, args, newPicture)
    // Some operations take a list of ids instead of a record.
    const { serverPictureIds } = queue.current()!
    const requestArgs = Array.isArray(originalArgs) ? originalArgs : replaceTemporaryPictureId(args, serverPictureIds)
    const response = await responseCache.fetch(CBID, requestArgs)
    // The queue may have changed during the request.
    const latestQueue = queue.current()!
    return applyWaitingChanges(CBID, requestArgs, response, latestQueue)
  }

  /** Returns a data URL, because the address of a picture on the server can't be used without a network. */
  async function readAsDataUrl(contentCBID: number, args: WriteArguments): Promise<string | undefined> {
    const content = await read(contentCBID, args)
    return content === undefined ? undefined : imageDataUrl(content as string)
  }

  /** Combines the responses to two operations, because the server has no operation for this. */
  async function readActivityGeneralInfo(args: Record<string, unknown>): Promise<unknown> {
    const { activityId, workspaceId, ...query } = args
    const [activity, workspace] = await Promise.all([
      read(cbids.activity, { ...query, activityId }),
      read(cbids.workspaceInfo, { ...query, workspaceId }),
    ])
    return activity && { ...activity, workspace }
  }

  /** Finds the upload of a picture that the server doesn't have yet. */
  function findNewPicture(args: WriteArguments): Change | undefined {
    const pictureId = pictureIdIn(args)
    if (pictureId === undefined) return undefined
    return queue.current()!.changes.find(change => change.newPictureId === pictureId && !isUnverified(change))
  }

  /** Returns the record of a new picture, or its content if the operation reads that. */
  function readNewPicture(CBID: number, args: unknown, pictureUpload: Change): unknown {
    if (CBID !== cbids.picture) return readPictureContent(pictureUpload)
    return applyWaitingChanges(CBID, args, createPictureRecord(pictureUpload), queue.current()!)
  }

  return {
    read: (CBID, args) =>
      read(CBID, args).catch(failure => console.warn('Neither the server nor the device has a response.', failure)),

    receive(CBID, args, response, requestedAt = performance.now()) {
      // The address of a picture on the server can't be used without a network, so it isn't cached.
      if (addressCBIDs.includes(CBID)) return response
      const cachedResponse = responseCache.add(CBID, args, response, requestedAt)
      const currentQueue = queue.current()
      return currentQueue ? applyWaitingChanges(CBID, args, cachedResponse, currentQueue) : cachedResponse
    },
  }
}
