import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { type Demo, startDemo } from '../../demo/start.ts'
import { frameworkOf } from '../../src/core/framework.ts'
import type { Id } from '../../src/core/ids.ts'
import { type Change, newChange } from '../../src/offline/handler/changes.ts'
import { type Access, createServer, Failure } from '../../src/offline/handler/server.ts'
import { type ChangeStore, sendNext, settleNext } from '../../src/offline/handler/upload.ts'
import { isOutdated } from '../../src/offline/handler/values.ts'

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
    read: async () => ({
      changes: changes.filter(({ isUnsettled }) => !isUnsettled),
      unsettled: changes.filter(({ isUnsettled }) => isUnsettled),
      pictureIds: new Map(pictureIds),
    }),
    async add(change) {
      changes.push({ number: ++lastNumber, ...change })
    },
    async replace(change) {
      changes = changes.map(other => (other.number === change.number ? change : other))
    },
    async finish(change, pictureId) {
      if (pictureId !== undefined) pictureIds.set(change.pictureId!, pictureId)
      if (change.isUnsettled) await store.replace(change)
      else await store.remove([change])
    },
    async remove(removed) {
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

function picture(fileName: string, content = 'a picture'): FormData {
  const form = new FormData()
  form.append('file', new Blob([content], { type: 'image/jpeg' }))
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
      const { finish } = store
      store.finish = async () => {
        store.finish = finish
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

test.each([
  ['and answered', 2, true],
  ['and never answered', 3, false],
  ['and never got through', 0, false],
])(
  'a picture that the browser sent again by itself %s is there once, beside others of its name',
  async (...accident) => {
    const [, times, isAnswered] = accident
    const store = newStore()
    const { ask, call } = server()
    const send = (content: string) => ask(137, { surveyInstanceObjectId: 7, formData: picture('chair.jpeg', content) })
    await send('mine')
    await store.add(newChange(137, { surveyInstanceObjectId: 7, formData: picture('chair.jpeg', 'mine') }))
    const repeated: typeof ask = async (CBID, record) => {
      if (CBID !== 137) return ask(CBID, record)
      await send("another person's")
      let answer: unknown
      for (let time = 0; time < times; time++) answer = await ask(CBID, record)
      if (isAnswered) return answer
      throw new Failure(0, 'No answer')
    }
    expect(await sendNext(store, { ask: repeated, call })).toBe(isAnswered ? 'next' : 'later')
    expect(await upload(store)).toBe('empty')
    const ids = (await picturesOf(7)).map(({ id }) => id)
    const contents = await Promise.all(ids.map(id => ask(163, { galleryImageFileId: id })))
    expect(contents.map(content => atob(String(content).split(',')[1]!)).sort()).toEqual([
      "another person's",
      'mine',
      'mine',
    ])
    expect(ids.slice(1)).toContain([...(await store.read()).pictureIds.values()][0])
  },
)

test('a picture that was chosen twice is there twice, also after the first one went out again', async () => {
  const store = newStore()
  for (let time = 0; time < 2; time++) {
    await store.add(newChange(137, { surveyInstanceObjectId: 7, formData: picture('chair.jpeg') }))
  }
  await control('POST', 'faults', { path: '/rest/v1/surveyinstanceobject/7', times: 1, drop: 'answer', method: 'POST' })
  expect([await upload(store), await upload(store)]).toEqual(['later', 'empty'])
  expect(await settleNext(store, server())).toBe('next')
  expect(await picturesOf(7)).toHaveLength(2)
})

test.each([
  ['its own older value', 2, 3],
  ["another person's", 1, 1],
])('after a change that went out twice, a newer one replaces %s', async (_whose, late, expected) => {
  const store = newStore()
  await store.add(submit(7, 2))
  await control('POST', 'faults', { path: '/rest/v1/surveyinstanceobject/7', times: 1, drop: true })
  expect([await upload(store), await upload(store)]).toEqual(['later', 'empty'])
  await store.add(submit(7, 3))
  await upload(store)
  await server().ask(134, { surveyInstanceObjectId: 7, submitData: { statusId: late } })
  expect([await settleNext(store, server()), await settleNext(store, server())]).toEqual(['next', 'empty'])
  await upload(store)
  expect((await object(7)).valueData).toEqual({ statusId: expected })
})

test('a whole record that comes back late takes none of the newer values with it', async () => {
  const store = newStore()
  const late = { id: 4, statusId: 1, specialDone: true }
  await store.add(newChange(128, { activityId: 4, specialDone: true }))
  await control('POST', 'faults', { path: '/rest/v1/cleaningactivity/4', method: 'PUT', times: 1, drop: true })
  expect([await upload(store), await upload(store)]).toEqual(['later', 'empty'])
  await store.add(newChange(114, { activityId: 4, statusId: 2 }))
  await store.add(newChange(128, { activityId: 4, specialDone: false }))
  await upload(store)
  await server().ask(116, { cleaningActivity: late })
  await settleNext(store, server())
  await upload(store)
  expect(await server().ask(110, { activityId: 4 })).toMatchObject({ statusId: 2, specialDone: false })
})

test('a refused change is outdated once a later one has set the same, also when that one has left the queue', async () => {
  const store = newStore()
  const isFirstOutdated = async () => {
    const { changes } = await store.read()
    return isOutdated(changes[0]!, changes)
  }
  await store.add(submit(7, 99))
  await store.add(submit(8, 2))
  await upload(store)
  expect(await isFirstOutdated()).toBe(false)
  await store.add(newChange(140, { surveyInstanceObjectId: '7' }))
  expect(await isFirstOutdated()).toBe(true)
  await upload(store)
  expect([(await store.read()).changes.length, await isFirstOutdated()]).toEqual([1, true])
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
