/** The options of a select as a list, with a field that filters them. */
import './optionList.css'
import { locale } from '../../core/locale.ts'
import { div } from '../elements.ts'
import { newInputText } from './inputText.ts'
import { fillRowsNearViewport } from './lazyRows.ts'
import { newTableLayout, tableLayout } from './tableLayout.ts'

export interface SelectOption {
  value: string | number
  /** The text of the option. */
  outputValue: string
  /** Whether the option is selected. The select updates this field. */
  selected?: boolean
}

/** How a row lays out its text and its selection mark: as two spans (up to framework 1.34), or in a table. */
export type RowLayout = 'spans' | 'table'

interface OptionListSettings {
  filterId: string
  filterLabel: string | undefined
  options: readonly SelectOption[]
  multiSelect: boolean
  rowLayout: RowLayout
  onFilterInput(): void
  onOptionClick(option: SelectOption): void
}

export interface OptionList {
  /** Marks the rows of the selected options. Call this when the field `selected` of an option has changed. */
  updateSelection(): void
  /** Shows the rows whose value is also the value of one of these options. Hides all other rows. */
  showOnly(options: readonly SelectOption[]): void
  readonly filterText: string
}

export function newOptionList(container: HTMLElement, settings: OptionListSettings): OptionList {
  const { options, multiSelect, rowLayout, onOptionClick } = settings
  const filterField = newFilterField(container, settings)
  const optionsByRow = createEmptyRows(options)
  const updateSelection = () => {
    for (const [row, { selected }] of optionsByRow) markRow(row, selected === true)
  }
  updateSelection()

  const list = div('options')
  list.setAttribute('role', 'listbox')
  list.setAttribute('aria-multiselectable', String(multiSelect))
  const scroller = container.closest('[data-role="pageContent"]') ?? container
  const contentTemplate = newRowContent(rowLayout)
  fillRowsNearViewport(list, scroller, row => fillRow(row, optionsByRow.get(row)!.outputValue, contentTemplate))
  list.append(...optionsByRow.keys())
  container.append(list)

  list.addEventListener('click', ({ target }) => {
    const row = (target as Element).closest<HTMLElement>('.option')
    if (row) onOptionClick(optionsByRow.get(row)!)
  })
  enableKeyboardNavigation(filterField, list)
  focusFilterOnFirstKey(filterField)

  return {
    updateSelection,
    showOnly(visibleOptions) {
      const visibleValues = new Set(visibleOptions.map(({ value }) => String(value)))
      for (const [row, { value }] of optionsByRow) {
        const isHidden = !visibleValues.has(String(value))
        if (row.hidden !== isHidden) row.hidden = isHidden
      }
    },
    get filterText() {
      return filterField.value
    },
  }
}

function newFilterField(container: HTMLElement, { filterId, filterLabel, onFilterInput }: OptionListSettings) {
  const field = newInputText(container, { id: filterId, label: filterLabel }) as HTMLInputElement
  field.style.width = '90%'
  field.enterKeyHint = 'done'
  if (!filterLabel) field.ariaLabel = locale.msgMobileCommon.screenReader.filter
  field.addEventListener('input', onFilterInput)
  return field
}

/**
 * Creates a row without content for each option. The rows are clones of one element, because phones create thousands of
 * clones faster than new elements.
 */
function createEmptyRows(options: readonly SelectOption[]): Map<HTMLElement, SelectOption> {
  const rowTemplate = div('option')
  rowTemplate.setAttribute('role', 'option')
  rowTemplate.tabIndex = -1
  markRow(rowTemplate, false)
  const optionsByRow = new Map<HTMLElement, SelectOption>()
  for (const option of options) {
    const row = rowTemplate.cloneNode() as HTMLElement
    row.setAttribute('data-value', String(option.value))
    optionsByRow.set(row, option)
  }
  return optionsByRow
}

function fillRow(row: HTMLElement, text: string, contentTemplate: DocumentFragment): void {
  const isFilled = row.firstElementChild !== null
  if (row.hidden || isFilled) return
  row.append(contentTemplate.cloneNode(true))
  row.querySelector('span')!.textContent = text
}

function newRowContent(rowLayout: RowLayout): DocumentFragment {
  const content = document.createDocumentFragment()
  const text = document.createElement('span')
  const selectionMark = document.createElement('span')
  selectionMark.className = 'statusColorBox'
  if (rowLayout === 'spans') {
    content.append(text, selectionMark)
    return content
  }
  const table = newTableLayout(null, { styleClass: 'fixed' })
  table.setAttribute('role', 'presentation')
  tableLayout(table, 'at', 0, 0, { width: '90%', vAlign: 'middle', content: text })
  tableLayout(table, 'at', 0, 1, { width: '10%', vAlign: 'middle', textAlign: 'right', content: selectionMark })
  content.append(table)
  return content
}

function markRow(row: Element, isSelected: boolean): void {
  if (row.getAttribute('data-selected') === String(isSelected)) return
  row.classList.toggle('selected', isSelected)
  row.setAttribute('data-selected', String(isSelected))
  row.setAttribute('aria-selected', String(isSelected))
}

/**
 * Moves the focus to the filter when the user begins to type. When the list opens, the focus is on the box around it,
 * so that phones don't show their keyboard.
 */
function focusFilterOnFirstKey(filterField: HTMLElement): void {
  const box = filterField.closest<HTMLElement>('[tabindex="-1"]')
  box?.addEventListener('keydown', ({ target, key, ctrlKey, altKey, metaKey }) => {
    const isShortcut = ctrlKey || altKey || metaKey
    const isTyping = !isShortcut && !['Tab', 'Shift', 'Escape'].includes(key)
    if (target === box && isTyping) filterField.focus()
  })
}

/** The arrow keys move the focus between the filter and the visible rows. Enter and Space click the focused row. */
function enableKeyboardNavigation(filterField: HTMLElement, list: HTMLElement): void {
  const moveFocus = (focusedRow: HTMLElement | null, step: number) => {
    const visibleRows = ([...list.children] as HTMLElement[]).filter(row => !row.hidden)
    const currentIndex = focusedRow ? visibleRows.indexOf(focusedRow) : -1
    const nextRow = visibleRows[currentIndex + step] ?? filterField
    nextRow.focus()
  }
  const onKeyDown = (event: KeyboardEvent) => {
    const focusedRow = (event.target as Element).closest<HTMLElement>('.option')
    const isClickKey = event.key === 'Enter' || event.key === ' '
    if (event.key === 'ArrowDown') moveFocus(focusedRow, 1)
    else if (event.key === 'ArrowUp') moveFocus(focusedRow, -1)
    else if (isClickKey && focusedRow) focusedRow.click()
    else return
    event.preventDefault()
  }
  list.tabIndex = 0
  list.addEventListener('keydown', onKeyDown)
  filterField.addEventListener('keydown', onKeyDown)
}
