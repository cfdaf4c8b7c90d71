/**
 * An organisation's place in the tree of organisations: "Group / Division". Lists ask for one on every row, so each
 * organisation is asked for once, and a few at a time: the page's own requests have to get through.
 */

import { dataSources } from '../../catalogue/dataSources.ts'
import { fetchList } from '../../catalogue/serverCalls.ts'
import { type Deferred, deferred, type Result } from '../../core/deferred.ts'
import { buildNavigationNodeAscendantsPath } from '../../core/names.ts'

const atOnce = 4

const places = new Map<number, Result<string>>()
const waiting: (() => void)[] = []
let running = 0

export function loadOrganisationPath(id: number): Result<string> {
  const known = places.get(id)
  if (known) return known
  const place = deferred<string>()
  places.set(id, place.result)
  waiting.push(() => ask(id, place))
  askNext()
  return place.result
}

function askNext(): void {
  if (running >= atOnce) return
  const next = waiting.shift()
  if (!next) return
  running++
  next()
}

function ask(id: number, place: Deferred<string>): void {
  const end = () => {
    running--
    askNext()
  }
  fetchList(dataSources.organisation.ascendants.get, id, { includeSelf: false })
    .done(
      above => place.succeed(above.length > 0 ? buildNavigationNodeAscendantsPath(above) : '(Root)'),
      refused => {
        // Whoever needs it next asks again.
        places.delete(id)
        place.fail(refused)
      },
    )
    .done(end, end)
}
