import { afterEach, beforeEach, expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import '../../theme.css'
import { type FakeServer, startFakeServer } from '../../../../test/fakeServer.ts'
import { setFrameworkVersion } from '../../../../test/frameworkVersion.ts'
import { tap } from '../../../../test/touchScreen.ts'
import { listen } from '../../../core/events.ts'
import '../input.ts'
import '../paddingBox.ts'
import { hasUnsavedWork, saveTypedText } from '../../../core/unsavedWork.ts'
import { activatePage } from '../../frame/activatePage.ts'
import { loadPageContainer } from '../../frame/loadPageContainer.ts'
import '../../lists/gridView.ts'
import pages from './pageGalleryImageViewer.example.html?raw'
import viewerMarkup from './pageGalleryImageViewer.html?raw'
import { openGalleryImageViewer, pageGalleryImageViewer } from './pageGalleryImageViewer.ts'

let server: FakeServer
let events: string[]

const drawing = '<svg xmlns="http://www.w3.org/2000/svg" width="200" height="100"/>'
const files = {
  '/documentfile/2': { id: 2, name: 'Fjord.png', description: 'The fjord' },
  '/documentfile/3': { id: 3, name: 'Wide <b>view</b>.png' },
  '/galleryimagefile/102/data': 'fjord',
  '/galleryimagefile/103/data': 'wide',
}

beforeEach(() => {
  server = startFakeServer({ ...files })
  events = []
  document.body.innerHTML = pages
  document.body.firstElementChild!.insertAdjacentHTML('beforeend', viewerMarkup)
  loadPageContainer()
  byId('mainPageContainer')!.addEventListener('click', ({ target }) => {
    if ((target as Element).matches('#galleryImageViewerBackButton')) events.push('back')
  })
  listen(byId('mainPageContainer')!, 'galleryImageDeleted', ({ detail }) => events.push(`deleted ${detail.id}`))
  activatePage('pictures')
})

afterEach(() => {
  pageGalleryImageViewer(byId('pageGalleryImageViewer'), 'destroy')
})

const byId = (id: string) => document.getElementById(id)
const title = () => byId('galleryImageViewerPageHeaderValue')?.textContent
const picture = () => document.querySelector<HTMLImageElement>('#pageGalleryImageViewerContainer img')
const contentOf = (image: HTMLImageElement | null) => image && atob(image.src.split('base64,')[1]!)
const description = () => document.querySelector<HTMLTextAreaElement>('#galleryImageDescription textarea')
const press = (id: string) => byId(id)!.click()
const errors = () => [...document.querySelectorAll('[data-role="popup"] .error')].map(it => it.textContent)

async function open(...args: Parameters<typeof openGalleryImageViewer>): Promise<void> {
  openGalleryImageViewer(...args)
  await expect.poll(picture).not.toBeNull()
}

test('ignores late responses for the previous picture, and deletes the current one', async () => {
  const { '/documentfile/2': _slow, '/galleryimagefile/102/data': _bytes, ...otherResponses } = server.responses
  server.responses = otherResponses
  openGalleryImageViewer(102, 2, false)
  await open(103, 3, false)
  server.respond('/documentfile/2', files['/documentfile/2'])
  server.respond('/galleryimagefile/102/data', 'fjord')
  await new Promise(resolve => setTimeout(resolve, 50))
  expect([title(), contentOf(picture())]).toEqual(['Wide <b>view</b>.png', 'wide'])

  server.responses = {}
  press('deleteGalleryImageButton')
  press('deleteGalleryImageButton')
  expect([server.changes, events]).toEqual([['DELETE /documentfile/3 true'], []])
  // The server refuses the deletion, and then returns the file, which therefore still exists.
  for (const response of [500, files['/documentfile/3']]) server.respond('/documentfile/3', response)
  await expect.poll(errors).toEqual(['An error occured✖'])
  press('deleteGalleryImageButton')
  server.responses['/documentfile/3'] = 404
  server.respond('/documentfile/3', 0)
  await expect.poll(() => events).toEqual(['deleted 103', 'back'])
})

test("the second tap of a double tap that opens a picture doesn't delete it", async () => {
  await open(102, 2)
  const { x, y, width, height } = byId('deleteGalleryImageButton')!.getBoundingClientRect()
  activatePage('pictures')
  const opener = document.body.appendChild(document.createElement('button'))
  opener.style.cssText = `position: fixed; inset: ${y}px auto auto ${x}px; width: ${width}px; height: ${height}px; z-index: 9999`
  opener.addEventListener('click', () => {
    opener.remove()
    openGalleryImageViewer(102, 2)
  })
  await tap(opener, 0)
  await expect.poll(() => byId('deleteGalleryImageButton')!.hidden).toBe(false)
  await tap(byId('deleteGalleryImageButton')!, 300)
  expect(server.changes).toEqual([])
})

test('saves a description completely if the user leaves the page while typing', async () => {
  await open(102, 2, false)
  await expect.poll(description).not.toBeNull()
  const field = description()!
  await userEvent.click(field)
  field.setSelectionRange(4, 4)
  await userEvent.keyboard('grå 🌊')
  server.responses = {}
  // The text that is being typed is saved, and counts as unsaved work until the server has it.
  saveTypedText()
  expect(hasUnsavedWork()).toBe(true)
  activatePage('pictures')
  expect(server.changes).toEqual(['PUT /documentfile/2 {"id":2,"name":"Fjord.png","description":"The grå fjord"}'])
  server.respond('/documentfile/2', undefined)
  expect(hasUnsavedWork()).toBe(false)
})

test('reports no error for a description and a tag that were stored although the response was lost', async () => {
  Object.assign(server.responses, { '/documentfile/2/galleryimagefile': { id: 102 }, '/galleryimagefile/102/tag': [] })
  await open(102, 2, true)
  const select = () => document.querySelector<HTMLElement>('.tagSelector')
  await expect.poll(select).not.toBeNull()
  server.responses = {}
  await userEvent.fill(description()!, '')
  description()!.blur()
  const loseResponse = (url: string, storedContent: object) => {
    server.respond(url, 0)
    server.responses[url] = storedContent
  }
  loseResponse('/documentfile/2', { id: 2, description: null })
  select()!.click()
  document.querySelector<HTMLElement>('[data-value="INSPECTION_WC"]')!.click()
  document.querySelector<HTMLElement>('[data-role="popup"] .footer input')!.click()
  loseResponse('/galleryimagefile/102/tag', [{ uniqueType: 'INSPECTION_WC' }])
  await expect.poll(() => [select()!.textContent, hasUnsavedWork()]).toEqual(['WC', false])
  expect([errors(), server.changes.length]).toEqual([[], 2])
})

test("saves typed text when the next picture is opened, and keeps a text that can't be saved", async () => {
  await open(102, 2, false)
  await expect.poll(description).not.toBeNull()
  await userEvent.fill(description()!, 'By night')
  await open(103, 3, false)
  await expect.poll(description).not.toBeNull()
  expect(server.changes).toEqual(['PUT /documentfile/2 {"id":2,"name":"Fjord.png","description":"By night"}'])

  server.responses = {}
  await userEvent.fill(description()!, 'From the roof')
  description()!.blur()
  for (const response of [500, files['/documentfile/3']]) server.respond('/documentfile/3', response)
  await expect.poll(errors).toEqual(['An error occured✖'])
  expect(description()!.value).toBe('From the roof')
})

test('saves edits of a description one after the other, so that the last one remains', async () => {
  await open(102, 2, false)
  await expect.poll(description).not.toBeNull()
  server.responses = {}
  const edit = async (text: string) => {
    await userEvent.fill(description()!, text)
    description()!.blur()
  }
  await edit('Bergen')
  await edit('Oslo')
  expect(server.changes.length).toBe(1)
  server.respond('/documentfile/2', { id: 2, name: 'Fjord.png', description: 'Bergen', version: 2 })
  expect([server.changes[1], description()!.value]).toEqual([
    'PUT /documentfile/2 {"id":2,"name":"Fjord.png","description":"Oslo","version":2}',
    'Oslo',
  ])
})

test('rotates and zooms a picture, and lets the user scroll to all of it', async () => {
  await open(102, 2, false)
  const image = picture()!
  const area = image.parentElement!
  image.src = `data:image/svg+xml,${encodeURIComponent(drawing)}`
  await image.decode()
  const boxPosition = () => {
    const { x, y, width, height } = image.getBoundingClientRect()
    const corner = area.getBoundingClientRect()
    return [x - corner.x, y - corner.y, width, height].map(Math.round)
  }
  const rotatedBoxes = []
  for (let turn = 0; turn < 4; turn++) {
    press('rotateGalleryImageButton')
    rotatedBoxes.push(boxPosition())
  }
  expect(rotatedBoxes).toEqual([
    [0, 0, 100, 200],
    [0, 0, 200, 100],
    [0, 0, 100, 200],
    [0, 0, 200, 100],
  ])
  for (let step = 0; step < 90; step++) press('zoomMoreGalleryImageButton')
  expect([area.scrollWidth, area.scrollHeight]).toEqual([2000, 1000])
  expect(area.getBoundingClientRect().bottom).toBeLessThanOrEqual(
    byId('galleryImageButtonBox')!.getBoundingClientRect().top,
  )
  for (let step = 0; step < 90; step++) press('zoomLessGalleryImageButton')
  expect(boxPosition()).toEqual([0, 0, 200, 100])
})

test('shows the select for the tag when the stored tag is known, and "Ok" saves the selected one', async () => {
  server.responses['/documentfile/2/galleryimagefile'] = { id: 102 }
  await open(102, 2, true)
  const select = () => document.querySelector<HTMLElement>('.tagSelector')
  await expect.poll(() => server.pendingRequests.length).toBe(1)
  expect(select()).toBeNull()
  server.respond('/galleryimagefile/102/tag', [{ uniqueType: 'INSPECTION_WC' }])
  expect(select()!.textContent).toBe('WC')

  select()!.click()
  document.querySelector<HTMLElement>('[data-value="INSPECTION_OTHER"]')!.click()
  document.querySelector<HTMLElement>('[data-role="popup"] .footer input')!.click()
  expect(server.changes).toEqual(['PUT /galleryimagefile/102/tag?uniqueTagTypes%5B%5D=INSPECTION_OTHER null'])
  server.respond('/galleryimagefile/102/tag', undefined)
  expect(select()!.textContent).toBe('Other')

  await open(102, 2, true)
  await expect.poll(() => server.pendingRequests.length).toBe(1)
  server.respond('/galleryimagefile/102/tag', 500)
  expect(select()).toBeNull()
})

test('shows only the picture without a document file, and no buttons if it is read-only', async () => {
  await open(102)
  expect([server.requests, description(), byId('deleteGalleryImageButton')!.checkVisibility()]).toEqual([
    ['/galleryimagefile/102/data'],
    null,
    false,
  ])
  pageGalleryImageViewer(byId('pageGalleryImageViewer'), 'open', 102, 2, false, { readonly: true })
  expect(byId('pageGalleryImageViewerButtonContainer')!.checkVisibility()).toBe(false)
  pageGalleryImageViewer(byId('pageGalleryImageViewer'))
  expect(byId('pageGalleryImageViewer')!.hasAttribute('readonly')).toBe(false)
})

test('loads the picture and its description again with one tap if loading has failed', async () => {
  const nothing = undefined
  Object.assign(server.responses, { '/galleryimagefile/102/data': 500, '/documentfile/2': nothing })
  openGalleryImageViewer(102, 2)
  const retryButtons = () => document.querySelectorAll<HTMLElement>('.loadFailure input')
  await expect.poll(() => retryButtons().length).toBe(2)
  Object.assign(server.responses, files)
  retryButtons()[1]!.click()
  await expect.poll(() => [contentOf(picture()), description()?.value]).toEqual(['fjord', 'The fjord'])
  expect([retryButtons().length, byId('deleteGalleryImageButton')!.hidden]).toEqual([0, false])
})

test('before framework 2.2, shows, changes and deletes the record of the gallery', async () => {
  setFrameworkVersion('1.38')
  server.responses['/galleryimagefile/102'] = { id: 102, name: 'Fjord.png', description: null }
  await open(102, true)
  await expect.poll(title).toBe('Fjord.png')
  await expect
    .poll(() => server.pendingRequests.map(({ url }) => url.split('?')[0]))
    .toEqual(['/galleryimagefile/102/tag'])
  press('deleteGalleryImageButton')
  await expect.poll(() => events).toEqual(['deleted 102', 'back'])
  expect(server.changes).toEqual(['DELETE /galleryimagefile/102 true'])
})

test.each([
  ["the file record can't be loaded", { '/documentfile/2': 500 }],
  ["its content can't be loaded", { '/documentfile/2/data': 500 }],
  ['no device can open it', { '/documentfile/2/data': 'data:image/png;base64,QQ==' }],
])('Download shows an error if %s', async (_, responses) => {
  await open(102, 2, false)
  await expect.poll(title).toBe('Fjord.png')
  Object.assign(server.responses, responses)
  press('downloadGalleryImageButton')
  await expect.poll(errors).toEqual(['An error occured✖'])
})

test("a second tap on Download doesn't request the document again", async () => {
  await open(102, 2, false)
  const requestCount = () => server.requests.filter(url => url.startsWith('/documentfile/2/data')).length
  server.responses = {}
  press('downloadGalleryImageButton')
  press('downloadGalleryImageButton')
  server.respond('/documentfile/2', files['/documentfile/2'])
  expect(requestCount()).toBe(1)
  server.respond('/documentfile/2/data', 500)
  press('downloadGalleryImageButton')
  server.respond('/documentfile/2', files['/documentfile/2'])
  expect(requestCount()).toBe(2)
  server.respond('/documentfile/2/data', 500)
})
