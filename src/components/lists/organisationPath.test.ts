import { expect, test, vi } from 'vitest'
import { dataSources } from '../../catalogue/dataSources.ts'
import type { RequestEvents } from '../../catalogue/requestEvents.ts'
import { loadOrganisationPath } from './organisationPath.ts'

type Ascendants = { name: string }[] | undefined
interface Asked {
  id: number
  answer(ascendants: Ascendants): void
  fail(): void
}

test('each organisation is asked for once, four at a time, and again after a failure', () => {
  const asked: Asked[] = []
  vi.spyOn(dataSources.organisation.ascendants, 'get').mockImplementation(((
    id: number,
    _query: unknown,
    onSuccess: (ascendants: Ascendants) => void,
    events: RequestEvents,
  ) => {
    const end = (callback: () => void) => {
      callback()
      events.onComplete?.(undefined)
    }
    asked.push({
      id,
      answer: ascendants => end(() => onSuccess(ascendants)),
      fail: () => end(() => events.onAnyError?.({ status: 500, statusText: '' })),
    })
  }) as never)

  const shown: string[] = []
  for (const id of [1, 2, 3, 1, 4, 5, 6]) loadOrganisationPath(id).done(place => shown.push(`${id}: ${place}`))
  expect(asked.map(({ id }) => id)).toEqual([1, 2, 3, 4])

  asked[0]!.answer([{ name: 'Division' }, { name: 'Group' }])
  asked[1]!.answer(undefined)
  asked[2]!.fail()
  expect(shown).toEqual(['1: Group / Division', '1: Group / Division', '2: (Root)'])
  loadOrganisationPath(3)
  asked[3]!.answer([])
  loadOrganisationPath(1)
  expect(asked.map(({ id }) => id)).toEqual([1, 2, 3, 4, 5, 6, 3])
})
