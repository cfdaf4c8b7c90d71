import { afterEach, expect, test, vi } from 'vitest'
import { type CatalogueRequest, createOperationCatalogue } from '../../catalogue/catalogue.ts'
import { type FrameworkVersion, frameworkVersions, resolveForVersion } from '../../catalogue/versions.ts'
import { frameworkOf } from '../../core/framework.ts'
import { hooks } from '../../core/hooks.ts'
import type { OfflineDataHandler } from '../offlineDataHandler.ts'
import { createRouter } from '../routing.ts'
import { queryParameter } from './declare.ts'
import { createOfflineDataSources, type OfflineDataSources } from './offlineDataSources.ts'
import { operations } from './operations.ts'

/** The calls that reached the server or the handler, and the arguments that the handler got. */
let calls: string[]
let offlineHandlerArgs: unknown[]

afterEach(() => {
  delete hooks.offlineDataHandler
  vi.restoreAllMocks()
})

/**
 * Creates the operations of a framework version. The server always responds with "server", the handler with "handler".
 */
function createSources(
  version: FrameworkVersion,
  { isOnline = true, ...handlerFunctions }: { isOnline?: boolean } & Partial<OfflineDataHandler> = {},
) {
  calls = []
  offlineHandlerArgs = []
  const respond = (kind: string) => (operationId: number, args: unknown, onResponse: (response: unknown) => void) => {
    calls.push(`${kind} ${operationId}`)
    offlineHandlerArgs.push(args)
    onResponse('handler')
  }
  hooks.offlineDataHandler = {
    ...({} as OfflineDataHandler),
    getDataByCBID: respond('read'),
    updateDataByCBID: respond('write'),
    ...handlerFunctions,
  }
  const framework = frameworkOf(version)
  const transport = {
    send(request: CatalogueRequest, onSuccess?: (response: unknown) => void) {
      calls.push(`${request.method} ${request.path}`)
      onSuccess?.('server')
    },
    getFullUrl: vi.fn((path: string) => calls.push(`URL of ${path}`)),
    rejectCall: vi.fn(),
  }
  return createOfflineDataSources({
    framework,
    catalogue: createOperationCatalogue({ framework: version, transport }),
    route: createRouter(framework, () => isOnline),
  })
}

test('every operation exists in the catalogue or the handler, in every framework version that has it', () => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  for (const version of frameworkVersions.slice(frameworkVersions.indexOf('1.35'))) {
    const sources = createSources(version)
    const calledOperationIds: number[] = []
    const callAll = (tree: object, node: Record<string, unknown>) => {
      for (const [name, declared] of Object.entries(tree)) {
        const declaration = resolveForVersion(declared, frameworkOf(version)) as
          | { id?: number; parameters?: string[] }
          | undefined
        if (!declaration) continue
        if (!declaration.id) callAll(declaration, node[name] as Record<string, unknown>)
        else {
          calledOperationIds.push(node[`${name}_CBID`] as number)
          const operation = node[name] as (...args: unknown[]) => void
          operation(...declaration.parameters!.map(parameter => (parameter === queryParameter ? {} : 7)))
        }
      }
    }
    callAll(operations, sources as never)
    expect(new Set(calledOperationIds).size).toBe(version === '1.35' || version === '1.36' ? 62 : 63)
    expect(calls).toHaveLength(calledOperationIds.length)
  }
})

type Call = (sources: OfflineDataSources) => void
const readFloor: Call = ({ floor }) => floor.get(7)
const readQuality: Call = ({ surveyInstance }) => surveyInstance.getQualityData(7)
const readPicture =
  (id: number | string): Call =>
  ({ galleryImageFile }) =>
    galleryImageFile.get(id)
const readActivities =
  (prefersHandler?: boolean): Call =>
  ({ cleaningWorkShiftInstance: { cleaningActivities } }) =>
    cleaningActivities.infos.get(7, {}, undefined, undefined, prefersHandler)
const readWorkspace: Call = sources => sources.workspace.info.get(7, {}, undefined, undefined, true)
const setStatus: Call = ({ cleaningActivity }) => cleaningActivity.setStatus(7, 2)

test.each<[name: string, call: Call, responders: string]>([
  ['a read', readFloor, 'handler server server'],
  ['a read that prefers the server', readQuality, 'server server server'],
  ['a picture of the server', readPicture(12), 'handler server server'],
  ['a new picture of this device', readPicture('12_3'), 'handler server handler'],
  ['a read whose caller could choose', readActivities(), 'handler server server'],
  ['a read whose caller chooses the server', readActivities(false), 'server server server'],
  ['a read whose caller chooses the handler', readActivities(true), 'handler server handler'],
  ['a read whose caller requests the handler', readWorkspace, 'handler server handler'],
  ['a write that always uses the handler', setStatus, 'handler handler handler'],
])('%s gets its response from the server or the handler, depending on the framework', (_name, call, responders) => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  const actualResponders = (['2.3', '2.4', '2.6'] as const).map(version => {
    call(createSources(version))
    return /^(read|write) /.test(calls[0]!) ? 'handler' : 'server'
  })
  expect(actualResponders.join(' ')).toBe(responders)
  call(createSources('2.6', { isOnline: false }))
  expect(calls[0]).toMatch(/^(read|write) 1\d\d$/)
})

test('merges the query and the ids into one record for the handler, and ignores undefined values', () => {
  const { cleaningActivity, floor, surveyInstance, surveyInstanceStatuses } = createSources('2.6', { isOnline: false })
  const query = { orderBy: 'name', floorId: 1, surveyInstanceId: 2 }
  floor.get(7, query)
  floor.get(undefined as never, query)
  surveyInstance.get(7, query)
  cleaningActivity.update({ id: 3 }, null)
  const ids: number[] = []
  surveyInstanceStatuses.eligibleObjects.mapped.get(ids as never)
  expect(offlineHandlerArgs).toEqual([
    { ...query, floorId: 7 },
    query,
    { ...query, surveyInstanceId: 2 },
    { cleaningActivity: { id: 3 } },
    [],
  ])
  expect(offlineHandlerArgs[4]).toBe(ids)
})

test('passes writes to the handler while older changes wait there, and lets the handler change the responses to reads', () => {
  const received = vi.fn((_operationId: number, _args: unknown, response: unknown) => `${response} and more`)
  const { cleaningActivity, floor } = createSources('2.6', { hasChanges: () => true, received })
  const onSuccess = vi.fn()
  cleaningActivity.update({ id: 3 }, undefined, onSuccess)
  floor.get(7, undefined, onSuccess as never)
  expect(calls).toEqual(['write 116', 'GET /rest/v1/floor/7'])
  expect(onSuccess.mock.calls).toEqual([['handler'], ['server and more']])
  expect(received).toHaveBeenCalledWith(102, { floorId: 7 }, 'server', expect.any(Number))
})
