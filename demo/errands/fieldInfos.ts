/** What the app gets to know of an errand's fields, worked out from what is stored. */
import { Refusal } from '../http/answers.ts'
import type { Field, Stored } from './records.ts'

export function fieldInfos(fields: Field[], stored: Stored, idOfValue: (valueTypeId: number) => number | undefined) {
  return fields.map(({ follows, adapt, refuses: _refuses, ...field }, rowIndex) => ({
    isValid: true,
    isRequired: false,
    readonly: false,
    ...field,
    ...adapt?.(stored),
    valueId: idOfValue(field.valueTypeId) ?? null,
    valueTypeDependancies: follows?.join(',') ?? null,
    rowIndex,
    columnIndex: 0,
  }))
}

/** Refuses what the field doesn't take, as for a value that a rule of the organisation rejects. */
export function checkText(field: Field | undefined, value: unknown) {
  if (!field?.refuses?.test(String(value ?? ''))) return
  throw new Refusal(400, 'A rule refuses the value.', { errorType: 'ILLEGAL_STATE', referenceId: 'onSave' })
}
