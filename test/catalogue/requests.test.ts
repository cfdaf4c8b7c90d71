/**
 * Runs the expected requests (`expected/*.json`) through the catalogue of every framework version, and finds operations
 * that no row expects, as well as rows whose operation is missing. A row holds from `since` until `until`.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { describe, expect, test } from 'vitest'
import { type CatalogueRequest, createCatalogue } from '../../src/catalogue/catalogue.ts'
import { encodeQuery } from '../../src/catalogue/query.ts'
import { type Version, versions } from '../../src/catalogue/versions.ts'
import { compareVersions } from '../../src/core/framework.ts'

interface Row {
  op: string
  args: unknown[]
  since?: string
  until?: string
  /** A path builder answers this. */
  uri?: string
  /** An address is handed over: this behind the server's base. */
  address?: string
  sends?: 'nothing'
  method?: string
  path?: string
  body?: unknown
  answer?: string
  server?: string
  noCallbacks?: boolean
}

const folder = new URL('expected/', import.meta.url)
const rows = readdirSync(folder).flatMap(file => JSON.parse(readFileSync(new URL(file, folder), 'utf8')) as Row[])

const holdsIn = (version: string) => (row: Row) =>
  compareVersions(version, row.since ?? version) >= 0 && compareVersions(version, row.until ?? version) <= 0

type Call = (...args: unknown[]) => unknown
const onSuccess = () => {}
const events = {}

/** The operations of a catalogue by their names, and what each call comes to. */
function recorded(version: Version) {
  let outcome: unknown
  const catalogue = createCatalogue({
    framework: version,
    transport: {
      send(request, ...callbacks) {
        const heard = callbacks[0] === onSuccess && callbacks[1] === events
        outcome = { ...written(request), ...(heard ? {} : { noCallbacks: callbacks.every(given => !given) }) }
      },
      refuse: () => {
        outcome = { sends: 'nothing' }
      },
      address: (path, callback) => callback(path),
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
function written({ method, path, query, body, answer, server }: CatalogueRequest) {
  const search = encodeQuery(query ?? {})
  const answers = { json: undefined, text: 'text', bytes: 'blob', dataUrl: 'base64' }
  return {
    method,
    path: search ? `${path}?${search}` : path,
    body: body instanceof FormData ? { $form: Object.fromEntries(body) } : encoded(body),
    answer: answers[answer],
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

describe.each(versions)('framework %s', version => {
  const expected = rows.filter(holdsIn(version))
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

  test('has the expected operations and no others', () => {
    expect([...operations.keys()].sort()).toEqual([...new Set(expected.map(row => row.op))].sort())
  })
})
