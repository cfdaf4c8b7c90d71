/**
 * The component page of the generation that asks once for all of it: the first block that needs the component's record
 * sends the request, and the others wait for the same answer.
 */

import type { ComponentInfo, WorkspaceInfo } from '../../catalogue/records.ts'
import { fetchContent } from '../../catalogue/serverCalls.ts'
import { chainResult, mapResult, type Result, successfulResult } from '../../core/deferred.ts'
import type { FailedResponse } from '../../core/failedResponse.ts'
import { format } from '../../core/format/text.ts'
import { locale } from '../../core/locale.ts'
import { buildNavigationNodeName } from '../../core/names.ts'
import { dataSources } from '../dataSources.ts'
import { type Ask, type Block, listBlock } from './blocks.ts'
import { generalBlock } from './detailPage.ts'
import { checkUnset } from './rows.ts'

type Answer<Data> = Result<Data, FailedResponse>

/**
 * Remembers only the component asked for last: opening 1, then 2, then 1 again sends three
 * requests for records. A successful answer stays here, so asking for the same id again sends
 * nothing.
 */
let asked: { id: number; answer: Answer<ComponentInfo> } | undefined

function askComponent(id: number): Answer<ComponentInfo> {
  if (asked?.id === id) return asked.answer
  const answer = fetchContent(dataSources.component.info.get, id, { includeAttributes: 'true' })
  // Stored before the failure handler is attached, so that the handler finds this answer whenever
  // it runs.
  asked = { id, answer }
  // What has failed is asked for again.
  return answer.fail(() => {
    // A late failure must not discard a newer request. If component 1 fails after 2 has been asked
    // for, `asked` holds the answer for 2 and stays.
    if (asked?.answer === answer) asked = undefined
  })
}

/** The one workspace that the component stands in, or none. */
function askWorkspaces(id: number): Answer<{ id: number; workspace: WorkspaceInfo }[]> {
  return chainResult(askComponent(id), ({ containerType, containerId }) => {
    // A component that stands elsewhere gives an empty list at once, as a success and without a
    // second request.
    if (containerType !== 'workspace') return successfulResult([])
    const answer = fetchContent(dataSources.workspace.info.get, containerId!, undefined)
    // The component's id travels with the workspace, because the row's link needs both.
    return mapResult(answer, workspace => [{ id, workspace }])
  })
}

/** As the blocks expect an operation of the catalogue. */
function operation<Data>(answerOf: (id: number) => Answer<Data>): Ask<number, Data> {
  // The query is ignored, since `askComponent` sets its own, which has to suit all blocks.
  return (id, _query, onSuccess, events) => {
    const end = () => events?.onComplete?.(undefined)
    // Completion is reported after success and failure alike, through a second pair of handlers.
    answerOf(id)
      .done(onSuccess, failed => events?.onAnyError?.(failed))
      .done(end, end)
  }
}

const getComponent = operation(askComponent)
const getWorkspaces = operation(askWorkspaces)
/**
 * A record without attributes counts as an empty list, so the block shows its empty text.
 */
const getAttributes = operation(id => mapResult(askComponent(id), ({ attributes = [] }) => attributes))

export const blocksAtOnce: Block<number>[] = [
  generalBlock({
    element: 'componentGeneralBlock',
    get: getComponent,
    fields: {
      componentTypeName: ({ typeName }) => typeName,
      componentTypeGroupName: ({ typeGroupName }) => typeGroupName,
    },
  }),
  listBlock({
    element: 'componentPlacedInBlock',
    startsOpen: true,
    get: getWorkspaces,
    rows: found =>
      found.map(({ id, workspace }) => ({
        label: checkUnset(workspace.typeName),
        text: buildNavigationNodeName(workspace),
        leadsTo: { type: 'placedComponent', id, workspaceId: workspace.id },
      })),
  }),
  listBlock({
    element: 'componentAttributeBlock',
    startsOpen: true,
    // The dots stand in while there is no count; a count of 0 is shown as 0.
    header: count => format(locale.messages.roomvio.pages.component.attributesDetailHeader, count ?? '...'),
    get: getAttributes,
    // Name "Colour" and value "red" give the label "Colour:" and the text "red". Without a name
    // the label is empty, not a lone colon.
    rows: found => found.map(({ name, value }) => ({ label: name ? `${name}:` : '', text: checkUnset(value) })),
    empty: () => '(No attributes exists for this component)',
  }),
]
