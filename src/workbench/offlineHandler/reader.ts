/**
 * Responds to read operations, with or without a network. The waiting changes are applied to all responses, so that
 * users see their own changes before these are uploaded.
 */
import { imageDataUrl } from '../../core/imageDataUrl.ts'
import { operationIds } from '../../offline/operations/operationIds.ts'
import { pictureIdIn } from '../../offline/operations/pictureIds.ts'
import { applyWaitingChanges } from './applyChanges.ts'
import { type Change, isUnverified, type WriteArguments } from './change.ts'
import { createPictureRecord, readPictureContent, replaceTemporaryPictureId } from './newPictures.ts'
import type { ResponseCache } from './responseCache.ts'
import type { SharedQueue } from './sharedQueue.ts'

export interface Reader {
  /** Returns the response to a read operation. Undefined if the server doesn't respond and no response is cached. */
  read(operationId: number, args: unknown): Promise<unknown>
  /** Caches a response that the page has got directly from the server. Returns it with the user's changes applied. */
  receive(operationId: number, args: unknown, response: unknown, requestStart?: number): unknown
}

const urlOperationIds = [operationIds.thumbnailUrl, operationIds.pictureFileUrl]

export function createReader(queue: SharedQueue, responseCache: ResponseCache): Reader {
  async function read(operationId: number, args: Record<string, unknown>): Promise<unknown> {
    switch (operationId) {
      case operationIds.thumbnailUrl:
        return readAsDataUrl(operationIds.thumbnail, args)
      case operationIds.pictureFileUrl:
        return readAsDataUrl(operationIds.pictureFile, args)
      case operationIds.activityGeneralInfo:
        return readActivityGeneralInfo(args)
      default:
        return readRecords(operationId, args)
    }
  }

  async function readRecords(operationId: number, args: Record<string, unknown>): Promise<unknown> {
    await queue.openSession()
    const newPicture = findNewPicture(args)
    if (newPicture) return readNewPicture(operationId, args, newPicture)
    const serverArgs = replaceTemporaryPictureId(args, queue.getSnapshot()!.serverPictureIds)
    const response = await responseCache.fetch(operationId, serverArgs)
    const latestQueue = queue.getSnapshot()!
    return applyWaitingChanges(operationId, serverArgs, response, latestQueue)
  }

  /** Returns the picture itself as a data URL, because its URL on the server can't be used without a network. */
  async function readAsDataUrl(contentOperationId: number, args: Record<string, unknown>): Promise<string | undefined> {
    const content = await read(contentOperationId, args)
    return content === undefined ? undefined : imageDataUrl(content as string)
  }

  /** Reads an activity together with its workspace. The server has only separate operations for the two. */
  async function readActivityGeneralInfo(args: Record<string, unknown>): Promise<unknown> {
    const { activityId, workspaceId, ...query } = args
    const [activity, workspace] = await Promise.all([
      read(operationIds.activity, { ...query, activityId }),
      read(operationIds.workspaceInfo, { ...query, workspaceId }),
    ])
    return activity && { ...activity, workspace }
  }

  /** If the operation reads a picture that the server doesn't have yet, returns the change that adds the picture. */
  function findNewPicture(args: WriteArguments): Change | undefined {
    const pictureId = pictureIdIn(args)
    if (pictureId === undefined) return undefined
    return queue.getSnapshot()!.changes.find(change => change.newPictureId === pictureId && !isUnverified(change))
  }

  /** The server doesn't have this picture yet, so the response is created from the change that will upload it. */
  function readNewPicture(operationId: number, args: unknown, pictureUpload: Change): unknown {
    if (operationId !== operationIds.picture) return readPictureContent(pictureUpload)
    return applyWaitingChanges(operationId, args, createPictureRecord(pictureUpload), queue.getSnapshot()!)
  }

  return {
    read: (operationId, args) =>
      read(operationId, (args ?? {}) as Record<string, unknown>).catch(failure =>
        console.warn('Neither the server nor the device has a response.', failure),
      ),

    receive(operationId, args, response, requestStart = performance.now()) {
      // The URL of a picture on the server can't be used without a network, so it isn't cached.
      if (urlOperationIds.includes(operationId)) return response
      const cachedResponse = responseCache.add(operationId, args, response, requestStart)
      const currentQueue = queue.getSnapshot()
      return currentQueue ? applyWaitingChanges(operationId, args, cachedResponse, currentQueue) : cachedResponse
    },
  }
}
