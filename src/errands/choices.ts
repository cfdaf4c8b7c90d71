/** What a field lets choose from. */
import type { ErrandField } from '../catalogue/records.ts'
import type { SelectOption } from '../components/forms/optionList.ts'
import { errandsForm } from './errandsForm.ts'

export type Choice = SelectOption

/** The texts to show go with the possible values; a record without texts of its own holds both. */
export function choicesOf({ outputValue, possibleSelectValues }: ErrandField): Choice[] {
  const { entityChoices, choiceKeys } = errandsForm()
  if (!outputValue && entityChoices && typeof possibleSelectValues === 'object' && possibleSelectValues) {
    const texts = possibleSelectValues as Record<string, unknown>
    // There can be thousands, and reading keys and values at once takes twice as long.
    return Object.keys(texts).map(key => ({
      value: choiceKeys === 'numbers' && isNumber(key) ? Number(key) : key,
      outputValue: String(texts[key] ?? ''),
    }))
  }
  if (!Array.isArray(outputValue)) return []
  const values = Array.isArray(possibleSelectValues) ? possibleSelectValues : []
  return outputValue.map((text, index) => ({
    value: values[index] as string | number,
    outputValue: String(text ?? ''),
  }))
}

/** A number, or a text that reads as one. */
export const isNumber = (text: unknown) => text !== '' && text != null && Number.isFinite(Number(text))
