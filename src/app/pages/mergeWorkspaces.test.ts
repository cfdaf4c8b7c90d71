import { expect, test } from 'vitest'
import { mergeWorkspaces } from './mergeWorkspaces.ts'

test.each([
  ['keeps a value that all workspaces share', 'statusName', ['In use', 'In use'], 'In use'],
  ['shows different values as (many), even if later values are equal', 'name', ['A', 'B', 'B'], '(many)'],
  ['treats null as a value', 'typeName', [null, 'Office'], '(many)'],
  ['ignores missing fields', 'typeName', [undefined, 'Office'], 'Office'],
  ['adds up areas', 'netarea', [10.5, 20], 30.5],
  ['counts an unknown area as zero', 'netarea', [null, 20], 20],
  ['returns zero if all areas are unknown', 'grossarea', [null, null], 0],
  ['keeps the unknown area of a single workspace', 'grossarea', [null], null],
])('%s', (_, field, values, merged) => {
  const infos = values.map(value => (value === undefined ? {} : { [field]: value }))
  expect(mergeWorkspaces(infos)).toHaveProperty(field, merged)
})

test('lists the ids of all workspaces in their order', () => {
  const merged = mergeWorkspaces([{ id: 5, typeId: 7 }, { id: 3, typeId: null }, { id: 4 }])
  expect(merged).toMatchObject({ multiType: true, id: '(many)', id_multi: [5, 3, 4], typeId_multi: [7, null] })
  expect(mergeWorkspaces([])).toBeUndefined()
})
