import { expect, expectTypeOf, test, vi } from 'vitest'
import { type CatalogueRequest, createOperationCatalogue } from './catalogue.ts'
import { httpGet, since } from './declare.ts'
import { encodeQuery } from './query.ts'
import type { Floor, NavigationNode } from './records.ts'
import type { FrameworkVersion } from './versions.ts'

/** Creates a catalogue that records its requests instead of sending them. */
function createRecordingCatalogue<V extends FrameworkVersion>(framework: V) {
  const requests: CatalogueRequest[] = []
  const transport = {
    send: (request: CatalogueRequest) => requests.push(request),
    rejectCall: vi.fn(),
    getFullUrl: vi.fn(),
  }
  return { catalogue: createOperationCatalogue({ framework, transport }), requests }
}

test('operations have types for their arguments and response', () => {
  const { catalogue } = createRecordingCatalogue('2.6')
  const { building, errand, navigationFolder, person, report, workspaceType } = catalogue
  building.floors.get(7, { orderBy: 'name' }, floors => expectTypeOf(floors).toEqualTypeOf<Floor[] | undefined>())
  workspaceType.workspace.add(null, [3, 5])

  // @ts-expect-error the workspaces must be a list
  workspaceType.workspace.add(3, 5)
  // @ts-expect-error the building's id is missing
  building.floors.get()
  // @ts-expect-error the building's id is missing before the query
  building.floors.get({ orderBy: 'name' })
  // @ts-expect-error the query must come before the callback
  building.floors.get(7, () => {}, { orderBy: 'name' })
  // @ts-expect-error the errand type's id is missing before the query
  errand.newDefault({ orderBy: 'name' })
  // @ts-expect-error the navigation's id is missing before the folder's id
  navigationFolder.children.get(9, { orderBy: 'name' })
  // @ts-expect-error an id can't be undefined
  person.get(undefined)
  // @ts-expect-error there is no such resource
  expect(building.rooms).toBeUndefined()
  // @ts-expect-error this resource has a path, but no operations
  expect(report.get).toBeUndefined()
  // @ts-expect-error removed in framework 1.17
  expect(navigationFolder.nodes).toBeUndefined()
})

test('the catalogue of an older framework has the operations and types of that version', () => {
  const { catalogue, requests } = createRecordingCatalogue('1.7')
  const { building, navigationFolder } = catalogue
  navigationFolder.children.get(9, { orderBy: 'name' })
  navigationFolder.nodes.parent.get(9, undefined, node =>
    expectTypeOf(node).toEqualTypeOf<NavigationNode | undefined>(),
  )
  expect(requests.map(({ path }) => path)).toEqual([
    '/rest/v1/navigationfolder/9/child',
    '/rest/v1/navigationfolder/9/node/parent',
  ])
  // @ts-expect-error added in framework 1.34
  expect(building.gModel).toBeUndefined()
  // @ts-expect-error a path must begin with "/", also in a versioned declaration
  since('1.34', { path: 'gmodel', get: httpGet() })
})

test('replaces half of an emoji, where a text was cut off, by the replacement character', () => {
  const { catalogue, requests } = createRecordingCatalogue('2.6')
  catalogue.component.uid.get('7\ud83d')
  catalogue.building.del('7\ud83d')
  expect(requests.map(({ path }) => path)).toEqual([
    '/rest/v1/component/uid/7%EF%BF%BD',
    '/rest/v1/building/7%EF%BF%BD',
  ])
  expect(encodeQuery({ search: 'Ann \ud83d' })).toBe('search=Ann%20%EF%BF%BD')
})

test("adds query parameters to the caller's query: at the end, or where the query already has them", () => {
  const { catalogue } = createRecordingCatalogue('2.6')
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
