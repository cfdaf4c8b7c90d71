/** Loads modules that a page needs only later. */
import { responseTimeout } from '../platform/http.ts'
import { deferred, type Result } from './deferred.ts'

/** Calls `importModule`, and fails after a timeout: browsers wait endlessly if a server stops sending a script. */
export function loadModule<Module>(importModule: () => Promise<Module>): Result<Module> {
  const { result, succeed, fail } = deferred<Module>()
  importModule().then(succeed, fail)
  setTimeout(fail, responseTimeout)
  return result
}
