import { beforeEach, expect, test } from 'vitest'
import { newStore } from '../dataManager/store.ts'
import type { Call, Route } from '../http/call.ts'
import { describeOrganisation } from '../organisation/describe.ts'
import { errandRoutes } from './errandRoutes.ts'

const { routes, reset } = errandRoutes(newStore(describeOrganisation('small')))
beforeEach(reset)

interface Asked {
  params?: Record<string, string | number>
  query?: string
  body?: unknown
  headers?: Record<string, string>
}

function ask(route: string, { params = {}, query = '', body, headers = {} }: Asked = {}) {
  const name = Object.keys(routes).find(name => name.replaceAll('(^\\d+$)', '') === route)!
  const texts = Object.fromEntries(Object.entries(params).map(([key, value]) => [key, String(value)]))
  const call = { params: texts, path: route, headers, bytes: Buffer.from(body ? JSON.stringify(body) : '') }
  return (routes[name] as Route)({ ...call, query: new URLSearchParams(query) } as unknown as Call)
}

const value = '/rest/v1/errand/:id/valuetype/:valueTypeId/value'
const fieldsOf = (ids: number[]) =>
  ask('POST /rest/v1/errandtype/:id/errandtypevisiblevaluetypeofphasetype/datainfo', {
    params: { id: 1 },
    query: `errandId=17&phaseTypeId=1&${ids.map(id => `withinValueTypeIds[]=${id}`).join('&')}`,
  }) as { isValid: boolean; outputValue: string[] }[]
const execute = (flowId: number, query = 'forceExecute=', id = 17) =>
  ask('POST /rest/v1/errand/:id/errandtypephasetypeflow/:flowId/execute', { params: { id, flowId }, query })
const refusalOf = (action: () => unknown) => {
  try {
    return action()
  } catch (refusal) {
    return (refusal as { badEntity: object }).badEntity
  }
}

test('fields follow what is stored in others', () => {
  expect(fieldsOf([13, 14, 15])).toMatchObject([{ isValid: true }, { isValid: true }, { outputValue: { length: 3 } }])
  ask(`PUT ${value}`, { params: { id: 17, valueTypeId: 12 }, body: { value: '3', searchableValue: 'Furniture' } })
  expect(fieldsOf([13, 14, 15])).toMatchObject([
    { isValid: false },
    { isValid: false },
    { outputValue: ['Chair', 'Desk', 'Cupboard'] },
  ])
})

test('a framework that reads no texts in several languages gets the English ones', () => {
  const labels = (headers = {}) =>
    ask('GET /rest/v1/errandtypephasetype/:id/errandtypephasetypeflow/info', { params: { id: 1 }, headers }) as object[]
  expect(labels()[0]).toMatchObject({ label: '{"en":"Start work","sv":"Börja arbeta"}' })
  const headers = { referer: 'http://localhost/workbench.html?framework=2.3' }
  expect(labels(headers)[0]).toMatchObject({ label: 'Start work' })
  const table = ask('GET /rest/v1/errand/:id/valuetype/:valueTypeId/errandarticletable/datainfo', {
    params: { id: 17 },
    headers,
  }) as { summary: string }
  expect(JSON.parse(table.summary)[0]).toMatchObject({ label: 'Sum' })
})

test('an errand moves on when its required fields are filled', () => {
  const phase = () => ask('GET /rest/v1/errand/:id', { params: { id: 18 } }) as { currentPhaseTypeId: number }
  const missing = { errorType: 'MISSING_REQUIRED_VARIABLE_VALUE' }
  expect(refusalOf(() => execute(101, '', 18))).toEqual({ ...missing, referenceId: 10 })
  ask(`POST ${value}/newdefault`, {
    params: { id: 18, valueTypeId: 10 },
    body: { value: 'Door', searchableValue: 'Door' },
  })
  expect(refusalOf(() => execute(101, '', 18))).toEqual({ ...missing, referenceId: 12 })
  ask(`POST ${value}/newdefault`, {
    params: { id: 18, valueTypeId: 12 },
    body: { value: 2, searchableValue: 'Heating' },
  })
  execute(101, '', 18)
  expect(phase()).toMatchObject({ currentPhaseTypeId: 2 })
})

test('a reminder asks first, and a rule refuses a text', () => {
  expect(refusalOf(() => execute(103))).toMatchObject({ errorType: 'UNCONFIRMED' })
  expect(execute(103, 'forceExecute=true')).toBe(true)
  const refused = { params: { id: 17, valueTypeId: 10 }, body: { value: 'Why?' } }
  expect(refusalOf(() => ask(`PUT ${value}`, refused))).toEqual({ errorType: 'ILLEGAL_STATE', referenceId: 'onSave' })
})

test('an error report keeps the values that it was made with', () => {
  const data = { TITLE: { value: 'The lamp', searchableValue: 'The lamp' } }
  const query = `referenceTypeData=${encodeURIComponent(JSON.stringify(data))}&typeId=4`
  const { id } = ask('POST /rest/v1/errand/:id/errand/newdefault', { params: { id: 17 }, query }) as { id: number }
  expect(ask(`GET ${value}`, { params: { id, valueTypeId: 60 } })).toMatchObject({ value: 'The lamp' })
})
