import { beforeEach, expect, test } from 'vitest'
import { type FakeServer, fakeServer } from '../../../test/fakeServer.ts'
import type { FloorWorkspaceInfo } from '../../catalogue/records.ts'
import { successfulResult } from '../../core/deferred.ts'
import { infoBox } from '../infoBox.ts'
import { splitColorList } from './colors.ts'
import {
  createFloorFillInfoBox,
  type FillHost,
  retryFailedFillLoads,
  setFillPanelOpen,
  updateFloorFill,
} from './fillPanel.ts'

const pattern = '{"fillPatternName":"dots","color":"#0000ff"}'
const workspaces = [
  { id: 1, statusColor: '#ff0000', typeColor: pattern, extraCleaningServiceTypeColors: '#ff0000,#00ff00,#ff0000' },
  { id: 2, statusColor: null, typeColor: 'rgb(1, 2, 3)', extraCleaningServiceTypeColors: '#ff0000,#ff0000' },
] as FloorWorkspaceInfo[]

let server: FakeServer
let colours: Record<number, unknown>
let floorId: number
const host: FillHost = {
  hasCleaningAttributes: true,
  getInfoBox: () => document.querySelector<HTMLElement>('.infoBox')!,
  getFloorId: () => floorId,
  getWorkspaceInfos: () => successfulResult(workspaces),
  setWorkspaceColor(id, colour) {
    colours[id] = colour
  },
  resetWorkspaceColors() {
    colours = {}
  },
}
const choose = (name: string) => document.querySelector<HTMLElement>(`[data-fillType=${name}]`)!.click()
const named = (...names: string[]) => names.map((name, id) => ({ id, name, color: '#ff0000' }))
/** What the user sees, a line for each entry, column by column. */
const seen = () =>
  [...document.querySelectorAll<HTMLElement>('.fill [data-role=gridViewItem], #colorkeyNoAttributes, .busySign')]
    .filter(it => it.getClientRects().length > 0)
    .map(it => `${it.ariaPressed === 'true' ? '✓ ' : ''}${it.textContent}`)

beforeEach(() => {
  server = fakeServer()
  colours = {}
  floorId = 1
  document.body.innerHTML = '<div><div></div></div>'
  infoBox(document.querySelector('div > div'))
  createFloorFillInfoBox(host)
  setFillPanelOpen(host, true)
})

test('a chosen attribute colours the floor and is explained, until the user goes back to none', () => {
  expect(seen().slice(0, 2)).toEqual(['✓ None', 'Category'])
  choose('status')
  expect(colours).toEqual({ 1: '#ff0000', 2: null })
  expect(seen()).toEqual(['None', '✓ Status', ''])
  server.answer('/floor/1/workspacestatus', named('In use', 'Let', 'Vacant'))
  expect(seen()).toEqual(['None', '✓ Status', 'In use', 'Let', 'Vacant'])
  expect(document.querySelectorAll('#colorkeyGridBlock .column1 > *')).toHaveLength(2)
  document.querySelector<HTMLElement>('.heading .selected')!.click()
  expect([colours, seen()[0], seen().length]).toEqual([{}, '✓ None', 12])

  choose('extraCleaningServiceType')
  expect(colours).toEqual({ 1: ['#ff0000', '#00ff00'], 2: '#ff0000' })
  server.answer('/floor/1/extracleaningservicetype', [])
  expect(seen()[2]).toBe('(No attributes of this kind has been defined on this floor.)')
})

test('the focus goes along to the heading of the key, and back to the choice', () => {
  const focused = () => [document.activeElement!.textContent, document.activeElement!.closest('.heading') !== null]
  const press = () => {
    document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
  }
  document.querySelector<HTMLElement>('[data-fillType=status]')!.focus()
  press()
  expect(focused()).toEqual(['Status', true])
  press()
  expect(focused()).toEqual(['Status', false])
})

test('in large text a narrow panel has room for whole words', () => {
  document.documentElement.style.fontSize = '200%'
  host.getInfoBox().style.width = '160px'
  const isBroken = (word: RegExpExecArray, text: Node) => {
    const range = new Range()
    range.setStart(text, word.index)
    range.setEnd(text, word.index + word[0].length)
    return range.getClientRects().length > 1
  }
  const texts = [...document.querySelectorAll('[data-fillType] [data-role=simpleText] > .value')]
  const broken = texts.flatMap(({ firstChild: text, textContent }) =>
    [...textContent!.matchAll(/\S+/g)].filter(word => isBroken(word, text!)),
  )
  document.documentElement.style.fontSize = ''
  expect([texts.length, broken]).toEqual([12, []])
})

test('a key that could not be read says so, below what did come, and is asked for again', () => {
  const failure = () => document.querySelector('#colorkeyWrapper > .loadFailure')
  choose('type')
  server.answer('/floor/1/workspacecategory', 500)
  expect([seen().length, failure()?.textContent]).toEqual([2, 'An error occured'])
  retryFailedFillLoads(host)
  server.answer('/floor/1/workspacecategory', named('Work', 'Care'))
  server.answer('/floor/1/workspacecategory/0/workspacetype', named('Office'))
  server.answer('/floor/1/workspacecategory/1/workspacetype', 500)
  expect([seen()[2], failure()?.textContent]).toEqual(['OfficeWork', 'An error occured'])
  failure()!.querySelector('input')!.click()
  server.answer('/floor/1/workspacecategory', [])
  expect([seen().length, failure()]).toEqual([3, null])
  retryFailedFillLoads(host)
  expect(server.waiting).toEqual([])
})

test('types come with their categories, in the order of those, and a colour may name a pattern', () => {
  choose('type')
  expect(colours).toEqual({ 1: pattern, 2: 'rgb(1, 2, 3)' })
  server.answer('/floor/1/workspacecategory', named('Work', 'Care'))
  server.answer('/floor/1/workspacecategory/1/workspacetype', [{ id: 1, name: 'Ward', color: pattern }])
  server.answer('/floor/1/workspacecategory/0/workspacetype', named('Office'))
  expect(seen().slice(2)).toEqual(['OfficeWork', 'WardCare'])
  expect(document.querySelector<HTMLElement>('.column2 .colorBox')!.style.backgroundColor).toBe('rgb(0, 0, 255)')
})

test('a key that comes late explains nothing any more', () => {
  choose('status')
  choose('usage')
  server.answer('/floor/1/workspaceusagelevel', named('Daily'))
  server.answer('/floor/1/workspacestatus', named('In use'))
  expect(seen()).toEqual(['None', '✓ Usage', 'Daily'])
  floorId = 2
  updateFloorFill(host)
  server.answer('/floor/2/workspaceusagelevel', named('Weekly'))
  expect(seen()).toEqual(['None', '✓ Usage', 'Weekly'])
})

test('without cleaning there are eight ways', () => {
  createFloorFillInfoBox({ ...host, hasCleaningAttributes: false })
  expect(seen()).toHaveLength(8)
})

test('a list of colours is split between them, not within one', () => {
  expect(splitColorList(`rgb(1, 2, 3),${pattern},red,red`)).toEqual(['rgb(1, 2, 3)', pattern, 'red'])
})
