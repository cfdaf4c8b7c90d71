/** The key performance indicators (KPIs) of buildings, floors and other parts of the organisation. */

import type { Workspace } from '../organisation/records.ts'
import { areaInfo } from './infos.ts'
import type { Store } from './store.ts'

interface Figures {
  workspaces: number
  workspacesInUse: number
  persons: number
  grossArea: number
  netArea: number
}

interface Kpi {
  name: string
  /** The format in which the app shows the value. */
  resultType: string
  calculate(figures: Figures): number | string
}

/** A KPI for each result type, and one with a result type that the app doesn't know. */
const kpis: Kpi[] = [
  {
    name: 'Net area for each person',
    resultType: 'AREA',
    calculate: ({ netArea, persons }) => netArea / (persons || 1),
  },
  { name: 'Workspaces', resultType: 'COUNT_INTEGER', calculate: ({ workspaces }) => workspaces },
  {
    name: 'Persons in each workspace',
    resultType: 'COUNT_DECIMAL',
    calculate: ({ persons, workspaces }) => persons / (workspaces || 1),
  },
  {
    name: 'Net area of the gross area',
    resultType: 'PERCENT_INTEGER',
    calculate: ({ netArea, grossArea }) => (100 * netArea) / (grossArea || 1),
  },
  {
    name: 'Workspaces in use',
    resultType: 'PERCENT_DECIMAL',
    calculate: ({ workspacesInUse, workspaces }) => (100 * workspacesInUse) / (workspaces || 1),
  },
  { name: 'Persons', resultType: 'GENERAL_INTEGER', calculate: ({ persons }) => persons },
  {
    name: 'Net area of each workspace',
    resultType: 'GENERAL_DECIMAL',
    calculate: ({ netArea, workspaces }) => netArea / (workspaces || 1),
  },
  {
    name: 'Energy class',
    resultType: 'LETTER',
    calculate: ({ persons, workspaces }) => (persons > workspaces ? 'B' : 'A'),
  },
]

export const kpiDefinitions = kpis.map(({ name, resultType }, index) => ({ id: index + 1, name, resultType }))

const statusInUse = 1

/** Returns the values for these workspaces, by the ids of the KPI definitions. */
export function kpiValues(store: Store, workspaces: readonly Workspace[]): Record<string, number | string> {
  const { grossarea, netarea, numPlacedPersons } = areaInfo(store, workspaces)
  const figures = {
    workspaces: workspaces.length,
    workspacesInUse: workspaces.filter(({ statusId }) => statusId === statusInUse).length,
    persons: numPlacedPersons,
    grossArea: grossarea,
    netArea: netarea,
  }
  return Object.fromEntries(kpis.map(({ calculate }, index) => [index + 1, calculate(figures)]))
}
