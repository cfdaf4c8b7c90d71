/**
 * Decides which shared modules the bundler puts into the same file. By default, it creates a file for each combination
 * of scripts that share some modules, and a start page would load dozens of files. Here it creates two instead:
 * `entrance` with the modules that the launcher and the sign-in page need, too, and `framework` with the others.
 */
import { existsSync } from 'node:fs'
import { resolve } from 'node:path'
import type { Plugin } from 'vite'

const sourceFolder = resolve(import.meta.dirname, '../src')

/**
 * Modules that the start page doesn't load at first, but that all floor pictures need. As part of `framework`, they
 * don't become small files of their own.
 */
const floorPictureModules = [
  'core/records.ts',
  'floorplan/fill/colors.ts',
  'floorplan/floorButtons.ts',
  'floorplan/pictureFailure.ts',
].map(file => resolve(sourceFolder, file))

/** Whether other scripts may use the module, too. Lists of names for `$` are only used by the start page. */
const isSharedModule = (moduleId: string) =>
  /node_modules|src\/(core|components|catalogue|account|platform|location|floorplan)\//.test(moduleId) &&
  !/namespace\.ts|core\/library\/(?!publish)/.test(moduleId)

export function sharedCode(): Plugin {
  const entranceModules = new Set<string>()
  const startPageModules = new Set<string>()
  const isInEntrance = (moduleId: string) => entranceModules.has(moduleId) && startPageModules.has(moduleId)
  const isInFramework = (moduleId: string) => startPageModules.has(moduleId) && isSharedModule(moduleId)
  const groups = [
    { name: 'entrance', priority: 2, test: isInEntrance },
    { name: 'framework', priority: 1, test: isInFramework },
  ]
  return {
    name: 'roomvio-shared-code',
    apply: 'build',
    config: () => ({ build: { rollupOptions: { output: { codeSplitting: { groups } } } } }),
    buildStart: checkFloorPictureModules,
    buildEnd() {
      const importsOf = (moduleId: string) => this.getModuleInfo(moduleId)?.importedIds ?? []
      addWithImports(`${sourceFolder}/entries/launcher.ts`, entranceModules, importsOf)
      addWithImports(`${sourceFolder}/entries/signIn.ts`, entranceModules, importsOf)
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
