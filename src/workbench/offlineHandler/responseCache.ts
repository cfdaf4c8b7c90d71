/**
 * Caches the responses to read operations on the device. A response that was requested before a change was uploaded may
 * arrive after it, and lack the change. The cache therefore applies recently uploaded changes to such responses.
 */
import { encodeQuery } from '../../catalogue/query.ts'
import { framework } from '../../core/framework.ts'
import type { Id } from '../../core/ids.ts'
import { offline } from '../../offline/offline.ts'
import { cbids } from '../../offline/operations/cbids.ts'
import { affectedCBIDs, applyChanges } from './applyChanges.ts'
import type { Change } from './change.ts'
import { requestTimeouts } from './server.ts'
import type { Session } from './sharedQueue.ts'
import type { CachedResponse, ResponseStore } from './store.ts'

export interface ResponseCache {
  /** Gets a response from the server. Without a network or after a failure, returns the cached response, if any. */
  fetch(CBID: number, args: unknown): Promise<unknown>
  /**
   * Caches a response that the page has got from the server itself. Returns it with the recent changes that it lacks.
   */
  add(CBID: number, args: unknown, response: unknown, requestedAt: number): unknown
  /**
   * Applies a change to the cached responses. Call this after the upload, but before the change is deleted from the
   * queue: only changes in the queue are applied when a cached response is read.
   */
  addUploadedChange(change: Change, serverPictureId?: Id): Promise<void>
  /** Requests some of the oldest cached responses again. Calls during a refresh wait for its end. */
  refresh(): Promise<void>
}

/** Responses older than this many milliseconds are requested again in the background. */
const maxAge = 5 * 60_000
const maxResponsesPerRefresh = 10
const neverRefreshedCBIDs = [cbids.thumbnail, cbids.pictureFile, cbids.buildingModel, cbids.floorModel]

export function createResponseCache(openSession: () => Promise<Session>): ResponseCache {
  let recentUploads: { change: Change; uploadedAt: number }[] = []
  let pendingRefresh: Promise<void> | undefined

  /** Applies the changes that were uploaded after the request for this response had been sent. */
  function applyLaterUploads(CBID: number, args: unknown, response: unknown, requestedAt: number): unknown {
    const laterUploads = recentUploads.filter(({ uploadedAt }) => uploadedAt >= requestedAt)
    const changes = laterUploads.map(({ change }) => change)
    return applyChanges(CBID, args, response, changes)
  }

  /** Caches a response with the changes that were uploaded after the request, and returns it in this state. */
  async function cacheResponse(CBID: number, args: unknown, response: unknown, requestedAt: number): Promise<unknown> {
    const { store } = await openSession()
    const completeResponse = applyLaterUploads(CBID, args, response, requestedAt)
    const cachedResponse = { CBID, args, response: completeResponse, requestedAt: Date.now() }
    await store.putResponse(cacheKeyOf(CBID, args), cachedResponse).catch(warnNotCached)
    return completeResponse
  }

  async function fetchFromServer(CBID: number, args: unknown): Promise<unknown> {
    const { server } = await openSession()
    const requestedAt = performance.now()
    const response = await server.callOperation(CBID, args)
    return cacheResponse(CBID, args, response, requestedAt)
  }

  async function readFromCache(CBID: number, args: unknown): Promise<unknown> {
    const { store } = await openSession()
    const cachedResponse = await store.getResponse(cacheKeyOf(CBID, args))
    return cachedResponse?.response
  }

  async function refreshOldestResponses(): Promise<void> {
    const { store } = await openSession()
    const oldResponses = await store.listResponsesOlderThan(maxAge)
    const refreshableResponses = oldResponses.filter(
      ({ key, CBID }) => isOfThisFramework(key) && !neverRefreshedCBIDs.includes(CBID),
    )
    for (const { key } of refreshableResponses.slice(0, maxResponsesPerRefresh)) {
      if (!offline.isOnline()) return
      await refreshResponse(key, store)
    }
  }

  async function refreshResponse(key: string, store: ResponseStore): Promise<void> {
    const { CBID, args } = (await store.getResponse(key))!
    try {
      await fetchFromServer(CBID, args)
    } catch {
      // The old response gets the current time, so that the next refresh requests others. It is read from the cache
      // again, because the page may have cached a newer one meanwhile.
      const cachedResponse = (await store.getResponse(key))!
      await store.putResponse(key, { ...cachedResponse, requestedAt: Date.now() })
    }
  }

  return {
    async fetch(CBID, args) {
      if (!offline.isOnline()) return readFromCache(CBID, args)
      return fetchFromServer(CBID, args).catch(() => readFromCache(CBID, args))
    },

    add(CBID, args, response, requestedAt) {
      // The caller may modify the originals before they are stored.
      const copy = structuredClone({ args, response })
      cacheResponse(CBID, copy.args, copy.response, requestedAt).catch(warnNotCached)
      return applyLaterUploads(CBID, args, response, requestedAt)
    },

    async addUploadedChange(change, serverPictureId) {
      const uploadedAt = performance.now()
      const uploadedChange = { ...change }
      if (serverPictureId !== undefined) uploadedChange.newPictureId = String(serverPictureId)
      // Changes are kept for the longest timeout of a request: responses that arrive later don't lack them.
      const expiryTime = uploadedAt - requestTimeouts.picture
      recentUploads = recentUploads.filter(upload => upload.uploadedAt > expiryTime)
      recentUploads.push({ change: uploadedChange, uploadedAt })
      const addChange = ({ CBID, args, response }: CachedResponse) =>
        applyChanges(CBID, args, response, [uploadedChange])
      // If the device is full, this must not fail: the change would remain in the queue, be uploaded again and again,
      // and block all others.
      await openSession()
        .then(({ store }) => store.updateResponses(affectedCBIDs, addChange))
        .catch(warnNotCached)
    },

    refresh() {
      pendingRefresh ??= refreshOldestResponses()
        .catch(failure => console.warn('The cached responses could not be refreshed.', failure))
        .finally(() => {
          pendingRefresh = undefined
        })
      return pendingRefresh
    },
  }
}

const warnNotCached = (failure: unknown) => console.warn('A response could not be cached.', failure)

/** Returns the same key whether ids are numbers or strings, and in whichever order the arguments are. */
function cacheKeyOf(CBID: number, args: unknown): string {
  const sortedArgs = Object.entries(args ?? {}).sort(([a], [b]) => (a < b ? -1 : 1))
  return `${framework.version} ${CBID} ${encodeQuery(Object.fromEntries(sortedArgs))}`
}

const isOfThisFramework = (key: string) => key.startsWith(`${framework.version} `)
