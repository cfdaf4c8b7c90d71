/**
 * The package's library scripts: each `src/entries/library/x.ts` becomes `library/x.js`, a module script under a lasting
 * name for pages of an organisation's own. They share their modules with each other and with the app's pages.
 */
import { readdirSync } from 'node:fs'
import { basename, resolve } from 'node:path'
import type { Plugin, Rolldown } from 'vite'
import { filesOf } from './pages.ts'

const folder = resolve(import.meta.dirname, '../src/entries/library')

const isLibraryScript = (id: string | null) => id?.startsWith(`${folder}/`) ?? false

/** The names of all library scripts, such as "map". */
export const libraryNames = readdirSync(folder).map(file => basename(file, '.ts'))

/** The styles with which a script starts, by the names of their files. */
function stylesOf(bundle: Rolldown.OutputBundle, script: Rolldown.OutputChunk): Record<string, string> {
  const files = [...filesOf(bundle, script)].filter(file => file.endsWith('.css'))
  return Object.fromEntries(
    files.map(file => {
      const style = bundle[file]
      const text = style?.type === 'asset' ? String(style.source) : ''
      if (/url\((?!["']?(?:data:|#))/.test(text))
        throw new Error(`A library script needs the pictures in ${file} inlined.`)
      return [basename(file), text]
    }),
  )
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
    // Vite links styles into the app's pages only. A library script has to bring its own.
    transform: (code, id) =>
      isLibraryScript(id)
        ? `import { addStyles } from '/src/core/library/addStyles.ts'\naddStyles(OWN_STYLES)\n${code}`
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
