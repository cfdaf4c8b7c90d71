import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises'
import { request } from 'node:http'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { type Demo, startDemo } from './start.ts'

let demo: Demo
let folder: string
let token: string

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'demo-'))
  demo = await startDemo({ port: 0, folder })
})

afterAll(async () => {
  await demo.close()
  await rm(folder, { recursive: true })
})

beforeEach(async () => {
  await control('POST', '/control/reset')
  await control('DELETE', '/control/faults')
  await control('DELETE', '/control/requests')
  token = await (await signIn('2_6', 'demo')).text()
})

function signIn(name: string, password: string) {
  const form = new URLSearchParams({ vorhold_useremail: `${name}@example.org`, vorhold_userpassword: password })
  return fetch(`${demo.vorholdUrl}/vorhold/rest/vorhold/v1/authenticate`, { method: 'POST', body: form })
}

function control(method: string, path: string, body?: unknown) {
  return fetch(demo.dataUrl + path, { method, ...(body ? { body: JSON.stringify(body) } : {}) })
}

function call(path: string, options: RequestInit = {}) {
  const headers = { tdAppId: '3', tdTokenId: token, origin: demo.appUrl, 'content-type': 'application/json' }
  return fetch(`${demo.dataUrl}/rest/v1${path}`, { headers, ...options })
}

async function read(path: string) {
  return (await call(path)).json()
}

test('a person signs in, is known by the token, and is refused without a valid one', async () => {
  expect((await signIn('2_6', 'wrong')).status).toBe(401)
  expect((await signIn('password', 'a&b=c+d e')).status).toBe(200)

  const service = `${demo.vorholdUrl}/vorhold/rest/vorhold/v1`
  const user = await (await fetch(`${service}/token/user`, { headers: { tdTokenId: token } })).json()
  expect(user.organisationDatasourceUris['org.example.datamanager']).toBe(demo.dataUrl)
  expect(JSON.parse(user.organisationSystemSettings).applications).toEqual([
    { type: 'org.example.roomvio', version: '2_6' },
  ])

  expect((await call('/building')).status).toBe(200)
  expect((await call('/building', { headers: {} })).status).toBe(401)
  await control('POST', '/control/expire-tokens')
  expect((await call('/building')).status).toBe(401)
})

test('a fault changes as many answers as it says, and never a preflight or the cross-origin headers', async () => {
  await control('POST', '/control/faults', {
    path: '/rest/v1/person/17',
    method: 'GET',
    status: 500,
    body: '{}',
    times: 1,
  })
  const preflight = await call('/person/17', { method: 'OPTIONS' })
  expect(preflight.status).toBe(204)
  expect(preflight.headers.get('access-control-allow-headers')).toBe('tdAppId, tdTokenId, Content-Type')

  const failed = await call('/person/17')
  expect(failed.status).toBe(500)
  expect(failed.headers.get('access-control-allow-origin')).toBe(demo.appUrl)
  expect(failed.headers.get('access-control-allow-credentials')).toBe('true')
  expect((await call('/person/17')).status).toBe(200)

  await control('POST', '/control/faults', { path: '/rest/v1/person', drop: true })
  await expect(call('/person/17')).rejects.toThrow()
})

test('the received requests can be looked at as they came', async () => {
  await call('/building?orderBy=name&x=%5B%5D')
  await call('/building/1', { method: 'OPTIONS' })
  await call('/navigation/2/building/root', { method: 'POST', body: '7' })
  const requests = await (await control('GET', '/control/requests')).json()
  expect(requests).toMatchObject([
    { method: 'GET', url: '/rest/v1/building?orderBy=name&x=%5B%5D', headers: { tdtokenid: token }, body: '' },
    { method: 'POST', url: '/rest/v1/navigation/2/building/root', body: '7' },
  ])
  const signIns = await (await fetch(`${demo.vorholdUrl}/control/requests`)).json()
  expect(signIns.at(-1)).toMatchObject({ method: 'POST', body: '' })
})

test('writes change the data until a reset brings the first data back', async () => {
  const before = await read('/workspace/12/info')
  await call('/workspacestatus/null/workspace', { method: 'PUT', body: '[12]' })
  await call('/person/5', { method: 'PUT', body: JSON.stringify({ id: 5, lastname: 'Ny' }) })
  expect(await read('/workspace/12/info')).toMatchObject({ statusId: null, statusName: null, typeId: before.typeId })
  expect(await read('/person/5')).toMatchObject({ lastname: 'Ny', firstname: expect.any(String) })

  const form = new FormData()
  form.append('file', new File(['a note'], 'note.txt', { type: 'text/plain' }))
  const stored = await (
    await call('/building/1/documentfile', { method: 'POST', body: form, headers: { tdTokenId: token } })
  ).json()
  expect(await (await call(`/documentfile/${stored.id}/data`)).text()).toBe('a note')

  await call('/navigationfolder/3', { method: 'DELETE', body: 'true' })
  expect(await read('/navigationfolder/2/child')).toHaveLength(2)
  expect(await read('/building/2/node/parent?navigationId=1')).toEqual({ value: null })

  await control('POST', '/control/reset')
  expect(await read('/workspace/12/info')).toEqual(before)
  expect((await call(`/documentfile/${stored.id}`)).status).toBe(404)
})

test('addresses lead to what they name', async () => {
  const names = async (path: string) => (await read(path)).map(({ name }: { name: string }) => name)
  expect(await names('/navigationfolder/3/ascendant/info?includeSelf=true&navigationId=1')).toEqual([
    'West End',
    'Fjordvik',
    'North shore',
    'By town',
  ])
  expect((await call('/navigationfolder/1/parent?navigationId=1')).status).toBe(204)
  expect(await read('/building/7/node/parent?navigationId=1')).toEqual({ value: null })
  expect(await names('/building/6/floor?orderBy=name')).toEqual(['Attic', 'Floor 1'])
  expect(await names('/building/6/floor?orderBy=referenceHeight')).toEqual(['Floor 1', 'Attic'])
  expect(await names('/building?generalSearch=%25boathouse%25')).toEqual(['Old Boathouse'])
  expect(await names('/building?generalSearch=undefined')).toEqual([])
  expect((await read('/person?generalSearch=kari%20nyg'))[0].id).toBe(1)
  expect((await read('/component/uid/basin%2F4%3Fa%3D1%25')).id).toBe(4)
  expect((await read('/workspace/info?id%5B%5D=9&id%5B%5D=4')).map(({ id }: { id: number }) => id)).toEqual([9, 4])
  for (const path of ['/building/99999', '/building//floor', '/building/undefined/floor']) {
    expect((await call(path)).status, path).toBe(404)
  }
  expect(await read('/Building')).toEqual([])
  expect(await read('/lease/blank')).toEqual({})
  expect((await call(`/building?x=${'a'.repeat(100_000)}`)).status).toBe(200)
})

test('the built app is served with the real addresses, and nothing beside it', async () => {
  await mkdir(join(folder, 'assets'))
  await writeFile(join(folder, 'index.html'), '<a href="http://vorhold.demo/vorhold">http://data.demo/tiles</a>')
  await writeFile(join(folder, 'assets/app-a1B2c3D4.js'), 'start("http://app.demo")')

  const page = await fetch(demo.appUrl)
  expect(await page.text()).toBe(`<a href="${demo.centralUrl}/vorhold">${demo.dataUrl}/tiles</a>`)
  expect(page.headers.get('content-encoding')).toBe('gzip')
  expect(page.headers.get('cache-control')).toBe('no-cache')
  const script = await fetch(`${demo.appUrl}/assets/app-a1B2c3D4.js?v=1`)
  expect(await script.text()).toBe(`start("${demo.appUrl}")`)
  expect(script.headers.get('cache-control')).toContain('immutable')

  for (const path of ['/missing.js', '/assets', '/..%2f..%2f..%2fetc%2fpasswd', '/../../etc/passwd']) {
    expect(await statusOf(path), path).toBe(404)
  }
})

/** `fetch` would tidy the path before it is sent. */
function statusOf(path: string) {
  const { hostname, port } = new URL(demo.appUrl)
  return new Promise(resolve => {
    request({ hostname, port, path }, answer => resolve(answer.resume().statusCode)).end()
  })
}
