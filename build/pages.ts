/**
 * Creates the package's HTML pages from the templates in `src/entries/`: the launcher, the sign-in page, the workbench,
 * and a start page for each generation of the app. All start pages have the same template.
 *
 * Templates can contain placeholders:
 * - `{{> file.html }}` inserts another file. Its path is relative to the template.
 * - `{{> file.html if hasKpis }}` inserts the file only if the generation's profile has a true value for `hasKpis`.
 * - `{{> file.html if floorPage=floor }}` inserts the file only if `floorPage` is "floor" in the profile.
 * - `{{= framework }}` inserts the profile's value for `framework`.
 */
import { readFileSync } from 'node:fs'
import { dirname, relative, resolve } from 'node:path'
import type { HtmlTagDescriptor, Plugin, Rolldown } from 'vite'
import { generations, profileOf } from '../src/app/generations.ts'

type Values = Record<string, unknown>

const projectFolder = resolve(import.meta.dirname, '..')

interface PageSource {
  template: string
  values: Values
}

/** Returns a template and its values for each page. The keys are the pages' paths in the package. */
function pageSources(forDemo: boolean): Map<string, PageSource> {
  const sources = new Map<string, PageSource>([
    ['index.html', { template: 'launcher.html', values: {} }],
    ['vorhold/login.html', { template: 'signIn.html', values: {} }],
  ])
  for (const generation of generations) {
    sources.set(`v${generation}/index.html`, {
      template: 'app.html',
      values: { generation, ...profileOf(generation) },
    })
  }
  if (forDemo) sources.set('workbench.html', { template: 'workbench.html', values: {} })
  return sources
}

/** Returns the paths of all pages in the package. */
export function pageNames(options: { forDemo: boolean }): string[] {
  return [...pageSources(options.forDemo).keys()]
}

function fillTemplate(file: string, values: Values): string {
  return readFileSync(file, 'utf8')
    .replace(/\{\{> (\S+?)(?: if ([\w=]+))? \}\}/g, (_, insertedFile: string, condition?: string) =>
      isConditionMet(condition, values) ? fillTemplate(resolve(dirname(file), insertedFile), values) : '',
    )
    .replace(/\{\{= (\w+) \}\}/g, (_, name: string) => String(values[name]))
}

/** Checks a condition such as "hasKpis" or "floorPage=floor". */
function isConditionMet(condition: string | undefined, values: Values): boolean {
  if (condition === undefined) return true
  const [name = '', expectedValue] = condition.split('=')
  return expectedValue === undefined ? Boolean(values[name]) : values[name] === expectedValue
}

/**
 * Returns an entry script and all scripts and style sheets that are loaded with it. The style sheets of imported scripts
 * come first, as in the pages that Vite builds: the importing script may override their rules.
 */
export function findLoadedFiles(bundle: Rolldown.OutputBundle, entry: Rolldown.OutputChunk): Set<string> {
  const files = new Set<string>()
  for (const importedFile of entry.imports) {
    const chunk = bundle[importedFile]
    if (chunk?.type !== 'chunk') continue
    for (const file of findLoadedFiles(bundle, chunk)) files.add(file)
  }
  for (const file of [entry.fileName, ...(entry.viteMetadata?.importedCss ?? [])]) files.add(file)
  return files
}

/**
 * Creates links that make a page prefetch the scripts and styles of the app's start page. All generations of the app
 * have the same scripts and styles.
 */
function createPrefetchLinks(page: string, bundle: Rolldown.OutputBundle): HtmlTagDescriptor[] {
  const startPageId = resolve(projectFolder, 'v2_6/index.html')
  const startPage = Object.values(bundle).find(file => file.type === 'chunk' && file.facadeModuleId === startPageId)
  if (startPage?.type !== 'chunk') return []
  const files = findLoadedFiles(bundle, startPage)
  // The start page's own script only contains imports. Vite copies them to the page and removes the script.
  const scriptInlinedByVite = startPage.fileName
  files.delete(scriptInlinedByVite)
  return [...files].map(file => ({
    tag: 'link',
    attrs: { rel: 'prefetch', href: relative(dirname(page), file) },
    injectTo: 'head',
  }))
}

/** The pages that open the app's start page. */
const pagesBeforeStartPage = ['index.html', 'vorhold/login.html']

/** The plugin that creates the pages. With `forDemo`, they include the workbench and run on a simulated phone. */
export function pages({ forDemo }: { forDemo: boolean }): Plugin {
  const sources = pageSources(forDemo)
  const sourceOf = (moduleId: string) => sources.get(moduleId.slice(projectFolder.length + 1))
  return {
    name: 'roomvio-pages',
    config() {
      const input = [...sources.keys()].map(page => resolve(projectFolder, page))
      return { build: { rollupOptions: { input } } }
    },
    resolveId: id => (sourceOf(id) ? id : null),
    load(id) {
      const source = sourceOf(id)
      if (!source) return null
      const html = fillTemplate(resolve(projectFolder, 'src/entries', source.template), source.values)
      return forDemo ? addSimulatedPhone(html) : html
    },
    transformIndexHtml(_html, { path, bundle }) {
      const page = path.slice(1)
      return bundle && pagesBeforeStartPage.includes(page) ? createPrefetchLinks(page, bundle) : []
    },
  }
}

/** Adds the simulated phone's bridge before all other scripts, because a phone's bridge exists before they run. */
function addSimulatedPhone(html: string): string {
  const bridgeScript = '<script type="module" src="/src/platform/simulatedBridge.ts"></script>\n'
  return html.replace('<script', `${bridgeScript}<script`)
}
