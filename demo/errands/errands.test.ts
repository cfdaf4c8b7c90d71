/*
 * Runs the errand routes without a server: requests go through `callRoute`, straight to the
 * handler with the given key. The tests share one set of routes over a small generated
 * organisation, and the data is reset before each test. Small helpers build the requests for
 * fields, values and flows, and `entityErrorOf` turns an expected rejection into an object to
 * compare. Most tests rely on two errands from the initial data: 17, a repair with values, and 18,
 * a repair with none.
 */
import { beforeEach, expect, test } from 'vitest'
import { createStore } from '../dataManager/store.ts'
import { callRoute } from '../http/callRoute.ts'
import type { HttpError } from '../http/responses.ts'
import { generateOrganisation } from '../organisation/organisation.ts'
import { errandRoutes } from './errandRoutes.ts'

const { routes, reset } = errandRoutes(createStore(generateOrganisation('small')))
// Needed because tests change the shared data. One moves errand 18 to phase 2, and another changes
// the topic of errand 17, on which the first expectation about its fields depends.
beforeEach(reset)

/**
 * Has to equal the path in `errandRoutes.ts` character by character, including the pattern,
 * because it is part of a key in `routes`.
 */
const valuePath = '/rest/v1/errand/:id/valuetype/:valueTypeId(^\\d+$)/value'
const flowsRoute = 'GET /rest/v1/errandtypephasetype/:id/errandtypephasetypeflow/info'

function getFields(valueTypeIds: number[]) {
  const idParameters = valueTypeIds.map(id => `withinValueTypeIds[]=${id}`).join('&')
  // The id in the path is that of the errand type. The errand is the one in the query, 17.
  return callRoute<object[]>(routes, 'POST /rest/v1/errandtype/:id/errandtypevisiblevaluetypeofphasetype/datainfo', {
    params: { id: 1 },
    query: `errandId=17&phaseTypeId=1&${idParameters}`,
  })
}

/**
 * Sends no id of a value, so the server finds the value by errand and field.
 */
function updateValue(errandId: number, valueTypeId: number, value: string, searchableValue = value) {
  const params = { id: errandId, valueTypeId }
  return callRoute(routes, `PUT ${valuePath}`, { params, body: { value, searchableValue } })
}

function createValue(errandId: number, valueTypeId: number, value: string | number, searchableValue = value) {
  const params = { id: errandId, valueTypeId }
  return callRoute(routes, `POST ${valuePath}/newdefault`, { params, body: { value, searchableValue } })
}

function executeFlow(errandId: number, flowId: number, query = '') {
  const route = 'POST /rest/v1/errand/:id/errandtypephasetypeflow/:flowId(^\\d+$)/execute'
  return callRoute(routes, route, { params: { id: errandId, flowId }, query })
}

/** Returns the fields with which the server explains why it rejects a request. */
function entityErrorOf(sendRequest: () => unknown): object | undefined {
  try {
    sendRequest()
  } catch (error) {
    // An error of another kind has no `entityError`, so the result is undefined and the caller's
    // comparison fails.
    return (error as HttpError).entityError
  }
  // Stands outside the `try` block. Inside, the `catch` would swallow it, and an unexpected
  // success would look like an error without details.
  throw new Error('The request has succeeded.')
}

test('hides fields and changes choices depending on other values', () => {
  // Errand 17 starts with the topic "1", lighting, so both dependent fields are visible and there
  // are three parts for lamps.
  expect(getFields([13, 14, 15])).toMatchObject([{ isValid: true }, { isValid: true }, { outputValue: { length: 3 } }])
  updateValue(17, 12, '3', 'Furniture')
  expect(getFields([13, 14, 15])).toMatchObject([
    { isValid: false },
    { isValid: false },
    { outputValue: ['Chair', 'Desk', 'Cupboard'] },
  ])
})

test('sends only the English texts to frameworks that cannot read texts in two languages', () => {
  const oldFramework = { referer: 'http://localhost/workbench.html?framework=2.3' }
  const getFlows = (headers = {}) => callRoute<object[]>(routes, flowsRoute, { params: { id: 1 }, headers })
  expect(getFlows()[0]).toMatchObject({ label: '{"en":"Start work","sv":"Börja arbeta"}' })
  expect(getFlows(oldFramework)[0]).toMatchObject({ label: 'Start work' })

  const tableRoute = 'GET /rest/v1/errand/:id/valuetype/:valueTypeId(^\\d+$)/errandarticletable/datainfo'
  const { summary } = callRoute<{ summary: string }>(routes, tableRoute, { params: { id: 17 }, headers: oldFramework })
  // `summary` is itself JSON inside a string, so this shows that the translation also reaches
  // texts that are nested in this way.
  expect(JSON.parse(summary)[0]).toMatchObject({ label: 'Sum' })
})

test('moves an errand to the next phase only if all required fields have values', () => {
  const missingValue = { errorType: 'MISSING_REQUIRED_VARIABLE_VALUE' }
  // Field 10 is reported before field 12 because it comes first in the phase. These two are the
  // only required fields of phase 1, so the flow succeeds once both have values.
  expect(entityErrorOf(() => executeFlow(18, 101))).toEqual({ ...missingValue, referenceId: 10 })
  createValue(18, 10, 'Door')
  expect(entityErrorOf(() => executeFlow(18, 101))).toEqual({ ...missingValue, referenceId: 12 })
  createValue(18, 12, 2, 'Heating')
  executeFlow(18, 101)
  expect(callRoute(routes, 'GET /rest/v1/errand/:id', { params: { id: 18 } })).toMatchObject({ currentPhaseTypeId: 2 })
})

test('asks for a confirmation before it sends a reminder', () => {
  // A parameter that is present but empty doesn't count as a confirmation. Flow 103 has the type
  // "SCRIPT", which checks no required fields, so only the question can stop it.
  expect(entityErrorOf(() => executeFlow(17, 103, 'forceExecute='))).toMatchObject({ errorType: 'UNCONFIRMED' })
  expect(executeFlow(17, 103, 'forceExecute=true')).toBe(true)
})

test('rejects a title with a question mark', () => {
  const error = entityErrorOf(() => updateValue(17, 10, 'Why?'))
  expect(error).toEqual({ errorType: 'ILLEGAL_STATE', referenceId: 'onSave' })
})

test('stores the values that come with a new error report', () => {
  const referenceTypeData = JSON.stringify({ TITLE: { value: 'The lamp', searchableValue: 'The lamp' } })
  // The JSON has to be encoded, since it is one parameter among others in the query.
  const query = `referenceTypeData=${encodeURIComponent(referenceTypeData)}&typeId=4`
  const errand = callRoute<{ id: number }>(routes, 'POST /rest/v1/errand/:id/errand/newdefault', {
    params: { id: 17 },
    query,
  })
  // Field 60 is the one with the reference type "TITLE" in the first phase of type 4, which is why
  // the title ends up there.
  const value = callRoute(routes, `GET ${valuePath}`, { params: { id: errand.id, valueTypeId: 60 } })
  expect(value).toMatchObject({ value: 'The lamp' })
})
