/**
 * Makes the bundler put most modules of the start page into two files: `everyPage` for the modules that the launcher or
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
const smallFloorModules = [
  'core/records.ts',
  'floorplan/fill/colors.ts',
  'floorplan/floorButtons.ts',
  'floorplan/pictureFailure.ts',
].map(file => resolve(sourceFolder, file))

/**
 * Whether the bundler may put a module into the generated file `framework`. Modules that publish functions on `$` must
 * not be in it: all library scripts load `framework`, but each of them publishes only some of these functions.
 */
const isSharedModule = (moduleId: string) =>
  /node_modules|src\/(core|components|catalogue|account|platform|location|floorplan)\//.test(moduleId) &&
  !/namespace\.ts|core\/library\/(?!publish)/.test(moduleId)

export function sharedCode(): Plugin {
  // `buildEnd` fills these sets, after all files were read and before the bundler calls the functions `test` below.
  let launcherAndSignInModules = new Set<string>()
  let startPageModules = new Set<string>()
  const isForEveryPage = (moduleId: string) => startPageModules.has(moduleId) && launcherAndSignInModules.has(moduleId)
  const isForFramework = (moduleId: string) => startPageModules.has(moduleId) && isSharedModule(moduleId)
  const groups = [
    { name: 'everyPage', priority: 2, test: isForEveryPage },
    { name: 'framework', priority: 1, test: isForFramework },
  ]
  return {
    name: 'roomvio-shared-code',
    apply: 'build',
    config: () => ({ build: { rollupOptions: { output: { codeSplitting: { groups } } } } }),
    buildStart: checkSmallFloorModules,
    buildEnd() {
      const importsOf = (moduleId: string) => this.getModuleInfo(moduleId)?.importedIds ?? []
      launcherAndSignInModules = findModulesOf(['launcher.ts', 'signIn.ts'], importsOf)
      startPageModules = findModulesOf(['app.ts'], importsOf)
      for (const moduleId of smallFloorModules) startPageModules.add(moduleId)
    },
  }
}

function checkSmallFloorModules(): void {
  const missingModule = smallFloorModules.find(file => !existsSync(file))
  if (missingModule) throw new Error(`build/sharedCode.ts names a file that doesn't exist: ${missingModule}`)
}

type ImportsOf = (moduleId: string) => readonly string[]

/** Returns the modules of some entry scripts, with all modules that they import directly or indirectly. */
function findModulesOf(entryScripts: string[], importsOf: ImportsOf): Set<string> {
  const modules = new Set(entryScripts.map(script => `${sourceFolder}/entries/${script}`))
  // The loop also visits the modules that are added meanwhile.
  for (const moduleId of modules) {
    for (const importedId of importsOf(moduleId)) modules.add(importedId)
  }
  return modules
}
