/**
 * Runs read operations, with or without a network. Responses are cached on the device, and the user's changes are
 * applied to them if the server didn't have these changes yet when it responded.
 */
import { encodeQuery } from '../../catalogue/query.ts'
import { framework } from '../../core/framework.ts'
import type { Id } from '../../core/ids.ts'
import { imageDataUrl } from '../../core/imageDataUrl.ts'
import { offline } from '../../offline/offline.ts'
import { cbids } from '../../offline/operations/cbids.ts'
import { type Change, createPictureRecord, pictureIdIn, withServerPictureId } from './changes.ts'
import { readPictureContent } from './pictures.ts'
import { requestTimeouts, type Server } from './server.ts'
import type { Store } from './store.ts'
import type { Queue } from './upload.ts'
import { affectedCBIDs, applyChanges } from './waitingChanges.ts'

/** The signed-in user's database and server. */
export interface Session {
  store: Store
  server: Server
}

/** Responses older than this many milliseconds are requested again in the background. */
const maxAge = 5 * 60_000
const maxRefreshesPerRun = 10
const { thumbnailAddress, pictureFileAddress, thumbnail, pictureFile } = cbids
const neverRefreshedCBIDs: readonly number[] = [thumbnail, pictureFile, cbids.buildingModel, cbids.floorModel]

/** `getQueue` must return the queue once `openSession` has succeeded. */
export function createResponseCache(openSession: () => Promise<Session>, getQueue: () => Queue | undefined) {
  /** Changes that the server got a short time ago. Responses to requests that were sent before may lack them. */
  let recentlySentChanges: { change: Change; sentAt: number }[] = []
  let pendingRefresh: Promise<void> | undefined

  /** Applies the changes that the server got after the request for this response had been sent. */
  function applySentChanges(CBID: number, args: unknown, response: unknown, requestedAt: number): unknown {
    const changes = recentlySentChanges.filter(({ sentAt }) => sentAt >= requestedAt).map(({ change }) => change)
    return applyChanges(CBID, args, response, { changes, serverPictureIds: new Map() })
  }

  /** Returns the response as it was cached: with the changes that the server got after the request. */
  async function cacheResponse(
    store: Store,
    CBID: number,
    args: unknown,
    response: unknown,
    requestedAt: number,
  ): Promise<unknown> {
    const answer = applySentChanges(CBID, args, response, requestedAt)
    await store.putResponse(cacheKeyOf(CBID, args), { CBID, args, answer, askedAt: Date.now() }).catch(warnNotCached)
    return answer
  }

  async function fetchAndCache(CBID: number, args: unknown, { store, server }: Session): Promise<unknown> {
    const requestedAt = performance.now()
    return cacheResponse(store, CBID, args, await server.callOperation(CBID, args), requestedAt)
  }

  /** Gets the response from the server or, without a network or after a failure, from the cache. */
  function fetchOrReadCache(CBID: number, args: unknown, session: Session): Promise<unknown> {
    const readCache = async () => (await session.store.getResponse(cacheKeyOf(CBID, args)))?.answer
    return offline.isOnline() ? fetchAndCache(CBID, args, session).catch(readCache) : readCache()
  }

  async function read(CBID: number, originalArgs: unknown): Promise<unknown> {
    const args = (originalArgs ?? {}) as Record<string, unknown>
    if (CBID === thumbnailAddress) return readPictureAddress(thumbnail, args)
    if (CBID === pictureFileAddress) return readPictureAddress(pictureFile, args)
    if (CBID === cbids.activityGeneralInfo) return readActivityGeneralInfo(args)

    const session = await openSession()
    const { changes, serverPictureIds } = getQueue()!
    const newPicture = changes.find(({ pictureId }) => pictureId !== undefined && pictureId === pictureIdIn(args))
    if (newPicture && CBID !== cbids.picture) return readPictureContent(newPicture)
    // Some operations take a list of ids instead of a record.
    const requestArgs = Array.isArray(originalArgs) ? originalArgs : withServerPictureId(args, serverPictureIds)
    const response = newPicture ? createPictureRecord(newPicture) : await fetchOrReadCache(CBID, requestArgs, session)
    // The queue may have changed during the request, so `getQueue` is called again.
    return applyChanges(CBID, requestArgs, response, getQueue()!)
  }

  /** Returns a data URL, because the address of a picture on the server can't be used without a network. */
  async function readPictureAddress(contentCBID: number, args: Record<string, unknown>): Promise<string | undefined> {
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

  /** Requests the oldest responses again that this framework version has cached. */
  async function refreshOldestResponses(): Promise<void> {
    const session = await openSession()
    const { store } = session
    const oldResponses = (await store.listResponsesOlderThan(maxAge)).filter(
      ({ key, CBID }) => key.startsWith(`${framework.version} `) && !neverRefreshedCBIDs.includes(CBID),
    )
    for (const { key } of oldResponses.slice(0, maxRefreshesPerRun)) {
      if (!offline.isOnline()) return
      const { CBID, args } = (await store.getResponse(key))!
      // After a failure, the response gets the current time, so that the next run refreshes others. It is read from the
      // cache again, because the page may have cached a newer one meanwhile.
      await fetchAndCache(CBID, args, session).catch(async () =>
        store.putResponse(key, { ...(await store.getResponse(key))!, askedAt: Date.now() }),
      )
    }
  }

  return {
    /** Returns the response to a read operation; undefined if neither the server nor the cache has one. */
    read: (CBID: number, args: unknown): Promise<unknown> =>
      read(CBID, args).catch(failure => console.warn('The device has no answer.', failure)),

    /**
     * Caches a response that the page has got from the server itself. Returns it with the changes that it lacks, for
     * the page's caller.
     */
    addResponse(CBID: number, args: unknown, response: unknown, requestedAt = performance.now()): unknown {
      // The address of a picture on the server can't be used without a network.
      if (CBID === thumbnailAddress || CBID === pictureFileAddress) return response
      // The caller may modify the originals before they are stored.
      const copy = structuredClone({ args, response })
      openSession()
        .then(({ store }) => cacheResponse(store, CBID, copy.args, copy.response, requestedAt))
        .catch(warnNotCached)
      const queue = getQueue()
      if (!queue) return response
      return applyChanges(CBID, args, applySentChanges(CBID, args, response, requestedAt), queue)
    },

    /**
     * Applies a change to the cached responses. Call this when the server has the change and before it leaves the
     * queue: from then on it is no longer applied when a response is read.
     */
    async addSentChange(change: Change, serverPictureId?: Id): Promise<void> {
      const sentChange = serverPictureId === undefined ? change : { ...change, pictureId: String(serverPictureId) }
      const sentAt = performance.now()
      // After the longest timeout, no response is expected that could lack an earlier change.
      const recentChanges = recentlySentChanges.filter(earlier => earlier.sentAt > sentAt - requestTimeouts.picture)
      recentlySentChanges = [...recentChanges, { change: sentChange, sentAt }]
      // Doesn't fail if the device is full. Otherwise the change would remain in the queue, be sent again and again,
      // and block all others.
      await openSession()
        .then(({ store }) =>
          store.updateResponses(affectedCBIDs, ({ CBID, args, answer }) =>
            applySentChanges(CBID, args, answer, sentAt),
          ),
        )
        .catch(warnNotCached)
    },

    /**
     * Requests some of the oldest cached responses again. While this is running, further calls wait for the same run.
     */
    refresh(): Promise<void> {
      pendingRefresh ??= refreshOldestResponses()
        .catch(failure => console.warn('What the device knows could not be renewed.', failure))
        .finally(() => {
          pendingRefresh = undefined
        })
      return pendingRefresh
    },
  }
}

const warnNotCached = (failure: unknown) => console.warn('An answer could not be kept.', failure)

/** Returns the same key whether ids are numbers or strings, and in whichever order the arguments are. */
function cacheKeyOf(CBID: number, args: unknown): string {
  const sortedArgs = Object.entries(args ?? {}).sort(([a], [b]) => (a < b ? -1 : 1))
  return `${framework.version} ${CBID} ${encodeQuery(Object.fromEntries(sortedArgs))}`
}
