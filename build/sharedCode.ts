/**
 * The app's pages and the library scripts share their modules. Left alone, the bundler makes a file of every few that the
 * same ones use, and a start page would fetch dozens. It comes first here: what it shares with others stands in two files,
 * one of which is all that the launcher and the sign-in page need.
 */
import { resolve } from 'node:path'
import type { Plugin } from 'vite'

const entries = resolve(import.meta.dirname, '../src/entries')

/** Every picture of a floor uses these, and each would be a small file of its own. */
const usedByFloors = [
  'core/records.ts',
  'floorplan/fill/colors.ts',
  'floorplan/floorButtons.ts',
  'floorplan/pictureFailure.ts',
].map(file => resolve(entries, '..', file))

/** What other scripts use too, and may run on any page: lists of names are the start page's own. */
const isForAll = (id: string) =>
  /node_modules|src\/(core|components|catalogue|account|platform|location|floorplan)\//.test(id) &&
  !/namespace\.ts|core\/library\/(?!publish)/.test(id)

export function sharedCode(): Plugin {
  let entrance = new Set<string>()
  let app = new Set<string>()
  const groups = [
    { name: 'entrance', priority: 2, test: (id: string) => entrance.has(id) && app.has(id) },
    { name: 'framework', priority: 1, test: (id: string) => app.has(id) && isForAll(id) },
  ]
  return {
    name: 'roomvio-shared-code',
    apply: 'build',
    config: () => ({ build: { rollupOptions: { output: { codeSplitting: { groups } } } } }),
    buildEnd() {
      const withImports = (id: string, found: Set<string>) => {
        if (found.has(id)) return found
        found.add(id)
        for (const imported of this.getModuleInfo(id)?.importedIds ?? []) withImports(imported, found)
        return found
      }
      entrance = withImports(`${entries}/signIn.ts`, withImports(`${entries}/launcher.ts`, new Set()))
      app = withImports(`${entries}/app.ts`, new Set(usedByFloors))
    },
  }
}
