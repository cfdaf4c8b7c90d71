import { afterEach, expect, test, vi } from 'vitest'
import { vorhold } from '../../account/vorhold.ts'
import { settings } from '../../core/settings.ts'

afterEach(() => {
  vi.unstubAllGlobals()
  vorhold.onNotAuthorized()
})

test('requests the user again after a network failure', async () => {
  vorhold.setServerConnection({ vorholdUrl: 'http://own' })
  vorhold.setCurrentTokenId('token')
  const { connectAsUser } = await import('./connectAsUser.ts')
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')))
  await expect(connectAsUser()).rejects.toThrow()
  const { dataManager } = settings.commonMobile.dataSourceTypes
  const user = { userEmail: 'a@b.org', organisationDatasourceUris: { [dataManager]: 'http://data' } }
  vi.stubGlobal('fetch', async () => Response.json(user))
  expect(await connectAsUser()).toMatchObject({ user: 'a@b.org', baseUrl: 'http://data' })
})
