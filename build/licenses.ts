/**
 * Writes `licenses.md` into the package, with the licenses of all its libraries and fonts. Vite collects most of these
 * licenses. `licensesWithin.md` contains the others: those of libraries that were copied into other libraries.
 */
import { readFileSync } from 'node:fs'
import { resolve } from 'node:path'
import type { Plugin } from 'vite'

const fileName = 'licenses.md'

export function licenses(): Plugin {
  return {
    name: 'roomvio-licenses',
    apply: 'build',
    config: () => ({ build: { license: { fileName } } }),
    generateBundle: {
      order: 'post',
      handler(_options, bundle) {
        const file = bundle[fileName]
        if (file?.type !== 'asset') throw new Error(`Vite has not created ${fileName}.`)
        file.source += readFileSync(resolve(import.meta.dirname, 'licensesWithin.md'), 'utf8')
      },
    },
  }
}
