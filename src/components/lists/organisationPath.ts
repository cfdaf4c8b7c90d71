/**
 * Loads the path of an organisation in the tree of organisations, such as "Group / Division". Long lists need a path
 * for each row. Therefore, each path is requested only once, and only a few requests run at the same time, so that they
 * don't delay other requests of the page.
 */
import { dataSources } from '../../catalogue/dataSources.ts'
import { fetchList } from '../../catalogue/serverCalls.ts'
import { type Deferred, deferred, type Result } from '../../core/deferred.ts'
import { buildNavigationNodeAscendantsPath } from '../../core/names.ts'

const maxActiveRequests = 4

/** The paths that were requested, by the ids of the organisations. */
const cachedPaths = new Map<number, Result<string>>()
const queuedRequests: (() => void)[] = []
let activeRequests = 0

export function loadOrganisationPath(organisationId: number): Result<string> {
  const cachedPath = cachedPaths.get(organisationId)
  if (cachedPath) return cachedPath
  const pendingPath = deferred<string>()
  cachedPaths.set(organisationId, pendingPath.result)
  queuedRequests.push(() => requestPath(organisationId, pendingPath))
  startNextRequest()
  return pendingPath.result
}

function startNextRequest(): void {
  if (activeRequests >= maxActiveRequests) return
  const startRequest = queuedRequests.shift()
  if (!startRequest) return
  activeRequests++
  startRequest()
}

function requestPath(organisationId: number, pendingPath: Deferred<string>): void {
  const onSuccess = (ascendants: { name: string }[]) => {
    const isRoot = ascendants.length === 0
    pendingPath.succeed(isRoot ? '(Root)' : buildNavigationNodeAscendantsPath(ascendants))
  }
  const onFailure = (failure: unknown) => {
    // Without this, later rows with the same organisation would get the failed result from the cache.
    cachedPaths.delete(organisationId)
    pendingPath.fail(failure)
  }
  const onEnd = () => {
    activeRequests--
    startNextRequest()
  }
  fetchList(dataSources.organisation.ascendants.get, organisationId, { includeSelf: false })
    .done(onSuccess, onFailure)
    .done(onEnd, onEnd)
}
