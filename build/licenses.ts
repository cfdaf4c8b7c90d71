/**
 * Writes `licenses.md` into the package: the licenses of all libraries and typefaces that are in it. Vite gathers them,
 * but for those of libraries that others carry in their own files: these are kept in `licensesWithin.md`.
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
        if (file?.type !== 'asset') throw new Error(`The build has gathered no ${fileName}.`)
        file.source += readFileSync(resolve(import.meta.dirname, 'licensesWithin.md'), 'utf8')
      },
    },
  }
}
