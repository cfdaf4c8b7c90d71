/**
 * The requests of the information page, for the current node or for what is selected on the floor page. The server has
 * different operations for each type of node. A block isn't shown for node types that its table doesn't contain.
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
import { legacyDataSources, locationForm } from '../../location/locationForm.ts'
import type { NodeOrSelection } from '../currentNode.ts'
import { dataSources } from '../dataSources.ts'
import { type InfoValues, mergeWorkspaces } from './mergeWorkspaces.ts'

type NodeRequest<Content> = (node: NodeOrSelection, query?: Query) => Result<Content>

function byNodeType<Content>(requests: { [Type in NodeOrSelection['nodeTypeId']]?: NodeRequest<Content> }) {
  const fetch: NodeRequest<Content> = (node, query) => requests[node.nodeTypeId]!(node, query)
  return { fetch, isShownFor: ({ nodeTypeId }: NodeOrSelection) => nodeTypeId in requests }
}

/** Returns the ids of the selected workspaces or components, or the id of any other node. */
export function idsOf({ nodeId }: NodeOrSelection): number[] {
  return Array.isArray(nodeId) ? nodeId : [nodeId]
}

const idOf = (node: NodeOrSelection) => idsOf(node)[0]!

type ListOperation<Entity, Arguments extends unknown[]> = (
  ...args: [...Arguments, query: Query | undefined, onSuccess: (list?: Entity[]) => void, events: RequestEvents]
) => void

/** Creates a request with an operation that needs only the node's id. */
function listById<Entity>(get: ListOperation<Entity, [id: number]>): NodeRequest<Entity[]> {
  return (node, query) => fetchList(get, idOf(node), query)
}

/** Creates a request for one or several workspaces. The operation for several ones gets their ids in its query. */
function listOfWorkspaces<Entity>(
  getForOne: ListOperation<Entity, [id: number]>,
  getForSeveral: ListOperation<Entity, []>,
): NodeRequest<Entity[]> {
  return (node, query) => {
    const ids = idsOf(node)
    return ids.length === 1 ? fetchList(getForOne, ids[0]!, query) : fetchList(getForSeveral, { ...query, id: ids })
  }
}

const { navigation, navigationFolder, building, floor, workspace, workspaces } = dataSources
const legacyFolder = legacyDataSources.navigationFolder

export const info = byNodeType<InfoValues>({
  navigation: node => fetchContent(navigation.info.get, idOf(node), undefined),
  navigationFolder: node =>
    locationForm().foldersNeedNavigationId
      ? fetchContent(navigationFolder.info.get, idOf(node), node.navigationId, undefined)
      : fetchContent(legacyFolder.info.get, idOf(node), undefined),
  building: node => fetchContent(building.info.get, idOf(node), undefined),
  floor: node => fetchContent(floor.info.get, idOf(node), undefined),
  workspace: node =>
    idsOf(node).length === 1
      ? fetchContent(workspace.info.get, idOf(node), undefined)
      : fetchMergedWorkspaces(idsOf(node)),
})

/** Requests several workspaces and merges them into one record. Fails if the server doesn't find any of them. */
function fetchMergedWorkspaces(ids: number[]): Result<InfoValues> {
  const loading: Result<WorkspaceInfo[]> = fetchList(workspaces.infos.get, { id: ids, orderBy: 'name' })
  return chainResult(loading, infos => {
    const merged = mergeWorkspaces(infos)
    return merged ? successfulResult(merged) : failedResult('not found')
  })
}

export const extraCleaningServices = byNodeType<WorkspaceClassification[]>({
  workspace: listOfWorkspaces(workspace.extraCleaningServiceTypes.get, workspaces.extraCleaningServiceTypes.get),
})

const personsOutsideWorkspaces = {
  navigation: listById(navigation.persons.placed.get),
  navigationFolder: locationForm().foldersNeedNavigationId
    ? (node: NodeOrSelection, query?: Query) =>
        fetchList(navigationFolder.persons.placed.get, idOf(node), node.navigationId, query)
    : listById(legacyFolder.persons.placed.get),
  building: listById(building.persons.placed.get),
  floor: listById(floor.persons.placed.get),
}

export const persons = byNodeType<Person[]>({
  ...personsOutsideWorkspaces,
  workspace: listOfWorkspaces(workspace.persons.placed.get, workspaces.persons.placed.get),
})

/**
 * The same persons, for their number only. A single workspace is then requested with the operation for several ones.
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

/** Returns a list with the workspace's owner, or an empty list. */
function ownersOf({ ownerId, ownerName, ownerCode }: WorkspaceInfo): Organisation[] {
  return ownerId == null ? [] : [{ id: ownerId, name: ownerName ?? '', code: ownerCode ?? null }]
}

export const placedOrganisations = byNodeType<Organisation[]>({
  workspace: listOfWorkspaces(workspace.organisations.placed.get, workspaces.organisations.placed.get),
})

export const components = byNodeType<ComponentInfo[]>({
  building: listById(building.workspaces.components.infos.get),
  floor: listById(floor.workspaces.components.infos.get),
  workspace: listOfWorkspaces(workspace.components.infos.get, workspaces.components.infos.get),
  component: node => fetchList(dataSources.components.infos.get, { id: idsOf(node) }),
})
