/**
 * The block that shows the key figures (KPIs) of a place on the information page. Only version 1_5 of the app has this
 * block, so its requests aren't in the catalogue.
 */
import type { Query } from '../../catalogue/query.ts'
import type { RequestEvents } from '../../catalogue/requestEvents.ts'
import { callServer, fetchList } from '../../catalogue/serverCalls.ts'
import { createBrowserTransport } from '../../catalogue/transport.ts'
import { chainResult, mapResult, type Result, successfulResult } from '../../core/deferred.ts'
import { framework } from '../../core/framework.ts'
import type { NodeOrSelection } from '../currentNode.ts'
import type { Block } from './blocks.ts'
import { idsOf } from './nodeRequests.ts'
import { type Row, type TextRow, valueOrUnset } from './rows.ts'

interface KpiDefinition {
  id: number
  name: string
  resultType: string
}

type KpiValue = string | number | null | undefined

/** The values of a place's KPIs. The keys are the ids of the KPI definitions. */
type KpiValues = Record<string, KpiValue>

const transport = createBrowserTransport(framework)

/**
 * Sends a GET request. The parameters are the same as those of the catalogue's operations, so that `callServer` and
 * `fetchList` accept this function.
 */
function sendGetRequest<Response>(
  path: string,
  query: Query | undefined,
  onSuccess: (response: Response) => void,
  events: RequestEvents,
): void {
  const request = { method: 'GET', path, query, responseFormat: 'json', server: 'dataManager' } as const
  const onResponse = (response: unknown) => onSuccess(response as Response)
  transport.send(request, onResponse, events)
}

/** The types of nodes that have KPIs, and the names of these types in the URLs of the requests. */
const pathNames: Partial<Record<NodeOrSelection['nodeTypeId'], string>> = {
  navigationFolder: 'navigationfolder',
  building: 'building',
  floor: 'floor',
  workspace: 'workspace',
}

/** The formats of the values, by the result types that the server uses. */
const formats: Record<string, string> = {
  AREA: 'area',
  COUNT_INTEGER: 'countInteger',
  COUNT_DECIMAL: 'countDecimal',
  PERCENT_INTEGER: 'percentInteger',
  PERCENT_DECIMAL: 'percentDecimal',
  GENERAL_INTEGER: 'integer',
  GENERAL_DECIMAL: 'decimal',
}

export const kpis: Block<NodeOrSelection> = {
  elementId: 'infoKPIBlock',
  isShownFor: node => node.nodeTypeId in pathNames && idsOf(node).length === 1,
  load: (node, content) => content.showWhenLoaded(fetchRows(node), content.addRows),
}

function fetchRows(node: NodeOrSelection): Result<Row[]> {
  return chainResult(fetchDefinitions(), definitions => {
    if (definitions.length === 0) return successfulResult<Row[]>([{ message: '(No KPI definitions found)' }])
    return mapResult(fetchValues(node), values => createRows(definitions, values))
  })
}

function fetchDefinitions(): Result<KpiDefinition[]> {
  return fetchList(sendGetRequest<KpiDefinition[] | undefined>, '/rest/v1/kpi', { orderBy: 'name' })
}

function fetchValues(node: NodeOrSelection): Result<KpiValues> {
  const path = `/rest/v1/${pathNames[node.nodeTypeId]}/${idsOf(node)[0]}/kpi`
  return mapResult(callServer(sendGetRequest<KpiValues | undefined>, path, undefined), (values = {}) => values)
}

function createRows(definitions: KpiDefinition[], values: KpiValues): Row[] {
  return definitions.map(definition => createRow(definition, values[definition.id]))
}

function createRow({ name, resultType }: KpiDefinition, value: KpiValue): TextRow {
  if (value == null) return { label: name, text: valueOrUnset(value) }
  return { label: name, text: value, format: formats[resultType] ?? 'text' }
}
