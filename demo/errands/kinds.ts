/** Every kind of field, with a value as the app stores it: what a form of all kinds is made from. */
import type { Field } from './records.ts'

/**
 * A kind has no field id, so whoever turns it into a `Field` has to assign one.
 */
interface Kind extends Omit<Field, 'valueTypeId'> {
  label: string
  /** Stored, and as it is shown and searched. */
  value?: [value: string, searchableValue?: string]
}

/**
 * The two arrays correspond by position: value 2 is "Green", and "[1,3]" is "Red" and "Blue". The
 * four kinds that spread this object share the same arrays, so changing one in place would change
 * them all.
 */
const colours = { outputValue: ['Red', 'Green', 'Blue'], possibleSelectValues: [1, 2, 3] }
/**
 * Midnight UTC, to which the kind with a time adds 12.5 hours, giving 12:30 UTC.
 */
const march = Date.UTC(2024, 2, 5)

export function kindsOfField(buildings: Record<string, string>, rooms: Record<string, string>): Kind[] {
  // Takes the first building as the example. Integer-like keys come first in ascending order, so
  // "3" precedes "7" however the record was written. For an empty record, `?? []` prevents an
  // error, and both id and name become empty strings.
  const [building = '', name = ''] = Object.entries(buildings)[0] ?? []
  // Values are strings for every kind: a single choice is stored as "2", several as JSON text. The
  // rooms have no `value`, so code that reads it must allow for undefined.
  return [
    { valueType: 'TEXT', label: 'Text', value: ['Stairwell "B"'] },
    { valueType: 'EMAIL', label: 'E-mail', value: ['ada@example.org'] },
    { valueType: 'PHONENUMBER', label: 'Phone', value: ['+47 22 33 44 55'] },
    { valueType: 'TEXTAREA', label: 'Long text', value: ['The lamp flickers.\nThen it goes out.\nThen it flickers.'] },
    { valueType: 'INTEGER', label: 'Whole number', value: ['12'] },
    { valueType: 'FLOAT', label: 'Number', value: ['3.14159'] },
    { valueType: 'DATE_YEAR', label: 'Year', value: [String(Date.UTC(2021, 0, 1))] },
    { valueType: 'DATE', label: 'Day', value: [String(march)] },
    { valueType: 'DATE_YEAR_MONTH', label: 'Month', value: [String(Date.UTC(2024, 2, 1))] },
    { valueType: 'DATE_DATETIME', label: 'Day and time', value: [String(march + 12.5 * 3_600_000)] },
    { valueType: 'BOOLEAN', label: 'Yes or no', value: ['true'] },
    { valueType: 'SELECT', label: 'Choice', ...colours, value: ['2', 'Green'] },
    { valueType: 'MULTISELECT', label: 'Several choices', ...colours, value: ['[1,3]', '["Red","Blue"]'] },
    { valueType: 'RADIOBUTTON_HORIZONTAL', label: 'Buttons side by side', ...colours, value: ['3', 'Blue'] },
    { valueType: 'RADIOBUTTON_VERTICAL', label: 'Buttons below each other', ...colours, value: ['1', 'Red'] },
    { valueType: 'CODEREGISTRY', label: 'Action code', value: ['2', 'E2 - Change lamp'] },
    {
      valueType: 'BUILDING',
      label: 'Building',
      possibleSelectValues: buildings,
      value: [building, name],
    },
    { valueType: 'ROOM', label: 'Rooms', possibleSelectValues: rooms, extras: '{"type":"MULTISELECT"}' },
  ]
}
