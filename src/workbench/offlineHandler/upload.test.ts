import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { type Demo, startDemo } from '../../../demo/start.ts'
import { fetchToken } from '../../../test/signInWithoutForm.ts'
import { frameworkOf } from '../../core/framework.ts'
import type { Id } from '../../core/ids.ts'
import { operationIds } from '../../offline/operations/operationIds.ts'
import { type Change, isUnverified } from './change.ts'
import { createChange } from './createChange.ts'
import { resolveNextUnverifiedChange } from './lateRequests.ts'
import { isOutdated } from './recordUpdates.ts'
import { createServer, RequestError, type ServerAccess } from './server.ts'
import type { QueueStore } from './store.ts'
import { uploadNextChange } from './upload.ts'

let demo: Demo
let access: ServerAccess

beforeAll(async () => {
  demo = await startDemo({ port: 0 })
  const tdTokenId = await fetchToken(demo, '2_6@example.org')
  access = { baseUrl: demo.dataUrl, headers: { tdAppId: '1', tdTokenId } }
})
afterAll(() => demo.close())

/** Sends a request to the demo servers' test functions, which reset the data, list the requests or cause faults. */
const control = (method: string, path: string, body?: object) =>
  fetch(`${demo.dataUrl}/control/${path}`, { method, body: body ? JSON.stringify(body) : null })

beforeEach(async () => {
  for (const path of ['requests', 'faults']) await control('DELETE', path)
  await control('POST', 'reset')
})

/** Creates a queue that is only in memory instead of the database. */
function createStore() {
  let changes: Change[] = []
  let lastNumber = 0
  const serverPictureIds = new Map<string, Id>()
  const store: QueueStore = {
    readQueue: async () => ({ changes, serverPictureIds: new Map(serverPictureIds) }),
    async addToQueue(change) {
      changes = [...changes, { number: ++lastNumber, ...change }]
    },
    async updateChange(number, fields) {
      changes = changes.map(change => (change.number === number ? { ...change, ...fields } : change))
    },
    async completeUpload(change, serverPictureId) {
      if (serverPictureId !== undefined) serverPictureIds.set(change.newPictureId!, serverPictureId)
      if (change.state === 'unverified') await store.updateChange(change.number, change)
      else await store.deleteChanges([change])
    },
    async deleteChanges(deletedChanges) {
      changes = changes.filter(({ number }) => !deletedChanges.some(deleted => deleted.number === number))
    },
  }
  return store
}

/** Returns the changes that the server doesn't have: the waiting and the refused ones. */
async function readChangesNotOnServer(store: QueueStore): Promise<Change[]> {
  const { changes } = await store.readQueue()
  return changes.filter(change => !isUnverified(change))
}

const server = () => createServer(frameworkOf('2.6'), access)

/** Uploads the waiting changes until there are none, or one must be tried again later. */
async function upload(store: QueueStore): Promise<string> {
  for (;;) {
    const progress = await uploadNextChange(store, server())
    if (progress !== 'continue') return progress
  }
}

/** Returns the requests that the server has received, except the reads. */
async function receivedChanges(): Promise<string[]> {
  const requests: { method: string; url: string }[] = await (await control('GET', 'requests')).json()
  return requests
    .filter(({ method }) => method !== 'GET')
    .map(({ method, url }) => `${method} ${url.replace('/rest/v1/', '')}`)
}

const readObject = (id: number) =>
  server().callById(operationIds.surveyObject, { surveyInstanceObjectId: id }) as Promise<{ valueData: unknown }>
async function readPicturesOf(surveyInstanceObjectId: number) {
  const pictures = await server().callById(operationIds.surveyObjectPictures, { surveyInstanceObjectId })
  return pictures as { id: Id; name: string }[]
}

function createPictureForm(fileName: string, content = 'a picture'): FormData {
  const form = new FormData()
  form.append('file', new Blob([content], { type: 'image/jpeg' }))
  form.append('fileName', fileName)
  return form
}

/** Creates a change that adds a picture to the survey object 7. */
function createPictureUpload(fileName: string, content?: string) {
  const formData = createPictureForm(fileName, content)
  return createChange(operationIds.uploadSurveyObjectPicture, { surveyInstanceObjectId: 7, formData })
}

/** Creates a change that sets the status of a survey object. */
const createStatusChange = (id: number, statusId: number) =>
  createChange(operationIds.submitValues, { surveyInstanceObjectId: id, submitData: { statusId } })

/** An interruption of an upload. `path` is the path of the request that is interrupted. */
type Interruption = [name: string, interrupt: (store: QueueStore, path: string) => Promise<void>]
const interruptions: Interruption[] = [
  [
    'the connection breaks before the server gets the change',
    async (_store, path) => void (await control('POST', 'faults', { path, times: 1, drop: true, method: 'POST' })),
  ],
  [
    'the connection breaks before the response',
    async (_store, path) => void (await control('POST', 'faults', { path, times: 1, drop: 'answer', method: 'POST' })),
  ],
  [
    'the page is closed before the response is stored',
    async store => {
      const { completeUpload } = store
      store.completeUpload = async () => {
        store.completeUpload = completeUpload
        throw new Error('The page is closed.')
      }
    },
  ],
]

test.each(interruptions)('if %s, each change still takes effect once and in order', async (_name, interrupt) => {
  const store = createStore()
  await store.addToQueue(createPictureUpload('chair_1.jpeg'))
  await store.addToQueue(createStatusChange(7, 2))
  await store.addToQueue(createChange(operationIds.setActivityStatus, { activityId: 4, statusId: 2 }))
  await interrupt(store, '/rest/v1/surveyinstanceobject/7/galleryimagefile')
  const firstResult = await upload(store).catch(String)
  expect(firstResult).toMatch(/retryLater|closed/)
  expect(await upload(store)).toBe('nothingToDo')

  expect((await readPicturesOf(7)).map(({ name }) => name)).toEqual(['chair_1.jpeg'])
  expect((await readObject(7)).valueData).toEqual({ statusId: 2 })
  expect((await receivedChanges()).slice(-2)).toEqual([
    'POST surveyinstanceobject/7/valuedata',
    'PUT cleaningactivity/4/status',
  ])
})

test.each([
  ['twice, with a response', 2, true],
  ['three times, without a response', 3, false],
  ['never', 0, false],
])(
  'stores a picture once if the repeated upload reaches the server %s, and keeps others of the same name',
  async (_case, timesReceived, hasResponse) => {
    const store = createStore()
    const { callById, callByPath } = server()
    const uploadDirectly = (content: string) =>
      callById(operationIds.uploadSurveyObjectPicture, {
        surveyInstanceObjectId: 7,
        formData: createPictureForm('chair.jpeg', content),
      })
    await uploadDirectly('mine')
    await store.addToQueue(createPictureUpload('chair.jpeg', 'mine'))
    const callWithRepeatedUploads: typeof callById = async (operationId, args) => {
      if (operationId !== operationIds.uploadSurveyObjectPicture) return callById(operationId, args)
      await uploadDirectly("another person's")
      let response: unknown
      for (let time = 0; time < timesReceived; time++) response = await callById(operationId, args)
      if (hasResponse) return response
      throw new RequestError(0, 'No response')
    }
    expect(await uploadNextChange(store, { callById: callWithRepeatedUploads, callByPath })).toBe(
      hasResponse ? 'continue' : 'retryLater',
    )
    expect(await upload(store)).toBe('nothingToDo')
    const ids = (await readPicturesOf(7)).map(({ id }) => id)
    const contents = await Promise.all(ids.map(id => callById(operationIds.pictureFile, { galleryImageFileId: id })))
    expect(contents.map(content => atob(String(content).split(',')[1]!)).sort()).toEqual([
      "another person's",
      'mine',
      'mine',
    ])
    expect(ids.slice(1)).toContain([...(await store.readQueue()).serverPictureIds.values()][0])
  },
)

test('stores a picture twice if the user has added it twice, even if the first upload is repeated', async () => {
  const store = createStore()
  for (let time = 0; time < 2; time++) {
    await store.addToQueue(createPictureUpload('chair.jpeg'))
  }
  await control('POST', 'faults', { path: '/rest/v1/surveyinstanceobject/7', times: 1, drop: 'answer', method: 'POST' })
  expect([await upload(store), await upload(store)]).toEqual(['retryLater', 'nothingToDo'])
  expect(await resolveNextUnverifiedChange(store, server())).toBe('continue')
  expect(await readPicturesOf(7)).toHaveLength(2)
})

test.each([
  ['restores the newer value if a late request has overwritten it', 2, 3],
  ["keeps another person's value", 1, 1],
])('after a change that was sent twice, %s', async (_name, lateStatusId, expectedStatusId) => {
  const store = createStore()
  await store.addToQueue(createStatusChange(7, 2))
  await control('POST', 'faults', { path: '/rest/v1/surveyinstanceobject/7', times: 1, drop: true })
  expect([await upload(store), await upload(store)]).toEqual(['retryLater', 'nothingToDo'])
  await store.addToQueue(createStatusChange(7, 3))
  await upload(store)
  await server().callById(operationIds.submitValues, {
    surveyInstanceObjectId: 7,
    submitData: { statusId: lateStatusId },
  })
  expect([
    await resolveNextUnverifiedChange(store, server()),
    await resolveNextUnverifiedChange(store, server()),
  ]).toEqual(['continue', 'nothingToDo'])
  await upload(store)
  expect((await readObject(7)).valueData).toEqual({ statusId: expectedStatusId })
})

test('restores all newer values that a late request with a whole record has overwritten', async () => {
  const store = createStore()
  const lateRecord = { id: 4, statusId: 1, specialDone: true }
  await store.addToQueue(createChange(operationIds.setSpecialDone, { activityId: 4, specialDone: true }))
  await control('POST', 'faults', { path: '/rest/v1/cleaningactivity/4', method: 'PUT', times: 1, drop: true })
  expect([await upload(store), await upload(store)]).toEqual(['retryLater', 'nothingToDo'])
  await store.addToQueue(createChange(operationIds.setActivityStatus, { activityId: 4, statusId: 2 }))
  await store.addToQueue(createChange(operationIds.setSpecialDone, { activityId: 4, specialDone: false }))
  await upload(store)
  await server().callById(operationIds.updateActivity, { cleaningActivity: lateRecord })
  await resolveNextUnverifiedChange(store, server())
  await upload(store)
  expect(await server().callById(operationIds.activity, { activityId: 4 })).toMatchObject({
    statusId: 2,
    specialDone: false,
  })
})

test('a refused change is outdated after a newer one to the same field, even after that one was uploaded', async () => {
  const store = createStore()
  const isFirstOutdated = async () => {
    const changes = await readChangesNotOnServer(store)
    return isOutdated(changes[0]!, changes)
  }
  await store.addToQueue(createStatusChange(7, 99))
  await store.addToQueue(createStatusChange(8, 2))
  await upload(store)
  expect(await isFirstOutdated()).toBe(false)
  await store.addToQueue(createChange(operationIds.resetValues, { surveyInstanceObjectId: '7' }))
  expect(await isFirstOutdated()).toBe(true)
  await upload(store)
  expect([(await readChangesNotOnServer(store)).length, await isFirstOutdated()]).toEqual([1, true])
})

test('a deletion whose response was lost is not refused when it is repeated', async () => {
  const store = createStore()
  await store.addToQueue(createChange(operationIds.resetValues, { surveyInstanceObjectId: 1 }))
  await control('POST', 'faults', { path: '/rest/v1/surveyinstanceobject/1', times: 1, drop: 'answer' })
  expect(await upload(store)).toBe('retryLater')
  expect(await upload(store)).toBe('nothingToDo')
  expect(await readChangesNotOnServer(store)).toEqual([])
  expect((await readObject(1)).valueData).toBeNull()
})

test('refuses changes to a picture whose upload was refused, and uploads all other changes', async () => {
  const store = createStore()
  const refusedUpload = createPictureUpload('refused.jpeg')
  await store.addToQueue(refusedUpload)
  await store.addToQueue(createChange(operationIds.removePicture, { galleryImageFileId: refusedUpload.newPictureId }))
  await store.addToQueue(createStatusChange(8, 99))
  await store.addToQueue(createStatusChange(9, 3))
  await control('POST', 'faults', {
    path: '/rest/v1/surveyinstanceobject/7',
    status: 403,
    body: '{"reason":"Not your survey"}',
  })
  expect(await upload(store)).toBe('nothingToDo')
  const refusals = (await readChangesNotOnServer(store)).map(({ refusalReason }) => refusalReason)
  expect(refusals).toEqual(['Not your survey', 'The picture itself is not on the server', 'There is no status "99".'])
  expect((await readObject(9)).valueData).toEqual({ statusId: 3 })
})

test('changes a new picture by its id on the server, and keeps the other fields of its record there', async () => {
  const store = createStore()
  const pictureUpload = createPictureUpload('desk_1.jpeg')
  await store.addToQueue(pictureUpload)
  await store.addToQueue(
    createChange(operationIds.updatePicture, {
      galleryImageFile: { id: pictureUpload.newPictureId, name: 'desk_1.jpeg', description: 'A desk' },
    }),
  )
  await store.addToQueue(createChange(operationIds.setSpecialDone, { activityId: 4, specialDone: true }))
  expect(await upload(store)).toBe('nothingToDo')
  expect(await readPicturesOf(7)).toMatchObject([{ description: 'A desk', documentFileId: expect.any(Number) }])
  expect(await server().callById(operationIds.activity, { activityId: 4 })).toMatchObject({
    specialDone: true,
    statusId: 1,
  })
})

test('refuses a change after ten server errors, not counting those while the server does not respond to a ping', async () => {
  const store = createStore()
  await store.addToQueue(createStatusChange(7, 2))
  await store.addToQueue(createStatusChange(8, 2))
  await control('POST', 'faults', { path: '/rest/v1/surveyinstanceobject/7', status: 500 })
  await control('POST', 'faults', { path: '/rest/v1/ping', status: 502, times: 5 })
  for (let tries = 0; tries < 15; tries++) expect(await upload(store)).toBe('retryLater')
  expect(await upload(store)).toBe('nothingToDo')
  expect(await readChangesNotOnServer(store)).toMatchObject([{ number: 1, refusalReason: 'Status 500' }])
})
