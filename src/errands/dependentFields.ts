/** Refreshes dependent fields: when a field is saved, the server may change other fields that depend on its value. */

import { dataSources } from '../catalogue/dataSources.ts'
import type { ErrandDataInfo, ErrandField, ErrandValue } from '../catalogue/records.ts'
import { callServer, fetchList } from '../catalogue/serverCalls.ts'
import { componentState } from '../core/componentState.ts'
import { allResults, chainResult, deferred, mapResult, type Result, successfulResult } from '../core/deferred.ts'
import { listen } from '../core/events.ts'
import type { FailedResponse } from '../core/failedResponse.ts'
import { sameId } from '../core/ids.ts'
import { errandStateOf } from './errandState.ts'
import { errandsBehaviour } from './errandsBehaviour.ts'
import { errandOperationsOf, fieldsQuery } from './errandUrls.ts'
import {
  type ErrandController,
  type FieldContext,
  type FieldOptions,
  fieldIn,
  findField,
  rowsIn,
  valueTypeIdsIn,
} from './field.ts'
import { showsField } from './fieldLoading.ts'
import { createFieldRefresher, type RefreshFields } from './fieldRefresher.ts'
import { traitsOf } from './kindTraits.ts'
import { readStoredValue } from './storedValues.ts'

/**
 * The stored values of several fields. The keys are the `valueTypeId`s of the fields. Null means that the server has no
 * value. If a key is missing, the value has to be requested separately.
 */
type StoredValues = Record<string, ErrandValue | null>

/**
 * Requests the values of several fields at once. Before framework 2.6, servers can't do that, and the result is empty.
 */
function fetchStoredValues(errandId: number, valueTypeIds: readonly number[]): Result<StoredValues, FailedResponse> {
  if (!errandsBehaviour().loadsAllValuesAtOnce) return successfulResult({})
  return mapResult(callServer(dataSources.errand.values.get, errandId, { valueTypeIds }), values => values ?? {})
}

/** Adds the stored values to the options of fields. If a value is missing, the field requests it when it is built. */
export function addStoredValues(
  errandId: number,
  fields: readonly ErrandField[],
): Result<FieldOptions[], FailedResponse> {
  const valueTypeIds = fields.map(({ valueTypeId }) => valueTypeId)
  return mapResult(fetchStoredValues(errandId, valueTypeIds), values =>
    fields.map(field => ({ ...field, errandValue: values[field.valueTypeId] })),
  )
}

/**
 * Adds the stored value to the options of one field. Requests the value if it isn't in `loadedValues`.
 *
 * If this request fails for a field that is already shown, the result fails, too, and the field isn't changed. If it
 * fails for a new field, the result succeeds without the value. The new field then requests the value itself when it is
 * built, and shows a message if that fails again.
 */
function addOrFetchStoredValue(
  container: ParentNode,
  errandId: number,
  field: ErrandField,
  loadedValues: StoredValues,
): Result<FieldOptions, FailedResponse> {
  const { valueTypeId, valueId, valueType } = field
  const loadedValue = loadedValues[valueTypeId]
  const isValueKnown = loadedValue !== undefined || traitsOf(valueType).hasNoValue
  if (isValueKnown) return successfulResult({ ...field, errandValue: loadedValue })

  const { result, succeed, fail } = deferred<FieldOptions, FailedResponse>()
  const onValueRead = (errandValue: ErrandValue | null) => succeed({ ...field, errandValue })
  const onFailure = (failed: FailedResponse) => {
    const isNewField = !showsField(container, valueTypeId)
    if (isNewField) succeed({ ...field, errandValue: undefined })
    else fail(failed)
  }
  readStoredValue({ errandId, valueTypeId, valueId }).done(onValueRead, onFailure)
  return result
}

interface FieldsRequest {
  controller: ErrandController
  /** The card or dialog that shows the fields now. */
  content: HTMLElement
  errand: ErrandDataInfo
  /** The flow to which the fields belong. Without a flow, they belong to the errand's phase. */
  flowId: number | null | undefined
  valueTypeIds: number[]
}

export function fetchFieldsWithValues(request: FieldsRequest): Result<FieldOptions[], FailedResponse> {
  const { content, errand, valueTypeIds } = request
  const responses = allResults([fetchFieldList(request), fetchStoredValues(errand.id, valueTypeIds)])
  return chainResult(responses, ([fields, storedValues]) => {
    const fieldsWithValues = fields.map(field => addOrFetchStoredValue(content, errand.id, field, storedValues))
    return allResults(fieldsWithValues)
  })
}

/** Requests the fields without their values. */
function fetchFieldList(request: FieldsRequest): Result<ErrandField[], FailedResponse> {
  const { controller, content, errand, flowId, valueTypeIds } = request
  const { getFlowFields, getPhaseFields } = errandOperationsOf(controller.getUrls())
  const query = fieldsQuery(errand.id, content)
  if (flowId) return fetchList(getFlowFields, flowId, query)
  const phaseQuery = { ...query, withinValueTypeIds: valueTypeIds }
  return fetchList(getPhaseFields, errand.typeId, errand.currentPhaseTypeId, phaseQuery)
}

/** For each card and dialog, the function that refreshes its fields. */
const refreshFunctions = componentState<RefreshFields>('errandDependencies')

/**
 * Starts to refresh dependent fields after each save in the card or dialog. If this function is called again for the
 * same card or dialog, the new listener replaces the old one.
 */
export function initErrandDependencyListeners(context: FieldContext, flowId: number | null | undefined): void {
  const { controller, content, errand, createField } = context
  refreshFunctions.initState(content, signal => {
    const refreshFields = createFieldRefresher({
      container: content,
      signal,
      errandState: errandStateOf(errand.id),
      fetchFields: valueTypeIds => fetchFieldsWithValues({ controller, content, errand, flowId, valueTypeIds }),
      rebuildField: createField,
    })
    listenToSaves(content, refreshFields, signal)
    return refreshFields
  })
}

function listenToSaves(content: HTMLElement, refreshFields: RefreshFields, signal: AbortSignal): void {
  const onFieldSaved = ({ detail: { valueTypeId } }: CustomEvent<{ valueTypeId: number }>) => {
    const dependentIds = findDependentFields(content, valueTypeId)
    // The saved field is refreshed, too, because the server may have changed its value.
    if (dependentIds.length > 0) refreshFields([valueTypeId, ...dependentIds])
  }
  listen(content, `${content.id}_dependancy`, onFieldSaved, { signal })
}

/**
 * Whether a field depends on the field with the id `valueTypeId`. `valueTypeDependancies` is a text with the ids of all
 * fields on which it depends, separated by commas. Some servers send a single id as a number.
 */
export function dependsOn({ valueTypeDependancies }: ErrandField, valueTypeId: number): boolean {
  const ids = String(valueTypeDependancies ?? '').split(',')
  return ids.some(id => sameId(Number(id), valueTypeId))
}

/** Returns the ids of all fields in the container that depend on the field with the given id. */
function findDependentFields(container: Element, valueTypeId: number): number[] {
  const fieldOptions = rowsIn(container).flatMap(row => fieldIn(row)?.options ?? [])
  return fieldOptions.filter(options => dependsOn(options, valueTypeId)).map(options => options.valueTypeId)
}

function refreshFieldsIn(content: Element, valueTypeIds: readonly number[]): void {
  if (!refreshFunctions.hasState(content)) return
  const refreshFields = refreshFunctions.stateOf(content)
  refreshFields(valueTypeIds)
}

/**
 * Refreshes a field in `content` after the same field was saved elsewhere, for example in a dialog. Also refreshes the
 * fields that depend on it. If `content` still shows an older value that could not be saved, that value is discarded.
 */
export function refreshSavedField(content: Element, valueTypeId: number): void {
  const field = findField(content, valueTypeId)
  if (field) field.unsavedValue = undefined
  refreshFieldsIn(content, [valueTypeId, ...findDependentFields(content, valueTypeId)])
}

export function refreshAllFields(content: Element): void {
  refreshFieldsIn(content, valueTypeIdsIn(content))
}
