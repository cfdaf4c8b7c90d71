/** Vitest's set-up for all journeys: builds the app once, into a folder that no other run touches. */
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

const root = resolve(import.meta.dirname, '../..')

export default async function buildApp(project: TestProject) {
  await mkdir(join(root, 'dist'), { recursive: true })
  const folder = await mkdtemp(join(root, 'dist/journeys-'))
  const removeFolder = () => rm(folder, { recursive: true, force: true })
  try {
    // A process of its own: this one runs as a test, and the build would take after it.
    await promisify(execFile)(
      join(root, 'node_modules/.bin/vite'),
      // Vite lets one build of a project run at a time: this one disturbs none.
      ['build', '--bypass-lock', '--mode', 'demo', '--outDir', folder, '--logLevel', 'warn'],
      { cwd: root, env: { ...process.env, NODE_ENV: 'production' } },
    )
  } catch (failure) {
    await removeFolder()
    throw failure
  }
  project.provide('appFolder', folder)
  return removeFolder
}
