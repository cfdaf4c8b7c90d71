/**
 * `node scripts/run.mjs COMMAND ARGUMENTS`: runs a command of an installed package. Installs the packages if needed.
 */
import { ensurePackages, run } from './setup.mjs'

ensurePackages()
const [command, ...args] = process.argv.slice(2)
process.exit(run(command, args))
