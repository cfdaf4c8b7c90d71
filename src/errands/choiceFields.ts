/** Fields that offer choices: in a list that opens, or as radio buttons. */
import { newInputRadiobuttonGroup } from '../components/forms/inputRadiobuttonGroup.ts'
import { inputSelect, newInputSelect } from '../components/forms/inputSelect.ts'
import { parseFormattedText } from '../components/markup.ts'
import { locale } from '../core/locale.ts'
import { type Choice, isNumber } from './choices.ts'
import { errandsForm } from './errandsForm.ts'
import { type EnteredValue, type Field, whenStored } from './field.ts'
import { inLanguage } from './labels.ts'

export interface ChoiceKind {
  choices: Choice[]
  multiSelect?: boolean
  nullable?: boolean
  /** The text by which a choice is searched: the shown one without it. */
  searchedBy?: 'value'
}

export function buildChoiceField(
  field: Field,
  { choices, multiSelect = false, nullable = true, searchedBy }: ChoiceKind,
): void {
  const { id, isReadonly: disabled, widgetLabel: label, row } = field
  const searchTextOf = ({ value, outputValue }: Choice) => (searchedBy === 'value' ? value : outputValue)
  const entryOf = (selected: Choice[], textOf: typeof searchTextOf): EnteredValue => {
    const [first] = selected
    if (!first) return { value: '', searchableValue: '' }
    if (!multiSelect) return { value: first.value, searchableValue: textOf(first) }
    const values = selected.map(({ value }) => value)
    return { value: JSON.stringify(values), searchableValue: JSON.stringify(selected.map(textOf)) }
  }
  /** What stands in the lines, until the user has confirmed another choice. */
  let shown: { choices: Choice[]; isComplete: boolean } = { choices: [], isComplete: false }

  const select = newInputSelect(row, {
    id,
    disabled,
    label,
    forceAppendLabel: true,
    options: choices,
    multiSelect,
    nullable,
    selectedValue(answer) {
      whenStored(field, stored => {
        const values = storedValues(stored, multiSelect)
        answer(multiSelect ? values : values[0])
        const known = choices.filter(({ value }) => values.some(stored => String(stored) === String(value)))
        shown = { choices: known, isComplete: known.length >= values.length }
      })
    },
    onSubmitFn(fnAcceptAndClose) {
      const selected = inputSelect(select, 'getSelected')!
      const isUnchanged = choices.every(choice => selected.includes(choice) === shown.choices.includes(choice))
      // What is stored can't be chosen here: whoever changes nothing means to keep it.
      if (isUnchanged && !shown.isComplete) return
      const accept = () => {
        shown = { choices: selected, isComplete: true }
        fnAcceptAndClose()
      }
      const { value, searchableValue } = entryOf(selected, searchTextOf)
      field.save(value, searchableValue, accept)
    },
  })
  field.finish(select, {
    entered: () => entryOf(inputSelect(select, 'getSelected')!, ({ outputValue }) => outputValue),
  })
}

function storedValues(stored: string | null, isList: boolean): (string | number)[] {
  if (!stored) return []
  if (!isList) return [stored]
  try {
    const values = JSON.parse(stored)
    if (Array.isArray(values)) return values
  } catch {}
  // From a time when the field took one choice.
  return [stored]
}

export function yesAndNo(): ChoiceKind {
  const { yesNoWordsOf, yesNoSearchedBy } = errandsForm()
  const ofApp =
    yesNoWordsOf === 'app' ? (locale.messages as { input?: { yes?: string; no?: string } }).input : undefined
  const { yes, no } = { ...locale.msgMobileCommon.input, ...ofApp }
  return {
    choices: [
      { value: 'true', outputValue: yes },
      { value: 'false', outputValue: no },
    ],
    nullable: false,
    ...(yesNoSearchedBy === 'value' && { searchedBy: 'value' }),
  }
}

export function buildRadioField(field: Field, inline: boolean): void {
  const { id, isReadonly: disabled, widgetLabel = '', row, choices, options } = field
  const { possibleSelectValues: values, outputValue: texts } = options
  const heading = document.createElement('h5')
  heading.append(parseFormattedText(widgetLabel))
  row.append(heading)

  const isComplete = !texts || (Array.isArray(values) && values.length === texts.length)
  const buttons = (isComplete ? choices : []).map(({ value: given, outputValue: text }) => {
    const value = isNumber(given) ? Number.parseInt(String(given), 10) : String(given ?? '')
    return { value, label: inLanguage(text), onChange: () => field.save(value, text) }
  })
  const answers: ((stored: string | null) => void)[] = []
  const group = newInputRadiobuttonGroup(row, {
    name: id,
    buttons,
    inline,
    disabled,
    value: answer => answers.push(answer),
  })
  whenStored(field, stored => {
    for (const answer of answers) answer(field.unsaved ?? stored)
  })
  group.setAttribute('aria-label', heading.textContent)
  const chosen = () => buttons[[...group.querySelectorAll('input')].findIndex(({ checked }) => checked)]
  // A tap on a choice that could not be saved tries again, where the browser sees no change.
  group.addEventListener('click', () => {
    if (field.failed !== undefined && field.failed === String(chosen()?.value)) chosen()!.onChange()
  })
  field.finish(group, {
    entered() {
      const value = chosen()?.value
      return value ? { value, searchableValue: value } : null
    },
  })
}
