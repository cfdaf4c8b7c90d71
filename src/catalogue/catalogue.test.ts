import { expect, expectTypeOf, test, vi } from 'vitest'
import { type CatalogueRequest, createCatalogue } from './catalogue.ts'
import { httpGet, since } from './declare.ts'
import { encodeQuery } from './query.ts'
import type { Floor, NavigationNode } from './records.ts'
import type { FrameworkVersion } from './versions.ts'

function recording<V extends FrameworkVersion>(framework: V) {
  const sent: CatalogueRequest[] = []
  const rejectCall = vi.fn()
  const transport = { send: (request: CatalogueRequest) => sent.push(request), rejectCall, getFullAddress: vi.fn() }
  return { catalogue: createCatalogue({ framework, transport }), sent, rejectCall }
}

test('the compiler knows every operation, its arguments and its answer', () => {
  const { catalogue } = recording('2.6')
  const { building, errand, navigationFolder, person, report, workspaceType } = catalogue
  building.floors.get(7, { orderBy: 'name' }, floors => expectTypeOf(floors).toEqualTypeOf<Floor[] | undefined>())
  workspaceType.workspace.add(null, [3, 5])

  // @ts-expect-error a value is given to a list of workspaces
  workspaceType.workspace.add(3, 5)
  // @ts-expect-error the building is missing
  building.floors.get()
  // @ts-expect-error the building is missing before the query
  building.floors.get({ orderBy: 'name' })
  // @ts-expect-error the query comes before the callback
  building.floors.get(7, () => {}, { orderBy: 'name' })
  // @ts-expect-error the type of the errand comes before the query
  errand.newDefault({ orderBy: 'name' })
  // @ts-expect-error the folder's children need the navigation first
  navigationFolder.children.get(9, { orderBy: 'name' })
  // @ts-expect-error a person may be missing in the code that asks
  person.get(undefined)
  // @ts-expect-error no building has rooms
  expect(building.rooms).toBeUndefined()
  // @ts-expect-error a report has a path and no operation
  expect(report.get).toBeUndefined()
  // @ts-expect-error gone since framework 1.17
  expect(navigationFolder.nodes).toBeUndefined()
})

test('an older framework has its own operations and arguments, known to the compiler', () => {
  const { catalogue, sent } = recording('1.7')
  const { building, navigationFolder } = catalogue
  navigationFolder.children.get(9, { orderBy: 'name' })
  navigationFolder.nodes.parent.get(9, undefined, node =>
    expectTypeOf(node).toEqualTypeOf<NavigationNode | undefined>(),
  )
  expect(sent.map(({ path }) => path)).toEqual([
    '/rest/v1/navigationfolder/9/child',
    '/rest/v1/navigationfolder/9/node/parent',
  ])
  // @ts-expect-error since framework 1.34
  expect(building.gModel).toBeUndefined()
  // @ts-expect-error a path begins with "/", also where only some frameworks have it
  since('1.34', { path: 'gmodel', get: httpGet() })
})

test('half an emoji, as a cut text ends with, is written as the sign for an unknown character', () => {
  const { catalogue, sent } = recording('2.6')
  catalogue.component.uid.get('7\ud83d')
  catalogue.building.del('7\ud83d')
  expect(sent.map(({ path }) => path)).toEqual(['/rest/v1/component/uid/7%EF%BF%BD', '/rest/v1/building/7%EF%BF%BD'])
  expect(encodeQuery({ search: 'Ann \ud83d' })).toBe('search=Ann%20%EF%BF%BD')
})

test("a value that travels in the query is written into the caller's record: last, or in its own place", () => {
  const { catalogue } = recording('2.6')
  const query = { orderBy: 'name' }
  catalogue.navigationFolder.children.get(2, 9, query)
  expect(Object.entries(query)).toEqual([
    ['orderBy', 'name'],
    ['navigationId', 2],
  ])
  const reference = { typeId: 3, referenceTypeData: '{}' }
  catalogue.errand.newDefault(7, reference)
  expect(Object.entries(reference)[0]).toEqual(['typeId', 7])
})
