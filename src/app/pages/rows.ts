/** Creates the rows of the pages' lists from descriptions of their content and of what a tap on them does. */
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
    /** A component that is shown on its floor, if the generation's floor page can do that. */
    | 'placedComponent'
  id: number
  /** The workspace of a placed component, or null if the component isn't in one. */
  workspaceId?: number | null | undefined
  /** The navigation in which a folder is opened. Several navigations may contain the same folder. */
  navigationId?: number | null | undefined
}

declare module '../../core/events.ts' {
  interface Events {
    /** The user has tapped a row or link that leads to this destination. The shell opens it. */
    destinationChosen: Destination
  }
}

export interface TextRow {
  label?: string
  text: string | number
  /** The format of the text, as in `formatAs`. The default is "text". */
  format?: string
  /** Additional information, shown smaller below the text. */
  secondLine?: Node | string | null | undefined
  /** What a tap on the row opens. */
  destination?: Destination
  /** Handles a tap on a row that has no destination. */
  onTap?(item: HTMLElement): void
}

/** A row with a message, such as "(No persons defined)" in an empty list. */
interface MessageRow {
  message: string
  onTap?(item: HTMLElement): void
}

export type Row = TextRow | MessageRow

/** Adds rows to a block. A long list is added in chunks, until `isWanted` returns false. */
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

/** Opens the destination of an item that the user has tapped. */
export function openDestination(item: HTMLElement, destination: Destination): void {
  raise(item, 'destinationChosen', destination)
}

function createRowContent(row: Row): HTMLElement {
  if ('message' in row) return createDescriptionText(row.message)
  const { label, text, format = 'text', secondLine } = row
  if (label === undefined) return createSimpleText(text, format, secondLine)
  return createLabeledText(label, text, format, secondLine)
}

/** Adds "1. ", "2. " and so on before the texts of the rows. */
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

/** Returns a row whose second line is the organisation's path in the tree of organisations. */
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
