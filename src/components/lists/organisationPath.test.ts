/*
 * Replaces the server call for ascendants with one that only records requests, so that the test
 * decides when and how each one ends. The cache and the queue belong to the module and outlive a
 * test, so a further test would need other ids.
 */
import { expect, test, vi } from 'vitest'
import { dataSources } from '../../catalogue/dataSources.ts'
import type { RequestEvents } from '../../catalogue/requestEvents.ts'
import { loadOrganisationPath } from './organisationPath.ts'

type Ascendants = { name: string }[] | undefined
interface PathRequest {
  id: number
  respond(ascendants: Ascendants): void
  fail(): void
}

test('requests each path once, four at a time, and again after a failure', () => {
  const requests: PathRequest[] = []
  vi.spyOn(dataSources.organisation.ascendants, 'get').mockImplementation(((
    id: number,
    _query: unknown,
    onSuccess: (ascendants: Ascendants) => void,
    events: RequestEvents,
  ) => {
    // The callback comes first and the completion second, which frees a place for the next queued
    // request.
    const end = (callback: () => void) => {
      callback()
      events.onComplete?.(undefined)
    }
    requests.push({
      id,
      respond: ascendants => end(() => onSuccess(ascendants)),
      fail: () => end(() => events.onAnyError?.({ status: 500, statusText: '' })),
    })
  }) as never)

  const loadedPaths: string[] = []
  for (const id of [1, 2, 3, 1, 4, 5, 6]) loadOrganisationPath(id).done(path => loadedPaths.push(`${id}: ${path}`))
  expect(requests.map(({ id }) => id)).toEqual([1, 2, 3, 4])

  requests[0]!.respond([{ name: 'Division' }, { name: 'Group' }])
  requests[1]!.respond(undefined)
  requests[2]!.fail()
  expect(loadedPaths).toEqual(['1: Group / Division', '1: Group / Division', '2: (Root)'])
  loadOrganisationPath(3)
  requests[3]!.respond([])
  loadOrganisationPath(1)
  // Three requests ended, so 5 and 6 started. Only the failed 3 is requested again, while 1 comes
  // from the cache.
  expect(requests.map(({ id }) => id)).toEqual([1, 2, 3, 4, 5, 6, 3])
})
