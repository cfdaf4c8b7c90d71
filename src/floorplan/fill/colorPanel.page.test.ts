import { beforeEach, expect, test, vi } from 'vitest'
import { type FakeServer, startFakeServer } from '../../../test/fakeServer.ts'
import type { FloorWorkspaceInfo } from '../../catalogue/records.ts'
import { deferred, successfulResult } from '../../core/deferred.ts'
import { infoBox } from '../infoBox.ts'
import {
  type ColorPanelHost,
  createFloorFillInfoBox,
  retryFailedFillLoads,
  setColorPanelOpen,
  updateFloorFill,
} from './colorPanel.ts'
import { splitColorList } from './colors.ts'

const colorWithPattern = '{"fillPatternName":"dots","color":"#0000ff"}'
const workspaces = [
  {
    id: 1,
    statusColor: '#ff0000',
    typeColor: colorWithPattern,
    extraCleaningServiceTypeColors: '#ff0000,#00ff00,#ff0000',
  },
  { id: 2, statusColor: null, typeColor: 'rgb(1, 2, 3)', extraCleaningServiceTypeColors: '#ff0000,#ff0000' },
] as FloorWorkspaceInfo[]

let server: FakeServer
let workspaceColors: Record<number, unknown>
let floorId: number
const host: ColorPanelHost = {
  hasCleaningAttributes: true,
  getInfoBox: () => document.querySelector<HTMLElement>('.infoBox')!,
  getFloorId: () => floorId,
  getWorkspaceInfos: () => successfulResult(workspaces),
  setWorkspaceColor(id, color) {
    workspaceColors[id] = color
  },
  resetWorkspaceColors() {
    workspaceColors = {}
  },
}
const chooseAttribute = (name: string) => document.querySelector<HTMLElement>(`[data-fillType=${name}]`)!.click()
/** Returns records with these names, whose ids begin with 0. */
const recordsNamed = (...names: string[]) => names.map((name, id) => ({ id, name, color: '#ff0000' }))
/** Returns the texts of the visible items, column by column, and of the message or spinner below them. */
const visibleTexts = () =>
  [...document.querySelectorAll<HTMLElement>('.fill [data-role=gridViewItem], #colorkeyNoAttributes, .busySign')]
    .filter(element => element.getClientRects().length > 0)
    .map(element => `${element.ariaPressed === 'true' ? '✓ ' : ''}${element.textContent}`)

beforeEach(() => {
  server = startFakeServer()
  workspaceColors = {}
  floorId = 1
  document.body.innerHTML = '<div><div></div></div>'
  infoBox(document.querySelector('div > div'))
  createFloorFillInfoBox(host)
  setColorPanelOpen(host, true)
})

test('colours the floor by the chosen attribute and shows the colour key, until the user chooses "None"', () => {
  expect(visibleTexts().slice(0, 2)).toEqual(['✓ None', 'Category'])
  chooseAttribute('status')
  expect(workspaceColors).toEqual({ 1: '#ff0000', 2: null })
  const spinner = ''
  expect(visibleTexts()).toEqual(['None', '✓ Status', spinner])
  server.respond('/floor/1/workspacestatus', recordsNamed('In use', 'Let', 'Vacant'))
  expect(visibleTexts()).toEqual(['None', '✓ Status', 'In use', 'Let', 'Vacant'])
  expect(document.querySelectorAll('#colorkeyGridBlock .column1 > *')).toHaveLength(2)
  document.querySelector<HTMLElement>('.heading .selected')!.click()
  expect([workspaceColors, visibleTexts()[0], visibleTexts().length]).toEqual([{}, '✓ None', 12])

  chooseAttribute('extraCleaningServiceType')
  expect(workspaceColors).toEqual({ 1: ['#ff0000', '#00ff00'], 2: '#ff0000' })
  server.respond('/floor/1/extracleaningservicetype', [])
  expect(visibleTexts()[2]).toBe('(No attributes of this kind has been defined on this floor.)')
})

test('moves the focus to the heading of the colour key, and back to the attribute', () => {
  const describeFocus = () => {
    const focused = document.activeElement!
    return [focused.textContent, focused.closest('.heading') ? 'in the heading' : 'in the list']
  }
  const pressEnter = () => {
    document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
  }
  document.querySelector<HTMLElement>('[data-fillType=status]')!.focus()
  pressEnter()
  expect(describeFocus()).toEqual(['Status', 'in the heading'])
  pressEnter()
  expect(describeFocus()).toEqual(['Status', 'in the list'])
})

test("doesn't break words in a narrow panel with large text", () => {
  document.documentElement.style.fontSize = '200%'
  host.getInfoBox().style.width = '160px'
  const isBroken = (word: RegExpExecArray, textNode: Node) => {
    const range = new Range()
    range.setStart(textNode, word.index)
    range.setEnd(textNode, word.index + word[0].length)
    return range.getClientRects().length > 1
  }
  const labels = [...document.querySelectorAll('[data-fillType] [data-role=simpleText] > .value')]
  const brokenWords = labels.flatMap(({ firstChild, textContent }) =>
    [...textContent!.matchAll(/\S+/g)].filter(word => isBroken(word, firstChild!)),
  )
  document.documentElement.style.fontSize = ''
  expect([labels.length, brokenWords]).toEqual([12, []])
})

test('shows a failure below the items that have loaded, and loads the colour key again', () => {
  const failure = () => document.querySelector('#colorkeyWrapper > .loadFailure')
  chooseAttribute('type')
  server.respond('/floor/1/workspacecategory', 500)
  expect([visibleTexts().length, failure()?.textContent]).toEqual([2, 'An error occured'])
  retryFailedFillLoads(host)
  server.respond('/floor/1/workspacecategory', recordsNamed('Work', 'Care'))
  server.respond('/floor/1/workspacecategory/0/workspacetype', recordsNamed('Office'))
  server.respond('/floor/1/workspacecategory/1/workspacetype', 500)
  expect([visibleTexts()[2], failure()?.textContent]).toEqual(['OfficeWork', 'An error occured'])
  failure()!.querySelector('input')!.click()
  server.respond('/floor/1/workspacecategory', [])
  expect([visibleTexts().length, failure()]).toEqual([3, null])
  retryFailedFillLoads(host)
  expect(server.pendingRequests).toEqual([])
})

test('sorts workspace types by their category, and reads the colour of a pattern', () => {
  chooseAttribute('type')
  expect(workspaceColors).toEqual({ 1: colorWithPattern, 2: 'rgb(1, 2, 3)' })
  server.respond('/floor/1/workspacecategory', recordsNamed('Work', 'Care'))
  server.respond('/floor/1/workspacecategory/1/workspacetype', [{ id: 1, name: 'Ward', color: colorWithPattern }])
  server.respond('/floor/1/workspacecategory/0/workspacetype', recordsNamed('Office'))
  expect(visibleTexts().slice(2)).toEqual(['OfficeWork', 'WardCare'])
  expect(document.querySelector<HTMLElement>('.column2 .colorBox')!.style.backgroundColor).toBe('rgb(0, 0, 255)')
})

test('ignores the colour key of a previous attribute or floor', () => {
  chooseAttribute('status')
  chooseAttribute('usage')
  server.respond('/floor/1/workspaceusagelevel', recordsNamed('Daily'))
  server.respond('/floor/1/workspacestatus', recordsNamed('In use'))
  expect(visibleTexts()).toEqual(['None', '✓ Usage', 'Daily'])
  floorId = 2
  updateFloorFill(host)
  server.respond('/floor/2/workspaceusagelevel', recordsNamed('Weekly'))
  expect(visibleTexts()).toEqual(['None', '✓ Usage', 'Weekly'])
})

test('doesn’t colour the workspaces if the user chooses "None" before they have loaded', () => {
  const loading = deferred<FloorWorkspaceInfo[]>()
  vi.spyOn(host, 'getWorkspaceInfos').mockReturnValueOnce(loading.result)
  chooseAttribute('status')
  chooseAttribute('none')
  loading.succeed(workspaces)
  expect(workspaceColors).toEqual({})
})

test('offers seven attributes in generations without cleaning attributes', () => {
  createFloorFillInfoBox({ ...host, hasCleaningAttributes: false })
  expect(visibleTexts()).toHaveLength(8)
})

test('splits a list of colours between them, but not within a colour', () => {
  expect(splitColorList(`rgb(1, 2, 3),${colorWithPattern},red,red`)).toEqual(['rgb(1, 2, 3)', colorWithPattern, 'red'])
})
