/**
 * The words in which the offline operations are declared. Each is one row: its number, what it takes, and of which parts
 * the record is made that the handler gets. Its name and its place in the tree are those of the catalogue operation that
 * it stands in for.
 */

/** Called like the catalogue's operation: the parameters, then `onSuccess` and `events`. */
export interface Row<Own = unknown> {
  /** One of `cbids`: under this number the handler keeps what it knows. */
  readonly CBID: number
  readonly isWrite: boolean
  readonly parameters: readonly string[]
  /** Merged in this order, a later one over an earlier. The caller's own value is handed on where there is none. */
  readonly parts?: readonly string[]
  /** The road that the operation prefers: the usual one without it. */
  readonly prefers?: Preference
  /** What the server's operation takes, where that is less. */
  readonly serverTakes?: readonly string[]
  /** The way to the server's operation, where it isn't at the same place. */
  readonly serverPath?: readonly string[]
  /** Only a type: the operation's own, where it isn't called like the catalogue's. */
  readonly own?: Own
}

/**
 * - `server`: has a server's answer also where others are answered by the handler
 * - `handler`: never goes to the server
 * - `byId`: goes to the handler when the id is one that was made here, which holds a "_"
 * - `asCallerSays`: the caller chooses with one more argument, and has the server's answer without it
 * - `handlerIfAsked`: the caller may ask for the handler with one more argument
 */
export type Preference = 'server' | 'handler' | 'byId' | 'asCallerSays' | 'handlerIfAsked'

type Signature = Pick<Row, 'parameters' | 'parts'>

/** Query members, then the ids over them. */
export function overQuery(...ids: string[]): Signature {
  return { parameters: [...ids, 'qParams'], parts: ['qParams', ...ids] }
}

/** The ids, then query members over them. */
export function underQuery(...ids: string[]): Signature {
  const parameters = [...ids, 'qParams']
  return { parameters, parts: parameters }
}

/** Just these. */
export function only(...parameters: string[]): Signature {
  return { parameters, parts: parameters }
}

/** The caller's own value, not a copy. */
export function itself(parameter: string): Signature {
  return { parameters: [parameter] }
}

type More<Own> = Omit<Row<Own>, 'CBID' | 'isWrite' | 'parameters' | 'parts'>

export function read<Own = undefined>(CBID: number, signature: Signature, more: More<Own> = {}): Row<Own> {
  return { CBID, isWrite: false, ...signature, ...more }
}

export function write<Own = undefined>(CBID: number, signature: Signature, more: More<Own> = {}): Row<Own> {
  return { CBID, isWrite: true, ...signature, ...more }
}
