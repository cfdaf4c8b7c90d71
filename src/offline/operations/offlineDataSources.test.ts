import { afterEach, expect, test, vi } from 'vitest'
import { type CatalogueRequest, createCatalogue } from '../../catalogue/catalogue.ts'
import { formOf, type Version, versions } from '../../catalogue/versions.ts'
import { frameworkOf } from '../../core/framework.ts'
import { hooks } from '../../core/hooks.ts'
import { type OfflineDataHandler, routing } from '../routing.ts'
import { createOfflineDataSources, type OfflineDataSources } from './offlineDataSources.ts'
import { operations } from './operations.ts'

let asked: string[]
let records: unknown[]

afterEach(() => {
  delete hooks.offlineDataHandler
  vi.restoreAllMocks()
})

/** The operations of a framework, with a server that answers "server" and a handler that answers "handler". */
function newSources(
  version: Version,
  { isOnline = true, ...more }: { isOnline?: boolean } & Partial<OfflineDataHandler> = {},
) {
  asked = []
  records = []
  const answer = (kind: string) => (CBID: number, args: unknown, onAnswer: (answer: unknown) => void) => {
    asked.push(`${kind} ${CBID}`)
    records.push(args)
    onAnswer('handler')
  }
  hooks.offlineDataHandler = {
    ...({} as OfflineDataHandler),
    getDataByCBID: answer('read'),
    updateDataByCBID: answer('write'),
    ...more,
  }
  const framework = frameworkOf(version)
  const transport = {
    send(request: CatalogueRequest, onSuccess?: (answer: unknown) => void) {
      asked.push(`${request.method} ${request.path}`)
      onSuccess?.('server')
    },
    address: vi.fn((path: string) => asked.push(`address ${path}`)),
    refuse: vi.fn(),
  }
  return createOfflineDataSources({
    framework,
    catalogue: createCatalogue({ framework: version, transport }),
    route: routing(framework, () => isOnline),
  })
}

test('every operation finds the one that it stands in for, in every framework that has it', () => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  for (const version of versions.slice(versions.indexOf('1.35'))) {
    const sources = newSources(version)
    const numbers: number[] = []
    const callAll = (tree: object, node: Record<string, unknown>) => {
      for (const [name, declared] of Object.entries(tree)) {
        const form = formOf(declared, frameworkOf(version)) as { CBID?: number; parameters?: string[] } | undefined
        if (!form) continue
        if (!form.CBID) callAll(form, node[name] as Record<string, unknown>)
        else {
          numbers.push(node[`${name}_CBID`] as number)
          const operation = node[name] as (...args: unknown[]) => void
          operation(...form.parameters!.map(parameter => (parameter === 'qParams' ? {} : 7)))
        }
      }
    }
    callAll(operations, sources as never)
    expect(new Set(numbers).size).toBe(version === '1.35' || version === '1.36' ? 62 : 63)
    expect(asked).toHaveLength(numbers.length)
  }
})

type Ask = (sources: OfflineDataSources) => void
const floor: Ask = ({ floor }) => floor.get(7)
const quality: Ask = ({ surveyInstance }) => surveyInstance.getQualityData(7)
const picture =
  (id: number | string): Ask =>
  ({ galleryImageFile }) =>
    galleryImageFile.get(id)
const floorsOfShift =
  (prefersHandler?: boolean): Ask =>
  ({ cleaningWorkShiftInstance: { cleaningActivities } }) =>
    cleaningActivities.infos.get(7, {}, undefined, undefined, prefersHandler)
const workspace: Ask = sources => sources.workspace.info.get(7, {}, undefined, undefined, true)
const setStatus: Ask = ({ cleaningActivity }) => cleaningActivity.setStatus(7, 2)

test.each<[string, Ask, string]>([
  ['a read', floor, 'handler server server'],
  ['a read that prefers the server', quality, 'server server server'],
  ["a server's picture", picture(12), 'handler server server'],
  ['a picture made here', picture('12_3'), 'handler server handler'],
  ['a read whose caller may choose', floorsOfShift(), 'handler server server'],
  ['a read whose caller wants the server', floorsOfShift(false), 'server server server'],
  ['a read whose caller wants the handler', floorsOfShift(true), 'handler server handler'],
  ['a read whose caller asks for the handler', workspace, 'handler server handler'],
  ['a change that only the handler knows', setStatus, 'handler handler handler'],
])('%s is answered by the %s…', (_, ask, roads) => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  const taken = (['2.3', '2.4', '2.6'] as const).map(version => {
    ask(newSources(version))
    return /^(read|write) /.test(asked[0]!) ? 'handler' : 'server'
  })
  expect(taken.join(' ')).toBe(roads)
  ask(newSources('2.6', { isOnline: false }))
  expect(asked[0]).toMatch(/^(read|write) 1\d\d$/)
})

test('the record holds the query and the ids, and what is absent replaces nothing', () => {
  const { cleaningActivity, floor, surveyInstance, surveyInstanceStatuses } = newSources('2.6', { isOnline: false })
  const query = { orderBy: 'name', floorId: 1, surveyInstanceId: 2 }
  floor.get(7, query)
  floor.get(undefined as never, query)
  surveyInstance.get(7, query)
  cleaningActivity.update({ id: 3 }, null)
  const ids: number[] = []
  surveyInstanceStatuses.eligibleObjects.mapped.get(ids as never)
  expect(records).toEqual([
    { ...query, floorId: 7 },
    query,
    { ...query, surveyInstanceId: 2 },
    { cleaningActivity: { id: 3 } },
    [],
  ])
  expect(records[4]).toBe(ids)
})

test('a change waits behind older ones, and reads bring what the handler knows of them', () => {
  const received = vi.fn((_CBID: number, _args: unknown, answer: unknown) => `${answer} and more`)
  const { cleaningActivity, floor } = newSources('2.6', { hasChanges: () => true, received })
  const onSuccess = vi.fn()
  cleaningActivity.update({ id: 3 }, undefined, onSuccess)
  floor.get(7, undefined, onSuccess as never)
  expect(asked).toEqual(['write 116', 'GET /rest/v1/floor/7'])
  expect(onSuccess.mock.calls).toEqual([['handler'], ['server and more']])
  expect(received).toHaveBeenCalledWith(102, { floorId: 7 }, 'server', expect.any(Number))
})
