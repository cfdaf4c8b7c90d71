/**
 * Shows what is chosen as lines of text. A tap opens the list of all options; "Ok" hands the choice to the caller, who
 * saves it and accepts it, and only then the lines show it.
 */
import './inputSelect.css'
import { type Elements, registerComponent } from '../../core/component.ts'
import { componentState } from '../../core/componentState.ts'
import { listen } from '../../core/events.ts'
import { framework } from '../../core/framework.ts'
import { mergeOptions } from '../../core/options.ts'
import { getRecord, putRecord } from '../../core/records.ts'
import { formAt } from '../../core/versions.ts'
import { childWithClass, div, factoryFor, type Options } from '../elements.ts'
import { parseFormattedText } from '../markup.ts'
import { newPopup, popup } from '../overlays/popup.ts'
import { makePressable } from '../pressable.ts'
import { newButton } from './button.ts'
import { openContainerInPage } from './containerInPage.ts'
import { labelField, setUpField } from './field.ts'
import { newOptionList, type OptionList, type RowLayout, type SelectOption } from './optionList.ts'

type Value = string | number | boolean | null | undefined
type Values = Value | readonly Value[]

export type InputSelectOptions = Options<{
  id: string
  /** Or a function that is asked for it, and may answer late. */
  selectedValue: Values | ((answer: (values: Values) => void) => void)
  /** The caller's own records: what is chosen is marked in them. */
  options: readonly SelectOption[]
  /** Gets the function that accepts the choice, to be called when it is saved. */
  onSubmitFn(fnAcceptAndClose: () => void): void
  disabled: boolean
  label: string
  /** The label is markup. */
  forceAppendLabel: boolean
  multiSelect: boolean
  /** Unless false, a tap on the only chosen option clears it. */
  nullable: boolean
  /** Up to framework 1.33 the options take the place of this element. */
  parentElementContainer: Elements
  /** In 1.32 and 1.33 this element scrolls back when the options close. */
  scrollElementContainer: Elements
}>

declare module '../../core/records.ts' {
  interface ElementRecords {
    /** What a select was set up with, and its present choice. */
    settings: InputSelectOptions
  }
}

/** How the options are offered. */
interface SelectForm {
  inPage: boolean
  scrollsBack: boolean
  okLabel: string
  searchLabel?: string
  rowLayout: RowLayout
}

const formNow = () =>
  formAt<SelectForm>(
    {
      '1.22': { inPage: true, scrollsBack: false, okLabel: 'ok', rowLayout: 'spans' },
      '1.32': { scrollsBack: true, okLabel: 'Ok' },
      '1.34': { inPage: false, searchLabel: 'filter' },
      '1.35': { rowLayout: 'table' },
    },
    framework,
  )

/** From one set-up to the next. */
const { startLife } = componentState<void>('inputSelect')
/** As long as the options are open. */
const opened = componentState<{ container: HTMLElement; list: OptionList }>('openOptions')

const settingsOf = (select: HTMLElement) => getRecord(select, 'settings') ?? {}
const optionsOf = (select: HTMLElement) => settingsOf(select).options ?? []
const selectedIn = (select: HTMLElement) => optionsOf(select).filter(({ selected }) => selected)

const taps = new WeakMap<HTMLElement, number>()
/** Tells, at any later moment, whether the user has chosen an option since. */
function followTaps(select: HTMLElement): () => boolean {
  const before = taps.get(select)
  return () => taps.get(select) !== before
}

export const inputSelect = registerComponent(
  'inputSelect',
  {
    init(select, given: InputSelectOptions = {}) {
      const settings = mergeOptions(settingsOf(select), given)
      putRecord(select, 'settings', settings)
      setUpField(select, 'inputSelect', { id: settings.id })
      const { label, forceAppendLabel } = given
      labelField(select, { id: `label_${select.id}`, for: select.id, label, forceAppendLabel })
      select.classList.add('selectContainer')
      startLife(select, life => {
        setOpenable(select, settings.disabled !== true, life)
        showValues(select, settings.selectedValue, life)
      })
    },
    openOptions(select) {
      const { inPage, scrollsBack, okLabel, searchLabel, rowLayout } = formNow()
      const settings = settingsOf(select)
      const submit = () => inputSelect(select, 'submit')
      opened.startLife(select, life => {
        const container = inPage
          ? openContainerInPage(select, settings, scrollsBack, life)
          : openPopup(select, newButton(null, { label: okLabel, onClick: submit }), life)
        const list = newOptionList(container, {
          searchId: `search_${select.id}`,
          searchLabel,
          options: optionsOf(select),
          multiSelect: settings.multiSelect === true,
          rowLayout,
          onSearch: () => inputSelect(select, 'filterItems'),
          onChoose: option => choose(select, option),
        })
        const closeAndSubmit = () => {
          opened.endLife(select)
          submit()
        }
        if (inPage) newButton(container, { label: okLabel, onClick: closeAndSubmit })
        return { container, list }
      })
    },
    submit(select) {
      const { onSubmitFn } = settingsOf(select)
      const submitted = selectedIn(select)
      const isTapped = followTaps(select)
      const accept = () => {
        const marked = selectedIn(select)
        // By now the user may be choosing anew: that is not saved, and stays as it is tapped.
        const accepted = isTapped() ? submitted : marked
        inputSelect(select, { selectedValue: accepted.map(({ value }) => value) })
        mark(select, marked)
      }
      if (typeof onSubmitFn === 'function') {
        onSubmitFn(accept)
        return
      }
      accept()
      console.info('The select has no onSubmitFn: its value was not saved.')
    },
    clearSelected(select) {
      mark(select, [])
    },
    /** The filter is a pattern; while it is none yet, the rows stay. */
    filterItems(select) {
      if (!opened.hasState(select)) return
      const { list } = opened.stateOf(select)
      try {
        const pattern = new RegExp(list.searched.trim(), 'i')
        list.showOnly(optionsOf(select).filter(({ outputValue }) => pattern.test(outputValue)))
      } catch {
        // Such as "(", on the way to "(north)".
      }
    },
  },
  {
    /** The chosen options themselves, in their order. */
    getSelected: selectedIn,
    /** Null while the options are closed. */
    getOptionContainer: select => (opened.hasState(select) ? opened.stateOf(select).container : null),
  },
  { setUp: 'always', takesNull: ['selectedValue', 'disabled', 'onSubmitFn'], destroy: false },
)

export const newInputSelect = factoryFor<InputSelectOptions>(inputSelect)

function setOpenable(select: HTMLElement, openable: boolean, life: AbortSignal): void {
  select.classList.toggle('disabled', !openable)
  makePressable(select)
  select.setAttribute('role', 'combobox')
  select.setAttribute('aria-haspopup', 'dialog')
  select.setAttribute('aria-expanded', 'false')
  select.setAttribute('aria-disabled', String(!openable))
  if (openable) select.addEventListener('click', () => inputSelect(select, 'openOptions'), { signal: life })
}

/** A line for each value; one that no option has gets an empty line. */
function showValues(select: HTMLElement, selectedValue: InputSelectOptions['selectedValue'], life: AbortSignal): void {
  const isTapped = followTaps(select)
  const lines = div('valueContainer')
  childWithClass(select, 'valueContainer')?.remove()
  select.append(lines)
  const show = (values: Values) => {
    if (life.aborted) return
    const chosen = (Array.isArray(values) ? values : [values]).map(value =>
      value == null ? undefined : optionsOf(select).find(option => String(option.value) === String(value)),
    )
    lines.replaceChildren(...chosen.map(newLine))
    // The user was quicker than the answer: what is chosen by now stays.
    if (isTapped()) return
    for (const option of chosen) if (option) option.selected = true
    refreshRows(select)
  }
  if (typeof selectedValue === 'function') selectedValue(show)
  else show(selectedValue)
}

function newLine(option: SelectOption | undefined): HTMLElement {
  const line = document.createElement('p')
  line.textContent = option?.outputValue ?? ''
  return line
}

function openPopup(select: HTMLElement, okButton: HTMLElement, life: AbortSignal): HTMLElement {
  const { label = '', forceAppendLabel } = settingsOf(select)
  // A mark for required fields follows the name, in a span.
  const name = label.split('<span')[0]!
  const window = newPopup({
    id: select.id,
    headerLabel: forceAppendLabel === true ? (parseFormattedText(name).textContent ?? '') : name,
    closeButton: true,
    height: '60%',
    actionButtons: okButton,
  })
  listen(window, 'closed', () => opened.endLife(select))
  life.addEventListener('abort', () => popup(window, 'close'))
  return popup(window, 'content')!
}

function choose(select: HTMLElement, option: SelectOption): void {
  const { multiSelect, nullable = true } = settingsOf(select)
  const wasSelected = option.selected === true
  if (!multiSelect) inputSelect(select, 'clearSelected')
  option.selected = !wasSelected || (!multiSelect && !nullable)
  taps.set(select, (taps.get(select) ?? 0) + 1)
  refreshRows(select)
}

function mark(select: HTMLElement, chosen: readonly SelectOption[]): void {
  const marked = new Set(chosen)
  for (const option of optionsOf(select)) option.selected = marked.has(option)
  refreshRows(select)
}

function refreshRows(select: HTMLElement): void {
  if (opened.hasState(select)) opened.stateOf(select).list.refresh()
}
