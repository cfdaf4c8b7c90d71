/** Code that comes when it is wanted. */
import { responseTimeout } from '../platform/http.ts'
import { deferred, type Result } from './deferred.ts'

/** The browser waits without end for a server that falls silent over a script: whoever waits here is told. */
export function loadModule<Code>(fetch: () => Promise<Code>): Result<Code> {
  const fetched = deferred<Code>()
  fetch().then(fetched.succeed, fetched.fail)
  setTimeout(fetched.fail, responseTimeout)
  return fetched.result
}
