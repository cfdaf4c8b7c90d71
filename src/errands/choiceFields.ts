/** Fields in which the user selects from choices: lists that open, and radio buttons. */

import { newInputRadiobuttonGroup } from '../components/forms/inputRadiobuttonGroup.ts'
import { inputSelect, newInputSelect } from '../components/forms/inputSelect.ts'
import { parseFormattedText } from '../components/markup.ts'
import { locale } from '../core/locale.ts'
import { type Choice, isNumeric } from './choices.ts'
import { errandsForm } from './errandsForm.ts'
import type { EnteredValue, Field } from './field.ts'
import { loadStoredText } from './fieldLoading.ts'
import { translateLabel } from './labels.ts'

export interface ChoiceFieldOptions {
  choices: Choice[]
  multiSelect?: boolean
  nullable?: boolean
  /** Whether a choice is searched by its value, not by the text that is shown. */
  isSearchedByValue?: boolean
}

export function buildChoiceField(field: Field, options: ChoiceFieldOptions): void {
  const { choices, multiSelect = false, nullable = true, isSearchedByValue = false } = options
  const searchTextOf = ({ value, outputValue }: Choice) => (isSearchedByValue ? value : outputValue)
  /** The choices that the field shows: the stored ones, or those of the last save. */
  let shownChoices: Choice[] = []
  /** Whether all stored values are among the choices that the field offers. */
  let showsAllStoredValues = false

  const select = newInputSelect(field.row, {
    id: field.widgetId,
    disabled: field.isReadonly,
    label: field.widgetLabel,
    forceAppendLabel: true,
    options: choices,
    multiSelect,
    nullable,
    selectedValue(setSelectedValue) {
      loadStoredText(field, storedText => {
        const storedValues = parseStoredValues(storedText, multiSelect)
        setSelectedValue(multiSelect ? storedValues : storedValues[0])
        const isStored = ({ value }: Choice) => storedValues.some(stored => String(stored) === String(value))
        shownChoices = choices.filter(isStored)
        showsAllStoredValues = shownChoices.length >= storedValues.length
      })
    },
    onSubmitFn(showSelection) {
      const selectedChoices = inputSelect(select, 'getSelected')!
      const isUnchanged = choices.every(choice => selectedChoices.includes(choice) === shownChoices.includes(choice))
      // A stored value that isn't offered any more would be deleted, although the user has changed nothing.
      if (isUnchanged && !showsAllStoredValues) return
      const { value, searchableValue } = toEnteredValue(selectedChoices, multiSelect, searchTextOf)
      field.save(value, searchableValue, () => {
        shownChoices = selectedChoices
        showsAllStoredValues = true
        showSelection()
      })
    },
  })
  field.setWidget(select, {
    readEntry: () => toEnteredValue(inputSelect(select, 'getSelected')!, multiSelect, ({ outputValue }) => outputValue),
  })
}

/** Multiple choices are saved as a JSON list. */
function toEnteredValue(
  selectedChoices: Choice[],
  isList: boolean,
  searchTextOf: (choice: Choice) => string | number,
): EnteredValue {
  const [firstChoice] = selectedChoices
  if (!firstChoice) return { value: '', searchableValue: '' }
  if (!isList) return { value: firstChoice.value, searchableValue: searchTextOf(firstChoice) }
  const values = selectedChoices.map(({ value }) => value)
  return { value: JSON.stringify(values), searchableValue: JSON.stringify(selectedChoices.map(searchTextOf)) }
}

/** A field that now takes several choices may have taken a single one before: its stored text isn't a JSON list. */
function parseStoredValues(storedText: string | null, isList: boolean): (string | number)[] {
  if (!storedText) return []
  if (!isList) return [storedText]
  try {
    const values = JSON.parse(storedText)
    return Array.isArray(values) ? values : [storedText]
  } catch {
    return [storedText]
  }
}

export function buildYesNoField(field: Field): void {
  const { yesNoTextsFrom, yesNoSearchText } = errandsForm()
  const appTexts = (locale.messages as { input?: { yes?: string; no?: string } }).input
  const texts = { ...locale.msgMobileCommon.input, ...(yesNoTextsFrom === 'app' && appTexts) }
  buildChoiceField(field, {
    choices: [
      { value: 'true', outputValue: texts.yes },
      { value: 'false', outputValue: texts.no },
    ],
    nullable: false,
    isSearchedByValue: yesNoSearchText === 'value',
  })
}

export function buildRadioField(field: Field, isInline: boolean): void {
  const { row } = field
  const heading = document.createElement('h5')
  heading.append(parseFormattedText(field.widgetLabel ?? ''))
  row.append(heading)

  const buttons = radioButtonsOf(field)
  /** One function for each button: it receives the field's value, and checks the button if that has the same value. */
  const valueSetters: ((value: string | null) => void)[] = []
  const group = newInputRadiobuttonGroup(row, {
    name: field.widgetId,
    buttons,
    inline: isInline,
    disabled: field.isReadonly,
    value: setValue => valueSetters.push(setValue),
  })
  group.setAttribute('aria-label', heading.textContent)
  loadStoredText(field, storedText => {
    for (const setValue of valueSetters) setValue(field.unsavedValue ?? storedText)
  })

  const findCheckedButton = () => {
    const inputs = [...group.querySelectorAll('input')]
    return buttons[inputs.findIndex(({ checked }) => checked)]
  }
  // If a choice could not be saved, another tap on it saves it again. The browser raises no `change` event for that.
  group.addEventListener('click', () => {
    const checkedButton = findCheckedButton()
    if (checkedButton && field.failedValue === String(checkedButton.value)) checkedButton.onChange()
  })
  field.setWidget(group, {
    readEntry() {
      const value = findCheckedButton()?.value
      return value ? { value, searchableValue: value } : null
    },
  })
}

/** There are no buttons if the server has sent different numbers of values and texts. */
function radioButtonsOf(field: Field) {
  const { possibleSelectValues, outputValue } = field.options
  const hasValueForEachText =
    !outputValue || (Array.isArray(possibleSelectValues) && possibleSelectValues.length === outputValue.length)
  if (!hasValueForEachText) return []
  return field.choices.map(choice => {
    const text = choice.outputValue
    const value = isNumeric(choice.value) ? Number.parseInt(String(choice.value), 10) : String(choice.value ?? '')
    return { value, label: translateLabel(text), onChange: () => field.save(value, text) }
  })
}
