/** The rows of the pages' lists: what each shows, and where a tap on it leads. */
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

/** A place, person or thing that the app can show. */
export interface Destination {
  type:
    | 'navigationFolder'
    | 'building'
    | 'floor'
    | 'workspace'
    | 'person'
    | 'organisation'
    | 'component'
    /** A component where it stands, on the floor pages that can show it. */
    | 'placedComponent'
  id: number
  /** Of a placed component; one that stands in no workspace has none. */
  workspaceId?: number | null | undefined
  /** Of a folder: several navigations may hold it. */
  navigationId?: number | null | undefined
}

declare module '../../core/events.ts' {
  interface Events {
    /** The user wants to see something that a page names. The shell opens it. */
    destinationChosen: Destination
  }
}

export interface Entry {
  label?: string
  text: string | number
  /** As `formatAs` takes it; a text without one. */
  format?: string
  /** A second, smaller line. */
  secondary?: Node | string | null | undefined
  leadsTo?: Destination
  /** What a tap does that leads nowhere else. */
  open?(item: HTMLElement): void
}

/** Stands in place of entries, as "(No persons defined)" does. */
export interface Note {
  note: string
  open?(item: HTMLElement): void
}

export type Row = Entry | Note

/** Adds rows to a block, those of a long list bit by bit and only as long as they are wanted. */
export function appendRows(block: HTMLElement, rows: Row[], isWanted: () => boolean): void {
  appendInChunks(gridViewBlock(block, 'getItemsContainer'), rows, newRow, { isWanted })
}

export function newRow(row: Row): HTMLElement {
  const onTap = 'leadsTo' in row && row.leadsTo ? leadTo(row.leadsTo) : row.open
  const item = createGridViewItem(onTap && 'link')
  gridViewItem(item, 'setValue', contentOf(row))
  if (onTap) item.addEventListener('click', () => onTap(item))
  return item
}

/** What a tap on an item does that leads somewhere. */
export function leadTo(destination: Destination): (item: HTMLElement) => void {
  return item => raise(item, 'destinationChosen', destination)
}

function contentOf(row: Row): HTMLElement {
  if ('note' in row) return createDescriptionText(row.note)
  const { label, text, format = 'text', secondary } = row
  if (label === undefined) return createSimpleText(text, format, secondary)
  return createLabeledText(label, text, format, secondary)
}

/** Puts "1. ", "2. " and so on before the texts. */
export function numbered(entries: Entry[]): Entry[] {
  return entries.map(withNumber)
}

export function withNumber(entry: Entry, index: number): Entry {
  return { ...entry, text: createIndexedText(index + 1, entry.text) }
}

/** The value, or the text that stands for a missing one. */
export function checkUnset<Value>(value: Value): NonNullable<Value> | string {
  const isUnset = profile.showsEmptyAsUnset ? !value : value == null
  return isUnset ? locale.messages.roomvio.defs.common.unsetLabel : value!
}

export function personRow(person: Person): Entry {
  return { text: buildPersonName(person), leadsTo: { type: 'person', id: person.id } }
}

/** The second line is the organisation's place in the tree. */
export function organisationRow(organisation: Organisation): Entry {
  return {
    text: buildOrganisationName(organisation),
    secondary: createOrganisationDescription(organisation),
    leadsTo: { type: 'organisation', id: organisation.id },
  }
}

export function workspaceRow(workspace: NavigationNode): Entry {
  return { text: buildNavigationNodeName(workspace), leadsTo: { type: 'workspace', id: workspace.id } }
}

export function componentRow(component: ComponentInfo): Entry {
  return { text: buildComponentName(component), leadsTo: { type: 'component', id: component.id } }
}
