/**
 * A select that shows the texts of the selected options. A tap opens the list of all options. "Ok" passes the selection
 * to the caller. When the caller has saved the selection, the select shows it.
 */
import './inputSelect.css'
import { type Elements, registerComponent } from '../../core/component.ts'
import { componentState } from '../../core/componentState.ts'
import { listen } from '../../core/events.ts'
import { framework } from '../../core/framework.ts'
import { mergeOptions } from '../../core/options.ts'
import { getRecord, putRecord } from '../../core/records.ts'
import { behaviourAt } from '../../core/versions.ts'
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
  /** The selected value or values, or a function that provides them, immediately or later. */
  selectedValue: Values | ((callback: (values: Values) => void) => void)
  /** All options of the select. The field `selected` of these records is updated when the selection changes. */
  options: readonly SelectOption[]
  /** Called when the user clicks "Ok". It has to save the selection, and then to call `fnAcceptAndClose`. */
  onSubmitFn(fnAcceptAndClose: () => void): void
  disabled: boolean
  label: string
  /** Whether the label is markup. */
  forceAppendLabel: boolean
  multiSelect: boolean
  /** Whether a tap on the only selected option clears it: true by default. */
  nullable: boolean
  /** The element that the list of options replaces while it is open. Ignored since framework 1.34. */
  parentElementContainer: Elements
  /** An element whose scroll position is restored when the list closes. Only used in framework 1.32 and 1.33. */
  scrollElementContainer: Elements
}>

declare module '../../core/records.ts' {
  interface ElementRecords {
    /** The settings with which a select was set up. The records in its list `options` show what is selected. */
    settings: InputSelectOptions
  }
}

interface SelectBehaviour {
  /** Whether the list of options replaces a part of the page. Otherwise, it opens in a popup. */
  opensInPage: boolean
  restoresScroll: boolean
  okLabel: string
  filterLabel?: string
  rowLayout: RowLayout
}

const selectBehaviour = () =>
  behaviourAt<SelectBehaviour>(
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

const { initState } = componentState<void>('inputSelect')
/** The state of the open list of options. It is deleted when the list is closed. */
const openOptionsState = componentState<OpenOptions>('openOptions')

const settingsOf = (select: HTMLElement) => getRecord(select, 'settings') ?? {}
const optionsOf = (select: HTMLElement) => settingsOf(select).options ?? []
const selectedOptions = (select: HTMLElement) => optionsOf(select).filter(({ selected }) => selected)

/** How often the user has tapped an option of each select. */
const tapCounts = new WeakMap<HTMLElement, number>()

/** Returns a function that checks whether the user has tapped an option since this call. */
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
      initState(select, signal => {
        makeCombobox(select, settings.disabled !== true, signal)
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
    /** Returns the element that contains the open list of options, or null if the list is closed. */
    getOptionContainer: select =>
      openOptionsState.hasState(select) ? openOptionsState.stateOf(select).container : null,
  },
  { runInit: 'always', nullableOptions: ['selectedValue', 'disabled', 'onSubmitFn'], destroy: false },
)

export const newInputSelect = factoryFor<InputSelectOptions>(inputSelect)

/** Makes the select a combobox for screen readers. If it is enabled, a click opens the options. */
function makeCombobox(select: HTMLElement, isEnabled: boolean, signal: AbortSignal): void {
  select.classList.toggle('disabled', !isEnabled)
  makePressable(select)
  select.setAttribute('role', 'combobox')
  select.setAttribute('aria-haspopup', 'dialog')
  select.setAttribute('aria-expanded', 'false')
  select.setAttribute('aria-disabled', String(!isEnabled))
  if (isEnabled) select.addEventListener('click', () => openOptions(select), { signal })
}

/** Shows the selected values as soon as they are known, and selects their options. */
function showSelectedValue(
  select: HTMLElement,
  selectedValue: InputSelectOptions['selectedValue'],
  signal: AbortSignal,
): void {
  const hasUserTapped = watchForTaps(select)
  childWithClass(select, 'valueContainer')?.remove()
  const textLines = div('valueContainer')
  select.append(textLines)
  const showValues = (values: Values) => {
    if (signal.aborted) return
    const selection = findOptions(select, values)
    textLines.replaceChildren(...selection.map(newTextLine))
    // If the user has tapped an option before the values were provided, the user's selection is kept.
    if (!hasUserTapped()) addToSelection(select, selection)
  }
  if (typeof selectedValue === 'function') selectedValue(showValues)
  else showValues(selectedValue)
}

function findOptions(select: HTMLElement, values: Values): (SelectOption | undefined)[] {
  const valueList: readonly Value[] = Array.isArray(values) ? values : [values]
  return valueList.map(value => findOption(select, value))
}

function findOption(select: HTMLElement, value: Value): SelectOption | undefined {
  if (value == null) return undefined
  return optionsOf(select).find(option => String(option.value) === String(value))
}

function addToSelection(select: HTMLElement, newOptions: (SelectOption | undefined)[]): void {
  for (const option of newOptions) if (option) option.selected = true
  updateOptionList(select)
}

/** Creates the line that shows a selected option. The line is empty if there is no option with the selected value. */
function newTextLine(option: SelectOption | undefined): HTMLElement {
  const line = document.createElement('p')
  line.textContent = option?.outputValue ?? ''
  return line
}

function openOptions(select: HTMLElement): void {
  const openList = selectBehaviour().opensInPage ? openListInPage : openListInPopup
  openOptionsState.initState(select, signal => openList(select, signal))
}

const closeOptions = (select: HTMLElement) => openOptionsState.deleteState(select)

function openListInPage(select: HTMLElement, signal: AbortSignal): OpenOptions {
  const { restoresScroll, okLabel } = selectBehaviour()
  const container = openContainerInPage(select, settingsOf(select), restoresScroll, signal)
  const list = newListFor(select, container)
  const closeAndSubmit = () => {
    closeOptions(select)
    submit(select)
  }
  newButton(container, { label: okLabel, onClick: closeAndSubmit })
  return { container, list }
}

function openListInPopup(select: HTMLElement, signal: AbortSignal): OpenOptions {
  const okButton = newButton(null, { label: selectBehaviour().okLabel, onClick: () => submit(select) })
  const popupElement = newPopup({
    id: select.id,
    headerLabel: popupHeaderOf(select),
    closeButton: true,
    height: '60%',
    actionButtons: okButton,
  })
  listen(popupElement, 'closed', () => closeOptions(select))
  signal.addEventListener('abort', () => popup(popupElement, 'close'))
  const container = popup(popupElement, 'content')!
  return { container, list: newListFor(select, container) }
}

/** Returns the label as plain text. The label of a required field ends with a mark in a span, which is left out. */
function popupHeaderOf(select: HTMLElement): string {
  const { label = '', forceAppendLabel } = settingsOf(select)
  const labelWithoutMark = label.split('<span')[0]!
  const isMarkup = forceAppendLabel === true
  return isMarkup ? (parseFormattedText(labelWithoutMark).textContent ?? '') : labelWithoutMark
}

function newListFor(select: HTMLElement, container: HTMLElement): OptionList {
  const { filterLabel, rowLayout } = selectBehaviour()
  return newOptionList(container, {
    filterId: `search_${select.id}`,
    filterLabel,
    options: optionsOf(select),
    multiSelect: settingsOf(select).multiSelect === true,
    rowLayout,
    onFilterInput: () => filterItems(select),
    onOptionClick: option => toggleOption(select, option),
  })
}

/** Passes the selection to the caller's `onSubmitFn`, and shows the selection when the caller has accepted it. */
function submit(select: HTMLElement): void {
  const { onSubmitFn } = settingsOf(select)
  const submittedOptions = selectedOptions(select)
  const hasUserTapped = watchForTaps(select)
  const onAccepted = () => {
    // The user may have changed the selection again in the meantime. The new selection isn't saved, so it isn't shown.
    const hasUnsavedSelection = hasUserTapped()
    showAcceptedOptions(select, hasUnsavedSelection ? submittedOptions : selectedOptions(select))
  }
  if (typeof onSubmitFn === 'function') {
    onSubmitFn(onAccepted)
    return
  }
  onAccepted()
  console.info('The select has no onSubmitFn: its value was not saved.')
}

/** Shows the accepted options as the select's value. The selection in the list of options may be newer, and is kept. */
function showAcceptedOptions(select: HTMLElement, acceptedOptions: SelectOption[]): void {
  const selectionInList = selectedOptions(select)
  inputSelect(select, 'init', { selectedValue: acceptedOptions.map(({ value }) => value) })
  setSelectedOptions(select, selectionInList)
}

function filterItems(select: HTMLElement): void {
  if (!openOptionsState.hasState(select)) return
  const { list } = openOptionsState.stateOf(select)
  const filter = toRegExp(list.filterText.trim())
  if (filter) list.showOnly(optionsOf(select).filter(({ outputValue }) => filter.test(outputValue)))
}

/** Returns null if the text isn't a valid regular expression, such as "(" while the user is typing "(north)". */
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
  if (!multiSelect) setSelectedOptions(select, [])
  option.selected = !wasSelected || mustStaySelected
  tapCounts.set(select, (tapCounts.get(select) ?? 0) + 1)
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
