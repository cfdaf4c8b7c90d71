/** Draws the fields of an errand into its card, with what is stored in them. */
import { vorhold } from '../account/vorhold.ts'
import type { ErrandDataInfo, ErrandField } from '../catalogue/records.ts'
import { newLoadFailure } from '../components/loadFailure.ts'
import { all } from '../core/deferred.ts'
import { initErrandDependencyListeners, type StoredValues, storedValuesOf } from './dependentFields.ts'
import { errandDataUtils } from './errandData.ts'
import type { ErrandController, ErrandFrame } from './field.ts'
import { createValueTypeRowInCell } from './fieldRow.ts'

interface Controller extends ErrandController {
  setErrandTypeVisibleValueTypeOfPhaseTypeDataInfos(dataInfos: readonly ErrandField[]): unknown
}

/**
 * Answers the controller at once, and takes its container before that: a caller may point the controller at another
 * element just for the call.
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
  this.setErrandTypeVisibleValueTypeOfPhaseTypeDataInfos(dataInfos)

  const load = () => {
    // Gone when the content was emptied: whoever did it has begun another load.
    const place = document.createComment('The fields are being loaded.')
    content.append(place)
    const ids = dataInfos.map(({ valueTypeId }) => valueTypeId)
    const values = storedValuesOf(errand.id, ids)
    all([vorhold.currentUser(), errandDataUtils.getErrandType(content), values]).done(
      ([user, errandType, values]) => {
        if (place.parentNode !== content) return
        place.remove()
        draw({ controller: this, createField: createValueTypeRowInCell, content, errand, user, errandType }, values)
        onSuccess?.()
      },
      failed => {
        if (place.parentNode !== content) return
        place.replaceWith(newLoadFailure(load))
        onFailure?.(failed)
      },
    )
  }

  const draw = (frame: ErrandFrame, values: StoredValues) => {
    const refresher = initErrandDependencyListeners(frame, errand, flowId)
    if (reloadContainerContent) frame.reload = savedRow => refresher.whenQuiet(reloadContainerContent, savedRow)
    for (const field of dataInfos) {
      const readonly = forcedEdit === true ? field.readonlyOnForcedEdit : field.readonly
      createValueTypeRowInCell(frame, { ...field, readonly, errandValue: values[field.valueTypeId] })
    }
  }

  load()
  return this
}
