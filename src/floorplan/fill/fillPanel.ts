/**
 * Colours a floor's workspaces by what the user chooses, and explains the colours. The panel stands in the info box of
 * its host, whatever picture of the floor that shows; the choice is the selected item and nothing else.
 */
import './fillPanel.css'
import type { FloorWorkspaceInfo } from '../../catalogue/records.ts'
import { div, newElementWithRole, removeElement } from '../../components/elements.ts'
import { newSpinner } from '../../components/frame/spinner.ts'
import { createGridViewItem, createSimpleText } from '../../components/lists/factories.ts'
import { gridView } from '../../components/lists/gridView.ts'
import { gridViewBlock } from '../../components/lists/gridViewBlock.ts'
import { gridViewItem } from '../../components/lists/gridViewItem.ts'
import { simpleText } from '../../components/lists/texts.ts'
import { setLoadFailure } from '../../components/loadFailure.ts'
import type { Result } from '../../core/deferred.ts'
import { listen } from '../../core/events.ts'
import { trackLoads } from '../../core/trackLoads.ts'
import type { Fill } from '../floorView.ts'
import { infoBox } from '../infoBox.ts'
import { toCssColor } from './colors.ts'
import { fillTypes, type KeyItem } from './fillTypes.ts'

/** What shows the floor that is coloured. */
export interface FillHost {
  /** Whether the generation knows how workspaces are cleaned. */
  readonly hasCleaningAttributes: boolean
  getInfoBox(): HTMLElement
  getFloorId(): number | undefined
  getWorkspaceInfos(): Result<readonly FloorWorkspaceInfo[]>
  /** Without a colour the workspace looks as at first. */
  setWorkspaceColor(workspaceId: number, color?: Fill | null): void
  resetWorkspaceColors(): void
}

const byId = (id: string) => document.getElementById(id)

/** Builds the panel, with nothing chosen. A former one of the host goes. */
export function createFloorFillInfoBox(host: FillHost): void {
  const content = infoBox(host.getInfoBox(), 'getContent')!
  for (const former of content.querySelectorAll(':scope > .fill')) removeElement(former)
  // What was asked for the former one is no longer wanted.
  fills.ignoreAll()
  keys.ignoreAll()
  missing.clear()
  const panel = div('fill', typeGrid(host), key())
  content.append(panel)
  floorFillInfoBoxShowContent('fillTypeGrid')
}

/** A grid view with one block of two columns. */
function newGrid(ids: { grid?: string; block?: string }, columns: readonly HTMLElement[][] = []): HTMLElement {
  const block = newElementWithRole('gridViewBlock', { 'data-doubleColumn': 'true', id: ids.block })
  const grid = newElementWithRole('gridView', { id: ids.grid })
  grid.append(block)
  gridView(grid)
  gridViewBlock(block, 'getColumn1')!.append(...(columns[0] ?? []))
  gridViewBlock(block, 'getColumn2')!.append(...(columns[1] ?? []))
  return grid
}

function newChoice(text: HTMLElement, isChosen: boolean, attributes: Record<string, string>): HTMLElement {
  const item = newElementWithRole('gridViewItem', {
    'data-displayType': 'selectable',
    'aria-pressed': String(isChosen),
    class: isChosen ? 'selected' : undefined,
    ...attributes,
  })
  gridViewItem(item)
  gridViewItem(item, 'setValue', text)
  return item
}

function typeGrid(host: FillHost): HTMLElement {
  const choice = (name: string, label: string) =>
    newChoice(createSimpleText(label), name === 'none', {
      'data-fillType': name,
      'data-selectable': 'true',
      'data-selectionGroup': 'fillType',
    })
  const none = choice('none', 'None')
  none.id = 'noneFillTypeItem'
  const offered = Object.entries(fillTypes).filter(([, { isCleaning }]) => host.hasCleaningAttributes || !isCleaning)
  const inColumn = (number: 1 | 2) =>
    offered.filter(([, { column }]) => column === number).map(([name, { label }]) => choice(name, label))
  const grid = newGrid({ grid: 'wsFillTypeGrid', block: 'wsFillTypeGridBlock' }, [[none, ...inColumn(1)], inColumn(2)])
  listen(grid, 'select', () => chooseFill(host))
  return grid
}

/** The heading reads as a choice between no colours and the chosen ones, and either part leads back to the grid. */
function key(): HTMLElement {
  const group = { 'data-selectionGroup': 'titleFillType' }
  const title = createSimpleText('?')
  title.id = 'wsFillColorkeyTitle'
  const none = newChoice(createSimpleText('None'), false, group)
  const heading = newGrid({}, [[none], [newChoice(title, true, group)]])
  heading.classList.add('heading')
  heading.addEventListener('click', () => {
    const choice = selectedFill()
    gridViewItem(byId('noneFillTypeItem'), 'select')
    passFocus(heading, choice)
  })

  const nothing = div('', '(No attributes of this kind has been defined on this floor.)')
  nothing.id = 'colorkeyNoAttributes'
  const loading = div('', newSpinner())
  loading.id = 'colorkeyLoading'
  const wrapper = div('', heading, newGrid({ grid: 'colorkeyGrid', block: 'colorkeyGridBlock' }), nothing, loading)
  wrapper.id = 'colorkeyWrapper'
  return wrapper
}

/** What the Fill button does: opens the info box with this panel alone in it, or closes it. */
export function setFillPanelOpen(host: FillHost, isShown: boolean): void {
  const box = host.getInfoBox()
  for (const panel of infoBox(box, 'getContent')!.children) {
    if (isShown) panel.classList.toggle('noDisplay', !panel.classList.contains('fill'))
  }
  infoBox(box, isShown ? 'open' : 'close')
}

type Shown = 'fillTypeGrid' | 'colorkeyItems' | 'colorkeyLoading' | 'colorkeyNoAttributes' | 'colorkeyFailure'

function floorFillInfoBoxShowContent(shown: Shown): void {
  const isKey = shown !== 'fillTypeGrid'
  const show = (id: string, isShown: boolean) => byId(id)?.classList.toggle('noDisplay', !isShown)
  show('wsFillTypeGrid', !isKey)
  show('colorkeyWrapper', isKey)
  if (!isKey) return
  show('colorkeyGrid', shown === 'colorkeyItems')
  show('colorkeyNoAttributes', shown === 'colorkeyNoAttributes')
  show('colorkeyLoading', shown === 'colorkeyLoading')
}

const selectedFill = () => gridViewBlock(byId('wsFillTypeGridBlock'), 'getSelectedItem', 'fillType')?.[0]

function getCurrentFloorFillType(): string {
  return selectedFill()?.getAttribute('data-fillType') ?? 'none'
}

function chooseFill(host: FillHost): void {
  const title = byId('wsFillColorkeyTitle')
  const choice = selectedFill()!
  simpleText(title, 'setValue', choice.textContent)
  updateFloorFill(host)
  // What is shown instead begins at its top, wherever the user had scrolled to.
  infoBox(host.getInfoBox(), 'getContent')!.scrollTop = 0
  passFocus(choice, title?.closest('[data-role="gridViewItem"]'))
}

/** For what is hidden now: the focus would be lost with it. */
function passFocus(from: Element, to: HTMLElement | null | undefined): void {
  if (from.contains(document.activeElement)) to?.focus()
}

/** Colours the host's floor as chosen, and reads its key anew. */
export function updateFloorFill(host: FillHost): void {
  fillWorkspaceBackgrounds(host)
  updateFloorFillColorkey(host)
}

/** The same after the floor's data has been read anew; colours that a script has given stay where none were chosen. */
export function updateChosenFloorFill(host: FillHost): void {
  if (getCurrentFloorFillType() !== 'none') updateFloorFill(host)
}

const fills = trackLoads()
const keys = trackLoads()

/** What could not be read for the chosen colours, as the way to read it. */
const missing = new Set<(host: FillHost) => void>()

/** Asks again for what could not be read, and leaves all else as it is. */
export function retryFailedFillLoads(host: FillHost): void {
  for (const read of [...missing]) read(host)
}

export function fillWorkspaceBackgrounds(host: FillHost): void {
  const isNewest = fills.start()
  missing.delete(fillWorkspaceBackgrounds)
  const fillType = fillTypes[getCurrentFloorFillType()]
  if (!fillType) {
    host.resetWorkspaceColors()
    return
  }
  const fill = (workspaces: readonly FloorWorkspaceInfo[]) => {
    if (!isNewest()) return
    for (const workspace of workspaces) host.setWorkspaceColor(workspace.id, fillType.colorOf(workspace))
  }
  host.getWorkspaceInfos().done(fill, () => {
    if (isNewest()) missing.add(fillWorkspaceBackgrounds)
  })
}

export function updateFloorFillColorkey(host: FillHost): void {
  const isNewest = keys.start()
  missing.delete(updateFloorFillColorkey)
  const fillType = fillTypes[getCurrentFloorFillType()]
  const floorId = host.getFloorId()
  if (!fillType || floorId === undefined) {
    floorFillInfoBoxShowContent(fillType ? 'colorkeyNoAttributes' : 'fillTypeGrid')
    return
  }
  const wrapper = byId('colorkeyWrapper')!
  setLoadFailure(wrapper)
  floorFillInfoBoxShowContent('colorkeyLoading')
  fillType.askKey(floorId, (items, isWhole) => {
    if (!isNewest()) return
    fillColorkeyItems(items)
    if (!isWhole) {
      missing.add(updateFloorFillColorkey)
      setLoadFailure(wrapper, () => retryFailedFillLoads(host))
    }
    const instead = isWhole ? 'colorkeyNoAttributes' : 'colorkeyFailure'
    floorFillInfoBoxShowContent(items.length > 0 ? 'colorkeyItems' : instead)
  })
}

function fillColorkeyItems(items: readonly KeyItem[]): void {
  const block = byId('colorkeyGridBlock')
  const half = Math.ceil(items.length / 2)
  gridViewBlock(block, 'getColumn1')?.replaceChildren(...items.slice(0, half).map(keyItem))
  gridViewBlock(block, 'getColumn2')?.replaceChildren(...items.slice(half).map(keyItem))
}

function keyItem({ name, color, description }: KeyItem): HTMLElement {
  const swatch = div('colorBox')
  swatch.style.backgroundColor = toCssColor(color ?? '')
  const label = createSimpleText(name, 'text', description)
  label.setAttribute('data-valueWeight', 'normal')
  label.classList.add('label')
  const item = createGridViewItem()
  item.classList.add('colorkeyItem')
  gridViewItem(item, 'setValue', [swatch, label])
  return item
}
