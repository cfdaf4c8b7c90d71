/**
 * What the information page asks about the current node. Each kind of node has its own operations on the server; for a
 * kind that a table lacks there is nothing to ask, and the page shows no block.
 */

import type {
  ComponentInfo,
  Organisation,
  Person,
  WorkspaceClassification,
  WorkspaceInfo,
} from '../../catalogue/records.ts'
import { expectContent, expectList } from '../../catalogue/responseContent.ts'
import { earlyDataSources, options } from '../../location/locationForm.ts'
import type { NodeOrSelection } from '../currentNode.ts'
import { dataSources } from '../dataSources.ts'
import type { Ask, Call } from './blocks.ts'
import { type InfoValues, mergeWorkspaces } from './mergeWorkspaces.ts'

type AskNode<Answer> = Ask<NodeOrSelection, Answer>

function byKind<Answer>(requests: { [Kind in NodeOrSelection['nodeTypeId']]?: AskNode<Answer> }) {
  const get: AskNode<Answer> = (node, ...call) => requests[node.nodeTypeId]?.(node, ...call)
  return { get, isShownFor: ({ nodeTypeId }: NodeOrSelection) => nodeTypeId in requests }
}

/** Workspaces and components are current as a list, any other node as one. */
export const idsOf = (node: NodeOrSelection): number[] => [node.nodeId].flat()

function ofNode<Answer>(get: Ask<number, Answer>): AskNode<Answer> {
  return (node, ...call) => get(idsOf(node)[0]!, ...call)
}

/** A folder is looked at within the navigation through which it was reached, or by itself in early frameworks. */
function ofFolder<Answer>(
  get: (id: number, navigationId: number | null, ...call: Call<Answer>) => void,
  earlyGet: Ask<number, Answer>,
): AskNode<Answer> {
  if (!options.foldersNeedNavigationId) return ofNode(earlyGet)
  return (node, ...call) => get(idsOf(node)[0]!, node.navigationId, ...call)
}

/** One workspace has operations of its own; several are named in the query of an operation for all of them. */
function ofWorkspaces<Answer>(one: Ask<number, Answer>, several: (...call: Call<Answer>) => void): AskNode<Answer> {
  return (node, query, ...callbacks) => {
    const ids = idsOf(node)
    if (ids.length === 1) one(ids[0]!, query, ...callbacks)
    else several({ ...query, id: ids }, ...callbacks)
  }
}

const { navigation, navigationFolder, building, floor, workspace, workspaces } = dataSources
const earlyFolder = earlyDataSources.navigationFolder

export const info = byKind<InfoValues>({
  navigation: ofNode(navigation.info.get),
  navigationFolder: ofFolder(navigationFolder.info.get, earlyFolder.info.get),
  building: ofNode(building.info.get),
  floor: ofNode(floor.info.get),
  workspace: ofWorkspaces<InfoValues>(workspace.info.get, (query, onSuccess, events) => {
    const merge = (infos: WorkspaceInfo[]) => onSuccess(mergeWorkspaces(infos))
    workspaces.infos.get({ ...query, orderBy: 'name' }, expectList(merge, events), events)
  }),
})

export const extraCleaningServices = byKind<WorkspaceClassification[]>({
  workspace: ofWorkspaces(workspace.extraCleaningServiceTypes.get, workspaces.extraCleaningServiceTypes.get),
})

const personsByKind = {
  navigation: ofNode(navigation.persons.placed.get),
  navigationFolder: ofFolder(navigationFolder.persons.placed.get, earlyFolder.persons.placed.get),
  building: ofNode(building.persons.placed.get),
  floor: ofNode(floor.persons.placed.get),
}

export const persons = byKind<Person[]>({
  ...personsByKind,
  workspace: ofWorkspaces(workspace.persons.placed.get, workspaces.persons.placed.get),
})

/** For their number alone: one workspace is counted as several are. */
export const countedPersons = byKind<Person[]>({
  ...personsByKind,
  workspace: (node, _query, ...callbacks) => workspaces.persons.placed.get({ id: idsOf(node) }, ...callbacks),
})

export const owners = byKind<Organisation[]>({
  workspace: ofWorkspaces(
    (id, _query, onSuccess, events) =>
      workspace.info.get(
        id,
        undefined,
        expectContent((found: WorkspaceInfo) => onSuccess(ownerOf(found)), events),
        events,
      ),
    workspaces.organisations.owning.get,
  ),
})

function ownerOf({ ownerId, ownerName, ownerCode }: WorkspaceInfo): Organisation[] {
  return ownerId == null ? [] : [{ id: ownerId, name: ownerName ?? '', code: ownerCode ?? null }]
}

export const placedOrganisations = byKind<Organisation[]>({
  workspace: ofWorkspaces(workspace.organisations.placed.get, workspaces.organisations.placed.get),
})

export const components = byKind<ComponentInfo[]>({
  building: ofNode(building.workspaces.components.infos.get),
  floor: ofNode(floor.workspaces.components.infos.get),
  workspace: ofWorkspaces(workspace.components.infos.get, workspaces.components.infos.get),
  component: (node, _query, ...callbacks) => dataSources.components.infos.get({ id: idsOf(node) }, ...callbacks),
})
