/** Where a call that works without a network goes: to the server, or to the handler that keeps the device's own data. */
import type { Framework } from '../core/framework.ts'
import { hooks } from '../core/hooks.ts'
import { formAt } from '../core/versions.ts'
import type { Row } from './operations/row.ts'

/**
 * What the page's host brings: the device's own data, the changes that wait for the network, and how both are brought in
 * line with the server. The framework calls it and has none of its own.
 */
export interface OfflineDataHandler {
  sync(): void
  /** Calls back once when the download has ended, whatever became of it. */
  updateCacheByLightSync(onEnd: () => void): void
  checkUpdateQueue(onEnd?: () => void): void
  /** Answers the changes that wait for upload: a record without members when there are none. */
  getSyncObject(onAnswer: (waiting: object | null | undefined) => void): void
  updateDataByCBID(CBID: number, args: unknown, onAnswer: (answer: unknown) => void): void
  getDataByCBID(CBID: number, args: unknown, onAnswer: (answer: unknown) => void): void
  /**
   * Hears of each answer that a read got from the server; the caller is given what this returns. `start` is the page's
   * `performance.now()` when the server was asked.
   */
  received?(CBID: number, args: unknown, answer: unknown, start?: number): unknown
  /** Whether changes wait that a new one must not overtake. */
  hasChanges?(): boolean
}

declare module '../core/hooks.ts' {
  interface Hooks {
    offlineDataHandler?: OfflineDataHandler
  }
}

export interface OfflineCall {
  row: Row
  args: unknown
  onSuccess: ((answer: unknown) => void) | undefined
  /** Sends the call to the server, which answers the caller itself. */
  askServer?: (() => void) | undefined
  prefersHandler: boolean
  prefersServer: boolean
}

interface Form {
  /** Whether a call goes to the server when there is a network. */
  goesToServer(call: OfflineCall): boolean
  /** Each answer of the handler is told on the console, with its time. */
  logs: boolean
}

const formOf = (framework: Framework) =>
  formAt<Form>(
    {
      '1.35': { goesToServer: ({ prefersServer }) => prefersServer, logs: true },
      '2.0': { logs: false },
      '2.4': { goesToServer: () => true },
      '2.5': { goesToServer: ({ prefersHandler }) => !prefersHandler },
    },
    framework,
  )

export function routing(framework: Framework, isOnline: () => boolean): (call: OfflineCall) => void {
  const { goesToServer, logs } = formOf(framework)
  return call => {
    const { row, args, onSuccess, askServer } = call
    const handler = hooks.offlineDataHandler
    // A new change would reach the server before older ones, and they would then overwrite it.
    const overtakes = row.isWrite && handler?.hasChanges?.() === true
    if (askServer && !overtakes && goesToServer(call) && isOnline()) {
      askServer()
      return
    }
    if (!handler) throw new Error('No offlineDataHandler is installed, and the server is out of reach.')
    const start = Date.now()
    const onAnswer = (answer: unknown) => {
      if (logs) console.log(`Offline Call [CBID=${row.CBID}] TIME: ${Date.now() - start} ms.`)
      onSuccess?.(answer)
    }
    if (row.isWrite) handler.updateDataByCBID(row.CBID, args, onAnswer)
    else handler.getDataByCBID(row.CBID, args, onAnswer)
  }
}
