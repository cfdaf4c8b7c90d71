/**
 * The requests of the information page, for the current node or for what is selected on the floor page. The server has
 * different operations for each type of node, such as a building or a floor. Each of the page's blocks has a table of
 * requests by node type, and is hidden for the types that aren't in its table.
 */
import type { Query } from '../../catalogue/query.ts'
import type {
  ComponentInfo,
  Organisation,
  Person,
  WorkspaceClassification,
  WorkspaceInfo,
} from '../../catalogue/records.ts'
import type { RequestEvents } from '../../catalogue/requestEvents.ts'
import { fetchContent, fetchList } from '../../catalogue/serverCalls.ts'
import { chainResult, failedResult, mapResult, type Result, successfulResult } from '../../core/deferred.ts'
import { legacyDataSources, locationBehaviour } from '../../location/locationBehaviour.ts'
import type { NodeOrSelection } from '../currentNode.ts'
import { dataSources } from '../dataSources.ts'
import { type InfoValues, mergeWorkspaces } from './mergeWorkspaces.ts'

type NodeRequest<Content> = (node: NodeOrSelection, query?: Query) => Result<Content>

/**
 * Combines the requests for the different node types into one. `isShownFor` tells for which nodes there is a request.
 */
function byNodeType<Content>(requests: { [Type in NodeOrSelection['nodeTypeId']]?: NodeRequest<Content> }) {
  const fetch: NodeRequest<Content> = (node, query) => requests[node.nodeTypeId]!(node, query)
  return { fetch, isShownFor: ({ nodeTypeId }: NodeOrSelection) => nodeTypeId in requests }
}

/** Returns the node's id as a list. For selected workspaces or components, the list can contain several ids. */
export function idsOf({ nodeId }: NodeOrSelection): number[] {
  return Array.isArray(nodeId) ? nodeId : [nodeId]
}

const idOf = (node: NodeOrSelection) => idsOf(node)[0]!

type ListOperation<Entity, Arguments extends unknown[]> = (
  ...args: [...Arguments, query: Query | undefined, onSuccess: (list?: Entity[]) => void, events: RequestEvents]
) => void

function createListRequest<Entity>(get: ListOperation<Entity, [id: number]>): NodeRequest<Entity[]> {
  return (node, query) => fetchList(get, idOf(node), query)
}

/** Creates a request for the selected workspaces. The server has one operation for a single id, and one for several. */
function createWorkspacesRequest<Entity>(
  getForOneWorkspace: ListOperation<Entity, [id: number]>,
  getForSeveralWorkspaces: ListOperation<Entity, []>,
): NodeRequest<Entity[]> {
  return (node, query) => {
    const workspaceIds = idsOf(node)
    if (workspaceIds.length === 1) return fetchList(getForOneWorkspace, workspaceIds[0]!, query)
    return fetchList(getForSeveralWorkspaces, { ...query, id: workspaceIds })
  }
}

const { navigation, navigationFolder, building, floor, workspace, workspaces } = dataSources
const legacyFolder = legacyDataSources.navigationFolder

export const info = byNodeType<InfoValues>({
  navigation: node => fetchContent(navigation.info.get, idOf(node), undefined),
  navigationFolder: node =>
    locationBehaviour().foldersNeedNavigationId
      ? fetchContent(navigationFolder.info.get, idOf(node), node.navigationId, undefined)
      : fetchContent(legacyFolder.info.get, idOf(node), undefined),
  building: node => fetchContent(building.info.get, idOf(node), undefined),
  floor: node => fetchContent(floor.info.get, idOf(node), undefined),
  workspace: node =>
    idsOf(node).length === 1
      ? fetchContent(workspace.info.get, idOf(node), undefined)
      : fetchMergedWorkspaces(idsOf(node)),
})

/** Requests several workspaces and merges their records into one. Fails if the server finds none of the workspaces. */
function fetchMergedWorkspaces(ids: number[]): Result<InfoValues> {
  const loading: Result<WorkspaceInfo[]> = fetchList(workspaces.infos.get, { id: ids, orderBy: 'name' })
  return chainResult(loading, infos => {
    const merged = mergeWorkspaces(infos)
    return merged ? successfulResult(merged) : failedResult('not found')
  })
}

export const extraCleaningServices = byNodeType<WorkspaceClassification[]>({
  workspace: createWorkspacesRequest(workspace.extraCleaningServiceTypes.get, workspaces.extraCleaningServiceTypes.get),
})

const personsOutsideWorkspaces = {
  navigation: createListRequest(navigation.persons.placed.get),
  navigationFolder: locationBehaviour().foldersNeedNavigationId
    ? (node: NodeOrSelection, query?: Query) =>
        fetchList(navigationFolder.persons.placed.get, idOf(node), node.navigationId, query)
    : createListRequest(legacyFolder.persons.placed.get),
  building: createListRequest(building.persons.placed.get),
  floor: createListRequest(floor.persons.placed.get),
}

export const persons = byNodeType<Person[]>({
  ...personsOutsideWorkspaces,
  workspace: createWorkspacesRequest(workspace.persons.placed.get, workspaces.persons.placed.get),
})

/**
 * Requests the persons in a place to count them. For workspaces, this always calls the operation for several
 * workspaces, even if only one is selected.
 */
export const personsForCount = byNodeType<Person[]>({
  ...personsOutsideWorkspaces,
  workspace: node => fetchList(workspaces.persons.placed.get, { id: idsOf(node) }),
})

export const owners = byNodeType<Organisation[]>({
  workspace: (node, query) =>
    idsOf(node).length === 1
      ? mapResult(fetchContent(workspace.info.get, idOf(node), undefined), ownersOf)
      : fetchList(workspaces.organisations.owning.get, { ...query, id: idsOf(node) }),
})

function ownersOf({ ownerId, ownerName, ownerCode }: WorkspaceInfo): Organisation[] {
  return ownerId == null ? [] : [{ id: ownerId, name: ownerName ?? '', code: ownerCode ?? null }]
}

export const placedOrganisations = byNodeType<Organisation[]>({
  workspace: createWorkspacesRequest(workspace.organisations.placed.get, workspaces.organisations.placed.get),
})

export const components = byNodeType<ComponentInfo[]>({
  building: createListRequest(building.workspaces.components.infos.get),
  floor: createListRequest(floor.workspaces.components.infos.get),
  workspace: createWorkspacesRequest(workspace.components.infos.get, workspaces.components.infos.get),
  component: node => fetchList(dataSources.components.infos.get, { id: idsOf(node) }),
})
