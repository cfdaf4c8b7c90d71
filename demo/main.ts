/** Runs the demo's servers until Ctrl-C: `npx tsx demo/main.ts`. */

import { startDemo } from './start.ts'
import { accounts } from './vorhold/accounts.ts'

const port = Number(process.env['PORT'] || 4300)
const size = process.env['DEMO_SIZE'] === 'large' ? 'large' : 'small'

/** Explains errors that are caused by the port. Returns other errors as they are. */
function explainError(error: unknown) {
  const code = error instanceof Error && 'code' in error ? error.code : undefined
  if (code === 'EADDRINUSE') {
    return `One of the ports ${port} to ${port + 3} is in use. Stop the program that uses it, or set another PORT.`
  }
  if (code === 'ERR_SOCKET_BAD_PORT') return `PORT must be a number up to 65532, but is "${process.env['PORT']}".`
  return error
}

try {
  const demo = await startDemo({ port, size })
  for (const signal of ['SIGINT', 'SIGTERM'] as const) process.once(signal, () => void demo.close())
  console.log(demo.appUrl)
  console.log('\nSign in with one of these accounts. The password is "demo", unless the account names another one.\n')
  for (const { email, purpose } of accounts) console.log(`  ${email.padEnd(26)}${purpose}`)
} catch (error) {
  console.error(explainError(error))
  process.exitCode = 1
}
