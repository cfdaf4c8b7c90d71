/**
 * The package's HTML pages. Each is made from a template in `src/entries/`: the launcher, the sign-in page, the
 * workbench, and a start page for each generation, all of them from one template and the generation's profile.
 *
 * Templates know three things: `{{> file.html }}` puts in another file, named from the template's folder,
 * `{{> file.html if hasScanItem }}` does so where the profile says so (`if floorPage=floor`: where it has that value), and
 * `{{= framework }}` writes a value of the profile.
 */
import { readFileSync } from 'node:fs'
import { dirname, relative, resolve } from 'node:path'
import type { HtmlTagDescriptor, Plugin, Rolldown } from 'vite'
import { generations, profileOf } from '../src/app/generations.ts'

type Values = Record<string, unknown>

const root = resolve(import.meta.dirname, '..')

interface PageSource {
  template: string
  values: Values
}

function pageSources(withWorkbench: boolean): Map<string, PageSource> {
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
  if (withWorkbench) sources.set('workbench.html', { template: 'workbench.html', values: {} })
  return sources
}

/** The addresses of all pages, from the package's folder. */
export function pageNames(options: { withWorkbench: boolean }): string[] {
  return [...pageSources(options.withWorkbench).keys()]
}

function fillTemplate(file: string, values: Values): string {
  const holds = (condition?: string) => {
    const [name, value] = condition?.split('=') ?? []
    return name === undefined || (value === undefined ? Boolean(values[name]) : values[name] === value)
  }
  return readFileSync(file, 'utf8')
    .replace(/\{\{> (\S+?)(?: if ([\w=]+))? \}\}/g, (_, part: string, condition?: string) =>
      holds(condition) ? fillTemplate(resolve(dirname(file), part), values) : '',
    )
    .replace(/\{\{= (\w+) \}\}/g, (_, name: string) => String(values[name]))
}

/** The scripts and styles with which an entry starts. */
export function filesOf(bundle: Rolldown.OutputBundle, entry: Rolldown.OutputChunk): Set<string> {
  const files = new Set([entry.fileName, ...(entry.viteMetadata?.importedCss ?? [])])
  for (const name of entry.imports) {
    const chunk = bundle[name]
    if (chunk?.type === 'chunk') for (const file of filesOf(bundle, chunk)) files.add(file)
  }
  return files
}

/** The launcher and the sign-in page have time to fetch what the start page, whichever it will be, is going to need. */
function prefetchStartPage(page: string, bundle: Rolldown.OutputBundle): HtmlTagDescriptor[] {
  const startPage = Object.values(bundle).find(
    file => file.type === 'chunk' && file.facadeModuleId === resolve(root, 'v2_6/index.html'),
  )
  if (startPage?.type !== 'chunk') return []
  const files = filesOf(bundle, startPage)
  // The page's own script holds nothing but imports: Vite writes those into the page and drops the script.
  files.delete(startPage.fileName)
  return [...files].map(file => ({
    tag: 'link',
    attrs: { rel: 'prefetch', href: relative(dirname(page), file) },
    injectTo: 'head',
  }))
}

export function pages({ withWorkbench }: { withWorkbench: boolean }): Plugin {
  const sources = pageSources(withWorkbench)
  const sourceOf = (id: string) => sources.get(id.slice(root.length + 1))
  return {
    name: 'roomvio-pages',
    config: () => ({ build: { rollupOptions: { input: [...sources.keys()].map(page => resolve(root, page)) } } }),
    resolveId: id => (sourceOf(id) ? id : null),
    load(id) {
      const source = sourceOf(id)
      if (!source) return null
      const html = fillTemplate(resolve(root, 'src/entries', source.template), source.values)
      // The simulated phone stands in the page before any other script, as the bridge does on a real one.
      const simulation = '<script type="module" src="/src/platform/simulatedBridge.ts"></script>\n'
      return withWorkbench ? html.replace('<script', `${simulation}<script`) : html
    },
    transformIndexHtml(_html, { path, bundle }) {
      const page = path.slice(1)
      return bundle && ['index.html', 'vorhold/login.html'].includes(page) ? prefetchStartPage(page, bundle) : []
    },
  }
}
