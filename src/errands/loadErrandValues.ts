/** Draws the fields of an errand into its card, with what is stored in them. */
import { vorhold } from '../account/vorhold.ts'
import type { ErrandDataInfo, ErrandField } from '../catalogue/records.ts'
import { busySign } from '../components/frame/busySign.ts'
import { newLoadFailure } from '../components/loadFailure.ts'
import { after, all, deferred, type Result } from '../core/deferred.ts'
import type { FailedResponse } from '../core/refusals.ts'
import { bringHome } from './buttonsAhead.ts'
import { askFields, initErrandDependencyListeners, refresherOf, withStoredValues } from './dependentFields.ts'
import { errandDataUtils } from './errandData.ts'
import { contentsOf, lifeOf, whileShown } from './errandScreen.ts'
import { type ErrandController, type ErrandFrame, type FieldOptions, fieldIn, rowsIn } from './field.ts'
import { createValueTypeRowInCell } from './fieldRow.ts'
import { countSaves, errandSaved } from './saving.ts'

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
    // Gone when the content was emptied: whoever did it has begun another load.
    const place = busySign()
    content.append(place)
    const isLeft = () => life.aborted || place.parentNode !== content
    const former = content.isConnected ? undefined : contentsOf(errand).find(refresherOf)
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
        place.remove()
        draw({ ...frame, user, errandType }, fields, former)
        const focused = document.activeElement
        const doTap = bringHome(content)
        onSuccess?.()
        // It may have gone with the former card, and its like stands on the new one.
        const isLost = document.activeElement === document.body
        if (isLost && focused?.id) document.getElementById(focused.id)?.focus({ preventScroll: true })
        doTap()
      },
      failed => {
        if (isLeft()) return
        place.replaceWith(newLoadFailure(load))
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
      const row = createValueTypeRowInCell(frame, { ...field, readonly, unsaved: same?.unsaved })
      if (!same || !row?.querySelector(':scope > .busySign')) continue
      // It still waits for data of its own. Until then it looks as the former one did, so that nothing jumps.
      row.replaceChildren(...same.row.cloneNode(true).childNodes)
      for (const part of row.children) (part as HTMLElement).inert = true
    }
  }

  load()
  return this
}

/** The answer comes when the card is not in use, and is newer than the last save. */
function whenReplaceable<Value>(
  card: Element,
  ask: () => Result<Value, FailedResponse>,
): Result<Value, FailedResponse> {
  const { result, succeed, fail } = deferred<Value, FailedResponse>()
  const refresher = refresherOf(card)!
  const begin = () => {
    const savesBefore = countSaves()
    const answer = ask()
    const end = () =>
      refresher.whenQuiet(() => {
        if (countSaves() === savesBefore) answer.done(succeed, fail)
        else begin()
      })
    answer.done(end, end)
  }
  begin()
  return result
}
