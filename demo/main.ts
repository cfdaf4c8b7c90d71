/** `npx tsx demo/main.ts`: the demo organisation, until Ctrl-C. */
import { startDemo } from './start.ts'
import { accounts } from './vorhold/accounts.ts'

const port = Number(process.env['PORT'] || 4300)
const size = process.env['DEMO_SIZE'] === 'large' ? 'large' : 'small'

function explain(failure: unknown) {
  const code = failure instanceof Error && 'code' in failure ? failure.code : undefined
  if (code === 'EADDRINUSE')
    return `A port from ${port} to ${port + 3} is in use: end what runs there or set another PORT.`
  if (code === 'ERR_SOCKET_BAD_PORT') return `PORT is "${process.env['PORT']}", but has to be a number up to 65532.`
  return failure
}

try {
  const demo = await startDemo({ port, size })
  for (const signal of ['SIGINT', 'SIGTERM'] as const) process.once(signal, () => void demo.close())
  console.log(demo.appUrl)
  console.log('\nSign in with one of these accounts. The password is "demo" where no other is named.\n')
  for (const { email, purpose } of accounts) console.log(`  ${email.padEnd(26)}${purpose}`)
} catch (failure) {
  console.error(explain(failure))
  process.exitCode = 1
}
