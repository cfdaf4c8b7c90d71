/** Fields in which the user selects from choices: drop-down lists and radio buttons. */

import { newInputRadiobuttonGroup } from '../components/forms/inputRadiobuttonGroup.ts'
import { inputSelect, newInputSelect } from '../components/forms/inputSelect.ts'
import { parseFormattedText } from '../components/markup.ts'
import { locale } from '../core/locale.ts'
import { type Choice, hasValueForEachText, isNumeric } from './choices.ts'
import { errandsBehaviour } from './errandsBehaviour.ts'
import type { EnteredValue, Field } from './field.ts'
import { loadStoredText } from './fieldLoading.ts'
import { translateLabel } from './labels.ts'

export interface ChoiceFieldOptions {
  choices: Choice[]
  multiSelect?: boolean
  nullable?: boolean
  /** Whether the server searches for the value of a choice. By default, it searches for the shown text. */
  isSearchedByValue?: boolean
}

export function buildChoiceField(field: Field, options: ChoiceFieldOptions): void {
  const { choices, multiSelect = false, nullable = true, isSearchedByValue = false } = options
  const searchTextOf = ({ value, outputValue }: Choice) => (isSearchedByValue ? value : outputValue)
  // Until the stored value is loaded, `hasHiddenValues` is true. This keeps `saveSelection` from replacing the stored
  // value with an empty selection.
  let stored: StoredSelection = { shownChoices: [], hasHiddenValues: true }

  const showStoredValue = (setSelectedValue: (value: StoredValue | StoredValue[] | undefined) => void) => {
    loadStoredText(field, storedText => {
      const storedValues = parseStoredValues(storedText, multiSelect)
      setSelectedValue(multiSelect ? storedValues : storedValues[0])
      stored = findStoredChoices(choices, storedValues)
    })
  }
  const saveSelection = (showSelection: () => void) => {
    const selectedChoices = inputSelect(select, 'getSelected')!
    const isSame = (choice: Choice) => selectedChoices.includes(choice) === stored.shownChoices.includes(choice)
    const isUnchanged = choices.every(isSame)
    // Saving would delete stored values that the field doesn't offer any more, although the user has made no change.
    if (isUnchanged && stored.hasHiddenValues) return
    const onAccepted = () => {
      stored = { shownChoices: selectedChoices, hasHiddenValues: false }
      showSelection()
    }
    field.queueEdit({ ...toEnteredValue(selectedChoices, multiSelect, searchTextOf), onAccepted })
  }
  const select = newInputSelect(field.row, {
    id: field.widgetId,
    disabled: field.isReadonly,
    label: field.widgetLabel,
    forceAppendLabel: true,
    options: choices,
    multiSelect,
    nullable,
    selectedValue: showStoredValue,
    onSubmitFn: saveSelection,
  })
  field.setWidget(select, {
    readEntry: () => toEnteredValue(inputSelect(select, 'getSelected')!, multiSelect, ({ outputValue }) => outputValue),
  })
}

type StoredValue = string | number

/** The selection that the server has stored for a field. */
interface StoredSelection {
  /** The stored choices that the field still offers. They are shown as selected. */
  shownChoices: Choice[]
  /** Whether some stored values are no longer among the field's choices. */
  hasHiddenValues: boolean
}

function findStoredChoices(choices: Choice[], storedValues: StoredValue[]): StoredSelection {
  const storedTexts = storedValues.map(String)
  const shownChoices = choices.filter(({ value }) => storedTexts.includes(String(value)))
  return { shownChoices, hasHiddenValues: shownChoices.length < storedValues.length }
}

/**
 * Returns the selection in the form in which it is saved. This is the value of the selected choice or, if the user can
 * select several choices, a JSON list of their values.
 */
function toEnteredValue(
  selectedChoices: Choice[],
  isMultiSelect: boolean,
  searchTextOf: (choice: Choice) => string | number,
): EnteredValue {
  const [firstChoice] = selectedChoices
  if (!firstChoice) return { value: '', searchableValue: '' }
  if (!isMultiSelect) return { value: firstChoice.value, searchableValue: searchTextOf(firstChoice) }
  const values = selectedChoices.map(({ value }) => value)
  const searchTexts = selectedChoices.map(searchTextOf)
  return { value: JSON.stringify(values), searchableValue: JSON.stringify(searchTexts) }
}

/**
 * Returns the stored values as a list. If the user can select several choices, the stored text is usually a JSON list.
 * It is a single value if it was stored when the field still allowed only one choice.
 */
function parseStoredValues(storedText: string | null, isMultiSelect: boolean): StoredValue[] {
  if (!storedText) return []
  if (!isMultiSelect) return [storedText]
  try {
    const values = JSON.parse(storedText)
    return Array.isArray(values) ? values : [storedText]
  } catch {
    return [storedText]
  }
}

export function buildYesNoField(field: Field): void {
  const { yes, no } = yesNoTexts()
  buildChoiceField(field, {
    choices: [
      { value: 'true', outputValue: yes },
      { value: 'false', outputValue: no },
    ],
    nullable: false,
    isSearchedByValue: errandsBehaviour().yesNoSearchText === 'value',
  })
}

/**
 * Returns the words "Yes" and "No" in the user's language. If the app's texts lack these words, the framework's are
 * used.
 */
function yesNoTexts(): { yes: string; no: string } {
  const frameworkTexts = locale.msgMobileCommon.input
  if (errandsBehaviour().yesNoTextsFrom === 'framework') return frameworkTexts
  const appTexts = (locale.messages as { input?: { yes?: string; no?: string } }).input
  return { ...frameworkTexts, ...appTexts }
}

export function buildRadioField(field: Field, isInline: boolean): void {
  const heading = document.createElement('h5')
  heading.append(parseFormattedText(field.widgetLabel ?? ''))
  field.row.append(heading)

  const buttons = radioButtonsOf(field)
  const group = addRadioButtons(field, buttons, isInline)
  group.setAttribute('aria-label', heading.textContent)
  const findCheckedButton = () => {
    const inputs = [...group.querySelectorAll('input')]
    return buttons[inputs.findIndex(({ checked }) => checked)]
  }
  // If a choice could not be saved, another tap on it saves it again. This needs the `click` event, because the browser
  // raises no `change` event for a button that is already checked.
  const saveFailedChoiceAgain = () => {
    const checkedButton = findCheckedButton()
    if (checkedButton && field.failedValue?.value === checkedButton.value) checkedButton.onChange()
  }
  group.addEventListener('click', saveFailedChoiceAgain)
  field.setWidget(group, {
    readEntry() {
      const value = findCheckedButton()?.value
      return value ? { value, searchableValue: value } : null
    },
  })
}

/** Adds radio buttons to the field's row, and checks the button of the stored value when that value is loaded. */
function addRadioButtons(field: Field, buttons: RadioButton[], isInline: boolean): HTMLElement {
  /** One function for each radio button. The function checks its button if the argument is the button's value. */
  const checkFunctions: ((selectedValue: string | null) => void)[] = []
  const group = newInputRadiobuttonGroup(field.row, {
    name: field.widgetId,
    buttons,
    inline: isInline,
    disabled: field.isReadonly,
    value: checkIfSelected => checkFunctions.push(checkIfSelected),
  })
  loadStoredText(field, storedText => {
    const shownText = field.unsavedValue ? String(field.unsavedValue.value) : storedText
    for (const checkIfSelected of checkFunctions) checkIfSelected(shownText)
  })
  return group
}

interface RadioButton {
  value: string | number
  label: string
  /** Saves the value of the button. */
  onChange(): void
}

function radioButtonsOf(field: Field): RadioButton[] {
  if (!hasValueForEachText(field.options)) return []
  return field.choices.map(choice => {
    const value = radioValueOf(choice)
    const text = choice.outputValue
    return { value, label: translateLabel(text), onChange: () => field.save({ value, searchableValue: text }) }
  })
}

const radioValueOf = ({ value }: Choice) =>
  isNumeric(value) ? Number.parseInt(String(value), 10) : String(value ?? '')
