/** Runs the expected requests through the catalogue of every framework version, and finds operations without a row. */
import { describe, expect, test } from 'vitest'
import { type CatalogueRequest, createCatalogue } from '../../src/catalogue/catalogue.ts'
import { encodeQuery } from '../../src/catalogue/query.ts'
import { type FrameworkVersion, frameworkVersions } from '../../src/catalogue/versions.ts'
import { type Row, rows, versionsOf } from './rows.ts'

type Call = (...args: unknown[]) => unknown
const onSuccess = () => {}
const events = {}

/** The operations of a catalogue by their names, and what each call comes to. */
function recorded(version: FrameworkVersion) {
  let outcome: unknown
  const catalogue = createCatalogue({
    framework: version,
    transport: {
      send(request, ...callbacks) {
        const heard = callbacks[0] === onSuccess && callbacks[1] === events
        outcome = { ...written(request), ...(heard ? {} : { noCallbacks: callbacks.every(given => !given) }) }
      },
      rejectCall: () => {
        outcome = { sends: 'nothing' }
      },
      getFullAddress: (path, callback) => callback(path),
    },
  })
  const operations = new Map<string, Call>()
  collect(catalogue, '', operations)

  return {
    operations,
    outcomeOf(row: Row) {
      outcome = undefined
      const args = row.args.map(given)
      const operation = operations.get(row.op)
      if (!operation) return 'missing'
      if (row.uri !== undefined) return { uri: operation(...args) }
      if (row.address !== undefined) operation(...args, (address: string) => (outcome = { address }))
      else operation(...args, onSuccess, events)
      return outcome
    },
  }
}

function collect(node: object, prefix: string, operations: Map<string, Call>) {
  for (const [name, member] of Object.entries(node)) {
    if (typeof member === 'function') operations.set(prefix + name, member)
    else collect(member, `${prefix}${name}.`, operations)
  }
}

/** A request in the words of the rows, which leave out what is usual. */
function written({ method, path, query, body, responseFormat, server }: CatalogueRequest) {
  const search = encodeQuery(query ?? {})
  const answers = { json: undefined, text: 'text', bytes: 'blob', dataUrl: 'base64' }
  return {
    method,
    path: search ? `${path}?${search}` : path,
    body: body instanceof FormData ? { $form: Object.fromEntries(body) } : encoded(body),
    answer: answers[responseFormat],
    server: server === 'vorhold' ? server : undefined,
  }
}

const encoded = (body: unknown) => (body instanceof URLSearchParams ? { $encoded: String(body) } : body)

function given(argument: unknown): unknown {
  const { $absent, $form } = (argument ?? {}) as { $absent?: true; $form?: Record<string, string> }
  if ($absent) return undefined
  if (!$form) return structuredClone(argument)
  const form = new FormData()
  for (const [name, value] of Object.entries($form)) form.set(name, value)
  return form
}

const expectationOf = ({ op, args, since, until, ...expected }: Row) => expected

describe.each(frameworkVersions)('framework %s', version => {
  const expected = rows.filter(row => versionsOf(row).includes(version))
  const { operations, outcomeOf } = recorded(version)

  test('sends what is expected', () => {
    const wrong = expected.filter(row => {
      try {
        expect(outcomeOf(row)).toEqual(expectationOf(row))
        return false
      } catch {
        return true
      }
    })
    expect(wrong.map(row => ({ row, outcome: outcomeOf(row) }))).toEqual([])
  })

  test('has no operation without a row', () => {
    const withRow = new Set(expected.map(row => row.op))
    expect([...operations.keys()].filter(name => !withRow.has(name))).toEqual([])
  })
})
