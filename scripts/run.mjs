/** `node scripts/run.mjs COMMAND …`: a package's command, with the packages made ready first. */
import { ensurePackages, run } from './setup.mjs'

ensurePackages()
const [command, ...args] = process.argv.slice(2)
process.exit(run(command, args))
