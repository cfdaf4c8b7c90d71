/** Builds the app for the journeys and benchmarks. */
import { execFile } from 'node:child_process'
import { join, resolve } from 'node:path'
import { promisify } from 'node:util'

const projectFolder = resolve(import.meta.dirname, '..')

/**
 * Builds the app for the demo into this folder. The build runs in a separate process: in the process of a test,
 * `NODE_ENV` is `test`, which would change the built app.
 */
export async function buildDemoApp(outputFolder: string): Promise<void> {
  await promisify(execFile)(
    join(projectFolder, 'node_modules/.bin/vite'),
    // With `--bypass-lock`, several builds of the project can run at the same time.
    ['build', '--bypass-lock', '--mode', 'demo', '--outDir', outputFolder, '--logLevel', 'warn'],
    { cwd: projectFolder, env: { ...process.env, NODE_ENV: 'production' } },
  )
}
