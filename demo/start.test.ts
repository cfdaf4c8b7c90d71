/*
 * Tests the demo's servers over real HTTP. They start once for all tests, on free ports and with a
 * temporary folder in place of the built app. Before each test, control requests to the data
 * manager undo what earlier tests changed, and a new sign-in supplies the token that `fetchData`
 * sends. The tests share the servers, the folder and the token, so they have to run one after
 * another.
 */
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises'
import { request } from 'node:http'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { type Demo, startDemo } from './start.ts'

let demo: Demo
let appFolder: string
let token: string

beforeAll(async () => {
  appFolder = await mkdtemp(join(tmpdir(), 'demo-'))
  // Port 0 lets the system choose free ports, so the tests can run beside a started demo. The URLs
  // are known only from the result.
  demo = await startDemo({ port: 0, folder: appFolder })
})

afterAll(async () => {
  await demo.close()
  await rm(appFolder, { recursive: true })
})

beforeEach(async () => {
  await sendControlRequest('POST', '/control/reset')
  await sendControlRequest('DELETE', '/control/faults')
  await sendControlRequest('DELETE', '/control/requests')
  const response = await signIn('2_6', 'demo')
  token = await response.text()
})

function signIn(name: string, password: string) {
  // URLSearchParams encodes the values, so a password such as "a&b=c+d e" stays one field and
  // keeps its plus sign and space.
  const form = new URLSearchParams({ vorhold_useremail: `${name}@example.org`, vorhold_userpassword: password })
  return fetch(`${demo.vorholdUrl}/vorhold/rest/vorhold/v1/authenticate`, { method: 'POST', body: form })
}

function sendControlRequest(method: string, path: string, body?: object) {
  // Without a body, the spread adds no property. This matters for GET, because `fetch` throws if a
  // GET request has a body.
  return fetch(demo.dataUrl + path, { method, ...(body && { body: JSON.stringify(body) }) })
}

/** Sends a request to the data manager, with the headers that the app sends. */
function fetchData(path: string, options: RequestInit = {}) {
  const headers = { tdAppId: '3', tdTokenId: token, origin: demo.appUrl, 'content-type': 'application/json' }
  // Headers in the options replace the default ones as a whole; they aren't merged. With `{
  // headers: {} }`, a request therefore has no token.
  return fetch(`${demo.dataUrl}/rest/v1${path}`, { headers, ...options })
}

async function fetchJson(path: string) {
  const response = await fetchData(path)
  return response.json()
}

/** Requests a list, and returns only one field of its records. */
async function fetchField(path: string, field: 'id' | 'name') {
  const records: Record<string, unknown>[] = await fetchJson(path)
  return records.map(record => record[field])
}

test('signs users in, returns who they are, and rejects requests without a valid token', async () => {
  expect((await signIn('2_6', 'wrong')).status).toBe(401)
  expect((await signIn('password', 'a&b=c+d e')).status).toBe(200)

  const userUrl = `${demo.vorholdUrl}/vorhold/rest/vorhold/v1/token/user`
  const userResponse = await fetch(userUrl, { headers: { tdTokenId: token } })
  const user = await userResponse.json()
  expect(user.organisationDatasourceUris['org.example.datamanager']).toBe(demo.dataUrl)
  // The settings are a JSON text inside the JSON response, so they are parsed a second time. The
  // version is the generation of the account that signed in.
  expect(JSON.parse(user.organisationSystemSettings).applications).toEqual([
    { type: 'org.example.roomvio', version: '2_6' },
  ])

  expect((await fetchData('/building')).status).toBe(200)
  expect((await fetchData('/building', { headers: {} })).status).toBe(401)
  // This comes last because it also ends the session of the shared token. The next test gets a new
  // one.
  await sendControlRequest('POST', '/control/expire-tokens')
  expect((await fetchData('/building')).status).toBe(401)
})

test('applies a fault to the requested number of responses, but not to preflights and CORS headers', async () => {
  await sendControlRequest('POST', '/control/faults', {
    path: '/rest/v1/person/17',
    method: 'GET',
    status: 500,
    body: '{}',
    times: 1,
  })
  const preflight = await fetchData('/person/17', { method: 'OPTIONS' })
  expect(preflight.status).toBe(204)
  expect(preflight.headers.get('access-control-allow-headers')).toBe('tdAppId, tdTokenId, Content-Type')

  const faultyResponse = await fetchData('/person/17')
  expect(faultyResponse.status).toBe(500)
  expect(faultyResponse.headers.get('access-control-allow-origin')).toBe(demo.appUrl)
  expect(faultyResponse.headers.get('access-control-allow-credentials')).toBe('true')
  // The fault was limited to one response, and the first GET used it up.
  expect((await fetchData('/person/17')).status).toBe(200)

  // This fault names no method and only the start of the path, but has to affect "/person/17" too.
  // A dropped connection gives no status, so `fetch` itself rejects.
  await sendControlRequest('POST', '/control/faults', { path: '/rest/v1/person', drop: true })
  await expect(fetchData('/person/17')).rejects.toThrow()
})

test('records requests exactly as received, but without passwords', async () => {
  await fetchData('/building?orderBy=name&x=%5B%5D')
  await fetchData('/building/1', { method: 'OPTIONS' })
  await fetchData('/navigation/2/building/root', { method: 'POST', body: '7' })
  const dataResponse = await sendControlRequest('GET', '/control/requests')
  // The array must match in length too, so neither the preflight nor the control requests may be
  // recorded. The URL stays percent-encoded, while Node.js turns header names into lower case.
  expect(await dataResponse.json()).toMatchObject([
    { method: 'GET', url: '/rest/v1/building?orderBy=name&x=%5B%5D', headers: { tdtokenid: token }, body: '' },
    { method: 'POST', url: '/rest/v1/navigation/2/building/root', body: '7' },
  ])
  const vorholdResponse = await fetch(`${demo.vorholdUrl}/control/requests`)
  const vorholdRequests = await vorholdResponse.json()
  // The Vorhold service's records aren't cleared before each test, so only the last one is
  // checked: the sign-in, whose body contained the password.
  expect(vorholdRequests.at(-1)).toMatchObject({ method: 'POST', body: '' })
})

test('keeps changes until a reset restores the initial data', async () => {
  const initialInfo = await fetchJson('/workspace/12/info')
  await fetchData('/workspacestatus/null/workspace', { method: 'PUT', body: '[12]' })
  await fetchData('/person/5', { method: 'PUT', body: JSON.stringify({ id: 5, lastname: 'Ny' }) })
  expect(await fetchJson('/workspace/12/info')).toMatchObject({
    statusId: null,
    statusName: null,
    typeId: initialInfo.typeId,
  })
  // The PUT request contained no first name. The row must keep its own, because changes are merged
  // into it.
  expect(await fetchJson('/person/5')).toMatchObject({ lastname: 'Ny', firstname: expect.any(String) })

  const form = new FormData()
  form.append('file', new File(['a note'], 'note.txt', { type: 'text/plain' }))
  // These headers leave out the content type, so that `fetch` sets the multipart type with the
  // boundary of this form.
  const uploadOptions = { method: 'POST', body: form, headers: { tdTokenId: token } }
  const uploadResponse = await fetchData('/building/1/documentfile', uploadOptions)
  const uploadedFile = await uploadResponse.json()
  const fileResponse = await fetchData(`/documentfile/${uploadedFile.id}/data`)
  expect(await fileResponse.text()).toBe('a note')

  await fetchData('/navigationfolder/3', { method: 'DELETE', body: 'true' })
  expect(await fetchJson('/navigationfolder/2/child')).toHaveLength(2)
  expect(await fetchJson('/building/2/node/parent?navigationId=1')).toEqual({ value: null })

  await sendControlRequest('POST', '/control/reset')
  expect(await fetchJson('/workspace/12/info')).toEqual(initialInfo)
  expect((await fetchData(`/documentfile/${uploadedFile.id}`)).status).toBe(404)
})

test('finds, sorts and selects records by path and query', async () => {
  const ancestorsPath = '/navigationfolder/3/ascendant/info?includeSelf=true&navigationId=1'
  expect(await fetchField(ancestorsPath, 'name')).toEqual(['West End', 'Fjordvik', 'North shore', 'By town'])
  // A folder without a parent gives an empty 204 response, but a building without one gives an
  // object whose value is null.
  expect((await fetchData('/navigationfolder/1/parent?navigationId=1')).status).toBe(204)
  expect(await fetchJson('/building/7/node/parent?navigationId=1')).toEqual({ value: null })
  expect(await fetchField('/building/6/floor?orderBy=name', 'name')).toEqual(['Attic', 'Floor 1'])
  expect(await fetchField('/building/6/floor?orderBy=referenceHeight', 'name')).toEqual(['Floor 1', 'Attic'])
  expect(await fetchField('/building?generalSearch=%25boathouse%25', 'name')).toEqual(['Old Boathouse'])
  // The word "undefined" is searched for like any other text, so the list is empty instead of
  // complete.
  expect(await fetchField('/building?generalSearch=undefined', 'name')).toEqual([])
  const [firstPerson] = await fetchField('/person?generalSearch=kari%20nyg', 'id')
  expect(firstPerson).toBe(1)
  // The uid is "basin/4?a=1%" when decoded. The path must be split before decoding, or the slash
  // in the uid would start a new segment.
  expect(await fetchJson('/component/uid/basin%2F4%3Fa%3D1%25')).toMatchObject({ id: 4 })
  // The rows come in the order of the requested ids, 9 before 4, not in the table's order.
  expect(await fetchField('/workspace/info?id%5B%5D=9&id%5B%5D=4', 'id')).toEqual([9, 4])
})

test('rejects paths without a valid id, and handles paths without a route of their own', async () => {
  for (const path of ['/building/99999', '/building//floor', '/building/undefined/floor']) {
    expect((await fetchData(path)).status, path).toBe(404)
  }
  expect(await fetchJson('/Building')).toEqual([])
  expect(await fetchJson('/lease/blank')).toEqual({})
  // Node.js by default limits a request's headers, including its URL, to far less than these
  // 100,000 characters.
  expect((await fetchData(`/building?x=${'a'.repeat(100_000)}`)).status).toBe(200)
})

test("serves the built app with the servers' real URLs, and no files outside its folder", async () => {
  await mkdir(join(appFolder, 'assets'))
  // The server is already running when these files appear, so it has to find them at the time of a
  // request. The host "vorhold.demo" stands for the central service, not for the organisation's
  // own.
  await writeFile(join(appFolder, 'index.html'), '<a href="http://vorhold.demo/vorhold">http://data.demo/tiles</a>')
  await writeFile(join(appFolder, 'assets/app-a1B2c3D4.js'), 'start("http://app.demo")')

  const page = await fetch(demo.appUrl)
  expect(await page.text()).toBe(`<a href="${demo.centralUrl}/vorhold">${demo.dataUrl}/tiles</a>`)
  expect(page.headers.get('content-encoding')).toBe('gzip')
  expect(page.headers.get('cache-control')).toBe('no-cache')
  const script = await fetch(`${demo.appUrl}/assets/app-a1B2c3D4.js?v=1`)
  expect(await script.text()).toBe(`start("${demo.appUrl}")`)
  expect(script.headers.get('cache-control')).toContain('immutable')

  // "/assets" is a folder, not a file. In the third path, "%2f" becomes a slash once decoded, so
  // ".." has to be handled after decoding as well.
  for (const path of ['/missing.js', '/assets', '/..%2f..%2f..%2fetc%2fpasswd', '/../../etc/passwd']) {
    expect(await statusOf(path), path).toBe(404)
  }
})

/** Requests a path of the app's server without `fetch`, which would resolve ".." before it sends the request. */
function statusOf(path: string) {
  const { hostname, port } = new URL(demo.appUrl)
  return new Promise(resolve => {
    request({ hostname, port, path }, response => {
      // The body isn't needed, but it must be consumed so that the response ends and frees its
      // connection.
      response.resume()
      resolve(response.statusCode)
    }).end()
  })
}
