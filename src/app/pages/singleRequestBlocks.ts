/**
 * The blocks of the component page in version 1_7 of the app. All of them show fields of the same record, which is
 * requested only once: by the first block that loads its content.
 */

import type { ComponentInfo, WorkspaceInfo } from '../../catalogue/records.ts'
import { validRecords } from '../../catalogue/responseContent.ts'
import { fetchContent } from '../../catalogue/serverCalls.ts'
import { chainResult, mapResult, type Result, successfulResult } from '../../core/deferred.ts'
import type { FailedResponse } from '../../core/failedResponse.ts'
import { format } from '../../core/format/text.ts'
import { locale } from '../../core/locale.ts'
import { buildNavigationNodeName } from '../../core/names.ts'
import { dataSources } from '../dataSources.ts'
import { type Block, createListBlock } from './blocks.ts'
import { createGeneralBlock } from './detailPage.ts'
import { valueOrUnset } from './rows.ts'

type Loading<Content> = Result<Content, FailedResponse>

let latestRequest: { id: number; loading: Loading<ComponentInfo> } | undefined

/** Requests a component's record. If the latest request was for the same component, returns its result instead. */
function fetchComponent(id: number): Loading<ComponentInfo> {
  if (latestRequest?.id === id) return latestRequest.loading
  const request = { id, loading: fetchContent(dataSources.component.info.get, id, { includeAttributes: 'true' }) }
  latestRequest = request
  // The result of a failed request isn't used again: the next call sends a new request.
  return request.loading.fail(() => {
    if (latestRequest === request) latestRequest = undefined
  })
}

interface Placement {
  componentId: number
  workspace: WorkspaceInfo
}

/** Returns a list with the workspace that contains the component, or an empty list. */
function fetchPlacements(componentId: number): Loading<Placement[]> {
  return chainResult(fetchComponent(componentId), ({ containerType, containerId }) => {
    if (containerType !== 'workspace') return successfulResult([])
    const loadingWorkspace = fetchContent(dataSources.workspace.info.get, containerId!, undefined)
    return mapResult(loadingWorkspace, workspace => [{ componentId, workspace }])
  })
}

export const singleRequestBlocks: Block<number>[] = [
  createGeneralBlock({
    elementId: 'componentGeneralBlock',
    fetch: fetchComponent,
    fields: {
      componentTypeName: ({ typeName }) => typeName,
      componentTypeGroupName: ({ typeGroupName }) => typeGroupName,
    },
  }),
  createListBlock({
    elementId: 'componentPlacedInBlock',
    startsOpen: true,
    fetch: fetchPlacements,
    createRows: placements =>
      placements.map(({ componentId, workspace }) => ({
        label: valueOrUnset(workspace.typeName),
        text: buildNavigationNodeName(workspace),
        destination: { type: 'placedComponent', id: componentId, workspaceId: workspace.id },
      })),
  }),
  createListBlock({
    elementId: 'componentAttributeBlock',
    startsOpen: true,
    headerText: count => format(locale.messages.roomvio.pages.component.attributesDetailHeader, count ?? '...'),
    fetch: id => mapResult(fetchComponent(id), ({ attributes }) => validRecords(attributes)),
    createRows: attributes =>
      attributes.map(({ name, value }) => ({ label: name ? `${name}:` : '', text: valueOrUnset(value) })),
    emptyMessage: () => '(No attributes exists for this component)',
  }),
]
