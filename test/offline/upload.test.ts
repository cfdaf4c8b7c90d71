import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { type Demo, startDemo } from '../../demo/start.ts'
import { frameworkOf } from '../../src/core/framework.ts'
import type { Id } from '../../src/core/ids.ts'
import { type Change, newChange } from '../../src/offline/handler/changes.ts'
import { type Access, createServer } from '../../src/offline/handler/server.ts'
import { type ChangeStore, sendNext } from '../../src/offline/handler/upload.ts'

let demo: Demo
let access: Access

beforeAll(async () => {
  demo = await startDemo({ port: 0 })
  const body = new URLSearchParams({ vorhold_useremail: '2_6@example.org', vorhold_userpassword: 'demo' })
  const signIn = await fetch(`${demo.vorholdUrl}/vorhold/rest/vorhold/v1/authenticate`, { method: 'POST', body })
  access = { base: demo.dataUrl, headers: { tdAppId: '1', tdTokenId: await signIn.text() } }
})
afterAll(() => demo.close())

const control = (method: string, path: string, body?: object) =>
  fetch(`${demo.dataUrl}/control/${path}`, { method, body: body ? JSON.stringify(body) : null })

beforeEach(async () => {
  for (const path of ['requests', 'faults']) await control('DELETE', path)
  await control('POST', 'reset')
})

/** What stays on the device when the page closes. */
function newStore() {
  let changes: Change[] = []
  let lastNumber = 0
  const pictureIds = new Map<string, Id>()
  const store: ChangeStore = {
    read: async () => ({ changes: [...changes], pictureIds: new Map(pictureIds) }),
    async add(change) {
      changes.push({ ...change, number: ++lastNumber })
    },
    async replace(change) {
      changes = changes.map(other => (other.number === change.number ? change : other))
    },
    async remove(removed, pictureId) {
      if (pictureId !== undefined) pictureIds.set(removed[0]!.pictureId!, pictureId)
      changes = changes.filter(({ number }) => !removed.some(other => other.number === number))
    },
  }
  return store
}

const server = () => createServer(frameworkOf('2.6'), access)

async function upload(store: ChangeStore): Promise<string> {
  for (;;) {
    const progress = await sendNext(store, server())
    if (progress !== 'next') return progress
  }
}

/** The changes that reached the server, without the readings in between. */
async function received(): Promise<string[]> {
  const requests: { method: string; url: string }[] = await (await control('GET', 'requests')).json()
  return requests
    .filter(({ method }) => method !== 'GET')
    .map(({ method, url }) => `${method} ${url.replace('/rest/v1/', '')}`)
}

const object = (id: number) => server().ask(139, { surveyInstanceObjectId: id }) as Promise<{ valueData: unknown }>
const picturesOf = (id: number) =>
  server().ask(136, { surveyInstanceObjectId: id }) as Promise<{ id: Id; name: string }[]>

function picture(fileName: string): FormData {
  const form = new FormData()
  form.append('file', new Blob(['a picture'], { type: 'image/jpeg' }))
  form.append('fileName', fileName)
  return form
}

const submit = (id: number, statusId: number) =>
  newChange(134, { surveyInstanceObjectId: id, submitData: { statusId } })

type Accident = [name: string, happen: (store: ChangeStore, path: string) => Promise<void>]
const accidents: Accident[] = [
  [
    'the connection breaks before a change is stored',
    async (_store, path) => void (await control('POST', 'faults', { path, times: 1, drop: true, method: 'POST' })),
  ],
  [
    'the connection breaks before the answer',
    async (_store, path) => void (await control('POST', 'faults', { path, times: 1, drop: 'answer', method: 'POST' })),
  ],
  [
    'the page closes before the queue knows of the answer',
    async store => {
      const { remove } = store
      store.remove = async () => {
        store.remove = remove
        throw new Error('The page is closed.')
      }
    },
  ],
]

test.each(accidents)('%s: the server has each change once and in order', async (_name, happen) => {
  const store = newStore()
  await store.add(newChange(137, { surveyInstanceObjectId: 7, formData: picture('chair_1.jpeg') }))
  await store.add(submit(7, 2))
  await store.add(newChange(114, { activityId: 4, statusId: 2 }))
  await happen(store, '/rest/v1/surveyinstanceobject/7/galleryimagefile')
  const first = await upload(store).catch(String)
  expect(first).toMatch(/later|closed/)
  expect(await upload(store)).toBe('empty')

  expect((await picturesOf(7)).map(({ name }) => name)).toEqual(['chair_1.jpeg'])
  expect((await object(7)).valueData).toEqual({ statusId: 2 })
  expect((await received()).slice(-2)).toEqual([
    'POST surveyinstanceobject/7/valuedata',
    'PUT cleaningactivity/4/status',
  ])
})

test('a picture that the browser sent twice by itself is there once, and an older one of its name stays', async () => {
  const store = newStore()
  const { ask, call } = server()
  await ask(137, { surveyInstanceObjectId: 7, formData: picture('chair.jpeg') })
  await store.add(newChange(137, { surveyInstanceObjectId: 7, formData: picture('chair.jpeg') }))
  const twice: typeof ask = async (CBID, record) => {
    if (CBID === 137) await ask(CBID, record)
    return ask(CBID, record)
  }
  expect(await sendNext(store, { ask: twice, call })).toBe('next')
  expect(await picturesOf(7)).toHaveLength(2)
  expect([...(await store.read()).pictureIds.values()]).toEqual([(await picturesOf(7))[1]!.id])
})

test('a removal that arrived without its answer is not refused as done already', async () => {
  const store = newStore()
  await store.add(newChange(140, { surveyInstanceObjectId: 1 }))
  await control('POST', 'faults', { path: '/rest/v1/surveyinstanceobject/1', times: 1, drop: 'answer' })
  expect(await upload(store)).toBe('later')
  expect(await upload(store)).toBe('empty')
  expect((await store.read()).changes).toEqual([])
  expect((await object(1)).valueData).toBeNull()
})

test('a refused change is set aside with what hangs on it, and all others arrive', async () => {
  const store = newStore()
  const refused = newChange(137, { surveyInstanceObjectId: 7, formData: picture('refused.jpeg') })
  await store.add(refused)
  await store.add(newChange(120, { galleryImageFileId: refused.pictureId }))
  await store.add(submit(8, 99))
  await store.add(submit(9, 3))
  await control('POST', 'faults', {
    path: '/rest/v1/surveyinstanceobject/7',
    status: 403,
    body: '{"reason":"Not your survey"}',
  })
  expect(await upload(store)).toBe('empty')
  const refusals = (await store.read()).changes.map(({ refusal }) => refusal)
  expect(refusals).toEqual(['Not your survey', 'The picture itself is not on the server', 'There is no status "99".'])
  expect((await object(9)).valueData).toEqual({ statusId: 3 })
})

test('later changes find a picture that was made here, and leave what the server knows of it', async () => {
  const store = newStore()
  const made = newChange(137, { surveyInstanceObjectId: 7, formData: picture('desk_1.jpeg') })
  await store.add(made)
  await store.add(
    newChange(164, { galleryImageFile: { id: made.pictureId, name: 'desk_1.jpeg', description: 'A desk' } }),
  )
  await store.add(newChange(128, { activityId: 4, specialDone: true }))
  expect(await upload(store)).toBe('empty')
  expect(await picturesOf(7)).toMatchObject([{ description: 'A desk', documentFileId: expect.any(Number) }])
  expect(await server().ask(110, { activityId: 4 })).toMatchObject({ specialDone: true, statusId: 1 })
})

test('a change over which the server fails lets the others pass after ten tries, not while the server is away', async () => {
  const store = newStore()
  await store.add(submit(7, 2))
  await store.add(submit(8, 2))
  await control('POST', 'faults', { path: '/rest/v1/surveyinstanceobject/7', status: 500 })
  await control('POST', 'faults', { path: '/rest/v1/ping', status: 502, times: 5 })
  for (let tries = 0; tries < 15; tries++) expect(await upload(store)).toBe('later')
  expect(await upload(store)).toBe('empty')
  expect((await store.read()).changes).toMatchObject([{ number: 1, refusal: 'Status 500' }])
})
