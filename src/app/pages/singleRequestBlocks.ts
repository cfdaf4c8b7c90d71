/**
 * The blocks of the component page in generation 1_7, which loads all of them with a single request. The first block
 * that is opened sends the request, and the others use the same response.
 */
import type { ComponentInfo, WorkspaceInfo } from '../../catalogue/records.ts'
import { fetchContent } from '../../catalogue/serverCalls.ts'
import { chainResult, mapResult, type Result, successfulResult } from '../../core/deferred.ts'
import type { FailedResponse } from '../../core/failedResponse.ts'
import { format } from '../../core/format/text.ts'
import { locale } from '../../core/locale.ts'
import { buildNavigationNodeName } from '../../core/names.ts'
import { dataSources } from '../dataSources.ts'
import { type Block, listBlock } from './blocks.ts'
import { generalBlock } from './detailPage.ts'
import { valueOrUnset } from './rows.ts'

type Loading<Content> = Result<Content, FailedResponse>

let latestRequest: { id: number; loading: Loading<ComponentInfo> } | undefined

/** Requests a component, or returns the result of the latest request if that was for the same component. */
function fetchComponent(id: number): Loading<ComponentInfo> {
  if (latestRequest?.id === id) return latestRequest.loading
  const request = { id, loading: fetchContent(dataSources.component.info.get, id, { includeAttributes: 'true' }) }
  latestRequest = request
  // After a failure, the next call must send a new request.
  return request.loading.fail(() => {
    if (latestRequest === request) latestRequest = undefined
  })
}

interface Placement {
  componentId: number
  workspace: WorkspaceInfo
}

/**
 * Returns the workspace that contains the component, as a list with one element. The list is empty if there is none.
 */
function fetchPlacements(componentId: number): Loading<Placement[]> {
  return chainResult(fetchComponent(componentId), ({ containerType, containerId }) => {
    if (containerType !== 'workspace') return successfulResult([])
    const loadingWorkspace = fetchContent(dataSources.workspace.info.get, containerId!, undefined)
    return mapResult(loadingWorkspace, workspace => [{ componentId, workspace }])
  })
}

export const singleRequestBlocks: Block<number>[] = [
  generalBlock({
    elementId: 'componentGeneralBlock',
    fetch: fetchComponent,
    fields: {
      componentTypeName: ({ typeName }) => typeName,
      componentTypeGroupName: ({ typeGroupName }) => typeGroupName,
    },
  }),
  listBlock({
    elementId: 'componentPlacedInBlock',
    startsOpen: true,
    fetch: fetchPlacements,
    rows: placements =>
      placements.map(({ componentId, workspace }) => ({
        label: valueOrUnset(workspace.typeName),
        text: buildNavigationNodeName(workspace),
        destination: { type: 'placedComponent', id: componentId, workspaceId: workspace.id },
      })),
  }),
  listBlock({
    elementId: 'componentAttributeBlock',
    startsOpen: true,
    headerText: count => format(locale.messages.roomvio.pages.component.attributesDetailHeader, count ?? '...'),
    fetch: id => mapResult(fetchComponent(id), ({ attributes = [] }) => attributes),
    rows: attributes =>
      attributes.map(({ name, value }) => ({ label: name ? `${name}:` : '', text: valueOrUnset(value) })),
    emptyMessage: () => '(No attributes exists for this component)',
  }),
]
