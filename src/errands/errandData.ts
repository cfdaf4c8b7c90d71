/**
 * The records of the errand that a card shows. Several parts of a screen need them at nearly the same moment: they share
 * one request, and its answer stays on the card. A screen that wants fresh records makes a new card.
 */

import { dataSources } from '../catalogue/dataSources.ts'
import type { Errand, ErrandDataInfo, ErrandType } from '../catalogue/records.ts'
import { callServer, fetchContent } from '../catalogue/serverCalls.ts'
import { componentState } from '../core/componentState.ts'
import { chainResult, deferred, mapResult, type Result, successfulResult } from '../core/deferred.ts'
import type { FailedResponse } from '../core/failedResponse.ts'
import { getRecord, putRecord } from '../core/records.ts'
import { errandsForm } from './errandsForm.ts'
import { workOn } from './errandWork.ts'

export interface ErrandData {
  _errand?: Errand | undefined
  /** The plain one, or that of an error report: the first one asked for answers both. */
  _errandInfo?: ErrandDataInfo | undefined
  _errandType?: ErrandType | undefined
}

declare module '../core/records.ts' {
  interface ElementRecords {
    erranddata: ErrandData
  }
}

type Lookup<Value> = Result<Value, FailedResponse>

export function getErrandData(card: Element): ErrandData {
  const data = getRecord(card, 'erranddata')
  if (data) return data
  setErrandData(card, {})
  return getRecord(card, 'erranddata')!
}

export function setErrandData(card: Element, data: ErrandData): void {
  putRecord(card, 'erranddata', data)
}

/** The lookups that are on their way, by kind. */
const { startLifeOnce } = componentState<Map<string, Lookup<unknown>>>('errandLookups')

const idOf = (card: Element) => Number(card.getAttribute('data-errandid'))

/** All that is asked for and saved afterwards goes by the errand's id, which the server may leave out. */
const askInfo = (get: typeof dataSources.errand.dataInfo.get, card: Element, includeValueMap?: boolean) =>
  mapResult(fetchContent(get, idOf(card), { includeValueMap }), info => ({ ...info, id: info.id || idOf(card) }))

function lookUp<Field extends keyof ErrandData>(
  card: Element,
  kind: string,
  field: Field,
  fetch: () => Lookup<NonNullable<ErrandData[Field]>>,
  keep: 'always' | 'never' | 'afterwards' = errandsForm().remembersLookups ? 'always' : 'never',
): Lookup<NonNullable<ErrandData[Field]>> {
  const pending = startLifeOnce(card, () => new Map())
  const shared = pending.get(kind)
  if (shared) return shared as Lookup<NonNullable<ErrandData[Field]>>
  const known = getErrandData(card)[field]
  if (known) return successfulResult(known)

  const lookup = deferred<NonNullable<ErrandData[Field]>, FailedResponse>()
  pending.set(kind, lookup.result)
  // Callers ask for the same again in their callbacks, and get this answer without a request.
  const settle = (tellCallers: () => void) => {
    try {
      tellCallers()
    } finally {
      pending.delete(kind)
    }
  }
  fetch().done(
    value => {
      if (keep === 'always') getErrandData(card)[field] = value
      settle(() => lookup.succeed(value))
      if (keep === 'afterwards') setErrandData(card, { _errand: getErrandData(card)._errand, [field]: value })
    },
    failed => settle(() => lookup.fail(failed)),
  )
  return lookup.result
}

/** A flow on its way may move the errand on: whoever left it and comes back sees what has become of it. */
function whenSettled<Value>(card: Element, request: () => Lookup<Value>): Lookup<Value> {
  const work = workOn(idOf(card))
  const { phase } = work
  return reported(chainResult(work.settled(), request)).fail(() => work.giveBack(phase))
}

/** Tells the console of a request that has failed. */
function reported<Value>(request: Lookup<Value>): Lookup<Value> {
  return request.done(undefined, () => console.error('Error loading object: please reload and try again.'))
}

export const errandDataUtils = {
  getErrand: (card: Element) =>
    lookUp(card, 'errand', '_errand', () => reported(fetchContent(dataSources.errand.get, idOf(card), undefined))),

  getErrandInfo: (card: Element, includeValueMap?: boolean) =>
    lookUp(card, 'info', '_errandInfo', () =>
      whenSettled(card, () => askInfo(dataSources.errand.dataInfo.get, card, includeValueMap)),
    ),

  /** From here on it stands for the plain data info of the card as well. */
  getErrandErrorReportInfo(card: Element, includeValueMap?: boolean) {
    const { remembersLookups } = errandsForm()
    return lookUp(
      card,
      remembersLookups ? 'errorReportInfo' : 'info',
      '_errandInfo',
      () => reported(askInfo(dataSources.errand.errorReport.dataInfo.get, card, includeValueMap)),
      remembersLookups ? 'always' : 'afterwards',
    )
  },

  getErrandType: (card: Element) =>
    lookUp(card, 'type', '_errandType', () =>
      chainResult(errandDataUtils.getErrandInfo(card), ({ typeId }) =>
        reported(fetchContent(dataSources.errandType.get, typeId, undefined)),
      ),
    ),

  /** Stores the whole record, and answers it as the server has it then. */
  saveErrand(card: Element, errand: Errand): Lookup<Errand> {
    return mapResult(callServer(dataSources.errand.update, errand), (saved = errand) => saved).done(saved => {
      Object.assign(getErrandData(card), { _errand: saved, _errandInfo: undefined })
    })
  },
}
