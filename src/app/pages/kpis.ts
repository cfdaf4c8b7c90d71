/**
 * The key figures of a place, in the one generation that shows them. No other asks the servers for them, so their
 * operations stand here and not in the catalogue.
 */

import type { Query } from '../../catalogue/query.ts'
import type { RequestEvents } from '../../catalogue/requestEvents.ts'
import { expectList } from '../../catalogue/responseContent.ts'
import { browserTransport } from '../../catalogue/transport.ts'
import { framework } from '../../core/framework.ts'
import type { NodeOrSelection } from '../currentNode.ts'
import type { Block } from './blocks.ts'
import { idsOf } from './nodeRequests.ts'
import { checkUnset, type Entry } from './rows.ts'

interface Definition {
  id: number
  name: string
  resultType: string
}

/** By the definitions' ids. */
type Values = Record<string, string | number | null | undefined>

const server = browserTransport(framework)

function ask<Answer>(path: string, query: Query | undefined, ...[onSuccess, events]: Callbacks<Answer>): void {
  const request = { method: 'GET', path, query, responseFormat: 'json', server: 'dataManager' } as const
  server.send(request, answer => onSuccess(answer as Answer), events)
}

type Callbacks<Answer> = [onSuccess: (answer: Answer) => void, events: RequestEvents]

/** The server's names of the places that have figures. */
const places: Partial<Record<NodeOrSelection['nodeTypeId'], string>> = {
  navigationFolder: 'navigationfolder',
  building: 'building',
  floor: 'floor',
  workspace: 'workspace',
}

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
  element: 'infoKPIBlock',
  isShownFor: node => node.nodeTypeId in places && idsOf(node).length === 1,
  fill(node, { awaited, add, fail, end }) {
    let definitions: Definition[] | undefined
    const onAnyError = () => fail()
    const keep = awaited((found: Definition[]) => {
      definitions = found
      if (definitions.length === 0) add([{ note: '(No KPI definitions found)' }])
    })
    const showValues = awaited((values?: Values) => {
      const figures = new Map(Object.entries(values ?? {}))
      add(definitions!.map(definition => figure(definition, figures.get(String(definition.id)))))
    })
    const askValues = awaited(() => {
      const path = `/rest/v1/${places[node.nodeTypeId]}/${idsOf(node)[0]}/kpi`
      if (definitions?.length) ask(path, undefined, showValues, { onAnyError, onComplete: end })
      else end()
    })
    const events = { onAnyError, onComplete: askValues }
    ask('/rest/v1/kpi', { orderBy: 'name' }, expectList(keep, events), events)
  },
}

function figure({ name, resultType }: Definition, value: Values[string]): Entry {
  if (value == null) return { label: name, text: checkUnset(value) }
  return { label: name, text: value, format: formats[resultType] ?? 'text' }
}
