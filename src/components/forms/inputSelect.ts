/**
 * A select that shows the text of each selected option. A tap opens the list of all options. "Ok" passes the selection
 * to the caller, who saves it and then accepts it: only then does the select show it.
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
  /** The selected value or values, or a function that provides them, at once or later. */
  selectedValue: Values | ((callback: (values: Values) => void) => void)
  /** The caller's records of the options. The select updates their field `selected`. */
  options: readonly SelectOption[]
  /** Saves the selection when the user clicks "Ok", and then calls `fnAcceptAndClose`. */
  onSubmitFn(fnAcceptAndClose: () => void): void
  disabled: boolean
  label: string
  /** Whether the label is markup. */
  forceAppendLabel: boolean
  multiSelect: boolean
  /** Whether a tap on the only selected option clears it: true by default. */
  nullable: boolean
  /** The element that the options replace up to framework 1.33. */
  parentElementContainer: Elements
  /** In framework 1.32 and 1.33, this element returns to its scroll position when the options are closed. */
  scrollElementContainer: Elements
}>

declare module '../../core/records.ts' {
  interface ElementRecords {
    /** The options of a select, with the current selection. */
    settings: InputSelectOptions
  }
}

interface SelectForm {
  /** Whether the options replace a part of the page, instead of opening in a popup. */
  opensInPage: boolean
  restoresScroll: boolean
  okLabel: string
  filterLabel?: string
  rowLayout: RowLayout
}

const selectForm = () =>
  formAt<SelectForm>(
    {
      '1.22': { opensInPage: true, restoresScroll: false, okLabel: 'ok', rowLayout: 'spans' },
      '1.32': { restoresScroll: true, okLabel: 'Ok' },
      '1.34': { opensInPage: false, filterLabel: 'filter' },
      '1.35': { rowLayout: 'table' },
    },
    framework,
  )

interface OpenOptions {
  container: HTMLElement
  list: OptionList
}

const { startLifetime } = componentState<void>('inputSelect')
/** The state of the open options. Its lifetime ends when they are closed. */
const openOptionsState = componentState<OpenOptions>('openOptions')

const settingsOf = (select: HTMLElement) => getRecord(select, 'settings') ?? {}
const optionsOf = (select: HTMLElement) => settingsOf(select).options ?? []
const selectedOptions = (select: HTMLElement) => optionsOf(select).filter(({ selected }) => selected)

/** How often the user has tapped an option in each select. */
const tapCounts = new WeakMap<HTMLElement, number>()
const countTap = (select: HTMLElement) => void tapCounts.set(select, (tapCounts.get(select) ?? 0) + 1)

/** Returns a function that tells whether the user has tapped an option since this call. */
function watchForTaps(select: HTMLElement): () => boolean {
  const initialCount = tapCounts.get(select)
  return () => tapCounts.get(select) !== initialCount
}

export const inputSelect = registerComponent(
  'inputSelect',
  {
    init(select, newSettings: InputSelectOptions = {}) {
      const settings = mergeOptions(settingsOf(select), newSettings)
      putRecord(select, 'settings', settings)
      setUpField(select, 'inputSelect', { id: settings.id })
      const { label, forceAppendLabel } = newSettings
      labelField(select, { id: `label_${select.id}`, for: select.id, label, forceAppendLabel })
      select.classList.add('selectContainer')
      startLifetime(select, signal => {
        setEnabled(select, settings.disabled !== true, signal)
        showSelectedValue(select, settings.selectedValue, signal)
      })
    },
    openOptions,
    submit,
    clearSelected(select) {
      setSelectedOptions(select, [])
    },
    filterItems,
  },
  {
    /** Returns the records of the selected options, in the order of the options. */
    getSelected: selectedOptions,
    /** Returns null while the options are closed. */
    getOptionContainer: select =>
      openOptionsState.hasState(select) ? openOptionsState.stateOf(select).container : null,
  },
  { setUp: 'always', nullableOptions: ['selectedValue', 'disabled', 'onSubmitFn'], destroy: false },
)

export const newInputSelect = factoryFor<InputSelectOptions>(inputSelect)

function setEnabled(select: HTMLElement, isEnabled: boolean, signal: AbortSignal): void {
  select.classList.toggle('disabled', !isEnabled)
  makePressable(select)
  select.setAttribute('role', 'combobox')
  select.setAttribute('aria-haspopup', 'dialog')
  select.setAttribute('aria-expanded', 'false')
  select.setAttribute('aria-disabled', String(!isEnabled))
  if (isEnabled) select.addEventListener('click', () => inputSelect(select, 'openOptions'), { signal })
}

/** Shows the text of the selected values as soon as they are known, and selects their options. */
function showSelectedValue(
  select: HTMLElement,
  selectedValue: InputSelectOptions['selectedValue'],
  signal: AbortSignal,
): void {
  const hasUserTapped = watchForTaps(select)
  const textLines = div('valueContainer')
  childWithClass(select, 'valueContainer')?.remove()
  select.append(textLines)
  const showValues = (values: Values) => {
    if (signal.aborted) return
    const valueList: readonly Value[] = Array.isArray(values) ? values : [values]
    const options = valueList.map(value => findOption(select, value))
    textLines.replaceChildren(...options.map(newTextLine))
    // If the user has changed the selection before the values were provided, that selection is kept.
    if (hasUserTapped()) return
    for (const option of options) if (option) option.selected = true
    updateOptionList(select)
  }
  if (typeof selectedValue === 'function') selectedValue(showValues)
  else showValues(selectedValue)
}

function findOption(select: HTMLElement, value: Value): SelectOption | undefined {
  if (value == null) return undefined
  return optionsOf(select).find(option => String(option.value) === String(value))
}

/** Creates the line that shows a selected option. It is empty if no option has the value. */
function newTextLine(option: SelectOption | undefined): HTMLElement {
  const line = document.createElement('p')
  line.textContent = option?.outputValue ?? ''
  return line
}

function openOptions(select: HTMLElement): void {
  const { opensInPage, restoresScroll, okLabel, filterLabel, rowLayout } = selectForm()
  const settings = settingsOf(select)
  const submitSelection = () => inputSelect(select, 'submit')
  openOptionsState.startLifetime(select, signal => {
    const container = opensInPage
      ? openContainerInPage(select, settings, restoresScroll, signal)
      : openPopup(select, newButton(null, { label: okLabel, onClick: submitSelection }), signal)
    const list = newOptionList(container, {
      filterId: `search_${select.id}`,
      filterLabel,
      options: optionsOf(select),
      multiSelect: settings.multiSelect === true,
      rowLayout,
      onFilterInput: () => inputSelect(select, 'filterItems'),
      onOptionClick: option => toggleOption(select, option),
    })
    if (opensInPage) {
      const closeAndSubmit = () => {
        openOptionsState.endLifetime(select)
        submitSelection()
      }
      newButton(container, { label: okLabel, onClick: closeAndSubmit })
    }
    return { container, list }
  })
}

function openPopup(select: HTMLElement, okButton: HTMLElement, signal: AbortSignal): HTMLElement {
  const { label = '', forceAppendLabel } = settingsOf(select)
  // The label of a required field ends with a mark in a span, which the popup's header leaves out.
  const labelWithoutMark = label.split('<span')[0]!
  const isMarkup = forceAppendLabel === true
  const popupElement = newPopup({
    id: select.id,
    headerLabel: isMarkup ? (parseFormattedText(labelWithoutMark).textContent ?? '') : labelWithoutMark,
    closeButton: true,
    height: '60%',
    actionButtons: okButton,
  })
  listen(popupElement, 'closed', () => openOptionsState.endLifetime(select))
  signal.addEventListener('abort', () => popup(popupElement, 'close'))
  return popup(popupElement, 'content')!
}

/** Passes the selection to the caller. When the caller accepts it, the select shows it. */
function submit(select: HTMLElement): void {
  const { onSubmitFn } = settingsOf(select)
  const submittedOptions = selectedOptions(select)
  const hasUserTapped = watchForTaps(select)
  const accept = () => {
    const currentOptions = selectedOptions(select)
    // The user may have opened the options again meanwhile. What is selected there isn't saved, so it isn't shown yet.
    const acceptedOptions = hasUserTapped() ? submittedOptions : currentOptions
    inputSelect(select, { selectedValue: acceptedOptions.map(({ value }) => value) })
    setSelectedOptions(select, currentOptions)
  }
  if (typeof onSubmitFn === 'function') {
    onSubmitFn(accept)
    return
  }
  accept()
  console.info('The select has no onSubmitFn: its value was not saved.')
}

/** Shows the options that match the filter, which is a regular expression. */
function filterItems(select: HTMLElement): void {
  if (!openOptionsState.hasState(select)) return
  const { list } = openOptionsState.stateOf(select)
  const filter = toRegExp(list.filterText.trim())
  if (filter) list.showOnly(optionsOf(select).filter(({ outputValue }) => filter.test(outputValue)))
}

/** Returns null if the text is no valid regular expression, such as "(" while the user is typing "(north)". */
function toRegExp(text: string): RegExp | null {
  try {
    return new RegExp(text, 'i')
  } catch {
    return null
  }
}

function toggleOption(select: HTMLElement, option: SelectOption): void {
  const { multiSelect, nullable = true } = settingsOf(select)
  const wasSelected = option.selected === true
  const mustStaySelected = !multiSelect && !nullable
  if (!multiSelect) inputSelect(select, 'clearSelected')
  option.selected = !wasSelected || mustStaySelected
  countTap(select)
  updateOptionList(select)
}

function setSelectedOptions(select: HTMLElement, selection: readonly SelectOption[]): void {
  const selectedSet = new Set(selection)
  for (const option of optionsOf(select)) option.selected = selectedSet.has(option)
  updateOptionList(select)
}

function updateOptionList(select: HTMLElement): void {
  if (openOptionsState.hasState(select)) openOptionsState.stateOf(select).list.updateSelection()
}
