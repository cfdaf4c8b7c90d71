/** Key figures: one for each way to show a value, and one in a way that no client knows. */
import type { Workspace } from '../organisation/records.ts'
import { areaInfo } from './infos.ts'
import type { Store } from './store.ts'

interface Figures {
  workspaces: number
  inUse: number
  persons: number
  grossarea: number
  netarea: number
}

const definitions: [name: string, resultType: string, value: (figures: Figures) => number | string][] = [
  ['Net area for each person', 'AREA', ({ netarea, persons }) => netarea / (persons || 1)],
  ['Workspaces', 'COUNT_INTEGER', ({ workspaces }) => workspaces],
  ['Persons in each workspace', 'COUNT_DECIMAL', ({ persons, workspaces }) => persons / (workspaces || 1)],
  ['Net area of the gross area', 'PERCENT_INTEGER', ({ netarea, grossarea }) => (100 * netarea) / (grossarea || 1)],
  ['Workspaces in use', 'PERCENT_DECIMAL', ({ inUse, workspaces }) => (100 * inUse) / (workspaces || 1)],
  ['Persons', 'GENERAL_INTEGER', ({ persons }) => persons],
  ['Net area of each workspace', 'GENERAL_DECIMAL', ({ netarea, workspaces }) => netarea / (workspaces || 1)],
  ['Energy class', 'LETTER', ({ persons, workspaces }) => (persons > workspaces ? 'B' : 'A')],
]

export const kpiDefinitions = () =>
  definitions.map(([name, resultType], index) => ({ id: index + 1, name, resultType }))

/** By the definitions' ids. */
export function kpiValues(store: Store, workspaces: readonly Workspace[]) {
  const { grossarea, netarea, numPlacedPersons } = areaInfo(store, workspaces)
  const figures = {
    workspaces: workspaces.length,
    inUse: workspaces.filter(({ statusId }) => statusId === 1).length,
    persons: numPlacedPersons,
    grossarea,
    netarea,
  }
  return Object.fromEntries(definitions.map(([, , value], index) => [index + 1, value(figures)]))
}
