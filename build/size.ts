/**
 * `npm run size`: what each page, the picture of a floor in three dimensions and each library script of a production build
 * weighs, compressed, with all that it loads at once. Ends with an error when a page has outgrown its budget.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { dirname, resolve } from 'node:path'
import { gzipSync } from 'node:zlib'
import { build } from 'vite'
import { libraryNames } from './library.ts'
import { pageNames } from './pages.ts'

const folder = resolve(import.meta.dirname, '../dist/size')

/** In thousands of bytes, scripts and styles together. A start page that loads the map at once outgrows its own. */
const budgetOf = (page: string) => (/^v\d/.test(page) ? 100 : 25)

const weigh = (file: string) => gzipSync(readFileSync(file)).length / 1000
const weighAll = (files: Iterable<string>) => [...files].reduce((sum, file) => sum + weigh(file), 0)

function linkedFiles(page: string): string[] {
  const html = readFileSync(resolve(folder, page), 'utf8')
  const links = [...html.matchAll(/<(?:script|link rel="(?:modulepreload|stylesheet)")[^>]*?(?:src|href)="([^"]+)"/g)]
  return links.map(([, address]) => resolve(folder, dirname(page), address!))
}

/** A script with all that it imports at once, and so on. */
function withImports(script: string, found = new Set<string>()): Set<string> {
  if (found.has(script)) return found
  found.add(script)
  const imports = readFileSync(script, 'utf8').matchAll(/\b(?:import|from)"(\.[^"]+)"/g)
  for (const [, address] of imports) withImports(resolve(dirname(script), address!), found)
  return found
}

const inColumns = (name: string, size: number) => `${name.padEnd(20)}${`${size.toFixed(1)} kB`.padStart(9)}`

process.env['SETTINGS'] ??= 'demo/settings.json'
await build({ mode: 'production', logLevel: 'warn', build: { outDir: folder } })

let outgrown = false
for (const page of pageNames({ withWorkbench: false })) {
  const files = linkedFiles(page)
  const scripts = weighAll(files.filter(file => file.endsWith('.js')))
  const styles = weighAll(files.filter(file => file.endsWith('.css')))
  const tooLarge = scripts + styles > budgetOf(page)
  outgrown ||= tooLarge
  const parts = `scripts ${scripts.toFixed(1)}, styles ${styles.toFixed(1)}, markup ${weigh(resolve(folder, page)).toFixed(1)}`
  console.log(
    `${inColumns(page, scripts + styles)}  (${parts})${tooLarge ? `  more than its ${budgetOf(page)} kB` : ''}`,
  )
}

const startPage = linkedFiles('v2_6/index.html')
const floorScene = readdirSync(resolve(folder, 'assets')).find(file => /^floorScene-.*\.js$/.test(file))!
const laterScripts = [...withImports(resolve(folder, 'assets', floorScene))].filter(file => !startPage.includes(file))
console.log(`${inColumns('floors in 3D', weighAll(laterScripts))}  (scripts that v2_6 fetches for the first floor)`)

for (const name of libraryNames) {
  const scripts = withImports(resolve(folder, `library/${name}.js`))
  console.log(inColumns(`library/${name}.js`, weighAll(scripts)))
}
process.exitCode = outgrown ? 1 : 0
