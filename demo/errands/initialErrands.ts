/** The errands that exist when the demo starts, and the values of their fields. */

import { valueTypeOfColumn } from './articles.ts'
import { firstExampleFieldId, type PlaceNames } from './errandTypes.ts'
import { createFieldExamples } from './fieldExamples.ts'
import type { Errand, ErrandValue } from './records.ts'

/** The ids of the errands. The demo's README and the tests refer to them. */
const errandIds = { lamp: 17, empty: 18, chair: 19, fromRegister: 20, inspection: 21, allFields: 22 }

/**
 * Makes `origin` optional for the calls below, while `Errand` itself requires a string or null.
 */
type ErrandFields = Pick<Errand, 'id' | 'name' | 'typeId' | 'currentPhaseTypeId'> & { origin?: string | null }

/**
 * Derives `uid` from the id, so errand 17 gets "errand-17", and unique ids give unique uids. A
 * missing `origin` becomes null.
 */
function createErrand({ id, name, typeId, currentPhaseTypeId, origin = null }: ErrandFields): Errand {
  return { id, uid: `errand-${id}`, name, typeId, currentPhaseTypeId, origin, readByUserInCurrentPhase: true }
}

export const initialErrands: Errand[] = [
  createErrand({ id: errandIds.lamp, name: 'The lamp on the stairs flickers', typeId: 1, currentPhaseTypeId: 1 }),
  createErrand({ id: errandIds.empty, name: 'Nothing is filled in yet', typeId: 1, currentPhaseTypeId: 1 }),
  createErrand({ id: errandIds.chair, name: 'A new chair for the reading room', typeId: 1, currentPhaseTypeId: 3 }),
  createErrand({
    id: errandIds.fromRegister,
    name: 'Reported from the register',
    typeId: 1,
    currentPhaseTypeId: 1,
    origin: 'ERRAND_APPLICATION',
  }),
  createErrand({ id: errandIds.inspection, name: 'Inspection of flat 12', typeId: 3, currentPhaseTypeId: 21 }),
  createErrand({ id: errandIds.allFields, name: 'Every kind of field', typeId: 2, currentPhaseTypeId: 11 }),
]

/** The value of a field. `searchableValue` is the text that the app shows, if it differs from the value. */
type FieldValue = [valueTypeId: number, value: string, searchableValue?: string]

/**
 * Used for two errands, the lamp and the one from the register, so a change here affects both.
 * Dates are milliseconds in a string, and `Date.UTC` counts months from 0, which makes (2024, 2,
 * 5) the 5th of March.
 */
const lampValues: FieldValue[] = [
  [10, 'The lamp on the stairs flickers'],
  [11, 'It goes on and off.\nMostly in the evening.'],
  [12, '1', 'Lighting'],
  [13, 'E27'],
  [14, 'false', 'No'],
  [15, 'ceiling lamp', 'Ceiling lamp'],
  [16, '2', 'This week'],
  [17, '1', 'Fjordvik Town Hall'],
  [19, String(Date.UTC(2024, 2, 5))],
  [20, 'A-1004'],
  [21, '3', 'Vest'],
  [22, '2', 'E2 - Change lamp'],
  [23, 'Comes from the register'],
]
const chairValues: FieldValue[] = [
  [10, 'A new chair for the reading room'],
  [12, '3', 'Furniture'],
  [16, '3', 'Some time'],
  [40, 'Bought, delivered and put together.'],
]

/** Two rows of the article table. The row indices have gaps, and the later row comes first. */
const articleRows = [
  { rowIndex: 7, cells: ['Lamp E27', '4', '12.5', String(Date.UTC(2024, 2, 5)), 'true', '1', 'Ordered by Ada'] },
  { rowIndex: 3, cells: ['Lamp holder', '1', '39', String(Date.UTC(2024, 1, 28)), 'true', '1', 'Ordered by Ada'] },
]
/**
 * Zero-based position in `cells`. Only there does the stored "1" get the text "Piece"; the "1" at
 * position 1 of the second row stays "1".
 */
const unitColumn = 5

type NewErrandValue = Omit<ErrandValue, 'id'>

/**
 * Builds new value objects on each call. The errands `empty` and `inspection` get no values here.
 */
export function createInitialValues(placeNames: PlaceNames): ErrandValue[] {
  const values = [
    ...createFieldValues(errandIds.lamp, lampValues),
    ...createFieldValues(errandIds.chair, chairValues),
    ...createFieldValues(errandIds.fromRegister, lampValues),
    ...createFieldValues(errandIds.allFields, createExampleValues(placeNames)),
    ...createArticleCells(errandIds.lamp),
    ...createArticleCells(errandIds.fromRegister),
  ]
  // Ids follow the order of the list above: the lamp's 13 values get 1 to 13, the chair's 4 get 14
  // to 17, and the register errand starts at 18. An entry inserted in the middle shifts all later
  // ids.
  return values.map((value, index) => ({ id: index + 1, ...value }))
}

function createFieldValues(errandId: number, fieldValues: readonly FieldValue[]): NewErrandValue[] {
  // Without a third element, the value is also the text: [13, 'E27'] gives "E27" twice, while [14,
  // 'false', 'No'] keeps both.
  return fieldValues.map(([valueTypeId, value, searchableValue = value]) => ({
    errandId,
    valueTypeId,
    value,
    searchableValue,
  }))
}

function createExampleValues({ buildings, rooms }: PlaceNames): FieldValue[] {
  const values: FieldValue[] = []
  // The index also counts examples without a value. They are skipped, but still use up an id, so
  // the fourth field has `firstExampleFieldId + 3` even if the third has no value.
  for (const [index, { example }] of createFieldExamples(buildings, rooms).entries()) {
    if (example) values.push([firstExampleFieldId + index, ...example])
  }
  return values
}

function createArticleCells(errandId: number): NewErrandValue[] {
  // Flattens the 2 rows of 7 cells into 14 values per errand. Cells of one row share only their
  // `rowIndex`, and the column is found in `valueTypeId`.
  return articleRows.flatMap(({ rowIndex, cells }) =>
    cells.map((value, columnIndex) => {
      const searchableValue = columnIndex === unitColumn ? 'Piece' : value
      return { errandId, valueTypeId: valueTypeOfColumn(columnIndex), value, searchableValue, rowIndex }
    }),
  )
}
