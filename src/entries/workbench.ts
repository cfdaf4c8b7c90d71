/**
 * Shows each component by itself, in any framework version: all that `x.example.ts` beside a component shows, or the list
 * of these. An example has the whole body, as on a page of its own; the workbench's strip stands below it. Not in a
 * production build.
 */
import '../components/theme.css'
import './workbench.css'
import { sendRequestsAsUser } from '../account/serverAccess.ts'
import { vorhold } from '../account/vorhold.ts'
import type { Example } from '../core/example.ts'
import { framework } from '../core/framework.ts'
import { hooks } from '../core/hooks.ts'
import { connectAsUser } from '../workbench/offlineHandler/connectAsUser.ts'
import { createOfflineHandler } from '../workbench/offlineHandler/handler.ts'
import '../offline/offlineDataManager.ts'

const range = (major: number, first: number, last: number) =>
  Array.from({ length: last - first + 1 }, (_, index) => `${major}.${first + index}`)
const versions = [...range(2, 0, 6), '1.7', ...range(1, 16, 38)]

const files = import.meta.glob<Example>('../**/*.example.ts', { import: 'default' })
/** By their addresses, such as "components/forms/button". */
const examples = new Map(Object.entries(files).map(([file, load]) => [file.slice(3, -'.example.ts'.length), load]))

function make<Name extends keyof HTMLElementTagNameMap>(name: Name, ...content: (string | Node)[]) {
  const element = document.createElement(name)
  element.append(...content)
  return element
}

function link(href: string, label: string): HTMLElement {
  const element = make('a', label)
  element.href = href
  return element
}

function addressOf(changes: Record<string, string>): string {
  const query = new URLSearchParams(location.search)
  for (const [name, value] of Object.entries(changes)) query.set(name, value)
  return `?${query}`.replaceAll('%2F', '/')
}

const lines = make('output')
const title = make('b', 'Workbench')

function print(...values: unknown[]): void {
  lines.append(make('div', values.map(asText).join(' ')))
  lines.scrollTop = lines.scrollHeight
}

function asText(value: unknown): string {
  if (typeof value === 'string') return value
  if (value instanceof Element) return (value.cloneNode() as Element).outerHTML
  try {
    return value instanceof Error ? String(value) : (JSON.stringify(value) ?? String(value))
  } catch {
    return String(value)
  }
}

/** Below the body, which belongs to the example. */
function addStrip(): void {
  const choice = make('select')
  for (const version of versions) choice.append(new Option(version, version, false, version === framework.version))
  choice.addEventListener('change', () => location.assign(addressOf({ framework: choice.value })))
  const list = link(`?framework=${framework.version}`, 'All examples')
  const strip = make('nav', title, list, make('label', 'Framework ', choice))
  document.documentElement.append(make('footer', lines, strip))
}

function showList(): void {
  const folders: Record<string, HTMLElement[]> = {}
  for (const name of examples.keys()) {
    const [folder, file] = name.split(/\/(?=[^/]+$)/) as [string, string]
    folders[folder] ??= []
    folders[folder].push(link(addressOf({ example: name }), file))
  }
  const sections = Object.entries(folders).sort(([a], [b]) => a.localeCompare(b))
  document.body.append(make('main', ...sections.flatMap(([folder, links]) => [make('h2', folder), ...links])))
}

async function showExample(name: string): Promise<void> {
  try {
    const example = await examples.get(name)?.()
    if (!example) return print(`There is no example ${name}.`)
    title.textContent = example.title
    await example.show(document.body, { print })
    document.title = example.title
  } catch (failure) {
    print(failure)
    throw failure
  }
}

/** The demo's servers know the user who is signed in to the app in this browser. */
function useServers(): void {
  sendRequestsAsUser()
  const { getDatasourceUri } = hooks
  hooks.getDatasourceUri = (...question) => {
    vorhold.currentUser().fail(askForSignIn)
    getDatasourceUri(...question)
  }
  hooks.onUnauthorized = askForSignIn
  hooks.offlineDataHandler = createOfflineHandler({
    connect: connectAsUser,
    onChangeLost: failure => print('A change could not be kept on this device:', failure),
    onSignInRequired: askForSignIn,
  })
}

/** The sign-in page opens in a tab of its own, which closes when the user is signed in. */
function askForSignIn(): void {
  if (lines.querySelector('button')) return
  const button = make('button', 'Sign in')
  button.addEventListener('click', () => {
    const signInPage = window.open('vorhold/login.html')
    window.addEventListener('storage', () => {
      if (!vorhold.getCurrentTokenId() || !vorhold.getServerConnection()) return
      signInPage?.close()
      location.reload()
    })
  })
  lines.append(make('div', "This example asks the demo's servers, which want a signed-in user. ", button))
}

addStrip()
useServers()
const asked = new URLSearchParams(location.search).get('example')
if (asked) showExample(asked)
else showList()
