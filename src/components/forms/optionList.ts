/** The options of a select as rows, with a field that filters them. A tap on a row chooses it. */
import './optionList.css'
import { locale } from '../../core/locale.ts'
import { div } from '../elements.ts'
import { newInputText } from './inputText.ts'
import { fillRowsNearViewport } from './lazyRows.ts'
import { newTableLayout, tableLayout } from './tableLayout.ts'

export interface SelectOption {
  value: string | number
  outputValue: string
  /** Written by the select. */
  selected?: boolean
}

/** Up to framework 1.34 a row holds its text and its mark, later a table with both. */
export type RowLayout = 'spans' | 'table'

interface OptionListSettings {
  /** The filter's id. */
  searchId: string
  searchLabel: string | undefined
  options: readonly SelectOption[]
  multiSelect: boolean
  rowLayout: RowLayout
  onSearch(): void
  onChoose(option: SelectOption): void
}

export interface OptionList {
  /** Shows which options are chosen now. */
  refresh(): void
  /** Shows the rows of these options, and of those with the same values. */
  showOnly(options: readonly SelectOption[]): void
  readonly searched: string
}

export function newOptionList(container: HTMLElement, settings: OptionListSettings): OptionList {
  const { searchId: id, searchLabel, options, multiSelect, rowLayout, onSearch, onChoose } = settings
  const search = newInputText(container, { id, label: searchLabel }) as HTMLInputElement
  search.style.width = '90%'
  search.enterKeyHint = 'done'
  if (!searchLabel) search.ariaLabel = locale.msgMobileCommon.screenReader.filter
  search.addEventListener('input', onSearch)

  const list = div('options')
  list.setAttribute('role', 'listbox')
  list.setAttribute('aria-multiselectable', String(multiSelect))
  const emptyRow = div('option')
  emptyRow.setAttribute('role', 'option')
  emptyRow.tabIndex = -1
  mark(emptyRow, false)
  const optionOf = new Map<HTMLElement, SelectOption>()
  const rows = options.map(option => {
    const row = emptyRow.cloneNode() as HTMLElement
    row.setAttribute('data-value', String(option.value))
    optionOf.set(row, option)
    return row
  })
  const refresh = () => {
    for (const [row, { selected }] of optionOf) mark(row, selected === true)
  }
  refresh()

  const rowContent = newRowContent(rowLayout)
  // Filled all at once, thousands of rows take a phone more than a second.
  const fill = (row: HTMLElement) => {
    if (row.hidden || row.firstElementChild) return
    row.append(...rowContent.map(element => element.cloneNode(true)))
    row.querySelector('span')!.textContent = optionOf.get(row)!.outputValue
  }
  fillRowsNearViewport(list, container.closest('[data-role="pageContent"]') ?? container, fill)
  list.append(...rows)
  container.append(list)

  list.addEventListener('click', ({ target }) => {
    const row = (target as Element).closest<HTMLElement>('.option')
    if (row) onChoose(optionOf.get(row)!)
  })
  moveByKeys(search, list)
  typeAtOnce(search)

  return {
    refresh,
    showOnly(available) {
      const values = new Set(available.map(({ value }) => String(value)))
      for (const [row, { value }] of optionOf) {
        const isHidden = !values.has(String(value))
        if (row.hidden !== isHidden) row.hidden = isHidden
      }
    },
    get searched() {
      return search.value
    },
  }
}

/** What a row holds: a phone copies thousands of them faster than it builds them. */
function newRowContent(rowLayout: RowLayout): HTMLElement[] {
  const [name, statusBox] = [document.createElement('span'), document.createElement('span')]
  statusBox.className = 'statusColorBox'
  if (rowLayout === 'spans') return [name, statusBox]
  const table = newTableLayout(null, { styleClass: 'fixed' })
  table.setAttribute('role', 'presentation')
  tableLayout(table, 'at', 0, 0, { width: '90%', vAlign: 'middle', content: name })
  tableLayout(table, 'at', 0, 1, { width: '10%', vAlign: 'middle', textAlign: 'right', content: statusBox })
  return [table]
}

function mark(row: Element, selected: boolean): void {
  if (row.getAttribute('data-selected') === String(selected)) return
  row.classList.toggle('selected', selected)
  row.setAttribute('data-selected', String(selected))
  row.setAttribute('aria-selected', String(selected))
}

/** The box around the list has the focus when it opens, so that no phone shows its keyboard: the first key moves it. */
function typeAtOnce(search: HTMLElement): void {
  const box = search.closest<HTMLElement>('[tabindex="-1"]')
  box?.addEventListener('keydown', ({ target, key, ctrlKey, altKey, metaKey }) => {
    if (target === box && !ctrlKey && !altKey && !metaKey && !['Tab', 'Shift', 'Escape'].includes(key)) search.focus()
  })
}

/** Up and down lead from the filter through the rows that it shows; Enter and Space choose. Tab leaves the list. */
function moveByKeys(search: HTMLElement, list: HTMLElement): void {
  const shown = () => [...list.children].filter(row => !(row as HTMLElement).hidden) as HTMLElement[]
  const press = (event: KeyboardEvent) => {
    const row = (event.target as Element).closest<HTMLElement>('.option')
    const steps: Record<string, number> = { ArrowDown: 1, ArrowUp: -1 }
    const step = steps[event.key]
    if (step) {
      const rows = shown()
      const next = rows[(row ? rows.indexOf(row) : -1) + step] ?? search
      next.focus()
    } else if (row && (event.key === 'Enter' || event.key === ' ')) row.click()
    else return
    event.preventDefault()
  }
  list.tabIndex = 0
  list.addEventListener('keydown', press)
  search.addEventListener('keydown', press)
}
