/** Draws the fields of an errand into its card, with what is stored in them. */
import { vorhold } from '../account/vorhold.ts'
import type { ErrandDataInfo, ErrandField } from '../catalogue/records.ts'
import { busySign } from '../components/frame/busySign.ts'
import { newLoadFailure } from '../components/loadFailure.ts'
import { after, all, deferred, type Result } from '../core/deferred.ts'
import { longestSilence } from '../platform/http.ts'
import { askFields, initErrandDependencyListeners, withStoredValues } from './dependentFields.ts'
import { errandDataUtils } from './errandData.ts'
import { lifeOf, whileShown } from './errandScreen.ts'
import { type ErrandController, type ErrandFrame, type FieldOptions, fieldIn, rowsIn } from './field.ts'
import { createValueTypeRowInCell } from './fieldRow.ts'
import { pendingSaves } from './saving.ts'
import { formerOf, takeOver, whenReplaceable } from './takeover.ts'

interface Controller extends ErrandController {
  setErrandTypeVisibleValueTypeOfPhaseTypeDataInfos(dataInfos: readonly ErrandField[]): unknown
}

/**
 * Answers the controller at once, and takes its container before that: a caller may point the controller at another
 * element just for the call.
 *
 * Who loads an errand anew makes a card outside the document, and puts it in the place of the former one in `onSuccess`.
 * Until then people go on with the former one: the call comes when nobody works on it, and with all that was saved there.
 */
export function loadErrandValues<Self extends Controller>(
  this: Self,
  errand: ErrandDataInfo,
  dataInfos: readonly ErrandField[],
  flowId?: number | null,
  /** In this mode, other fields are read-only. */
  forcedEdit?: boolean,
  reloadContainerContent?: (() => void) | null,
  onSuccess?: (() => void) | null,
  onFailure?: ((failed: unknown) => void) | null,
): Self {
  const content = this.getErrandContent()!
  const life = lifeOf(content)
  const frame = { controller: this, createField: createValueTypeRowInCell, content, errand }
  this.setErrandTypeVisibleValueTypeOfPhaseTypeDataInfos(dataInfos)

  const load = () => {
    const sign = busySign()
    content.append(sign)
    // Whoever has emptied the content has begun another load.
    const isLeft = () => life.aborted || sign.parentNode !== content
    const former = formerOf(content, errand)
    const ids = dataInfos.map(({ valueTypeId }) => valueTypeId)
    // What the caller knows of the fields may be older than the last edit of the former card.
    const fields = () =>
      former
        ? askFields({ controller: this, content: former }, errand, flowId, ids)
        : withStoredValues(errand.id, dataInfos)
    const ask = () =>
      after(errandSaved(errand.id), () =>
        all([vorhold.currentUser(), errandDataUtils.getErrandType(content), fields()]),
      )
    const answer = former ? whenReplaceable(former, ask) : ask()
    answer.done(
      ([user, errandType, fields]) => {
        if (isLeft()) return
        sign.remove()
        draw({ ...frame, user, errandType }, fields, former)
        takeOver(content, () => onSuccess?.())
      },
      failed => {
        if (isLeft()) return
        sign.replaceWith(newLoadFailure(load))
        onFailure?.(failed)
      },
    )
  }

  const draw = (frame: ErrandFrame, fields: readonly FieldOptions[], former?: Element) => {
    const refresher = initErrandDependencyListeners(frame, errand, flowId)
    if (reloadContainerContent) {
      const reload = whileShown(errand, () => reloadContainerContent())
      frame.reload = savedRow => refresher.whenQuiet(reload, savedRow)
    }
    const formerFields = former ? rowsIn(former).map(fieldIn) : []
    for (const field of fields) {
      const readonly = forcedEdit === true ? field.readonlyOnForcedEdit : field.readonly
      const same = formerFields.find(it => it?.options.valueTypeId === field.valueTypeId)
      createValueTypeRowInCell(frame, { ...field, readonly, former: same })
    }
  }

  load()
  return this
}

/** Ends with the errand's saves, also those of a screen that was left; and when a server is silent for too long. */
function errandSaved(errandId: number): Result<void, never> {
  const { result, succeed } = deferred<void, never>()
  const timer = setTimeout(succeed, longestSilence)
  all(pendingSaves(errandId).map(({ ended }) => ended)).done(() => {
    clearTimeout(timer)
    succeed()
  })
  return result
}
