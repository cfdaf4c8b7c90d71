/** `npm start`: builds the app for the demo organisation and serves both, at the address that it prints. */
import { ensurePackages, run } from './setup.mjs'

ensurePackages()
const status = run('vite', ['build', '--mode', 'demo', '--logLevel', 'warn'])
if (status !== 0) process.exit(status)

// In this very process, so that Ctrl-C ends the servers with it. The `exec` in package.json is for the same: without it,
// a signal that only npm gets would end npm's shell and leave the servers behind.
const { register } = await import('tsx/esm/api')
register()
await import('../demo/main.ts')
