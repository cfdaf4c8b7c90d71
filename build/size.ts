/**
 * `npm run size`: builds the app and prints the compressed size of the files that each page and each library
 * script loads immediately, and of those that are loaded for the first floor in 3D. Fails if a page exceeds its limit.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { dirname, resolve } from 'node:path'
import { gzipSync } from 'node:zlib'
import { build } from 'vite'
import { libraryNames } from './library.ts'
import { pageNames } from './pages.ts'

const packageFolder = resolve(import.meta.dirname, '../dist/size')

/**
 * The size limit for a page's scripts and styles in kB. The app's start pages (`v…`) have a higher limit, but it is too
 * low for the map's code, which must be loaded later.
 */
const limitOf = (page: string) => (/^v\d/.test(page) ? 100 : 25)

/** Returns a file's compressed size in kB. */
const sizeOf = (file: string) => gzipSync(readFileSync(file)).length / 1000
const totalSizeOf = (files: Iterable<string>) => [...files].reduce((sum, file) => sum + sizeOf(file), 0)

/** Returns the scripts and style sheets that a page loads immediately. */
function linkedFiles(page: string): string[] {
  const html = readFileSync(resolve(packageFolder, page), 'utf8')
  const links = [...html.matchAll(/<(?:script|link rel="(?:modulepreload|stylesheet)")[^>]*?(?:src|href)="([^"]+)"/g)]
  return links.map(([, url]) => resolve(packageFolder, dirname(page), url!))
}

/** Returns a script and all scripts that it imports, directly or indirectly, except for dynamic imports. */
function withImports(script: string, visitedScripts = new Set<string>()): Set<string> {
  if (visitedScripts.has(script)) return visitedScripts
  visitedScripts.add(script)
  const imports = readFileSync(script, 'utf8').matchAll(/\b(?:import|from)"(\.[^"]+)"/g)
  for (const [, url] of imports) withImports(resolve(dirname(script), url!), visitedScripts)
  return visitedScripts
}

const formatRow = (name: string, size: number) => `${name.padEnd(20)}${`${size.toFixed(1)} kB`.padStart(9)}`

/** Prints a page's size. If it exceeds the limit, adds a warning and makes `npm run size` fail. */
function printPageSize(page: string): void {
  const files = linkedFiles(page)
  const scriptSize = totalSizeOf(files.filter(file => file.endsWith('.js')))
  const styleSize = totalSizeOf(files.filter(file => file.endsWith('.css')))
  const markupSize = sizeOf(resolve(packageFolder, page))
  const isTooLarge = scriptSize + styleSize > limitOf(page)
  const details = `scripts ${scriptSize.toFixed(1)}, styles ${styleSize.toFixed(1)}, markup ${markupSize.toFixed(1)}`
  const warning = isTooLarge ? `  more than its ${limitOf(page)} kB` : ''
  console.log(`${formatRow(page, scriptSize + styleSize)}  (${details})${warning}`)
  if (isTooLarge) process.exitCode = 1
}

function printFloorSceneSize(): void {
  const floorSceneScript = readdirSync(resolve(packageFolder, 'assets')).find(file => /^floorScene-.*\.js$/.test(file))
  if (!floorSceneScript) throw new Error('The package has no script floorScene.')
  const startPageFiles = linkedFiles('v2_6/index.html')
  const scripts = [...withImports(resolve(packageFolder, 'assets', floorSceneScript))]
  const additionalScripts = scripts.filter(file => !startPageFiles.includes(file))
  const size = totalSizeOf(additionalScripts)
  console.log(`${formatRow('floors in 3D', size)}  (scripts that v2_6 fetches for the first floor)`)
}

process.env['SETTINGS'] ??= 'demo/settings.json'
await build({ mode: 'production', logLevel: 'warn', build: { outDir: packageFolder } })

for (const page of pageNames({ forDemo: false })) printPageSize(page)
printFloorSceneSize()
for (const name of libraryNames) {
  const scripts = withImports(resolve(packageFolder, `library/${name}.js`))
  console.log(formatRow(`library/${name}.js`, totalSizeOf(scripts)))
}
