/** `npx tsx demo/main.ts`: the demo organisation, until Ctrl-C. */
import { startDemo } from './start.ts'
import { accounts } from './vorhold/accounts.ts'

const port = Number(process.env['PORT'] ?? 4300)
const size = process.env['DEMO_SIZE'] === 'large' ? 'large' : 'small'

try {
  const demo = await startDemo({ port, size })
  for (const signal of ['SIGINT', 'SIGTERM'] as const) process.once(signal, () => void demo.close())
  console.log(demo.appUrl)
  console.log('\nSign in with one of these accounts; the password is "demo" where no other is named.\n')
  for (const { email, purpose } of accounts) console.log(`  ${email.padEnd(26)}${purpose}`)
} catch (failure) {
  const isTaken = failure instanceof Error && 'code' in failure && failure.code === 'EADDRINUSE'
  console.error(
    isTaken ? `A port from ${port} to ${port + 2} is in use: end the other program or choose another PORT.` : failure,
  )
  process.exitCode = 1
}
