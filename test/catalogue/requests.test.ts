/**
 * Calls the catalogue's operations in every framework version, and compares the requests with the expected ones. Also
 * fails if an operation has no expected request.
 */
import { describe, expect, test } from 'vitest'
import { type CatalogueRequest, createOperationCatalogue } from '../../src/catalogue/catalogue.ts'
import { encodeQuery } from '../../src/catalogue/query.ts'
import { type FrameworkVersion, frameworkVersions } from '../../src/catalogue/versions.ts'
import { type Row, rows, versionsOf } from './rows.ts'

type OperationFunction = (...args: unknown[]) => unknown
const onSuccess = () => {}
const events = {}

/** Creates a catalogue. Returns its functions by name, and a function that calls the operation of a row. */
function createTestCatalogue(version: FrameworkVersion) {
  let result: unknown
  const catalogue = createOperationCatalogue({
    framework: version,
    transport: {
      send(request, ...callbacks) {
        const hasCallbacks = callbacks[0] === onSuccess && callbacks[1] === events
        const hasNoCallbacks = callbacks.every(callback => !callback)
        result = { ...toRowFields(request), ...(hasCallbacks ? {} : { noCallbacks: hasNoCallbacks }) }
      },
      rejectCall: () => {
        result = { sends: 'nothing' }
      },
      getFullUrl: (path, callback) => callback(path),
    },
  })
  const operations = new Map<string, OperationFunction>()
  collectOperations(catalogue, '', operations)

  /** Calls the row's operation. Returns the result with the same fields as the expected result in the row. */
  function callOperation(row: Row): unknown {
    const operation = operations.get(row.op)
    if (!operation) return 'missing'
    const args = row.args.map(parseArgument)
    result = undefined
    const onUrl = (fullUrl: string) => {
      result = { fullUrl }
    }
    if (row.uri !== undefined) return { uri: operation(...args) }
    if (row.fullUrl !== undefined) operation(...args, onUrl)
    else operation(...args, onSuccess, events)
    return result
  }

  return { operations, callOperation }
}

function collectOperations(node: object, parentName: string, operations: Map<string, OperationFunction>) {
  for (const [name, member] of Object.entries(node)) {
    if (typeof member === 'function') operations.set(parentName + name, member)
    else collectOperations(member, `${parentName}${name}.`, operations)
  }
}

/** Converts a request to the fields of a row. Fields with default values are undefined. */
function toRowFields({ method, path, query, body, responseFormat, server }: CatalogueRequest) {
  const encodedQuery = encodeQuery(query ?? {})
  return {
    method,
    path: encodedQuery ? `${path}?${encodedQuery}` : path,
    body: toRowBody(body),
    responseFormat: responseFormat === 'json' ? undefined : responseFormat,
    server: server === 'vorhold' ? server : undefined,
  }
}

function toRowBody(body: unknown): unknown {
  if (body instanceof FormData) return { $form: Object.fromEntries(body) }
  if (body instanceof URLSearchParams) return { $encoded: String(body) }
  return body
}

/** Converts an argument from a row's JSON. */
function parseArgument(argument: unknown): unknown {
  const { $absent, $form } = (argument ?? {}) as { $absent?: true; $form?: Record<string, string> }
  if ($absent) return undefined
  if (!$form) return structuredClone(argument)
  const form = new FormData()
  for (const [name, value] of Object.entries($form)) form.set(name, value)
  return form
}

function getExpectedResult({ op, args, since, until, ...expectedResult }: Row) {
  return expectedResult
}

describe.each(frameworkVersions)('framework %s', version => {
  const rowsOfVersion = rows.filter(row => versionsOf(row).includes(version))
  const { operations, callOperation } = createTestCatalogue(version)

  test('sends the expected requests', () => {
    const failingRows = rowsOfVersion.filter(row => {
      try {
        expect(callOperation(row)).toEqual(getExpectedResult(row))
        return false
      } catch {
        return true
      }
    })
    expect(failingRows.map(row => ({ row, result: callOperation(row) }))).toEqual([])
  })

  test('has an expected request for every operation', () => {
    const expectedOperations = new Set(rowsOfVersion.map(row => row.op))
    expect([...operations.keys()].filter(name => !expectedOperations.has(name))).toEqual([])
  })
})
