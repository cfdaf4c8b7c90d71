/** Fields that depend on others are asked for anew when one of these was saved. */
import { ask } from '../catalogue/ask.ts'
import { dataSources } from '../catalogue/dataSources.ts'
import type { ErrandDataInfo, ErrandField, ErrandValue } from '../catalogue/records.ts'
import { after, all, converted, deferred, type Result, succeeded } from '../core/deferred.ts'
import { listen } from '../core/events.ts'
import { kept } from '../core/kept.ts'
import type { FailedResponse } from '../core/refusals.ts'
import { errandsForm } from './errandsForm.ts'
import { fieldsQuery } from './errandUrls.ts'
import { type ErrandFrame, type FieldOptions, fieldIn, rowsIn } from './field.ts'
import { newRefresher, type Refresher } from './refresher.ts'
import { readStoredValue } from './storedValues.ts'

/** By value type. One that is missing has to be asked for by itself. */
export type StoredValues = Record<string, ErrandValue | null>

export function storedValuesOf(
  errandId: number,
  valueTypeIds: readonly number[],
): Result<StoredValues, FailedResponse> {
  if (!errandsForm().valuesAtOnce) return succeeded({})
  return converted(ask(dataSources.errand.values.get, errandId, { valueTypeIds }), values => values ?? {})
}

/** Adds what is stored, so that the field is complete when it is built. What can't be read, the field asks for itself. */
function withValue(errandId: number, field: ErrandField, values: StoredValues): Result<FieldOptions, never> {
  const { valueTypeId, valueId, valueType } = field
  const errandValue = values[valueTypeId]
  if (errandValue !== undefined || /^(HEADER|LINE|ARTICLETABLE)/.test(valueType)) {
    return succeeded({ ...field, errandValue })
  }
  const complete = deferred<FieldOptions, never>()
  readStoredValue({ errandId, valueTypeId, valueId }).done(
    errandValue => complete.succeed({ ...field, errandValue }),
    () => complete.succeed(field),
  )
  return complete.result
}

const refreshers = kept<Refresher>('errandDependencies')

/** Listens for the saves of the content's fields, in place of an earlier listener. */
export function initErrandDependencyListeners(
  frame: ErrandFrame,
  errand: ErrandDataInfo,
  flowId: number | null | undefined,
): Refresher {
  const { content, controller, createField } = frame

  function askFields(withinValueTypeIds: number[]): Result<ErrandField[] | undefined, FailedResponse> {
    const urls = controller.getUrls()
    const query = fieldsQuery(errand.id, content)
    if (flowId) {
      return ask(urls.errandTypePhaseTypeFlowErrandTypeVisibleValueTypeOfPhaseTypeDataInfosGetFunction, flowId, query)
    }
    const ofPhase = urls.errandTypeVisibleValueTypeOfPhaseTypeDataInfosGetFunction
    return ask(ofPhase, errand.typeId, errand.currentPhaseTypeId, { ...query, withinValueTypeIds })
  }

  return refreshers.start(content, life => {
    const refresher = newRefresher({
      container: content,
      life,
      build: options => createField(frame, options),
      ask: ids =>
        after(all([askFields(ids), storedValuesOf(errand.id, ids)]), ([fields, values]) =>
          all((fields ?? []).map(field => withValue(errand.id, field, values))),
        ),
    })
    listen(
      content,
      `${content.id}_dependancy`,
      ({ detail: { valueTypeId } }) => {
        const dependants = rowsIn(content)
          .map(row => fieldIn(row)?.options)
          .filter(options => options?.valueTypeDependancies?.split(',').some(id => Number(id) === valueTypeId))
          .map(options => options!.valueTypeId)
        // The saved field too: the server may have changed its value.
        if (dependants.length > 0) refresher.refresh([valueTypeId, ...dependants])
      },
      { signal: life },
    )
    return refresher
  })
}
