/**
 * Builds the package's library scripts, which organisations use in their own pages. Each `src/entries/library/x.ts`
 * becomes `library/x.js`. These names have no hash, so they stay the same in every build. The scripts share their
 * modules with each other and with the app's pages.
 */
import { readdirSync } from 'node:fs'
import { basename, dirname, relative, resolve } from 'node:path'
import type { Plugin, Rolldown } from 'vite'
import { filesOf } from './pages.ts'

const libraryFolder = resolve(import.meta.dirname, '../src/entries/library')

const isLibraryScript = (moduleId: string | null) => moduleId?.startsWith(`${libraryFolder}/`) ?? false

/** The names of all library scripts, such as "map". */
export const libraryNames = readdirSync(libraryFolder).map(file => basename(file, '.ts'))

/** Marks the place for a script's style sheets, whose file names are only known when everything has been bundled. */
const styleSheetsPlaceholder = 'STYLE_SHEETS'

export function library(): Plugin {
  return {
    name: 'roomvio-library',
    apply: 'build',
    config: () => ({
      build: {
        rollupOptions: {
          input: libraryNames.map(name => resolve(libraryFolder, `${name}.ts`)),
          output: {
            entryFileNames: ({ facadeModuleId }) =>
              isLibraryScript(facadeModuleId) ? 'library/[name].js' : 'assets/[name]-[hash].js',
          },
        },
      },
    }),
    transform: (code, id) => (isLibraryScript(id) ? linkStylesIn(code) : null),
    generateBundle: {
      order: 'post',
      handler(_options, bundle) {
        for (const file of Object.values(bundle)) {
          if (file.type !== 'chunk' || !isLibraryScript(file.facadeModuleId)) continue
          const styleSheets = JSON.stringify(styleSheetsOf(bundle, file))
          file.code = file.code.replace(styleSheetsPlaceholder, () => styleSheets)
        }
      },
    },
  }
}

/**
 * Makes a library script link its style sheets, which Vite does only for HTML pages, and delay `appReady` until they
 * have loaded. Scripts that import no styles themselves don't link those of the modules that they share.
 */
function linkStylesIn(code: string): string {
  const importsStyles = code.includes('.css')
  return `import { delayAppReady } from '/src/core/appReady.ts'
    import { linkStyles } from '/src/core/library/linkStyles.ts'
    const endDelay = delayAppReady()
    ${code}
    await linkStyles(${importsStyles ? styleSheetsPlaceholder : '[]'}, import.meta.url)
    endDelay()`
}

/** Returns the addresses of a script's style sheets, relative to the script. */
function styleSheetsOf(bundle: Rolldown.OutputBundle, script: Rolldown.OutputChunk): string[] {
  const styleSheets = [...filesOf(bundle, script)].filter(file => file.endsWith('.css'))
  return styleSheets.map(file => relative(dirname(script.fileName), file))
}
