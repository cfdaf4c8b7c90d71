/**
 * The package's library scripts: each `src/entries/library/x.ts` becomes `library/x.js`, a module script under a lasting
 * name for pages of an organisation's own. They share their modules with each other and with the app's pages.
 */
import { readdirSync } from 'node:fs'
import { basename, dirname, relative, resolve } from 'node:path'
import type { Plugin, Rolldown } from 'vite'
import { filesOf } from './pages.ts'

const folder = resolve(import.meta.dirname, '../src/entries/library')

const isLibraryScript = (id: string | null) => id?.startsWith(`${folder}/`) ?? false

/** The names of all library scripts, such as "map". */
export const libraryNames = readdirSync(folder).map(file => basename(file, '.ts'))

/** The files of the styles with which a script starts, named from its own folder. */
function stylesOf(bundle: Rolldown.OutputBundle, script: Rolldown.OutputChunk): string[] {
  const styles = [...filesOf(bundle, script)].filter(file => file.endsWith('.css'))
  return styles.map(file => relative(dirname(script.fileName), file))
}

export function library(): Plugin {
  return {
    name: 'roomvio-library',
    apply: 'build',
    config: () => ({
      build: {
        rollupOptions: {
          input: libraryNames.map(name => resolve(folder, `${name}.ts`)),
          output: {
            entryFileNames: ({ facadeModuleId }) =>
              isLibraryScript(facadeModuleId) ? 'library/[name].js' : 'assets/[name]-[hash].js',
          },
        },
      },
    }),
    // Vite links styles into the app's pages only. A library script has to bring its own, and `appReady` waits with it.
    // One that shows nothing leaves the page's look alone, whatever the modules that it shares are built with.
    transform: (code, id) =>
      isLibraryScript(id)
        ? `import { delayAppReady } from '/src/core/appReady.ts'
           import { linkStyles } from '/src/core/library/linkStyles.ts'
           const endDelay = delayAppReady()
           ${code}
           await linkStyles(${code.includes('.css') ? 'OWN_STYLES' : '[]'}, import.meta.url)
           endDelay()`
        : null,
    generateBundle: {
      order: 'post',
      handler(_options, bundle) {
        for (const file of Object.values(bundle)) {
          if (file.type !== 'chunk' || !isLibraryScript(file.facadeModuleId)) continue
          file.code = file.code.replace('OWN_STYLES', () => JSON.stringify(stylesOf(bundle, file)))
        }
      },
    },
  }
}
