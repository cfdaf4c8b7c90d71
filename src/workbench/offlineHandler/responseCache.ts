/**
 * Caches the responses to read operations on the device. If a change is uploaded while the server prepares a response,
 * the response may lack this change. The cache therefore applies recently uploaded changes to such responses.
 */
import { encodeQuery } from '../../catalogue/query.ts'
import { framework } from '../../core/framework.ts'
import type { Id } from '../../core/ids.ts'
import { offline } from '../../offline/offline.ts'
import { operationIds } from '../../offline/operations/operationIds.ts'
import { applyChanges, operationIdsWithEditableRecords } from './applyChanges.ts'
import type { Change } from './change.ts'
import { requestTimeouts } from './server.ts'
import type { Session } from './sharedQueue.ts'
import type { CachedResponse, ResponseStore } from './store.ts'

export interface ResponseCache {
  /** Returns the server's response. Without a network or after a failure, returns the cached response, if any. */
  fetch(operationId: number, args: unknown): Promise<unknown>
  /**
   * Caches and returns a response that the page has got directly from the server. If changes were uploaded after the
   * request, the response may lack them, so they are applied to it first. `requestStart` is the value of
   * `performance.now()` at the time of the request.
   */
  add(operationId: number, args: unknown, response: unknown, requestStart: number): unknown
  /**
   * Applies a change to the cached responses. Call this function after the upload, but before the change is deleted
   * from the queue. The change would otherwise be missing in the responses for a moment.
   */
  addUploadedChange(change: Change, serverPictureId?: Id): Promise<void>
  /** Requests some of the oldest cached responses again. If a refresh is already running, waits for its end instead. */
  refresh(): Promise<void>
}

/** Responses older than this many milliseconds are requested again in the background. */
const maxAge = 5 * 60_000
const maxResponsesPerRefresh = 10
const neverRefreshedOperationIds = [
  operationIds.thumbnail,
  operationIds.pictureFile,
  operationIds.buildingModel,
  operationIds.floorModel,
]

export function createResponseCache(openSession: () => Promise<Session>): ResponseCache {
  let recentUploads: { change: Change; uploadedAt: number }[] = []
  let pendingRefresh: Promise<void> | undefined

  /**
   * Remembers an uploaded change, because responses that were requested before the upload may lack it. After the
   * longest timeout of a request, no such response can arrive any more, and the change is removed from the list.
   */
  function addRecentUpload(change: Change): void {
    const uploadedAt = performance.now()
    const oldestPossibleRequest = uploadedAt - requestTimeouts.picture
    recentUploads = recentUploads.filter(upload => upload.uploadedAt > oldestPossibleRequest)
    recentUploads.push({ change, uploadedAt })
  }

  /** Returns the response with the changes that were uploaded after it had been requested. */
  function applyLaterUploads(operationId: number, args: unknown, response: unknown, requestStart: number): unknown {
    const laterUploads = recentUploads.filter(({ uploadedAt }) => uploadedAt >= requestStart)
    const changes = laterUploads.map(({ change }) => change)
    return applyChanges(operationId, args, response, changes)
  }

  /** Caches and returns the response with the changes that were uploaded after it had been requested. */
  async function cacheResponse(
    operationId: number,
    args: unknown,
    response: unknown,
    requestStart: number,
  ): Promise<unknown> {
    const { store } = await openSession()
    const latestResponse = applyLaterUploads(operationId, args, response, requestStart)
    const cachedResponse = { CBID: operationId, args, response: latestResponse, requestedAt: Date.now() }
    await store.putResponse(cacheKeyOf(operationId, args), cachedResponse).catch(warnNotCached)
    return latestResponse
  }

  async function fetchIntoCache(operationId: number, args: unknown): Promise<unknown> {
    const { server } = await openSession()
    const requestStart = performance.now()
    const response = await server.callById(operationId, args)
    return cacheResponse(operationId, args, response, requestStart)
  }

  async function readFromCache(operationId: number, args: unknown): Promise<unknown> {
    const { store } = await openSession()
    const cachedResponse = await store.getResponse(cacheKeyOf(operationId, args))
    return cachedResponse?.response
  }

  async function refreshOldestResponses(): Promise<void> {
    const { store } = await openSession()
    const outdatedResponses = await store.listOutdatedResponses(maxAge)
    const refreshableResponses = outdatedResponses.filter(
      ({ key, operationId }) => isOfThisFramework(key) && !neverRefreshedOperationIds.includes(operationId),
    )
    for (const { key } of refreshableResponses.slice(0, maxResponsesPerRefresh)) {
      if (!offline.isOnline()) return
      await refreshResponse(key, store)
    }
  }

  async function refreshResponse(key: string, store: ResponseStore): Promise<void> {
    const { CBID: operationId, args } = (await store.getResponse(key))!
    try {
      await fetchIntoCache(operationId, args)
    } catch {
      await postponeRefresh(key, store)
    }
  }

  /**
   * Gives a cached response the current time, so that the next refresh requests other responses first. Reads the
   * response from the cache again, because the page may have cached a newer one meanwhile.
   */
  async function postponeRefresh(key: string, store: ResponseStore): Promise<void> {
    const cachedResponse = (await store.getResponse(key))!
    await store.putResponse(key, { ...cachedResponse, requestedAt: Date.now() })
  }

  return {
    async fetch(operationId, args) {
      if (!offline.isOnline()) return readFromCache(operationId, args)
      return fetchIntoCache(operationId, args).catch(() => readFromCache(operationId, args))
    },

    add(operationId, args, response, requestStart) {
      // The caller may modify the arguments and the response before they are stored.
      const copy = structuredClone({ args, response })
      cacheResponse(operationId, copy.args, copy.response, requestStart).catch(warnNotCached)
      return applyLaterUploads(operationId, args, response, requestStart)
    },

    async addUploadedChange(change, serverPictureId) {
      const uploadedChange = { ...change }
      if (serverPictureId !== undefined) uploadedChange.newPictureId = String(serverPictureId)
      addRecentUpload(uploadedChange)
      const applyChange = ({ CBID: operationId, args, response }: CachedResponse) =>
        applyChanges(operationId, args, response, [uploadedChange])
      try {
        const { store } = await openSession()
        await store.updateResponses(operationIdsWithEditableRecords, applyChange)
      } catch (failure) {
        // The device may be full. If this function failed, the change would remain in the queue, be uploaded again and
        // again, and block all other changes.
        warnNotCached(failure)
      }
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

/**
 * Returns the key of a response. The order of the arguments, and whether an id is a number or a string, don't matter.
 */
function cacheKeyOf(operationId: number, args: unknown): string {
  const sortedArgs = Object.entries(args ?? {}).sort(([name], [otherName]) => (name < otherName ? -1 : 1))
  return `${framework.version} ${operationId} ${encodeQuery(Object.fromEntries(sortedArgs))}`
}

const isOfThisFramework = (key: string) => key.startsWith(`${framework.version} `)
