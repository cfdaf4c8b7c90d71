/** The errands and their values, and how their fields depend on them. */

import type { Store } from '../dataManager/store.ts'
import { HttpError } from '../http/responses.ts'
import { Table } from '../tables/table.ts'
import { isCell } from './articles.ts'
import { createErrandTypes } from './errandTypes.ts'
import { createInitialValues, initialErrands } from './initialErrands.ts'
import type { Errand, ErrandValue, Field, Phase } from './records.ts'

export type ErrandData = ReturnType<typeof createErrandData>

export function createErrandData({ buildings, workspaces }: Store) {
  const maxRooms = 3000
  const placeNames = { buildings: namesById(buildings.all()), rooms: namesById(workspaces.all().slice(0, maxRooms)) }
  const types = createErrandTypes(placeNames)
  const phases = types.flatMap(type => type.phases)
  return {
    types: new Table(types),
    phases: new Table(phases),
    flows: new Table(phases.flatMap(phase => phase.flows)),
    errands: new Table(initialErrands),
    values: new Table(createInitialValues(placeNames)),
  }
}

function namesById(rows: readonly { id: number; name: string }[]): Record<string, string> {
  return Object.fromEntries(rows.map(({ id, name }) => [id, name]))
}

export function currentPhaseOf({ phases }: ErrandData, errand: Errand): Phase {
  return phases.getOrFail(errand.currentPhaseTypeId)
}

/** Returns the value of a field, or undefined if it has none yet. Cells of the article table aren't fields. */
export function findValue({ values }: ErrandData, errandId: number, valueTypeId: number): ErrandValue | undefined {
  return values.all().find(value => {
    return value.errandId === errandId && value.valueTypeId === valueTypeId && !isCell(value)
  })
}

/** Returns the fields as the app receives them. Some of their properties depend on the errand's values. */
export function fieldInfos(data: ErrandData, errand: Errand, fields: readonly Field[]) {
  const getValue = (valueTypeId: number) => findValue(data, errand.id, valueTypeId)?.value || undefined
  return fields.map(({ dependsOn, adaptToValues, rejectedText: _rejectedText, ...field }, rowIndex) => ({
    isValid: true,
    isRequired: false,
    readonly: false,
    ...field,
    ...adaptToValues?.(getValue),
    valueId: findValue(data, errand.id, field.valueTypeId)?.id ?? null,
    valueTypeDependancies: dependsOn?.join(',') ?? null,
    rowIndex,
    columnIndex: 0,
  }))
}

/** Throws an error if the field doesn't accept the value. */
export function checkValue(field: Field | undefined, value: string | null) {
  if (!field?.rejectedText?.test(value ?? '')) return
  throw new HttpError(400, 'The field does not accept this value.', {
    errorType: 'ILLEGAL_STATE',
    referenceId: 'onSave',
  })
}
