/**
 * Loads the path of an organisation in the tree of organisations, such as "Group / Division". Long lists need a path
 * for each row. Each path is therefore requested only once, and only a few at a time, so that they don't delay the
 * other requests of the page.
 */
import { dataSources } from '../../catalogue/dataSources.ts'
import { fetchList } from '../../catalogue/serverCalls.ts'
import { type Deferred, deferred, type Result } from '../../core/deferred.ts'
import { buildNavigationNodeAscendantsPath } from '../../core/names.ts'

const maxActiveRequests = 4

const paths = new Map<number, Result<string>>()
const queuedRequests: (() => void)[] = []
let activeRequests = 0

export function loadOrganisationPath(organisationId: number): Result<string> {
  const cachedPath = paths.get(organisationId)
  if (cachedPath) return cachedPath
  const path = deferred<string>()
  paths.set(organisationId, path.result)
  queuedRequests.push(() => requestPath(organisationId, path))
  startNextRequest()
  return path.result
}

function startNextRequest(): void {
  if (activeRequests >= maxActiveRequests) return
  const startRequest = queuedRequests.shift()
  if (!startRequest) return
  activeRequests++
  startRequest()
}

function requestPath(organisationId: number, path: Deferred<string>): void {
  const onSuccess = (ascendants: { name: string }[]) => {
    path.succeed(ascendants.length > 0 ? buildNavigationNodeAscendantsPath(ascendants) : '(Root)')
  }
  const onFailure = (failure: unknown) => {
    // Removed from the cache, so that the next row with this organisation requests the path again.
    paths.delete(organisationId)
    path.fail(failure)
  }
  const onEnd = () => {
    activeRequests--
    startNextRequest()
  }
  fetchList(dataSources.organisation.ascendants.get, organisationId, { includeSelf: false })
    .done(onSuccess, onFailure)
    .done(onEnd, onEnd)
}
