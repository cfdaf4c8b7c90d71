/** Builds the app for the benchmarks that use its pages as users do. */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { buildDemoApp } from '../buildDemoApp.ts'

/** Builds the app into a temporary folder, and deletes it when `work` has ended. */
export async function withBuiltApp(work: (appFolder: string) => Promise<void>): Promise<void> {
  const appFolder = await mkdtemp(join(tmpdir(), 'roomvio-'))
  try {
    await buildDemoApp(appFolder)
    await work(appFolder)
  } finally {
    await rm(appFolder, { recursive: true })
  }
}
