/** Loads the fields of an errand, with their stored values, and builds them in its card. */

import type { TokenUser } from '../account/tokenUser.ts'
import { vorhold } from '../account/vorhold.ts'
import type { ErrandDataInfo, ErrandField, ErrandType } from '../catalogue/records.ts'
import { validRecords } from '../catalogue/responseContent.ts'
import { newSpinner } from '../components/frame/spinner.ts'
import { newLoadFailure } from '../components/loadFailure.ts'
import { allResults, chainResult, deferred, mapResult, type Result, successfulResult } from '../core/deferred.ts'
import { trackLoads } from '../core/trackLoads.ts'
import { addStoredValues, fetchFieldsWithValues, initErrandDependencyListeners } from './dependentFields.ts'
import { errandDataUtils } from './errandData.ts'
import { isErrandOpen, signalOf } from './errandScreen.ts'
import { type ErrandState, errandStateOf } from './errandState.ts'
import { type ErrandController, type FieldContext, type FieldOptions, findField } from './field.ts'
import { createField } from './fieldRow.ts'

interface Controller extends ErrandController {
  setErrandTypeVisibleValueTypeOfPhaseTypeDataInfos(dataInfos: readonly ErrandField[]): unknown
}

/** The arguments of one call of `loadErrandValues`, and the element in which that call builds the fields. */
interface CardRequest {
  controller: ErrandController
  /** The card, or the body of a flow's dialog, in which the fields are built. */
  content: HTMLElement
  /** Aborted when `content` is removed. */
  signal: AbortSignal
  errand: ErrandDataInfo
  fields: readonly ErrandField[]
  flowId: number | null | undefined
  /** Whether the user wants to edit fields that are usually read-only. */
  unlocksReadonlyFields: boolean
  reloadContainerContent: (() => void) | null | undefined
  onSuccess: (() => void) | null | undefined
  onFailure: ((failed: unknown) => void) | null | undefined
}

/**
 * Loads the fields of an errand, and builds them in the element that `getErrandContent` returns. Returns the controller
 * immediately. If the caller then calls `setErrandContent`, the fields are still built in the first element.
 *
 * To reload an errand, call `setErrandContent` with a new card that isn't in the document yet, then this function.
 * Replace the old card with the new one in `onSuccess`. The user can continue with the old card until then: `onSuccess`
 * waits until the errand is idle, and the new card shows everything that was saved in the old one.
 */
export function loadErrandValues<Self extends Controller>(
  this: Self,
  errand: ErrandDataInfo,
  listedFields: readonly ErrandField[] | null | undefined,
  flowId?: number | null,
  unlocksReadonlyFields?: boolean,
  reloadContainerContent?: (() => void) | null,
  onSuccess?: (() => void) | null,
  onFailure?: ((failed: unknown) => void) | null,
): Self {
  const content = this.getErrandContent()!
  const signal = signalOf(content)
  const fields = validRecords(listedFields)
  this.setErrandTypeVisibleValueTypeOfPhaseTypeDataInfos(fields)
  loadCard({
    controller: this,
    content,
    signal,
    errand,
    fields,
    flowId,
    unlocksReadonlyFields: unlocksReadonlyFields === true,
    reloadContainerContent,
    onSuccess,
    onFailure,
  })
  return this
}

/** Loads the fields into the card. If that fails, shows a message with a retry button in the card. */
function loadCard(request: CardRequest): void {
  const { content, signal, errand, onSuccess, onFailure } = request
  const handleFailedReload = errandStateOf(errand.id).trackReload()
  const spinner = newSpinner()
  content.append(spinner)
  // If the spinner is no longer in `content`, the caller has emptied `content` and started another load.
  const isCancelled = () => signal.aborted || spinner.parentNode !== content

  const onDataLoaded = (data: CardData) => {
    if (isCancelled()) return
    spinner.remove()
    buildFields(request, data)
    restoreFocusAfter(() => onSuccess?.())
  }
  const onDataFailed = (failed: unknown) => {
    if (isCancelled()) return
    handleFailedReload()
    spinner.replaceWith(newLoadFailure(() => loadCard(request)))
    onFailure?.(failed)
  }
  fetchCardData(request).done(onDataLoaded, onDataFailed)
}

interface CardData {
  user: TokenUser
  errandInfo: ErrandDataInfo
  errandType: ErrandType
  fields: FieldOptions[]
  /** Only after a reload: the old card, which the new one replaces. */
  previousCard?: HTMLElement | undefined
}

/**
 * Requests the data of a card. If the card isn't in the document yet, but another card of the errand is, this is a
 * reload: the new card will replace the other one.
 */
function fetchCardData(request: CardRequest): Result<CardData> {
  const { content, errand, fields } = request
  const shownCard = errandStateOf(errand.id).contentsInDocument()[0]
  const isReload = !content.isConnected && shownCard !== undefined
  return isReload
    ? fetchDataForReload(request, shownCard)
    : fetchDataWithFields(request, () => addStoredValues(errand.id, fields))
}

/**
 * Waits for pending changes of the errand, then requests the fields and everything else that is needed to build them.
 */
function fetchDataWithFields(
  { content, errand }: CardRequest,
  fetchFieldOptions: () => Result<FieldOptions[]>,
): Result<CardData> {
  const responses = chainResult(errandStateOf(errand.id).waitForChanges(), () =>
    allResults([
      vorhold.currentUser(),
      errandDataUtils.getErrandInfo(content),
      errandDataUtils.getErrandType(content),
      fetchFieldOptions(),
    ]),
  )
  return mapResult(responses, ([user, errandInfo, errandType, fields]) => ({ user, errandInfo, errandType, fields }))
}

/**
 * Requests the data for a reload. When the returned result succeeds, the caller replaces the previous card, which must
 * not interrupt the user. The result therefore waits until the errand is idle. If the user has saved something in the
 * meantime, the data is requested again.
 */
function fetchDataForReload(request: CardRequest, previousCard: HTMLElement): Result<CardData> {
  const errandState = errandStateOf(request.errand.id)
  const hasUserSavedMeanwhile = errandState.trackSaves()
  const currentData = fetchDataWithFields(request, () => fetchCurrentFields(request, previousCard))
  return chainResult(delayUntilIdle(currentData, errandState), data =>
    hasUserSavedMeanwhile() ? fetchDataForReload(request, previousCard) : successfulResult({ ...data, previousCard }),
  )
}

/** Requests the fields again, because the caller's list can be older than the last edit in the previous card. */
function fetchCurrentFields(request: CardRequest, previousCard: HTMLElement): Result<FieldOptions[]> {
  const { controller, errand, fields, flowId } = request
  const valueTypeIds = fields.map(({ valueTypeId }) => valueTypeId)
  return fetchFieldsWithValues({ controller, content: previousCard, errand, flowId, valueTypeIds })
}

/**
 * Delays the success of a result until the errand is idle. If the errand becomes outdated in the meantime, the returned
 * result never settles.
 */
function delayUntilIdle<Value>(original: Result<Value>, errandState: ErrandState): Result<Value> {
  const { outdatedSignal } = errandState
  const { result, succeed, fail } = deferred<Value>()
  original.done(value => errandState.runWhenIdle(() => succeed(value), { signal: outdatedSignal }), fail)
  return result
}

function buildFields(request: CardRequest, data: CardData): void {
  const { controller, content, errand, flowId, unlocksReadonlyFields } = request
  const { user, errandInfo, errandType, previousCard } = data
  const context: FieldContext = {
    controller,
    createField: (options, container) => createField(context, options, container),
    content,
    // `finished` and `origin` decide which fields are read-only. The record that the caller has passed may lack them.
    errand: {
      ...errand,
      finished: errand.finished ?? errandInfo.finished,
      origin: errand.origin ?? errandInfo.origin,
    },
    user,
    errandType,
    reload: createReloadFunction(request),
  }
  initErrandDependencyListeners(context, flowId)
  for (const field of data.fields) {
    const readonly = unlocksReadonlyFields ? field.readonlyOnForcedEdit : field.readonly
    const fieldOnOldCard = previousCard && findField(previousCard, field.valueTypeId)
    context.createField({ ...field, readonly, fieldOnOldCard })
  }
  errandStateOf(errand.id).addContent(content)
}

/** Returns a function that reloads the errand as soon as it is idle. Several calls until then cause a single reload. */
function createReloadFunction({ errand, signal, reloadContainerContent }: CardRequest): (() => void) | undefined {
  if (!reloadContainerContent) return undefined
  const reloads = trackLoads(signal)
  return () => {
    const reload = reloads.start()
    errandStateOf(errand.id).runWhenIdle(() => {
      if (!reload.isOutdated && isErrandOpen(errand)) reloadContainerContent()
    })
  }
}

/** If the callback removes the focused element, moves the focus to the new element with the same id. */
function restoreFocusAfter(replaceCard: () => void): void {
  const focusedElement = document.activeElement
  replaceCard()
  const isFocusLost = document.activeElement === document.body
  if (isFocusLost && focusedElement?.id) document.getElementById(focusedElement.id)?.focus({ preventScroll: true })
}
