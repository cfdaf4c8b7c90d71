/** Makes the operations from their rows, for any framework and any catalogue. */
import type { dataSources } from '../../catalogue/dataSources.ts'
import type { FormOf } from '../../catalogue/versions.ts'
import type { Framework } from '../../core/framework.ts'
import { hooks } from '../../core/hooks.ts'
import type { OfflineCall } from '../routing.ts'
import { isRow, operationForm, operations, type Tree } from './operations.ts'
import type { Row } from './row.ts'

export type OfflineDataSources = Offline<typeof operations, typeof dataSources>

/** Each operation has the catalogue's type, unless its row names its own, and its number beside it. */
type Offline<Declared, Mirrored> = {
  [Name in keyof Declared]: FormOf<Declared[Name], '2.6'> extends Row<infer Own>
    ? Own extends undefined
      ? Name extends keyof Mirrored
        ? Mirrored[Name]
        : never
      : Own
    : Offline<Declared[Name], Name extends keyof Mirrored ? Mirrored[Name] : unknown>
} & {
  [Name in keyof Declared & string as FormOf<Declared[Name], '2.6'> extends Row ? `${Name}_CBID` : never]: number
}

interface Making {
  framework: Framework
  catalogue: object
  route(call: OfflineCall): void
}

export function createOfflineDataSources(making: Making): OfflineDataSources {
  return nodeOf(operations, making, []) as OfflineDataSources
}

function nodeOf(tree: Tree, making: Making, path: string[]): object {
  const node: Record<string, unknown> = {}
  for (const [name, declared] of Object.entries(tree)) {
    const form = operationForm(declared, making.framework)
    if (!form) continue
    const place = [...path, name]
    if (isRow(form)) {
      node[`${name}_CBID`] = form.CBID
      // The number is read at each call, as it then stands in the tree.
      node[name] = (...args: unknown[]) => call({ ...form, CBID: node[`${name}_CBID`] as number }, place, making, args)
    } else node[name] = nodeOf(form, making, place)
  }
  return node
}

function call(row: Row, place: readonly string[], { catalogue, route }: Making, args: unknown[]): void {
  const given = Object.fromEntries(row.parameters.map((parameter, index) => [parameter, args[index]]))
  const [onSuccess, events, asked] = args.slice(row.parameters.length) as [OfflineCall['onSuccess'], unknown, unknown]
  const record = recordOf(row, given)
  const taken = (row.serverTakes ?? row.parameters).map(parameter => given[parameter])
  const answered = row.isWrite ? onSuccess : keeping(row, record, onSuccess)
  const serverCall = row.prefers !== 'handler' && operationAt(catalogue, row.serverPath ?? place)
  route({
    row,
    args: record,
    onSuccess,
    askServer: serverCall ? () => serverCall(...taken, answered, events) : undefined,
    ...preferencesOf(row, given, asked),
  })
}

/** The handler keeps what a read brings from the server, and may know of changes that aren't there yet. */
function keeping(row: Row, args: unknown, onSuccess: OfflineCall['onSuccess']): OfflineCall['onSuccess'] {
  const start = performance.now()
  return answer => {
    const handler = hooks.offlineDataHandler
    onSuccess?.(handler?.received ? handler.received(row.CBID, args, answer, start) : answer)
  }
}

function operationAt(catalogue: object, path: readonly string[]): (...args: unknown[]) => void {
  return path.reduce((node, name) => node[name as never], catalogue) as never
}

/** A query gives its members, anything else stands under its own name. What is absent leaves an earlier member in place. */
function recordOf({ parts, parameters }: Row, given: Record<string, unknown>): unknown {
  if (!parts) return given[parameters[0]!]
  const record: Record<string, unknown> = {}
  for (const part of parts) {
    const members = part === 'qParams' ? Object.entries(given[part] || {}) : [[part, given[part]] as const]
    for (const [name, value] of members) if (value !== undefined) record[name] = value
  }
  return record
}

function preferencesOf({ prefers }: Row, given: Record<string, unknown>, asked: unknown) {
  const { galleryImageFileId, galleryImageFile } = given as {
    galleryImageFileId?: unknown
    galleryImageFile?: { id?: unknown }
  }
  const isMadeHere = () => String(galleryImageFileId ?? galleryImageFile?.id).includes('_')
  return {
    prefersHandler:
      prefers === 'handler' ||
      (prefers === 'byId' && isMadeHere()) ||
      ((prefers === 'asCallerSays' || prefers === 'handlerIfAsked') && Boolean(asked)),
    prefersServer: prefers === 'server' || (prefers === 'asCallerSays' && asked === false),
  }
}
