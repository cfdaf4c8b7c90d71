/**
 * The panel in which the user chooses an attribute, such as "Status", by which the floor's workspaces are coloured.
 * After that, the panel shows the colour key. The panel is in the info box beside the picture of the floor. The chosen
 * attribute isn't stored in a variable: it is the selected item of the panel.
 */
import './colorPanel.css'
import type { FloorWorkspaceInfo } from '../../catalogue/records.ts'
import { div, newElementWithRole, removeElement } from '../../components/elements.ts'
import { newSpinner } from '../../components/frame/spinner.ts'
import { createGridViewItem, createSimpleText } from '../../components/lists/factories.ts'
import { gridView } from '../../components/lists/gridView.ts'
import { gridViewBlock } from '../../components/lists/gridViewBlock.ts'
import { gridViewItem } from '../../components/lists/gridViewItem.ts'
import { simpleText } from '../../components/lists/texts.ts'
import { removeLoadFailure, setLoadFailure } from '../../components/loadFailure.ts'
import type { Result } from '../../core/deferred.ts'
import { listen } from '../../core/events.ts'
import { trackLoads } from '../../core/trackLoads.ts'
import type { Fill } from '../floorView.ts'
import { infoBox } from '../infoBox.ts'
import { toCssColor } from './colors.ts'
import { type ColorKey, type ColorKeyItem, fillTypes } from './fillTypes.ts'

/** The page that contains the panel and shows the coloured floor. */
export interface ColorPanelHost {
  /** Whether the panel offers the attributes for cleaning, such as "Cleaning type". */
  readonly hasCleaningAttributes: boolean
  getInfoBox(): HTMLElement
  getFloorId(): number | undefined
  getWorkspaceInfos(): Result<readonly FloorWorkspaceInfo[]>
  /** Colours a workspace. Without a colour, restores the workspace's initial look. */
  setWorkspaceColor(workspaceId: number, color?: Fill | null): void
  resetWorkspaceColors(): void
}

const workspaceColorLoads = trackLoads()
const colorKeyLoads = trackLoads()
/** The parts that couldn't be loaded. `retryFailedFillLoads` loads them again. */
const partsToRetry = new Set<'workspaceColors' | 'colorKey'>()

const byId = (id: string) => document.getElementById(id)
const infoBoxContentOf = (host: ColorPanelHost) => infoBox(host.getInfoBox(), 'getContent')!

/** Creates the panel in the host's info box, with no attribute chosen. Replaces the host's previous panel. */
export function createFloorFillInfoBox(host: ColorPanelHost): void {
  const infoBoxContent = infoBoxContentOf(host)
  const previousPanels = infoBoxContent.querySelectorAll(':scope > .fill')
  for (const panel of previousPanels) removeElement(panel)
  cancelLoads()
  const newPanel = div('fill', createFillTypeGrid(host), createColorKey())
  infoBoxContent.append(newPanel)
  floorFillInfoBoxShowContent('fillTypeGrid')
}

/** Ignores the responses to earlier requests, and doesn't retry those that have failed. */
function cancelLoads(): void {
  workspaceColorLoads.ignoreAll()
  colorKeyLoads.ignoreAll()
  partsToRetry.clear()
}

/** Creates the list in which the user chooses "None" or an attribute. */
function createFillTypeGrid(host: ColorPanelHost): HTMLElement {
  const noneItem = createFillTypeItem('none', 'None')
  noneItem.id = 'noneFillTypeItem'
  const firstColumn = [noneItem]
  const secondColumn: HTMLElement[] = []
  for (const [name, { label, column, isCleaning }] of Object.entries(fillTypes)) {
    if (isCleaning && !host.hasCleaningAttributes) continue
    const columnItems = column === 1 ? firstColumn : secondColumn
    columnItems.push(createFillTypeItem(name, label))
  }
  const grid = createTwoColumnGrid(firstColumn, secondColumn, {
    gridId: 'wsFillTypeGrid',
    blockId: 'wsFillTypeGridBlock',
  })
  listen(grid, 'select', () => applyChosenFillType(host))
  return grid
}

function createFillTypeItem(name: string, label: string): HTMLElement {
  return createSelectableItem(createSimpleText(label), name === 'none', {
    'data-fillType': name,
    'data-selectable': 'true',
    'data-selectionGroup': 'fillType',
  })
}

function createSelectableItem(
  content: HTMLElement,
  isSelected: boolean,
  attributes: Record<string, string>,
): HTMLElement {
  const item = newElementWithRole('gridViewItem', {
    'data-displayType': 'selectable',
    'aria-pressed': String(isSelected),
    class: isSelected ? 'selected' : undefined,
    ...attributes,
  })
  gridViewItem(item, 'init')
  gridViewItem(item, 'setValue', content)
  return item
}

function createTwoColumnGrid(
  firstColumn: HTMLElement[],
  secondColumn: HTMLElement[],
  { gridId, blockId }: { gridId?: string; blockId?: string } = {},
): HTMLElement {
  const block = newElementWithRole('gridViewBlock', { 'data-doubleColumn': 'true', id: blockId })
  const grid = newElementWithRole('gridView', { id: gridId })
  grid.append(block)
  gridView(grid, 'init')
  gridViewBlock(block, 'getColumn1')!.append(...firstColumn)
  gridViewBlock(block, 'getColumn2')!.append(...secondColumn)
  return grid
}

/** Creates the colour key: a heading, and the possible contents below it, such as the items or a spinner. */
function createColorKey(): HTMLElement {
  const noAttributesMessage = div('', '(No attributes of this kind has been defined on this floor.)')
  noAttributesMessage.id = 'colorkeyNoAttributes'
  const loadingElement = div('', newSpinner())
  loadingElement.id = 'colorkeyLoading'
  const itemsGrid = createTwoColumnGrid([], [], { gridId: 'colorkeyGrid', blockId: 'colorkeyGridBlock' })
  const wrapper = div('', createColorKeyHeading(), itemsGrid, noAttributesMessage, loadingElement)
  wrapper.id = 'colorkeyWrapper'
  return wrapper
}

/**
 * Creates the heading of the colour key. The heading looks like a choice between "None" and the chosen attribute, but a
 * tap on either of them removes the colours and leads back to the list of attributes.
 */
function createColorKeyHeading(): HTMLElement {
  const groupAttribute = { 'data-selectionGroup': 'titleFillType' }
  const placeholder = '?'
  const chosenAttribute = createSimpleText(placeholder)
  chosenAttribute.id = 'wsFillColorkeyTitle'
  const noneItem = createSelectableItem(createSimpleText('None'), false, groupAttribute)
  const chosenItem = createSelectableItem(chosenAttribute, true, groupAttribute)
  const heading = createTwoColumnGrid([noneItem], [chosenItem])
  heading.classList.add('heading')
  heading.addEventListener('click', () => returnToFillTypes(heading))
  return heading
}

/** Chooses "None", which hides the colour key and shows the list of attributes again. */
function returnToFillTypes(colorKeyHeading: HTMLElement): void {
  const previouslyChosenItem = getChosenItem()
  gridViewItem(byId('noneFillTypeItem'), 'select')
  moveFocusFromHidden(colorKeyHeading, previouslyChosenItem)
}

/** Opens the info box and hides everything in it but this panel, or closes the info box. */
export function setColorPanelOpen(host: ColorPanelHost, isOpen: boolean): void {
  if (isOpen) {
    for (const panel of infoBoxContentOf(host).children) {
      panel.classList.toggle('noDisplay', !panel.classList.contains('fill'))
    }
  }
  infoBox(host.getInfoBox(), isOpen ? 'open' : 'close')
}

type PanelContent = 'fillTypeGrid' | 'colorkeyItems' | 'colorkeyLoading' | 'colorkeyNoAttributes' | 'colorkeyFailure'

/** Shows the list of attributes, or the colour key with one of its possible contents. */
function floorFillInfoBoxShowContent(content: PanelContent): void {
  const setVisible = (id: string, isVisible: boolean) => byId(id)?.classList.toggle('noDisplay', !isVisible)
  const showsColorKey = content !== 'fillTypeGrid'
  setVisible('wsFillTypeGrid', !showsColorKey)
  setVisible('colorkeyWrapper', showsColorKey)
  if (!showsColorKey) return
  setVisible('colorkeyGrid', content === 'colorkeyItems')
  setVisible('colorkeyNoAttributes', content === 'colorkeyNoAttributes')
  setVisible('colorkeyLoading', content === 'colorkeyLoading')
}

const getChosenItem = () => gridViewBlock(byId('wsFillTypeGridBlock'), 'getSelectedItem', 'fillType')?.[0]

function getCurrentFloorFillType(): string {
  return getChosenItem()?.getAttribute('data-fillType') ?? 'none'
}

/** Colours the floor by the attribute that the user has just chosen, and shows the colour key instead of the list. */
function applyChosenFillType(host: ColorPanelHost): void {
  const colorKeyTitle = byId('wsFillColorkeyTitle')
  const chosenItem = getChosenItem()!
  simpleText(colorKeyTitle, 'setValue', chosenItem.textContent)
  updateFloorFill(host)
  // Shows the beginning of the colour key, even if the user has scrolled down in the list.
  infoBoxContentOf(host).scrollTop = 0
  moveFocusFromHidden(chosenItem, colorKeyTitle?.closest('[data-role="gridViewItem"]'))
}

/** Moves the focus from an element that has just been hidden to `target`. Otherwise, the focus would be lost. */
function moveFocusFromHidden(hiddenElement: Element, target: HTMLElement | null | undefined): void {
  if (hiddenElement.contains(document.activeElement)) target?.focus()
}

/** Colours the workspaces by the chosen attribute, and loads the colour key again. */
export function updateFloorFill(host: ColorPanelHost): void {
  fillWorkspaceBackgrounds(host)
  updateFloorFillColorkey(host)
}

/**
 * Call this when the floor's data has been loaded again. If no attribute is chosen, the colours remain, because scripts
 * may have set them.
 */
export function updateChosenFloorFill(host: ColorPanelHost): void {
  if (getCurrentFloorFillType() !== 'none') updateFloorFill(host)
}

/** Loads the colours or the colour key again if the latest request for them has failed. */
export function retryFailedFillLoads(host: ColorPanelHost): void {
  if (partsToRetry.has('workspaceColors')) fillWorkspaceBackgrounds(host)
  if (partsToRetry.has('colorKey')) updateFloorFillColorkey(host)
}

/** Colours the workspaces by the chosen attribute, or resets all colours if none is chosen. */
export function fillWorkspaceBackgrounds(host: ColorPanelHost): void {
  const colorLoad = workspaceColorLoads.start()
  partsToRetry.delete('workspaceColors')
  const fillType = fillTypes[getCurrentFloorFillType()]
  if (!fillType) {
    host.resetWorkspaceColors()
    return
  }
  const workspaceInfos = host.getWorkspaceInfos()
  workspaceInfos.done(workspaces => {
    if (colorLoad.isOutdated) return
    for (const workspace of workspaces) host.setWorkspaceColor(workspace.id, fillType.colorOf(workspace))
  })
  workspaceInfos.fail(() => {
    if (!colorLoad.isOutdated) partsToRetry.add('workspaceColors')
  })
}

/** Loads and shows the colour key of the chosen attribute, or shows the list of attributes if none is chosen. */
export function updateFloorFillColorkey(host: ColorPanelHost): void {
  const colorKeyLoad = colorKeyLoads.start()
  partsToRetry.delete('colorKey')
  const fillType = fillTypes[getCurrentFloorFillType()]
  if (!fillType) {
    floorFillInfoBoxShowContent('fillTypeGrid')
    return
  }
  const floorId = host.getFloorId()
  if (floorId === undefined) {
    floorFillInfoBoxShowContent('colorkeyNoAttributes')
    return
  }
  removeLoadFailure(byId('colorkeyWrapper')!)
  floorFillInfoBoxShowContent('colorkeyLoading')
  fillType.loadColorKey(floorId).done(colorKey => {
    if (!colorKeyLoad.isOutdated) showColorKey(host, colorKey)
  })
}

function showColorKey(host: ColorPanelHost, { items, isIncomplete }: ColorKey): void {
  if (isIncomplete) {
    partsToRetry.add('colorKey')
    setLoadFailure(byId('colorkeyWrapper')!, () => retryFailedFillLoads(host))
  }
  replaceColorKeyItems(items)
  if (items.length > 0) floorFillInfoBoxShowContent('colorkeyItems')
  else floorFillInfoBoxShowContent(isIncomplete ? 'colorkeyFailure' : 'colorkeyNoAttributes')
}

function replaceColorKeyItems(items: ColorKeyItem[]): void {
  const elements = items.map(createColorKeyItem)
  const firstColumnLength = Math.ceil(elements.length / 2)
  const block = byId('colorkeyGridBlock')
  gridViewBlock(block, 'getColumn1')?.replaceChildren(...elements.slice(0, firstColumnLength))
  gridViewBlock(block, 'getColumn2')?.replaceChildren(...elements.slice(firstColumnLength))
}

function createColorKeyItem({ name, color, description }: ColorKeyItem): HTMLElement {
  const colorBox = div('colorBox')
  colorBox.style.backgroundColor = toCssColor(color ?? '')
  const label = createSimpleText(name, 'text', description)
  label.setAttribute('data-valueWeight', 'normal')
  label.classList.add('label')
  const item = createGridViewItem()
  item.classList.add('colorkeyItem')
  gridViewItem(item, 'setValue', [colorBox, label])
  return item
}
