/** Reads the choices that a field offers. */

import type { ErrandField } from '../catalogue/records.ts'
import type { SelectOption } from '../components/forms/optionList.ts'
import { errandsBehaviour } from './errandsBehaviour.ts'

export type Choice = SelectOption

/**
 * Returns the choices of a field. The server sends them as two lists, one of values and one of texts. It can also send
 * a record that has the values as keys and the texts as values.
 */
export function choicesOf({ outputValue: texts, possibleSelectValues: values }: ErrandField): Choice[] {
  const isRecordOfTexts = !texts && typeof values === 'object' && values !== null
  if (isRecordOfTexts && errandsBehaviour().hasChoiceRecords)
    return choicesFromRecord(values as Record<string, unknown>)
  return choicesFromLists(Array.isArray(texts) ? texts : [], Array.isArray(values) ? values : [])
}

/** Returns false if the server has sent lists of different lengths: the texts then can't be matched with the values. */
export function hasValueForEachText({ outputValue: texts, possibleSelectValues: values }: ErrandField): boolean {
  return !texts || (Array.isArray(values) && values.length === texts.length)
}

function choicesFromLists(texts: unknown[], values: unknown[]): Choice[] {
  return texts.map((text, index) => ({ value: values[index] as string | number, outputValue: String(text ?? '') }))
}

function choicesFromRecord(textsByValue: Record<string, unknown>): Choice[] {
  const { convertsNumericChoices } = errandsBehaviour()
  // `Object.entries` takes twice as long, and there can be thousands of choices.
  return Object.keys(textsByValue).map(key => ({
    value: convertsNumericChoices && isNumeric(key) ? Number(key) : key,
    outputValue: String(textsByValue[key] ?? ''),
  }))
}

/** Whether the value is a number, or a text such as "12" that can be converted to a number. */
export const isNumeric = (value: unknown) => value !== '' && value != null && Number.isFinite(Number(value))
