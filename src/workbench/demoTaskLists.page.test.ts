/*
 * Tests how the survey list behaves when the network is lost and when a comment comes before its
 * status. A fake offline data handler answers reads from a table and records writes, and `offline`
 * is reset after each test because its state is shared.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { startFakeServer } from '../../test/fakeServer.ts'
import { hooks } from '../core/hooks.ts'
import { offline } from '../offline/offline.ts'
import type { OfflineDataHandler } from '../offline/offlineDataHandler.ts'
import { operationIds } from '../offline/operations/operationIds.ts'
import { survey } from './demoTaskLists.ts'

const updateDataByCBID = vi.fn()

beforeEach(() => {
  const responsesByOperationId: Record<number, unknown> = {
    [operationIds.surveyFloors]: [{ uid: 'f', name: 'Ground floor' }],
    [operationIds.surveyStatuses]: [{ id: 1, name: 'Good' }],
    [operationIds.surveyObjectsOnFloor]: [{ id: 7, name: 'Chair', workspaceName: 'Hall', valueData: null }],
  }
  hooks.offlineDataHandler = {
    ...({} as OfflineDataHandler),
    getDataByCBID: (operationId, _args, onResponse) => onResponse(responsesByOperationId[operationId]),
    updateDataByCBID,
  }
})

afterEach(() => {
  delete hooks.offlineDataHandler
  offline.reset()
  vi.useRealTimers()
})

test('repeats a hanging read if the network is lost, and ignores the late failure of the first one', async () => {
  vi.useFakeTimers()
  const server = startFakeServer()
  const statuses = survey.readStatuses()
  offline.forceOffline()
  // The state of the network is polled every 500 ms, so this triggers exactly one check, which
  // repeats the read offline.
  vi.advanceTimersByTime(500)
  expect(await statuses).toEqual([{ id: 1, name: 'Good' }])
  offline.reset()
  // Status 0 stands for no response. The race is already decided, so this failure must not switch
  // to offline again.
  server.respond('/surveyinstance/1/status', 0)
  expect(offline.isOnline()).toBe(true)
})

test('saves a comment with the status that is chosen later, even if the list was read again', async () => {
  offline.forceOffline()
  const readChair = async () => (await survey.readFloors())[0]!.tasks[0]!
  await survey.save(await readChair(), { comment: 'Wobbles' })
  expect(updateDataByCBID).not.toHaveBeenCalled()
  // Not awaited: the mock never calls back, so the promise stays pending.
  survey.save(await readChair(), { statusId: 2 })
  expect(updateDataByCBID.mock.calls[0]![1]).toMatchObject({ submitData: { statusId: 2, comment: 'Wobbles' } })
})
