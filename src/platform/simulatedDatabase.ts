/** The simulated phone's SQL database. The SQL engine is only loaded when the first statement runs. */
import type { Database } from 'sql.js'
import type { SqlDatabase } from './bridge.ts'

interface SavedFile {
  read(): Promise<Blob>
  write(content: Blob): Promise<void>
}

/** Creates a database that runs one statement after another. Calls back when a statement's changes have been saved. */
export function createSimulatedDatabase(file: SavedFile): SqlDatabase {
  let opening: Promise<Database> | undefined
  let lastExecution: Promise<unknown> = Promise.resolve()

  async function run(sql: string, values: (string | number | null)[]): Promise<Record<string, unknown>[]> {
    opening ??= openDatabase(file)
    const database = await opening
    const statement = database.prepare(sql, values)
    const rows: Record<string, unknown>[] = []
    while (statement.step()) rows.push(statement.getAsObject())
    statement.free()
    const isReading = /^\s*select/i.test(sql)
    if (!isReading) await file.write(new Blob([new Uint8Array(database.export())]))
    return rows
  }

  return {
    execute(sql, values, onSuccess, onFailure) {
      const execution = lastExecution.then(() => run(sql, values))
      lastExecution = execution.catch(() => {})
      execution.then(onSuccess, onFailure)
    },
  }
}

async function openDatabase(file: SavedFile): Promise<Database> {
  const [{ default: initSqlJs }, { default: programUrl }] = await Promise.all([
    import('sql.js'),
    import('sql.js/dist/sql-wasm-browser.wasm?url'),
  ])
  const { Database } = await initSqlJs({ locateFile: () => programUrl })
  const saved = await (await file.read()).arrayBuffer()
  return new Database(saved.byteLength > 0 ? new Uint8Array(saved) : null)
}
