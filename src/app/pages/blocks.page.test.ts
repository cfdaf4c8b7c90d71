import { beforeEach, expect, test } from 'vitest'
import { page as browser } from 'vitest/browser'
import { gridView } from '../../components/lists/gridView.ts'
import { gridViewBlock } from '../../components/lists/gridViewBlock.ts'
import { type Ask, type Blocks, listBlock, setUpBlocks } from './blocks.ts'

interface Request {
  subject: string
  isCount: boolean
  answer(list: string[]): void
  fail(): void
}

let requests: Request[]
let rooms: HTMLElement
let people: HTMLElement
let page: Blocks<string>

const get: Ask<string, string[]> = (subject, query, onSuccess, events) => {
  const fail = () => {
    events?.onAnyError?.({ status: 500, statusText: '', responseText: '' })
    events?.onComplete?.(null)
  }
  const answer = (list: string[]) => {
    onSuccess(list)
    events?.onComplete?.(null)
  }
  requests.push({ subject, isCount: !query, answer, fail })
}

function drawBlocks() {
  document.body.innerHTML = `<div data-role="gridView">
    <div id="rooms" data-role="gridViewBlock"><div data-role="gridViewBlockHeader">Rooms</div></div>
    <div id="people" data-role="gridViewBlock"><div data-role="gridViewBlockHeader">People</div></div>
  </div>`
  gridView(document.body.firstElementChild)
  rooms = document.getElementById('rooms')!
  people = document.getElementById('people')!
}

beforeEach(() => {
  requests = []
  drawBlocks()
  const list = {
    get,
    query: { orderBy: 'name' },
    rows: (names: string[]) => names.map(text => ({ text })),
    empty: () => '(None)',
  }
  page = setUpBlocks<string>(document.body, [
    listBlock({ ...list, element: 'rooms', startsOpen: true }),
    listBlock({
      ...list,
      element: 'people',
      header: count => `People (${count ?? '...'})`,
      isShownFor: subject => subject !== 'attic',
    }),
  ])
})

const take = () => requests.splice(0)
const taken = () => take().map(({ subject, isCount }) => `${isCount ? 'count' : 'list'} of ${subject}`)
const itemsOf = (block: HTMLElement) => [...block.querySelectorAll('.items > *')].map(item => item.textContent)
const isLoading = (block: HTMLElement) => block.classList.contains('loading')
const failureIn = (block: HTMLElement) => block.querySelector('.loadFailure')
const tapFailure = (block: HTMLElement) => failureIn(block)!.querySelector<HTMLElement>('[data-role=input]')!.click()
const openAgain = (block: HTMLElement) => gridViewBlock(gridViewBlock(block, 'collapse'), 'open')

test('an open block is filled at once, a folded one when it is opened, and each only once', () => {
  openAgain(people)
  expect(requests).toEqual([])
  gridViewBlock(people, 'collapse')

  page.turnTo('cellar')
  const [list, count] = take()
  expect([list!.subject, list!.isCount, count!.isCount]).toEqual(['cellar', false, true])
  expect([isLoading(rooms), isLoading(people)]).toEqual([true, false])
  list!.answer(['C1', 'C2'])
  count!.answer(['Ada', 'Bo', 'Cy'])
  expect([itemsOf(rooms), isLoading(rooms), people.firstElementChild!.textContent]).toEqual([
    ['C1', 'C2'],
    false,
    'People (3)',
  ])

  openAgain(people)
  openAgain(people)
  take()[0]!.answer([])
  openAgain(people)
  openAgain(rooms)
  expect([requests, itemsOf(people)]).toEqual([[], ['(None)']])
})

test('a failed list ends its signal and says so; it is asked for again by one tap, or when it is reopened', () => {
  page.turnTo('cellar')
  take()[0]!.fail()
  expect([itemsOf(rooms), isLoading(rooms)]).toEqual([[], false])
  tapFailure(rooms)
  take()[0]!.fail()
  openAgain(rooms)
  expect([taken(), failureIn(rooms)]).toEqual([['list of cellar'], null])
})

const roomsWithoutNote = listBlock({
  element: 'rooms',
  startsOpen: true,
  get,
  query: {},
  rows: (names: string[]) => names.map(text => ({ text })),
})

test('a block leaves the page where the framework has no operation for it', () => {
  drawBlocks()
  const page = setUpBlocks<string>(document.body, [
    roomsWithoutNote,
    listBlock({ element: 'people', startsOpen: true, get: undefined, rows: () => [], header: () => 'People' }),
  ])
  page.turnTo('cellar')
  expect([taken(), rooms.isConnected, people.isConnected]).toEqual([['list of cellar'], true, false])
})

test('one tap asks for all that the page lacks, and what has come stays until then', () => {
  drawBlocks()
  const parts = ['first', 'second']
  const partly = setUpBlocks<string>(document.body, [
    roomsWithoutNote,
    {
      element: 'people',
      startsOpen: true,
      fill(subject, { add, fail, end }) {
        for (const part of parts) {
          const askPart = () =>
            get(`${part} of ${subject}`, {}, (names = []) => add(names.map(text => ({ text }))), {
              onAnyError: () => fail(askPart),
            })
          askPart()
        }
        end()
      },
    },
  ])
  partly.turnTo('cellar')
  const [list, first, second] = take()
  list!.fail()
  first!.answer(['Ada'])
  second!.fail()
  expect([itemsOf(people), failureIn(people)]).toEqual([['Ada'], expect.anything()])
  tapFailure(people)
  const again = take()
  expect([again.map(({ subject }) => subject), itemsOf(people)]).toEqual([['cellar', 'second of cellar'], ['Ada']])
  for (const request of again) request.answer(['Bo'])
  expect([itemsOf(rooms), itemsOf(people), failureIn(rooms), failureIn(people)]).toEqual([
    ['Bo'],
    ['Ada', 'Bo'],
    null,
    null,
  ])
})

test('a number that cannot be read is none, until the page is opened again or the list tells its own', () => {
  page.turnTo('cellar')
  take()[1]!.answer(['Ada', 'Bo', 'Cy'])
  page.turnTo('hall')
  take()[1]!.fail()
  const header = people.firstElementChild!
  expect(header.textContent).toBe('People (...)')
  page.readMissing()
  take()[0]!.fail()
  openAgain(people)
  take()[0]!.answer(['Ada', 'Bo'])
  expect(header.textContent).toBe('People (2)')
})

test('items that stand in the markup are filled again when they could not be read', () => {
  const fixed = setUpBlocks<string>(document.body, [
    {
      element: 'rooms',
      hasFixedItems: true,
      startsOpen: true,
      fill: (subject, { awaited, fail, end }) =>
        get(
          subject,
          {},
          awaited(() => {}),
          { onAnyError: () => fail(), onComplete: end },
        ),
    },
  ])
  fixed.turnTo('cellar')
  take()[0]!.fail()
  fixed.readMissing()
  take()[0]!.answer([])
  openAgain(rooms)
  fixed.readMissing()
  expect(requests).toEqual([])
})

test('a list that stays empty without a note has not failed, and is asked for again when it is reopened', () => {
  const silent = setUpBlocks<string>(document.body, [roomsWithoutNote])
  silent.turnTo('cellar')
  take()[0]!.answer([])
  silent.readMissing()
  expect([failureIn(rooms), requests]).toEqual([null, []])
  openAgain(rooms)
  expect(taken()).toEqual(['list of cellar'])
})

test('late answers for what was shown before change nothing, not even the loading signal', () => {
  page.turnTo('cellar')
  const late = take()
  page.turnTo('hall')
  const [list, count] = take()
  for (const request of late) request.answer(['C1'])
  expect([itemsOf(rooms), isLoading(rooms), people.textContent]).toEqual([[], true, 'People (...)'])
  list!.answer(['H1'])
  count!.answer([])
  expect([itemsOf(rooms), isLoading(rooms), people.textContent]).toEqual([['H1'], false, 'People (0)'])
})

test('a block without a place on the page for the subject is hidden and asks nothing', () => {
  openAgain(people)
  page.turnTo('attic')
  expect([taken(), people.hidden]).toEqual([['list of attic'], true])
  page.turnTo('hall')
  expect([taken(), people.hidden]).toEqual([['list of hall', 'list of hall', 'count of hall'], false])
  page.turnTo(undefined)
  expect([taken(), people.hidden, rooms.hidden, page.subject]).toEqual([[], true, true, undefined])
})

test('another subject is read from its start', () => {
  const list = document.querySelector<HTMLElement>('[data-role=gridView]')!
  list.style.cssText = 'height: 10px; overflow: auto'
  page.turnTo('cellar')
  list.scrollTop = 20
  expect(list.scrollTop).toBe(20)
  page.turnTo('hall')
  expect(list.scrollTop).toBe(0)
})

test('a very long list comes in portions, and stops when the page turns', async () => {
  const names = Array.from({ length: 7000 }, (_, index) => `Room ${index}`)
  page.turnTo('tower')
  take()[0]!.answer(names)
  expect(rooms.querySelectorAll('.items > *').length).toBeLessThan(7000)
  await expect.poll(() => itemsOf(rooms)).toEqual(names)

  page.turnTo('campus')
  take()[0]!.answer(names)
  page.turnTo('hall')
  take()[0]!.answer(['H1'])
  await new Promise(resolve => setTimeout(resolve))
  expect(itemsOf(rooms)).toEqual(['H1'])
})

test('without the first block, the others take a wide page’s whole width, wherever the user has moved them', async () => {
  const block = (id: string, hidden = '') => `<div id="${id}" data-role="gridViewBlock" ${hidden}></div>`
  const blocks = block('above') + block('infoGeneralBlock', 'hidden') + block('below')
  document.body.innerHTML = `<div data-role="gridView">${blocks}</div>`
  await browser.viewport(1280, 800)
  const { clientWidth } = document.body.firstElementChild!
  expect(['above', 'below'].map(id => document.getElementById(id)!.offsetWidth)).toEqual([clientWidth, clientWidth])
  await browser.viewport(412, 800)
})
