/**
 * Loads the records of the errand that a card shows. Several parts of a screen need the same records at the same time,
 * so they share one request, and the response is cached on the card. To get new records, a screen creates a new card.
 */

import { dataSources } from '../catalogue/dataSources.ts'
import type { Errand, ErrandDataInfo, ErrandType } from '../catalogue/records.ts'
import { callServer, fetchContent } from '../catalogue/serverCalls.ts'
import { componentState } from '../core/componentState.ts'
import { chainResult, deferred, mapResult, type Result, successfulResult } from '../core/deferred.ts'
import type { FailedResponse } from '../core/failedResponse.ts'
import { getRecord, putRecord } from '../core/records.ts'
import { errandStateOf } from './errandState.ts'
import { errandsBehaviour } from './errandsBehaviour.ts'

/** The cached records of a card. */
export interface ErrandData {
  _errand?: Errand | undefined
  /**
   * Loaded by `getErrandInfo` or `getErrandErrorReportInfo`. As soon as the record is cached here, both functions
   * return it without a request.
   */
  _errandInfo?: ErrandDataInfo | undefined
  _errandType?: ErrandType | undefined
}

declare module '../core/records.ts' {
  interface ElementRecords {
    erranddata: ErrandData
  }
}

export function getErrandData(card: Element): ErrandData {
  const cachedData = getRecord(card, 'erranddata')
  if (cachedData) return cachedData
  const emptyData: ErrandData = {}
  setErrandData(card, emptyData)
  return emptyData
}

export function setErrandData(card: Element, data: ErrandData): void {
  putRecord(card, 'erranddata', data)
}

type Lookup<Value> = Result<Value, FailedResponse>

/** For each card, the pending requests by their `requestName`. */
const pendingLookups = componentState<Map<string, Lookup<unknown>>>('errandLookups')

type CachedRecord<CacheKey extends keyof ErrandData> = NonNullable<ErrandData[CacheKey]>

interface LookupOptions<CacheKey extends keyof ErrandData> {
  cacheKey: CacheKey
  /** Lookups with the same name share one request if they are made at the same time. */
  requestName: string
  fetchRecord(): Lookup<CachedRecord<CacheKey>>
  cachesRecord?: boolean
}

/**
 * Returns a record of the errand. If the record isn't cached, waits for a pending request with the same name, or sends
 * a new request.
 */
function lookUp<CacheKey extends keyof ErrandData>(
  card: Element,
  options: LookupOptions<CacheKey>,
): Lookup<CachedRecord<CacheKey>> {
  const { cacheKey, requestName, fetchRecord, cachesRecord = errandsBehaviour().cachesErrandData } = options
  const lookups = pendingLookups.getOrInitState(card, () => new Map())
  const pendingLookup = lookups.get(requestName)
  if (pendingLookup) return pendingLookup as Lookup<CachedRecord<CacheKey>>
  const cachedRecord = getErrandData(card)[cacheKey]
  if (cachedRecord) return successfulResult(cachedRecord)

  const { result, succeed, fail } = deferred<CachedRecord<CacheKey>, FailedResponse>()
  lookups.set(requestName, result)
  // Some callbacks look up the same record again. They get this result without another request, because the lookup is
  // only removed from the map after all callbacks.
  const settle = (runCallbacks: () => void) => {
    try {
      runCallbacks()
    } finally {
      lookups.delete(requestName)
    }
  }
  fetchRecord().done(
    record => {
      if (cachesRecord) getErrandData(card)[cacheKey] = record
      settle(() => succeed(record))
    },
    failed => settle(() => fail(failed)),
  )
  return result
}

const errandIdOf = (card: Element) => Number(card.getAttribute('data-errandid'))

/** Requests the errand's record. If the record has no id, adds the id from the card, because later requests need it. */
function fetchInfo(
  operation: typeof dataSources.errand.dataInfo.get,
  card: Element,
  includeValueMap?: boolean,
): Lookup<ErrandDataInfo> {
  const errandId = errandIdOf(card)
  return mapResult(fetchContent(operation, errandId, { includeValueMap }), info => ({
    ...info,
    id: info.id || errandId,
  }))
}

/**
 * Waits until no save, flow or deletion is pending, then requests the errand. If a user leaves the errand during a flow
 * and opens it again, the screen therefore shows the result of the flow.
 */
function fetchAfterChanges<Value>(card: Element, fetchRecord: () => Lookup<Value>): Lookup<Value> {
  const errandState = errandStateOf(errandIdOf(card))
  const handleFailedReload = errandState.trackReload()
  const result = chainResult(errandState.waitForChanges(), fetchRecord)
  return logFailure(result).fail(handleFailedReload)
}

function logFailure<Value>(request: Lookup<Value>): Lookup<Value> {
  return request.fail(() => console.error('Error loading object: please reload and try again.'))
}

export const errandDataUtils = {
  getErrand: (card: Element) =>
    lookUp(card, {
      cacheKey: '_errand',
      requestName: 'errand',
      fetchRecord: () => logFailure(fetchContent(dataSources.errand.get, errandIdOf(card), undefined)),
    }),

  getErrandInfo: (card: Element, includeValueMap?: boolean) =>
    lookUp(card, {
      cacheKey: '_errandInfo',
      requestName: 'info',
      fetchRecord: () =>
        fetchAfterChanges(card, () => fetchInfo(dataSources.errand.dataInfo.get, card, includeValueMap)),
    }),

  /** Loads the record of an error report. From then on, `getErrandInfo` returns the same record for this card. */
  getErrandErrorReportInfo(card: Element, includeValueMap?: boolean): Lookup<ErrandDataInfo> {
    const operation = dataSources.errand.errorReport.dataInfo.get
    return lookUp(card, {
      cacheKey: '_errandInfo',
      // Before framework 1.38, this function and `getErrandInfo` share one request if both are called at the same time.
      requestName: errandsBehaviour().sharesInfoRequests ? 'info' : 'errorReportInfo',
      fetchRecord: () => logFailure(fetchInfo(operation, card, includeValueMap)),
      cachesRecord: true,
    })
  },

  getErrandType: (card: Element) =>
    lookUp(card, {
      cacheKey: '_errandType',
      requestName: 'type',
      fetchRecord: () =>
        chainResult(errandDataUtils.getErrandInfo(card), ({ typeId }) =>
          logFailure(fetchContent(dataSources.errandType.get, typeId, undefined)),
        ),
    }),

  /** Stores the whole errand, and returns it as the server has stored it. */
  saveErrand(card: Element, errand: Errand): Lookup<Errand> {
    const request = callServer(dataSources.errand.update, errand)
    return mapResult(request, storedErrand => storedErrand ?? errand).done(storedErrand => {
      const data = getErrandData(card)
      data._errand = storedErrand
      data._errandInfo = undefined
    })
  },
}
