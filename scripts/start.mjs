/** `npm start`: builds the app for the demo organisation, starts the demo's servers, and prints the app's URL. */
import { ensurePackages, run } from './setup.mjs'

ensurePackages()
const status = run('vite', ['build', '--mode', 'demo', '--logLevel', 'warn'])
if (status !== 0) process.exit(status)

// The servers run in this process, so that Ctrl-C ends them. For the same reason, package.json starts this script with
// `exec`: otherwise, a signal to npm would only end npm's shell, and the servers would keep running.
const { register } = await import('tsx/esm/api')
register()
await import('../demo/main.ts')
