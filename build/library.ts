/**
 * Builds the package's library scripts, which organisations use in their own pages. For example,
 * `src/entries/library/map.ts` becomes `library/map.js`. Unlike other scripts, these have no hash in their names, so
 * their URLs are the same in every build. They share modules with each other and with the app's pages.
 */
import { readdirSync } from 'node:fs'
import { basename, dirname, relative, resolve } from 'node:path'
import type { Plugin, Rolldown } from 'vite'
import { findLoadedFiles } from './pages.ts'

const libraryFolder = resolve(import.meta.dirname, '../src/entries/library')

const isLibraryScript = (moduleId: string | null) => moduleId?.startsWith(`${libraryFolder}/`) ?? false

/** The names of all library scripts, such as "map". */
export const libraryNames = readdirSync(libraryFolder).map(file => basename(file, '.ts'))

/** Stands for the list of a script's style sheets until the bundler has determined their file names. */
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
    transform: (code, id) => (isLibraryScript(id) ? addStyleSheetLoader(code) : null),
    generateBundle: { order: 'post', handler: (_options, bundle) => insertStyleSheetNames(bundle) },
  }
}

/**
 * Makes a library script load its style sheets, and delays `appReady` until they have loaded. Vite only adds style
 * sheets to HTML pages. If the script itself imports no styles, it loads no style sheets, not even those of the modules
 * that it imports.
 */
function addStyleSheetLoader(scriptCode: string): string {
  const importsStyles = scriptCode.includes('.css')
  return `import { delayAppReady } from '/src/core/appReady.ts'
    import { linkStyles } from '/src/core/library/linkStyles.ts'
    const endDelay = delayAppReady()
    ${scriptCode}
    await linkStyles(${importsStyles ? styleSheetsPlaceholder : '[]'}, import.meta.url)
    endDelay()`
}

function insertStyleSheetNames(bundle: Rolldown.OutputBundle): void {
  for (const file of Object.values(bundle)) {
    if (file.type !== 'chunk' || !isLibraryScript(file.facadeModuleId)) continue
    const styleSheets = JSON.stringify(styleSheetsOf(bundle, file))
    file.code = file.code.replace(styleSheetsPlaceholder, () => styleSheets)
  }
}

/** Returns the URLs of a script's style sheets, relative to the script. */
function styleSheetsOf(bundle: Rolldown.OutputBundle, script: Rolldown.OutputChunk): string[] {
  const styleSheets = [...findLoadedFiles(bundle, script)].filter(file => file.endsWith('.css'))
  return styleSheets.map(file => relative(dirname(script.fileName), file))
}
