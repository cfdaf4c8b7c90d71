/** Vitest runs this file once before all journeys: it builds the app into a folder of its own. */
import { execFile } from 'node:child_process'
import { mkdir, mkdtemp, rm } from 'node:fs/promises'
import { join, resolve } from 'node:path'
import { promisify } from 'node:util'
import type { TestProject } from 'vitest/node'

declare module 'vitest' {
  interface ProvidedContext {
    /** The folder of the built app. */
    appFolder: string
  }
}

const projectFolder = resolve(import.meta.dirname, '../..')

/** Builds the app, and returns a function that deletes it after the last journey. */
export default async function buildApp(project: TestProject) {
  await mkdir(join(projectFolder, 'dist'), { recursive: true })
  const appFolder = await mkdtemp(join(projectFolder, 'dist/journeys-'))
  const deleteAppFolder = () => rm(appFolder, { recursive: true, force: true })
  try {
    await runBuild(appFolder)
  } catch (failure) {
    await deleteAppFolder()
    throw failure
  }
  project.provide('appFolder', appFolder)
  return deleteAppFolder
}

/** Runs the build in a separate process, because `NODE_ENV` is `test` in this one, which would change the built app. */
async function runBuild(appFolder: string): Promise<void> {
  await promisify(execFile)(
    join(projectFolder, 'node_modules/.bin/vite'),
    // With `--bypass-lock`, several builds of the project can run at the same time.
    ['build', '--bypass-lock', '--mode', 'demo', '--outDir', appFolder, '--logLevel', 'warn'],
    { cwd: projectFolder, env: { ...process.env, NODE_ENV: 'production' } },
  )
}
