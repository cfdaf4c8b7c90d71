/** Creates the rows of lists. The pages describe the text of each row, and what a tap on the row does. */
import type { ComponentInfo, NavigationNode, Organisation, Person } from '../../catalogue/records.ts'
import { appendInChunks } from '../../components/lists/appendInChunks.ts'
import {
  createDescriptionText,
  createGridViewItem,
  createIndexedText,
  createLabeledText,
  createOrganisationDescription,
  createSimpleText,
} from '../../components/lists/factories.ts'
import { gridViewBlock } from '../../components/lists/gridViewBlock.ts'
import { gridViewItem } from '../../components/lists/gridViewItem.ts'
import { raise } from '../../core/events.ts'
import { locale } from '../../core/locale.ts'
import {
  buildComponentName,
  buildNavigationNodeName,
  buildOrganisationName,
  buildPersonName,
} from '../../core/names.ts'
import { profile } from '../generations.ts'

/** A place, person or other thing that the app can open. */
export interface Destination {
  type:
    | 'navigationFolder'
    | 'building'
    | 'floor'
    | 'workspace'
    | 'person'
    | 'organisation'
    | 'component'
    /**
     * Opens a component on its floor. If the floor page can't show single components, opens the component's own page.
     */
    | 'placedComponent'
  id: number
  /** The workspace that contains the component, for the type "placedComponent". Null if no workspace contains it. */
  workspaceId?: number | null | undefined
  /** The navigation in which a folder is opened. Several navigations can contain the same folder. */
  navigationId?: number | null | undefined
}

declare module '../../core/events.ts' {
  interface Events {
    /** The user has tapped a row or a link. The shell opens its destination. */
    destinationChosen: Destination
  }
}

export interface TextRow {
  label?: string
  text: string | number
  /** The name of the text's format, such as "area". The default is "text". */
  format?: string
  /** A second line with additional information, in smaller letters. */
  secondLine?: Node | string | null | undefined
  /** The place, person or other thing that a tap on the row opens. */
  destination?: Destination
  /** Called when the user taps the row. Only used if the row has no destination. */
  onTap?(item: HTMLElement): void
}

/** A row with a message, such as "(No persons defined)" in an empty list. */
interface MessageRow {
  message: string
  onTap?(item: HTMLElement): void
}

export type Row = TextRow | MessageRow

/** Adds rows to a block. Many rows are added in chunks, and this stops if `isWanted` returns false. */
export function appendRows(block: HTMLElement, rows: Row[], isWanted: () => boolean): void {
  appendInChunks(gridViewBlock(block, 'getItemsContainer'), rows, createRow, { isWanted })
}

export function createRow(row: Row): HTMLElement {
  const onTap = tapHandlerOf(row)
  const item = createGridViewItem(onTap && 'link')
  gridViewItem(item, 'setValue', createRowContent(row))
  if (onTap) item.addEventListener('click', () => onTap(item))
  return item
}

function tapHandlerOf(row: Row): ((item: HTMLElement) => void) | undefined {
  const destination = 'destination' in row ? row.destination : undefined
  return destination ? item => openDestination(item, destination) : row.onTap
}

/** Raises an event for the item that the user has tapped. `shell.ts` then opens the destination. */
export function openDestination(item: HTMLElement, destination: Destination): void {
  raise(item, 'destinationChosen', destination)
}

function createRowContent(row: Row): HTMLElement {
  if ('message' in row) return createDescriptionText(row.message)
  const { label, text, format = 'text', secondLine } = row
  if (label === undefined) return createSimpleText(text, format, secondLine)
  return createLabeledText(label, text, format, secondLine)
}

/** Adds numbers before the texts of the rows: "1. ", "2. " and so on. */
export function numberRows(rows: TextRow[]): TextRow[] {
  return rows.map(numberRow)
}

export function numberRow(row: TextRow, index: number): TextRow {
  return { ...row, text: createIndexedText(index + 1, row.text) }
}

/** Returns the value, or "(unset)" in the user's language if the value is missing. */
export function valueOrUnset<Value>(value: Value): NonNullable<Value> | string {
  const isUnset = profile.showsEmptyAsUnset ? !value : value == null
  return isUnset ? locale.messages.roomvio.defs.common.unsetLabel : value!
}

export function personRow(person: Person): TextRow {
  return { text: buildPersonName(person), destination: { type: 'person', id: person.id } }
}

/**
 * Returns an organisation's row. The second line shows the organisation's path, such as "Group / Division", as soon as
 * the path is loaded.
 */
export function organisationRow(organisation: Organisation): TextRow {
  return {
    text: buildOrganisationName(organisation),
    secondLine: createOrganisationDescription(organisation),
    destination: { type: 'organisation', id: organisation.id },
  }
}

export function workspaceRow(workspace: NavigationNode): TextRow {
  return { text: buildNavigationNodeName(workspace), destination: { type: 'workspace', id: workspace.id } }
}

export function componentRow(component: ComponentInfo): TextRow {
  return { text: buildComponentName(component), destination: { type: 'component', id: component.id } }
}
