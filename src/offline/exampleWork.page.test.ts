import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { fakeServer } from '../../test/fakeServer.ts'
import { hooks } from '../core/hooks.ts'
import { survey } from './exampleWork.ts'
import { offline } from './offline.ts'
import type { OfflineDataHandler } from './routing.ts'

const updateDataByCBID = vi.fn()

beforeEach(() => {
  const kept: Record<number, unknown> = {
    132: [{ uid: 'f', name: 'Ground floor' }],
    150: [{ id: 1, name: 'Good' }],
    155: [{ id: 7, name: 'Chair', workspaceName: 'Hall', valueData: null }],
  }
  hooks.offlineDataHandler = {
    ...({} as OfflineDataHandler),
    getDataByCBID: (CBID, _args, onAnswer) => onAnswer(kept[CBID]),
    updateDataByCBID,
  }
})

afterEach(() => {
  delete hooks.offlineDataHandler
  offline.reset()
  vi.useRealTimers()
})

test('a request that hangs is answered by the device, and its late failure says nothing of the network', async () => {
  vi.useFakeTimers()
  const server = fakeServer()
  const statuses = survey.statuses()
  offline.forceOffline()
  vi.advanceTimersByTime(500)
  expect(await statuses).toEqual([{ id: 1, name: 'Good' }])
  offline.reset()
  server.answer('/surveyinstance/1/status', 0)
  expect(offline.isOnline()).toBe(true)
})

test('a comment without a status waits for one, also when the list is read again', async () => {
  offline.forceOffline()
  const readChair = async () => (await survey.floors())[0]!.tasks[0]!
  await survey.save(await readChair(), { comment: 'Wobbles' })
  expect(updateDataByCBID).not.toHaveBeenCalled()
  survey.save(await readChair(), { statusId: 2 })
  expect(updateDataByCBID.mock.calls[0]![1]).toMatchObject({ submitData: { statusId: 2, comment: 'Wobbles' } })
})
