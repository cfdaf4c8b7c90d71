/** Draws the fields of an errand into its card, with what is stored in them. */
import { vorhold } from '../account/vorhold.ts'
import type { ErrandDataInfo, ErrandField } from '../catalogue/records.ts'
import { validRecords } from '../catalogue/responseContent.ts'
import { newSpinner } from '../components/frame/spinner.ts'
import { newLoadFailure } from '../components/loadFailure.ts'
import { allResults, chainResult } from '../core/deferred.ts'
import { sameId } from '../core/ids.ts'
import { trackLoads } from '../core/trackLoads.ts'
import { askFields, initErrandDependencyListeners, withStoredValues } from './dependentFields.ts'
import { errandDataUtils } from './errandData.ts'
import { lifeOf, whileShown } from './errandScreen.ts'
import { workOn } from './errandWork.ts'
import { type ErrandController, type ErrandFrame, type FieldOptions, fieldIn, rowsIn } from './field.ts'
import { createValueTypeRowInCell } from './fieldRow.ts'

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
  listed: readonly ErrandField[] | null | undefined,
  flowId?: number | null,
  /** In this mode, other fields are read-only. */
  forcedEdit?: boolean,
  reloadContainerContent?: (() => void) | null,
  onSuccess?: (() => void) | null,
  onFailure?: ((failed: unknown) => void) | null,
): Self {
  const content = this.getErrandContent()!
  const life = lifeOf(content)
  const work = workOn(errand.id)
  const frame = { controller: this, createField: createValueTypeRowInCell, content }
  const dataInfos = validRecords(listed)
  this.setErrandTypeVisibleValueTypeOfPhaseTypeDataInfos(dataInfos)

  const load = () => {
    const sign = newSpinner()
    content.append(sign)
    // Whoever has emptied the content has begun another load.
    const isLeft = () => life.aborted || sign.parentNode !== content
    const former = content.isConnected ? undefined : work.shownContents()[0]
    const { phase } = work
    const ids = dataInfos.map(({ valueTypeId }) => valueTypeId)
    // What the caller knows of the fields may be older than the last edit of the former card.
    const fields = () =>
      former
        ? askFields({ controller: this, content: former }, errand, flowId, ids)
        : withStoredValues(errand.id, dataInfos)
    const ask = () =>
      chainResult(work.settled(), () =>
        allResults([
          vorhold.currentUser(),
          errandDataUtils.getErrandInfo(content),
          errandDataUtils.getErrandType(content),
          fields(),
        ]),
      )
    const begin = () => {
      const { savesBegun } = work
      ask().done(
        ([user, { finished, origin }, errandType, fields]) => {
          // These close fields, and a host's record may lack them.
          const complete = { ...errand, finished: errand.finished ?? finished, origin: errand.origin ?? origin }
          const show = () => {
            if (isLeft()) return
            sign.remove()
            draw({ ...frame, errand: complete, user, errandType }, fields, former)
            takeOver(() => onSuccess?.())
          }
          if (!former) show()
          else work.whenQuiet(() => (work.savesBegun === savesBegun ? show() : begin()), { phase })
        },
        failed => {
          if (isLeft()) return
          work.giveBack(phase)
          sign.replaceWith(newLoadFailure(load))
          onFailure?.(failed)
        },
      )
    }
    begin()
  }

  const draw = (frame: ErrandFrame, fields: readonly FieldOptions[], former?: Element) => {
    initErrandDependencyListeners(frame, errand, flowId)
    if (reloadContainerContent) {
      const reload = whileShown(errand, () => reloadContainerContent())
      // Several saves may ask for it before it can be done.
      const newest = trackLoads(life)
      frame.reload = () => {
        const isNewest = newest.start()
        work.whenQuiet(() => isNewest() && reload())
      }
    }
    const formerFields = former ? rowsIn(former).map(fieldIn) : []
    for (const field of fields) {
      const readonly = forcedEdit === true ? field.readonlyOnForcedEdit : field.readonly
      const same = formerFields.find(it => sameId(it?.options.valueTypeId, field.valueTypeId))
      createValueTypeRowInCell(frame, { ...field, readonly, former: same })
    }
    work.addContent(content)
  }

  load()
  return this
}

/** What had the focus may go with the former card, and its like stands on the new one. */
function takeOver(show: () => void): void {
  const focused = document.activeElement
  show()
  const isLost = document.activeElement === document.body
  if (isLost && focused?.id) document.getElementById(focused.id)?.focus({ preventScroll: true })
}
