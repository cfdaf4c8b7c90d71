/**
 * Responds to read operations, with or without a network. The waiting changes are applied to all responses, so that
 * users see their own changes before these are uploaded.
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
  /** Returns the response to a read operation. Undefined if the server doesn't respond and no response is cached. */
  read(CBID: number, args: unknown): Promise<unknown>
  /** Caches a response that the page has got directly from the server. Returns it with the user's changes applied. */
  receive(CBID: number, args: unknown, response: unknown, requestedAt?: number): unknown
}

const urlCBIDs = [cbids.thumbnailUrl, cbids.pictureFileUrl]

export function createReader(queue: SharedQueue, responseCache: ResponseCache): Reader {
  async function read(CBID: number, args: Record<string, unknown>): Promise<unknown> {
    switch (CBID) {
      case cbids.thumbnailUrl:
        return readAsDataUrl(cbids.thumbnail, args)
      case cbids.pictureFileUrl:
        return readAsDataUrl(cbids.pictureFile, args)
      case cbids.activityGeneralInfo:
        return readActivityGeneralInfo(args)
      default:
        return readRecords(CBID, args)
    }
  }

  async function readRecords(CBID: number, args: Record<string, unknown>): Promise<unknown> {
    await queue.openSession()
    const newPicture = findNewPicture(args)
    if (newPicture) return readNewPicture(CBID, args, newPicture)
    const serverArgs = replaceTemporaryPictureId(args, queue.getSnapshot()!.serverPictureIds)
    const response = await responseCache.fetch(CBID, serverArgs)
    const latestQueue = queue.getSnapshot()!
    return applyWaitingChanges(CBID, serverArgs, response, latestQueue)
  }

  /** Returns the picture itself as a data URL, because its URL on the server can't be used without a network. */
  async function readAsDataUrl(contentCBID: number, args: Record<string, unknown>): Promise<string | undefined> {
    const content = await read(contentCBID, args)
    return content === undefined ? undefined : imageDataUrl(content as string)
  }

  /** Reads an activity together with its workspace. The server has only separate operations for the two. */
  async function readActivityGeneralInfo(args: Record<string, unknown>): Promise<unknown> {
    const { activityId, workspaceId, ...query } = args
    const [activity, workspace] = await Promise.all([
      read(cbids.activity, { ...query, activityId }),
      read(cbids.workspaceInfo, { ...query, workspaceId }),
    ])
    return activity && { ...activity, workspace }
  }

  /** If the operation reads a picture that the server doesn't have yet, returns the change that adds the picture. */
  function findNewPicture(args: WriteArguments): Change | undefined {
    const pictureId = pictureIdIn(args)
    if (pictureId === undefined) return undefined
    return queue.getSnapshot()!.changes.find(change => change.newPictureId === pictureId && !isUnverified(change))
  }

  /** Returns the record or the content of a new picture, depending on the operation. */
  function readNewPicture(CBID: number, args: unknown, pictureUpload: Change): unknown {
    if (CBID !== cbids.picture) return readPictureContent(pictureUpload)
    return applyWaitingChanges(CBID, args, createPictureRecord(pictureUpload), queue.getSnapshot()!)
  }

  return {
    read: (CBID, args) =>
      read(CBID, (args ?? {}) as Record<string, unknown>).catch(failure =>
        console.warn('Neither the server nor the device has a response.', failure),
      ),

    receive(CBID, args, response, requestedAt = performance.now()) {
      // The URL of a picture on the server can't be used without a network, so it isn't cached.
      if (urlCBIDs.includes(CBID)) return response
      const cachedResponse = responseCache.add(CBID, args, response, requestedAt)
      const currentQueue = queue.getSnapshot()
      return currentQueue ? applyWaitingChanges(CBID, args, cachedResponse, currentQueue) : cachedResponse
    },
  }
}
