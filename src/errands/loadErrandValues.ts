/** Loads the fields of an errand, with their stored values, and builds them in its card. */

import type { TokenUser } from '../account/tokenUser.ts'
import { vorhold } from '../account/vorhold.ts'
import type { ErrandDataInfo, ErrandField, ErrandType } from '../catalogue/records.ts'
import { validRecords } from '../catalogue/responseContent.ts'
import { newSpinner } from '../components/frame/spinner.ts'
import { newLoadFailure } from '../components/loadFailure.ts'
import { allResults, chainResult, mapResult, type Result } from '../core/deferred.ts'
import { sameId } from '../core/ids.ts'
import { trackLoads } from '../core/trackLoads.ts'
import { addStoredValues, fetchFields, initErrandDependencyListeners } from './dependentFields.ts'
import { errandDataUtils } from './errandData.ts'
import { ifStillShown, signalOf } from './errandScreen.ts'
import { errandStateOf } from './errandState.ts'
import { type ErrandController, type FieldContext, type FieldOptions, fieldIn, rowsIn } from './field.ts'
import { createValueTypeRowInCell } from './fieldRow.ts'

interface Controller extends ErrandController {
  setErrandTypeVisibleValueTypeOfPhaseTypeDataInfos(dataInfos: readonly ErrandField[]): unknown
}

/** The arguments of `loadErrandValues`, and the card for which they are meant. */
interface CardRequest {
  controller: ErrandController
  /** The card, or the body of a flow's dialog, in which the fields are built. */
  content: HTMLElement
  signal: AbortSignal
  errand: ErrandDataInfo
  fields: readonly ErrandField[]
  flowId: number | null | undefined
  forcedEdit: boolean | undefined
  reloadContainerContent: (() => void) | null | undefined
  onSuccess: (() => void) | null | undefined
  onFailure: ((failed: unknown) => void) | null | undefined
}

/**
 * Returns the controller immediately. The fields are built in the element that is the controller's errand content
 * during this call, even if the caller changes that before they are loaded.
 *
 * To reload an errand, a host passes a new card that isn't in the document yet, and replaces the old card in
 * `onSuccess`. Until then, the user continues with the old card: `onSuccess` waits until the errand is idle, and the
 * new card shows everything that was saved in the old one.
 */
export function loadErrandValues<Self extends Controller>(
  this: Self,
  errand: ErrandDataInfo,
  listedFields: readonly ErrandField[] | null | undefined,
  flowId?: number | null,
  forcedEdit?: boolean,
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
    forcedEdit,
    reloadContainerContent,
    onSuccess,
    onFailure,
  })
  return this
}

function loadCard(request: CardRequest): void {
  const { content, signal, errand, onFailure } = request
  const errandState = errandStateOf(errand.id)
  const { outdatedSignal } = errandState
  const previousCard = content.isConnected ? undefined : errandState.contentsInDocument()[0]
  const spinner = newSpinner()
  content.append(spinner)
  // If the caller has emptied the content, it has started another load.
  const isCancelled = () => signal.aborted || spinner.parentNode !== content

  function showCard(data: CardData): void {
    if (isCancelled()) return
    spinner.remove()
    buildFields(request, data, previousCard)
    restoreFocusAfter(() => request.onSuccess?.())
  }

  function load(): void {
    const { saveCount } = errandState
    const showOrReload = (data: CardData) => {
      const isUpToDate = errandState.saveCount === saveCount
      if (isUpToDate) showCard(data)
      else load()
    }
    fetchCardData(request, previousCard).done(
      data => {
        if (previousCard) errandState.runWhenIdle(() => showOrReload(data), { signal: outdatedSignal })
        else showCard(data)
      },
      failed => {
        if (isCancelled()) return
        errandState.handleFailedReload(outdatedSignal)
        spinner.replaceWith(newLoadFailure(() => loadCard(request)))
        onFailure?.(failed)
      },
    )
  }
  load()
}

interface CardData {
  user: TokenUser
  errandInfo: ErrandDataInfo
  errandType: ErrandType
  fields: FieldOptions[]
}

/** Waits for the changes that are in flight, then requests everything that is needed to build the fields. */
function fetchCardData(
  { controller, content, errand, fields, flowId }: CardRequest,
  previousCard: HTMLElement | undefined,
): Result<CardData> {
  const valueTypeIds = fields.map(({ valueTypeId }) => valueTypeId)
  const fetchCurrentFields = () => {
    if (!previousCard) return addStoredValues(errand.id, fields)
    // The caller's list of fields can be older than the last edit in the previous card.
    return fetchFields({ controller, content: previousCard }, errand, flowId, valueTypeIds)
  }
  const responses = chainResult(errandStateOf(errand.id).waitForChanges(), () =>
    allResults([
      vorhold.currentUser(),
      errandDataUtils.getErrandInfo(content),
      errandDataUtils.getErrandType(content),
      fetchCurrentFields(),
    ]),
  )
  return mapResult(responses, ([user, errandInfo, errandType, fields]) => ({ user, errandInfo, errandType, fields }))
}

function buildFields(request: CardRequest, data: CardData, previousCard: HTMLElement | undefined): void {
  const { controller, content, errand, flowId, forcedEdit } = request
  const { user, errandInfo, errandType } = data
  const context: FieldContext = {
    controller,
    createField: createValueTypeRowInCell,
    content,
    // Some fields are read-only depending on `finished` and `origin`, which a host's record may lack.
    errand: {
      ...errand,
      finished: errand.finished ?? errandInfo.finished,
      origin: errand.origin ?? errandInfo.origin,
    },
    user,
    errandType,
    reload: createReloadFunction(request),
  }
  initErrandDependencyListeners(context, errand, flowId)
  const previousFields = previousCard ? rowsIn(previousCard).map(fieldIn) : []
  for (const field of data.fields) {
    const readonly = forcedEdit === true ? field.readonlyOnForcedEdit : field.readonly
    const previousField = previousFields.find(previous => sameId(previous?.options.valueTypeId, field.valueTypeId))
    createValueTypeRowInCell(context, { ...field, readonly, previousField })
  }
  errandStateOf(errand.id).addContent(content)
}

/** Returns a function that reloads the errand as soon as it is idle. Several saves cause a single reload. */
function createReloadFunction({ errand, signal, reloadContainerContent }: CardRequest): (() => void) | undefined {
  if (!reloadContainerContent) return undefined
  const reloadIfShown = ifStillShown(errand, () => reloadContainerContent())
  const reloads = trackLoads(signal)
  return () => {
    const isLatestReload = reloads.start()
    errandStateOf(errand.id).runWhenIdle(() => {
      if (isLatestReload()) reloadIfShown()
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
