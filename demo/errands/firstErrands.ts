/** The errands that the demo starts with, and what is stored in their fields. */

import type { Choices } from './errandTypes.ts'
import { articleTable } from './errandTypes.ts'
import { kindsOfField } from './kinds.ts'
import type { Errand, ErrandValue } from './records.ts'

/**
 * Derives `uid` from the id, so unique ids are enough to keep both unique.
 */
const errand = (
  id: number,
  name: string,
  typeId: number,
  currentPhaseTypeId: number,
  origin: string | null = null,
) => ({
  id,
  uid: `errand-${id}`,
  name,
  typeId,
  currentPhaseTypeId,
  origin,
  readByUserInCurrentPhase: true,
})

/**
 * The last two numbers are the type and a phase of that type. Errand 19 is therefore a repair that
 * is already in phase 3, "Done". The tests refer to errands 17 and 18 by id.
 */
export const firstErrands: Errand[] = [
  errand(17, 'The lamp on the stairs flickers', 1, 1),
  errand(18, 'Nothing is filled in yet', 1, 1),
  errand(19, 'A new chair for the reading room', 1, 3),
  errand(20, 'Reported from the register', 1, 1, 'ERRAND_APPLICATION'),
  errand(21, 'Inspection of flat 12', 3, 21),
  errand(22, 'Every kind of field', 2, 11),
]

/**
 * The third element is needed only if users see something other than what is stored, as in `[12,
 * '1', 'Lighting']`.
 */
type StoredText = [valueTypeId: number, value: string, searchableValue?: string]

/**
 * Stored for errands 17 and 20. The topic "1" makes the lamp type, field 13, visible and puts
 * "ceiling lamp" among the choices of field 15.
 */
const lamp: StoredText[] = [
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
/**
 * Includes field 40, which is required in the phase that errand 19 is in.
 */
const chair: StoredText[] = [
  [10, 'A new chair for the reading room'],
  [12, '3', 'Furniture'],
  [16, '3', 'Some time'],
  [40, 'Bought, delivered and put together.'],
]

/** Two rows of articles; their indexes have gaps, and the later one comes first. */
const articles: [rowIndex: number, name: string, amount: string, price: string, ordered: number][] = [
  [7, 'Lamp E27', '4', '12.5', Date.UTC(2024, 2, 5)],
  [3, 'Lamp holder', '1', '39', Date.UTC(2024, 1, 28)],
]

export function firstValues(choices: Choices): ErrandValue[] {
  const values: Omit<ErrandValue, 'id'>[] = []
  const store = (errandId: number, texts: StoredText[]) => {
    // A missing text for display falls back to the value itself.
    for (const [valueTypeId, value, searchableValue = value] of texts) {
      values.push({ errandId, valueTypeId, value, searchableValue })
    }
  }
  store(17, lamp)
  store(19, chair)
  store(20, lamp)
  // The position of a kind gives its field's id, counted from 101. A kind without a value is
  // skipped but keeps its number, so the third one is 103 even if the second has no value.
  const kinds = kindsOfField(choices.buildings, choices.rooms)
  store(
    22,
    kinds.flatMap(({ value }, index) => (value ? [[101 + index, ...value] as StoredText] : [])),
  )
  for (const errandId of [17, 20]) {
    for (const [rowIndex, name, amount, price, ordered] of articles) {
      const cells = [name, amount, price, String(ordered), 'true', '1', 'Ordered by Ada']
      cells.forEach((value, column) => {
        const searchableValue = column === 5 ? 'Piece' : value
        // A cell is an ordinary value. Its column is part of the field's id, so with a table id of
        // 30, column 5 is field 305. The common `rowIndex` holds the cells of a row together.
        values.push({ errandId, valueTypeId: articleTable * 10 + column, value, searchableValue, rowIndex })
      })
    }
  }
  // Ids are assigned at the end, from 1 upwards, so they are unique across the errands. They
  // depend on the order of the steps above.
  return values.map((value, index) => ({ id: index + 1, ...value }))
}
