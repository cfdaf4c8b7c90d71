/** An example of each type of field. Errand 22 contains all of them. */

import type { Field } from './records.ts'

/**
 * The id is left out because `createExampleFields` uses each example three times, with a different
 * id in each group.
 */
interface FieldExample extends Omit<Field, 'valueTypeId'> {
  label: string
  /** The example's value as it is stored, and the text that the app shows for it. */
  example?: [value: string, searchableValue?: string]
}

/**
 * Shared by the four types of fields with fixed choices. Texts and values match by position: the
 * stored value 2 is "Green", and a field for several choices stores `[1,3]` for "Red" and "Blue".
 */
const colorChoices = { outputValue: ['Red', 'Green', 'Blue'], possibleSelectValues: [1, 2, 3] }
/**
 * Months count from 0, so this is 5 March 2024, at midnight UTC. Dates are stored as milliseconds,
 * written as text.
 */
const exampleDate = Date.UTC(2024, 2, 5)
const exampleDateTime = Date.UTC(2024, 2, 5, 12, 30)

/** Creates the examples. In some fields, users choose from `buildings` or `rooms`, which contain names by their ids. */
export function createFieldExamples(buildings: Record<string, string>, rooms: Record<string, string>): FieldExample[] {
  // Takes the first building, so that the example refers to one that exists. The defaults keep the
  // two names from being undefined if there are no buildings.
  const [buildingId = '', buildingName = ''] = Object.entries(buildings)[0] ?? []
  // The position of an example determines its field's id: the first one becomes 101, 201 and 301.
  // Inserting one in the middle shifts the ids of those after it, whereas adding one at the end
  // leaves them alone.
  return [
    { valueType: 'TEXT', label: 'Text', example: ['Stairwell "B"'] },
    { valueType: 'EMAIL', label: 'E-mail', example: ['ada@example.org'] },
    { valueType: 'PHONENUMBER', label: 'Phone', example: ['+47 22 33 44 55'] },
    {
      valueType: 'TEXTAREA',
      label: 'Long text',
      example: ['The lamp flickers.\nThen it goes out.\nThen it flickers.'],
    },
    { valueType: 'INTEGER', label: 'Whole number', example: ['12'] },
    { valueType: 'FLOAT', label: 'Number', example: ['3.14159'] },
    { valueType: 'DATE_YEAR', label: 'Year', example: [String(Date.UTC(2021, 0, 1))] },
    { valueType: 'DATE', label: 'Day', example: [String(exampleDate)] },
    { valueType: 'DATE_YEAR_MONTH', label: 'Month', example: [String(Date.UTC(2024, 2, 1))] },
    { valueType: 'DATE_DATETIME', label: 'Day and time', example: [String(exampleDateTime)] },
    { valueType: 'BOOLEAN', label: 'Yes or no', example: ['true'] },
    { valueType: 'SELECT', label: 'Choice', ...colorChoices, example: ['2', 'Green'] },
    { valueType: 'MULTISELECT', label: 'Several choices', ...colorChoices, example: ['[1,3]', '["Red","Blue"]'] },
    { valueType: 'RADIOBUTTON_HORIZONTAL', label: 'Buttons side by side', ...colorChoices, example: ['3', 'Blue'] },
    { valueType: 'RADIOBUTTON_VERTICAL', label: 'Buttons below each other', ...colorChoices, example: ['1', 'Red'] },
    { valueType: 'CODEREGISTRY', label: 'Action code', example: ['2', 'E2 - Change lamp'] },
    {
      valueType: 'BUILDING',
      label: 'Building',
      possibleSelectValues: buildings,
      example: [buildingId, buildingName],
    },
    { valueType: 'ROOM', label: 'Rooms', possibleSelectValues: rooms, extras: '{"type":"MULTISELECT"}' },
  ]
}
