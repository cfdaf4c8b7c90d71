/**
 * Makes the bundler put most modules of the start page into two files: `entrance` for the modules that the launcher or
 * the sign-in page needs too, and `framework` for the other shared modules. By default, the bundler creates a file for
 * each combination of scripts that share some modules, and a start page would load dozens of files.
 */
import { existsSync } from 'node:fs'
import { resolve } from 'node:path'
import type { Plugin } from 'vite'

const sourceFolder = resolve(import.meta.dirname, '../src')

/**
 * Small modules that the start page needs only later, when it shows a floor. They are added to `framework`, because
 * each of them would otherwise become a separate file.
 */
const floorPictureModules = [
  'core/records.ts',
  'floorplan/fill/colors.ts',
  'floorplan/floorButtons.ts',
  'floorplan/pictureFailure.ts',
].map(file => resolve(sourceFolder, file))

/**
 * Whether a module can be part of `framework`. The library scripts load this file, too, so it must not contain the
 * modules that publish functions on `$`: each library script publishes only some of these functions.
 */
const isSharedModule = (moduleId: string) =>
  /node_modules|src\/(core|components|catalogue|account|platform|location|floorplan)\//.test(moduleId) &&
  !/namespace\.ts|core\/library\/(?!publish)/.test(moduleId)

export function sharedCode(): Plugin {
  const launcherAndSignInModules = new Set<string>()
  const startPageModules = new Set<string>()
  const groups = [
    {
      name: 'entrance',
      priority: 2,
      test: (moduleId: string) => startPageModules.has(moduleId) && launcherAndSignInModules.has(moduleId),
    },
    {
      name: 'framework',
      priority: 1,
      test: (moduleId: string) => startPageModules.has(moduleId) && isSharedModule(moduleId),
    },
  ]
  return {
    name: 'roomvio-shared-code',
    apply: 'build',
    config: () => ({ build: { rollupOptions: { output: { codeSplitting: { groups } } } } }),
    buildStart: checkFloorPictureModules,
    buildEnd() {
      const importsOf = (moduleId: string) => this.getModuleInfo(moduleId)?.importedIds ?? []
      addWithImports(`${sourceFolder}/entries/launcher.ts`, launcherAndSignInModules, importsOf)
      addWithImports(`${sourceFolder}/entries/signIn.ts`, launcherAndSignInModules, importsOf)
      for (const moduleId of floorPictureModules) startPageModules.add(moduleId)
      addWithImports(`${sourceFolder}/entries/app.ts`, startPageModules, importsOf)
    },
  }
}

function checkFloorPictureModules(): void {
  const missingModule = floorPictureModules.find(file => !existsSync(file))
  if (missingModule) throw new Error(`build/sharedCode.ts names a file that doesn't exist: ${missingModule}`)
}

/** Adds a module to the set, with all modules that it imports directly or indirectly. */
function addWithImports(
  moduleId: string,
  modules: Set<string>,
  importsOf: (moduleId: string) => readonly string[],
): void {
  if (modules.has(moduleId)) return
  modules.add(moduleId)
  for (const importedId of importsOf(moduleId)) addWithImports(importedId, modules, importsOf)
}
