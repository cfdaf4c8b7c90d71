import { beforeEach, expect, test } from 'vitest'
import { page as browser } from 'vitest/browser'
import type { Query } from '../../catalogue/query.ts'
import { gridView } from '../../components/lists/gridView.ts'
import { gridViewBlock } from '../../components/lists/gridViewBlock.ts'
import { deferred, type Result } from '../../core/deferred.ts'
import { type Blocks, createListBlock, setUpBlocks } from './blocks.ts'

interface Request {
  subject: string
  /** Whether only the list's length is needed. */
  isForCount: boolean
  respond(list: string[]): void
  fail(): void
}

let requests: Request[]
let rooms: HTMLElement
let people: HTMLElement
let page: Blocks<string>

function fetch(subject: string, query: Query | undefined): Result<string[]> {
  const { result, succeed, fail } = deferred<string[]>()
  requests.push({ subject, isForCount: !query, respond: succeed, fail: () => fail('no connection') })
  return result
}

function addBlocksToDocument() {
  document.body.innerHTML = `<div data-role="gridView">
    <div id="rooms" data-role="gridViewBlock"><div data-role="gridViewBlockHeader">Rooms</div></div>
    <div id="people" data-role="gridViewBlock"><div data-role="gridViewBlockHeader">People</div></div>
  </div>`
  gridView(document.body.firstElementChild)
  rooms = document.getElementById('rooms')!
  people = document.getElementById('people')!
}

const toRows = (names: string[]) => names.map(text => ({ text }))

beforeEach(() => {
  requests = []
  addBlocksToDocument()
  const list = { fetch, query: { orderBy: 'name' }, createRows: toRows, emptyMessage: () => '(None)' }
  page = setUpBlocks<string>(document.body, [
    createListBlock({ ...list, elementId: 'rooms', startsOpen: true }),
    createListBlock({
      ...list,
      elementId: 'people',
      headerText: count => `People (${count ?? '...'})`,
      isShownFor: subject => subject !== 'attic',
    }),
  ])
})

/** Returns the requests since the last call. */
const takeRequests = () => requests.splice(0)
const describeRequests = () =>
  takeRequests().map(({ subject, isForCount }) => `${isForCount ? 'count' : 'list'} of ${subject}`)
const itemsOf = (block: HTMLElement) => [...block.querySelectorAll('.items > *')].map(item => item.textContent)
const isLoading = (block: HTMLElement) => block.classList.contains('loading')
const failureIn = (block: HTMLElement) => block.querySelector('.loadFailure')
const tapRetry = (block: HTMLElement) => failureIn(block)!.querySelector<HTMLElement>('[data-role=input]')!.click()
const reopen = (block: HTMLElement) => gridViewBlock(gridViewBlock(block, 'collapse'), 'open')

test('loads an open block immediately and a closed one when it is opened, and each only once', () => {
  reopen(people)
  expect(requests).toEqual([])
  gridViewBlock(people, 'collapse')

  page.showSubject('cellar')
  const [list, count] = takeRequests()
  expect([list!.subject, list!.isForCount, count!.isForCount]).toEqual(['cellar', false, true])
  expect([isLoading(rooms), isLoading(people)]).toEqual([true, false])
  list!.respond(['C1', 'C2'])
  count!.respond(['Ada', 'Bo', 'Cy'])
  expect([itemsOf(rooms), isLoading(rooms), people.firstElementChild!.textContent]).toEqual([
    ['C1', 'C2'],
    false,
    'People (3)',
  ])

  reopen(people)
  reopen(people)
  takeRequests()[0]!.respond([])
  reopen(people)
  reopen(rooms)
  expect([requests, itemsOf(people)]).toEqual([[], ['(None)']])
})

test('shows a message if a list fails, and loads it again after a tap or when the block is reopened', () => {
  page.showSubject('cellar')
  takeRequests()[0]!.fail()
  expect([itemsOf(rooms), isLoading(rooms)]).toEqual([[], false])
  tapRetry(rooms)
  takeRequests()[0]!.fail()
  reopen(rooms)
  expect([describeRequests(), failureIn(rooms)]).toEqual([['list of cellar'], null])
})

const roomsWithoutEmptyMessage = createListBlock({
  elementId: 'rooms',
  startsOpen: true,
  fetch,
  query: {},
  createRows: toRows,
})

test('sends the same query for each subject, although the catalogue adds parameters to it', () => {
  const sentQueries: (Query | undefined)[] = []
  const fetchInFolder = (subject: string, query: Query | undefined) => {
    sentQueries.push(query && { ...query })
    if (query) Object.assign(query, { navigationId: 3 })
    return fetch(subject, query)
  }
  const query = { orderBy: 'name' }
  const blocks = setUpBlocks<string>(document.body, [
    createListBlock({ elementId: 'rooms', startsOpen: true, fetch: fetchInFolder, query, createRows: toRows }),
  ])
  blocks.showSubject('cellar')
  blocks.showSubject('attic')
  expect(sentQueries).toEqual([query, query])
})

test('removes a block if the framework has no operation for it', () => {
  addBlocksToDocument()
  const page = setUpBlocks<string>(document.body, [
    roomsWithoutEmptyMessage,
    createListBlock({
      elementId: 'people',
      startsOpen: true,
      fetch: undefined,
      createRows: () => [],
      headerText: () => 'People',
    }),
  ])
  page.showSubject('cellar')
  expect([describeRequests(), rooms.isConnected, people.isConnected]).toEqual([['list of cellar'], true, false])
})

test('retries all failed parts of the page with one tap, and keeps the parts that are loaded', () => {
  addBlocksToDocument()
  const page = setUpBlocks<string>(document.body, [
    roomsWithoutEmptyMessage,
    {
      elementId: 'people',
      startsOpen: true,
      load(subject, content) {
        const loadPart = (part: string) => {
          const showNames = (names: string[]) => content.addRows(toRows(names))
          fetch(`${part} of ${subject}`, {}).done(showNames, () => content.showFailure(() => loadPart(part)))
        }
        loadPart('first')
        loadPart('second')
        content.removeSpinner()
      },
    },
  ])
  page.showSubject('cellar')
  const [list, first, second] = takeRequests()
  list!.fail()
  first!.respond(['Ada'])
  second!.fail()
  expect([itemsOf(people), failureIn(people)]).toEqual([['Ada'], expect.anything()])
  tapRetry(people)
  const retries = takeRequests()
  expect([retries.map(({ subject }) => subject), itemsOf(people)]).toEqual([['cellar', 'second of cellar'], ['Ada']])
  for (const request of retries) request.respond(['Bo'])
  expect([itemsOf(rooms), itemsOf(people), failureIn(rooms), failureIn(people)]).toEqual([
    ['Bo'],
    ['Ada', 'Bo'],
    null,
    null,
  ])
})

test('shows no number if the count fails, until it is retried or the list is loaded', () => {
  page.showSubject('cellar')
  takeRequests()[1]!.respond(['Ada', 'Bo', 'Cy'])
  page.showSubject('hall')
  takeRequests()[1]!.fail()
  const header = people.firstElementChild!
  expect(header.textContent).toBe('People (...)')
  page.retryFailedLoads()
  takeRequests()[0]!.fail()
  reopen(people)
  takeRequests()[0]!.respond(['Ada', 'Bo'])
  expect(header.textContent).toBe('People (2)')
})

test('loads the texts of items in the markup again if they have failed', () => {
  const page = setUpBlocks<string>(document.body, [
    {
      elementId: 'rooms',
      hasItemsInMarkup: true,
      startsOpen: true,
      load: (subject, content) => content.showWhenLoaded(fetch(subject, {}), () => {}),
    },
  ])
  page.showSubject('cellar')
  takeRequests()[0]!.fail()
  page.retryFailedLoads()
  takeRequests()[0]!.respond([])
  reopen(rooms)
  page.retryFailedLoads()
  expect(requests).toEqual([])
})

test("doesn't treat an empty list without a message as failed, and loads it again when the block is reopened", () => {
  const page = setUpBlocks<string>(document.body, [roomsWithoutEmptyMessage])
  page.showSubject('cellar')
  takeRequests()[0]!.respond([])
  page.retryFailedLoads()
  expect([failureIn(rooms), requests]).toEqual([null, []])
  reopen(rooms)
  expect(describeRequests()).toEqual(['list of cellar'])
})

test('ignores late responses for the previous subject, and keeps the spinner', () => {
  page.showSubject('cellar')
  const outdatedRequests = takeRequests()
  page.showSubject('hall')
  const [list, count] = takeRequests()
  for (const request of outdatedRequests) request.respond(['C1'])
  expect([itemsOf(rooms), isLoading(rooms), people.textContent]).toEqual([[], true, 'People (...)'])
  list!.respond(['H1'])
  count!.respond([])
  expect([itemsOf(rooms), isLoading(rooms), people.textContent]).toEqual([['H1'], false, 'People (0)'])
})

test('hides a block that has nothing to show for the subject, and sends no request for it', () => {
  reopen(people)
  page.showSubject('attic')
  expect([describeRequests(), people.hidden]).toEqual([['list of attic'], true])
  page.showSubject('hall')
  expect([describeRequests(), people.hidden]).toEqual([['list of hall', 'list of hall', 'count of hall'], false])
  page.showSubject(undefined)
  expect([describeRequests(), people.hidden, rooms.hidden, page.subject]).toEqual([[], true, true, undefined])
})

test('scrolls to the top for another subject', () => {
  const list = document.querySelector<HTMLElement>('[data-role=gridView]')!
  list.style.cssText = 'height: 10px; overflow: auto'
  page.showSubject('cellar')
  list.scrollTop = 20
  expect(list.scrollTop).toBe(20)
  page.showSubject('hall')
  expect(list.scrollTop).toBe(0)
})

test('adds a very long list in chunks, and stops when another subject is shown', async () => {
  const names = Array.from({ length: 7000 }, (_, index) => `Room ${index}`)
  page.showSubject('tower')
  takeRequests()[0]!.respond(names)
  expect(rooms.querySelectorAll('.items > *').length).toBeLessThan(7000)
  await expect.poll(() => itemsOf(rooms)).toEqual(names)

  page.showSubject('campus')
  takeRequests()[0]!.respond(names)
  page.showSubject('hall')
  takeRequests()[0]!.respond(['H1'])
  await new Promise(resolve => setTimeout(resolve))
  expect(itemsOf(rooms)).toEqual(['H1'])
})

test('uses the whole width of a wide page for the other blocks if the first one is hidden', async () => {
  const block = (id: string, hidden = '') => `<div id="${id}" data-role="gridViewBlock" ${hidden}></div>`
  const blocks = block('above') + block('infoGeneralBlock', 'hidden') + block('below')
  document.body.innerHTML = `<div data-role="gridView">${blocks}</div>`
  await browser.viewport(1280, 800)
  const { clientWidth } = document.body.firstElementChild!
  expect(['above', 'below'].map(id => document.getElementById(id)!.offsetWidth)).toEqual([clientWidth, clientWidth])
  await browser.viewport(412, 800)
})
