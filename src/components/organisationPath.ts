/**
 * An organisation's place in the tree of organisations: "Group / Division". Lists ask for one on every row, so each
 * organisation is asked for once, and a few at a time: the page's own requests have to get through.
 */
import { dataSources } from '../catalogue/dataSources.ts'
import { type Deferred, deferred, type Result } from '../core/deferred.ts'

const atOnce = 4

const paths = new Map<number, Result<string>>()
const waiting: (() => void)[] = []
let running = 0

export function organisationPath(id: number): Result<string> {
  const known = paths.get(id)
  if (known) return known
  const path = deferred<string>()
  paths.set(id, path)
  waiting.push(() => ask(id, path))
  askNext()
  return path
}

function askNext(): void {
  if (running >= atOnce) return
  const next = waiting.shift()
  if (!next) return
  running++
  next()
}

function ask(id: number, path: Deferred<string>): void {
  dataSources.organisation.ascendants.get(
    id,
    { includeSelf: false },
    ascendants => path.succeed(pathText(ascendants?.map(({ name }) => name))),
    {
      // The next row that needs it asks again.
      onAnyError: () => paths.delete(id),
      onComplete: () => {
        running--
        askNext()
      },
    },
  )
}

/** The server answers the nearest ascendant first. */
function pathText(names: string[] | undefined): string {
  return names?.length ? names.reverse().join(' / ') : '(Root)'
}
