/**
 * The workbench, a page for developers. It lists all examples of components, such as `button.example.ts`, or shows an
 * example in any framework version. The app's package doesn't include this page.
 *
 * An example fills the body of the page. The workbench's own bar is below the body.
 */
import '../components/theme.css'
import './workbench.css'
import { installServerHooks } from '../account/serverAccess.ts'
import { vorhold } from '../account/vorhold.ts'
import type { Example } from '../core/example.ts'
import { framework } from '../core/framework.ts'
import { hooks } from '../core/hooks.ts'
import { connectAsUser } from '../workbench/offlineHandler/connectAsUser.ts'
import { createOfflineHandler } from '../workbench/offlineHandler/handler.ts'
import '../offline/offlineDataManager.ts'

const frameworkVersions = [...listVersions(2, 0, 6), '1.7', ...listVersions(1, 16, 38)]

function listVersions(major: number, firstMinor: number, lastMinor: number): string[] {
  return Array.from({ length: lastMinor - firstMinor + 1 }, (_, index) => `${major}.${firstMinor + index}`)
}

/** Functions that load the examples. The keys are the examples' names in the URL, such as "components/forms/button". */
const exampleLoaders = new Map<string, () => Promise<Example>>()
const exampleFiles = import.meta.glob<Example>('../**/*.example.ts', { import: 'default' })
for (const [file, loadExample] of Object.entries(exampleFiles)) {
  exampleLoaders.set(file.slice('../'.length, -'.example.ts'.length), loadExample)
}

function createElement<Name extends keyof HTMLElementTagNameMap>(name: Name, ...content: (string | Node)[]) {
  const element = document.createElement(name)
  element.append(...content)
  return element
}

function createLink(href: string, label: string): HTMLElement {
  const link = createElement('a', label)
  link.href = href
  return link
}

/** Returns the current URL with new values for some of its query parameters. */
function changeUrl(parameters: Record<string, string>): string {
  const query = new URLSearchParams(location.search)
  for (const [name, value] of Object.entries(parameters)) query.set(name, value)
  return `?${query}`.replaceAll('%2F', '/')
}

const output = createElement('output')
const title = createElement('b', 'Workbench')

function print(...values: unknown[]): void {
  output.append(createElement('div', values.map(toText).join(' ')))
  output.scrollTop = output.scrollHeight
}

function toText(value: unknown): string {
  if (typeof value === 'string') return value
  if (value instanceof Element) return (value.cloneNode() as Element).outerHTML
  if (value instanceof Error) return String(value)
  try {
    return JSON.stringify(value) ?? String(value)
  } catch {
    return String(value)
  }
}

/**
 * Adds the bar below the example. It shows the example's output and title, and lets the user choose the framework
 * version.
 */
function addBar(): void {
  const versionSelect = createElement('select')
  for (const version of frameworkVersions) {
    versionSelect.append(new Option(version, version, false, version === framework.version))
  }
  versionSelect.addEventListener('change', () => location.assign(changeUrl({ framework: versionSelect.value })))
  const listLink = createLink(`?framework=${framework.version}`, 'All examples')
  const navigation = createElement('nav', title, listLink, createElement('label', 'Framework ', versionSelect))
  document.documentElement.append(createElement('footer', output, navigation))
}

/** Shows links to all examples, with a heading for each folder. */
function showList(): void {
  const list = createElement('main')
  const folderOf = (exampleName: string) => exampleName.slice(0, exampleName.lastIndexOf('/'))
  const exampleNames = [...exampleLoaders.keys()]
  const folders = [...new Set(exampleNames.map(folderOf))].sort((a, b) => a.localeCompare(b))
  for (const folder of folders) {
    list.append(createElement('h2', folder))
    for (const name of exampleNames.filter(exampleName => folderOf(exampleName) === folder)) {
      list.append(createLink(changeUrl({ example: name }), name.slice(folder.length + 1)))
    }
  }
  document.body.append(list)
}

async function showExample(name: string): Promise<void> {
  try {
    const example = await exampleLoaders.get(name)?.()
    if (!example) {
      print(`There is no example ${name}.`)
      return
    }
    title.textContent = example.title
    await example.show(document.body, { print })
    document.title = example.title
  } catch (error) {
    print(error)
    throw error
  }
}

/** Lets the examples use the demo's servers, as the user who is signed in to the app in this browser. */
function installHooks(): void {
  installServerHooks()
  const { getDatasourceUri } = hooks
  hooks.getDatasourceUri = (type, callback) => {
    showSignInButtonIfSignedOut()
    getDatasourceUri(type, callback)
  }
  hooks.onUnauthorized = showSignInButton
  hooks.offlineDataHandler = createOfflineHandler({
    connect: connectAsUser,
    onChangeLost: error => print('A change could not be stored on this device:', error),
    onSignInRequired: showSignInButton,
  })
}

function showSignInButtonIfSignedOut(): void {
  vorhold.currentUser().fail(showSignInButton)
}

function showSignInButton(): void {
  if (output.querySelector('button')) return
  const button = createElement('button', 'Sign in')
  button.addEventListener('click', openSignInTab)
  output.append(createElement('div', "This example uses the demo's servers, so you need to sign in. ", button))
}

/** Opens the sign-in page in a new tab. After signing in, closes the tab and reloads this page. */
function openSignInTab(): void {
  const signInTab = window.open('vorhold/login.html')
  // The browser raises this event when the other tab stores the token.
  window.addEventListener('storage', () => {
    const isSignedIn = vorhold.getCurrentTokenId() && vorhold.getServerConnection()
    if (!isSignedIn) return
    signInTab?.close()
    location.reload()
  })
}

addBar()
installHooks()
const exampleName = new URLSearchParams(location.search).get('example')
if (exampleName) showExample(exampleName)
else showList()
