/** Vitest runs this file once before all journeys: it builds the app into a folder of its own. */
import { mkdir, mkdtemp, rm } from 'node:fs/promises'
import { join, resolve } from 'node:path'
import type { TestProject } from 'vitest/node'
import { buildDemoApp } from '../buildDemoApp.ts'

declare module 'vitest' {
  interface ProvidedContext {
    /** The folder of the built app. */
    appFolder: string
  }
}

const distFolder = resolve(import.meta.dirname, '../../dist')

/** Builds the app, and returns a function that deletes it after the last journey. */
export default async function buildApp(project: TestProject) {
  await mkdir(distFolder, { recursive: true })
  const appFolder = await mkdtemp(join(distFolder, 'journeys-'))
  const deleteAppFolder = () => rm(appFolder, { recursive: true, force: true })
  try {
    await buildDemoApp(appFolder)
  } catch (failure) {
    await deleteAppFolder()
    throw failure
  }
  project.provide('appFolder', appFolder)
  return deleteAppFolder
}
