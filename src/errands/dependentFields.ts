/** Fields that depend on others are asked for anew when one of these was saved. */

import { dataSources } from '../catalogue/dataSources.ts'
import type { ErrandDataInfo, ErrandField, ErrandValue } from '../catalogue/records.ts'
import { callServer, fetchList } from '../catalogue/serverCalls.ts'
import { componentState } from '../core/componentState.ts'
import { allResults, chainResult, deferred, mapResult, type Result, successfulResult } from '../core/deferred.ts'
import { listen } from '../core/events.ts'
import type { FailedResponse } from '../core/failedResponse.ts'
import { sameId } from '../core/ids.ts'
import { errandsForm } from './errandsForm.ts'
import { fieldsQuery } from './errandUrls.ts'
import { workOn } from './errandWork.ts'
import { type ErrandFrame, type FieldOptions, fieldIn, isShownIn, rowsIn } from './field.ts'
import { traitsOf } from './kindTraits.ts'
import { newRefresher } from './refresher.ts'
import { readStoredValue } from './storedValues.ts'

/** By value type. One that is missing has to be asked for by itself. */
type StoredValues = Record<string, ErrandValue | null>

function storedValuesOf(errandId: number, valueTypeIds: readonly number[]): Result<StoredValues, FailedResponse> {
  if (!errandsForm().valuesAtOnce) return successfulResult({})
  return mapResult(callServer(dataSources.errand.values.get, errandId, { valueTypeIds }), values => values ?? {})
}

/** What one request tells of the fields' values. What it leaves out, each field asks for itself. */
export function withStoredValues(
  errandId: number,
  fields: readonly ErrandField[],
): Result<FieldOptions[], FailedResponse> {
  const ids = fields.map(({ valueTypeId }) => valueTypeId)
  return mapResult(storedValuesOf(errandId, ids), values =>
    fields.map(field => ({ ...field, errandValue: values[field.valueTypeId] })),
  )
}

/**
 * Adds what is stored, so that the field is complete when it is built. One that stands in the content with its value keeps
 * that until the new one can be read; any other asks for itself, and says so when it fails.
 */
function withValue(
  content: ParentNode,
  errandId: number,
  field: ErrandField,
  values: StoredValues,
): Result<FieldOptions, FailedResponse> {
  const { valueTypeId, valueId, valueType } = field
  const errandValue = values[valueTypeId]
  if (errandValue !== undefined || traitsOf(valueType).hasNoValue) {
    return successfulResult({ ...field, errandValue })
  }
  const complete = deferred<FieldOptions, FailedResponse>()
  readStoredValue({ errandId, valueTypeId, valueId }).done(
    errandValue => complete.succeed({ ...field, errandValue }),
    failed => (isShownIn(content, valueTypeId) ? complete.fail(failed) : complete.succeed(field)),
  )
  return complete.result
}

/** The fields as they are now, complete with what is stored in them. The content is the one that shows them. */
export function askFields(
  { content, controller }: Pick<ErrandFrame, 'content' | 'controller'>,
  errand: ErrandDataInfo,
  flowId: number | null | undefined,
  withinValueTypeIds: number[],
): Result<FieldOptions[], FailedResponse> {
  const urls = controller.getUrls()
  const query = fieldsQuery(errand.id, content)
  const ofFlow = urls.errandTypePhaseTypeFlowErrandTypeVisibleValueTypeOfPhaseTypeDataInfosGetFunction
  const ofPhase = urls.errandTypeVisibleValueTypeOfPhaseTypeDataInfosGetFunction
  const fields = flowId
    ? fetchList(ofFlow, flowId, query)
    : fetchList(ofPhase, errand.typeId, errand.currentPhaseTypeId, { ...query, withinValueTypeIds })
  return chainResult(allResults([fields, storedValuesOf(errand.id, withinValueTypeIds)]), ([fields, values]) =>
    allResults(fields.map(field => withValue(content, errand.id, field, values))),
  )
}

type Refresh = (valueTypeIds: readonly number[]) => void

const refreshers = componentState<Refresh>('errandDependencies')

/** Listens for the saves of the content's fields, in place of an earlier listener. */
export function initErrandDependencyListeners(
  frame: ErrandFrame,
  errand: ErrandDataInfo,
  flowId: number | null | undefined,
): void {
  const { content, createField } = frame
  refreshers.startLife(content, life => {
    const refresh = newRefresher({
      container: content,
      life,
      work: workOn(errand.id),
      build: options => createField(frame, options),
      ask: ids => askFields(frame, errand, flowId, ids),
    })
    listen(
      content,
      `${content.id}_dependancy`,
      ({ detail: { valueTypeId } }) => {
        const dependants = dependantsIn(content, valueTypeId)
        // The saved field too: the server may have changed its value.
        if (dependants.length > 0) refresh([valueTypeId, ...dependants])
      },
      { signal: life },
    )
    return refresh
  })
}

/** Whether a field depends on that one. The list of its ids may come as a number where it holds only one. */
export const dependsOn = ({ valueTypeDependancies }: ErrandField, valueTypeId: number) =>
  String(valueTypeDependancies ?? '')
    .split(',')
    .some(id => sameId(Number(id), valueTypeId))

function dependantsIn(content: Element, valueTypeId: number): number[] {
  return rowsIn(content)
    .flatMap(row => fieldIn(row)?.options ?? [])
    .filter(options => dependsOn(options, valueTypeId))
    .map(options => options.valueTypeId)
}

function renew(content: Element, valueTypeIds: readonly number[]): void {
  if (refreshers.hasState(content)) refreshers.stateOf(content)(valueTypeIds)
}

/** Renews a field that was saved elsewhere, and those that depend on it. */
export const renewSaved = (content: Element, valueTypeId: number) =>
  renew(content, [valueTypeId, ...dependantsIn(content, valueTypeId)])

/** Renews all fields, since nobody knows what has changed. */
export const renewAll = (content: Element) =>
  renew(
    content,
    rowsIn(content).flatMap(row => fieldIn(row)?.options.valueTypeId ?? []),
  )
