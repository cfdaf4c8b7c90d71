import { expect, test } from 'vitest'
import { mergeWorkspaces } from './mergeWorkspaces.ts'

test.each([
  ['a value that all share stays', 'statusName', ['In use', 'In use'], 'In use'],
  ['values that differ are many, whatever comes after', 'name', ['A', 'B', 'B'], '(many)'],
  ['null is a value', 'typeName', [null, 'Office'], '(many)'],
  ['an absent value is none', 'typeName', [undefined, 'Office'], 'Office'],
  ['areas are summed', 'netarea', [10.5, 20], 30.5],
  ['an unknown area counts as zero beside others', 'netarea', [null, 20], 20],
  ['unknown areas give zero', 'grossarea', [null, null], 0],
  ['a single unknown area stays unknown', 'grossarea', [null], null],
])('%s', (_, field, values, merged) => {
  const infos = values.map(value => (value === undefined ? {} : { [field]: value }))
  expect(mergeWorkspaces(infos)).toHaveProperty(field, merged)
})

test('the ids of every workspace are kept in their order', () => {
  const merged = mergeWorkspaces([{ id: 5, typeId: 7 }, { id: 3, typeId: null }, { id: 4 }])
  expect(merged).toMatchObject({ multiType: true, id: '(many)', id_multi: [5, 3, 4], typeId_multi: [7, null] })
  expect(mergeWorkspaces([])).toBeUndefined()
})
