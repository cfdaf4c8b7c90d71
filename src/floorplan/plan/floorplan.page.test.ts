import { beforeEach, expect, test } from 'vitest'
import { type FakeServer, startFakeServer } from '../../../test/fakeServer.ts'
import { listen } from '../../core/events.ts'
import { actionButton } from '../actionButton.ts'
import { type FloorplanOptions, floorplan } from './floorplan.ts'

/** A room, one that is bent, and one around a core; a chair, and a desk placed by its corner, once turned. */
const graphic = `<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" id="svgDrawing" viewBox="-1 -1 26 16" width="100%" height="100%">
 <defs>
  <symbol id="syctol31" overflow="visible"><path d="M-0.8 -0.4L0.8 -0.4L0.8 0.4L-0.8 0.4L-0.8 -0.4"/></symbol>
  <symbol id="syctol32" overflow="visible"><path d="M0 0L1 0L1 0.5L0 0.5L0 0"/></symbol>
 </defs>
 <g id="svgDrawingGroup" transform="matrix(1,0,0,1,0,0)">
  <g fill="#ffffff">
   <path id="wsB7" class="workspaceBack" d="M0 0L8 0L8 6L0 6L0 0"/>
   <path id="wsB102" class="workspaceBack" d="M10 0L16 0L16 2L12 2L12 6L10 6L10 0"/>
   <path id="wsB103" class="workspaceBack" d="M0 8L10 8L10 14L0 14L0 8L3 10L3 12L7 12L7 10L3 10L0 8"/>
  </g>
  <g id="workspacesFrontGroup">
   <path id="wsF7" class="workspaceFront" opacity="0" d="M0 0L8 0L8 6L0 6L0 0"/>
   <path id="wsF102" class="workspaceFront" opacity="0" d="M10 0L16 0L16 2L12 2L12 6L10 6L10 0"/>
   <path id="wsF103" class="workspaceFront" opacity="0" d="M0 8L10 8L10 14L0 14L0 8L3 10L3 12L7 12L7 10L3 10L0 8"/>
  </g>
  <g id="floorCompOutlinesGroup"><use xlink:href="#syctol31" transform="matrix(1,0,0,1,13,10)" opacity="0"/></g>
  <g id="workspaceCompOutlinesGroup">
   <use id="scol501" class="workspaceComponent" xlink:href="#syctol31" transform="matrix(1,0,0,1,2,2)" opacity="0"/>
   <use id="scol502" class="workspaceComponent" xlink:href="#syctol32" transform="matrix(1,0,0,1,5,4)" opacity="0"/>
   <g id="scol503" class="workspaceComponent" transform="matrix(0,1,-1,0,6.5,2)" opacity="0"><use xlink:href="#syctol31"/></g>
  </g>
 </g>
 <text id="scale" x="18" y="14" font-size="1">1 : 100</text>
</svg>`

/** As another server draws: on paper, in groups turned about, with its own styles and short numbers. */
const foreignGraphic = `<svg xmlns="http://www.w3.org/2000/svg" id="svgDrawing" viewBox="0 0 26 16" width="260mm" height="1600mm">
 <style>text { fill: white }</style>
 <g transform="scale(1 -1)"><g id="svgDrawingGroup" transform="translate(0 -16)">
  <g id="workspacesFrontGroup" stroke="blue">
   <g transform="translate(20 2) rotate(90)">
    <path id="wsF7" class="workspaceFront" style="opacity: 0; stroke: red !important" d="M.5.5L6.5.5L6.5 8.5L.5 8.5L.5.5"/>
   </g>
   <path id="wsF102" class="workspaceFront" fill="none" style="fill-opacity: 0; stroke-opacity: 0" d="M1 1L9 1L9 6L1 6L1 1"/>
   <text id="wsTitle7" x="1" y="15">North wing</text>
  </g>
  <g id="workspaceCompOutlinesGroup">
   <g id="scol501" class="workspaceComponent" fill="orange"><path id="seat" style="fill: brown" d="M2 2L4 2L4 3L2 3L2 2"/></g>
  </g>
 </g></g>
</svg>`

const rooms = [7, 102, 103].map(id => ({ id, name: `Room ${id}` }))
const desk = (id: number, typeId: number, number: string) => ({
  id,
  typeId,
  attributes: [null, 1, number].map(value => value && { name: 'Workstation-ID', value }),
})
const furniture = [desk(501, 31, ' '), desk(502, 32, ' D2 '), { id: 503, typeId: 31 }]
const floor = (id: number) => ({
  [`/floor/${id}/workspace/info`]: rooms,
  [`/floor/${id}/workspace/component/info`]: furniture,
  [`/floor/${id}/graphic`]: graphic,
})

let server: FakeServer
let element: HTMLElement
let heard: string[]
const byId = (id: string) => document.getElementById(id)!
const viewBox = () => byId('svgDrawing').getAttribute('viewBox')
const matrix = () =>
  byId('svgDrawingGroup')
    .getAttribute('transform')!
    .match(/-?[\d.]+(e-\d+)?/g)!
    .map(Number)
const opened = (id: number) => new Promise<void>(resolve => floorplan(element, 'open', id, resolve))
const centre = (id: string) => {
  const { x, y, width, height } = byId(id).getBoundingClientRect()
  return { clientX: x + width / 2, clientY: y + height / 2 }
}

function setUp(options?: FloorplanOptions): void {
  document.body.innerHTML = `<div style="position: fixed; inset: 0 auto auto 0; width: 260px; height: 160px">
    <div id="plan" data-role="floorplan">floorplan</div></div>`
  element = byId('plan')
  floorplan(element, options)
  heard = []
  for (const kind of ['workspace', 'workspaceComponent'] as const) {
    for (const state of ['Selected', 'Unselected'] as const) {
      listen(element, `${kind}${state}`, () => heard.push(`${kind}${state}`))
    }
  }
}

beforeEach(() => {
  server = startFakeServer({
    ...floor(1),
    ...floor(2),
    '/component/503/person': [{ firstname: 'Åse', lastname: 'Nygård' }],
  })
  setUp()
})

test('a floor is asked for in three steps, and drawn with the names of its rooms', async () => {
  server.responses = {}
  const loaded = opened(1)
  const steps = ['/floor/1/workspace/info', '/floor/1/workspace/component/info', '/floor/1/graphic']
  for (const [index, step] of steps.entries()) {
    expect(server.pendingRequests.map(({ url }) => url.split('?')[0])).toEqual([step])
    expect(element.className).toContain('loading')
    server.respond(step, Object.values(floor(1))[index])
  }
  await loaded
  expect(element.className).not.toContain('loading')
  expect(server.requests.slice(1, 3)).toEqual([
    '/floor/1/workspace/component/info?includeAttributes=true',
    '/floor/1/graphic?incWsComps=true&incFlComps=true&sWMulti=15',
  ])
  const names = [...document.querySelectorAll('[id^=wsT]')].map(name => {
    return [
      name.previousElementSibling!.id,
      name.textContent,
      Number(name.getAttribute('x')),
      Number(name.getAttribute('y')),
    ]
  })
  expect(names).toEqual([
    ['wsF7', 'Room 7', 4, 3],
    // Where a bent room is widest: in its corner, and in one of the corners around its core.
    ['wsF102', 'Room 102', expect.closeTo(11.17, 1), expect.closeTo(1.17, 1)],
    ['wsF103', 'Room 103', expect.closeTo(1.54, 1), expect.closeTo(12.46, 1)],
  ])
})

test('what could not be read says so, and only that is asked for again, while all else stays', async () => {
  const sign = () => element.querySelector('.loadFailure')
  const answers = floor(1)
  server.responses['/floor/1/graphic'] = 500
  await opened(1)
  expect([sign()!.className, floorplan(element, 'getFloorId')]).toEqual(['loadFailure noPicture', 1])
  Object.assign(server.responses, answers, { '/floor/2/workspace/info': 500 })
  server.requests = []
  await opened(1)
  expect([sign(), server.requests[0]!.split('?')[0], byId('wsT7').textContent]).toEqual([
    null,
    '/floor/1/graphic',
    'Room 7',
  ])

  await opened(2)
  floorplan(element, 'selectWorkspace', 7)
  expect([sign()!.className, byId('wsF7').nextElementSibling!.id]).toEqual(['loadFailure overPicture', 'wsF102'])
  server.responses['/floor/2/workspace/info'] = rooms
  server.requests = []
  sign()!.querySelector('input')!.click()
  expect([element.className.includes('loading'), server.requests]).toEqual([false, ['/floor/2/workspace/info']])
  await expect.poll(() => byId('wsT7')?.textContent).toBe('Room 7')
  expect([sign(), floorplan(element, 'getSelectedWorkspaceIds')]).toEqual([null, [7]])
})

test('a floor is drawn also where the page has a container that is not set up', async () => {
  element.parentElement!.setAttribute('data-role', 'pageContainer')
  // Scripts hand over all kinds of things in the place of a callback.
  floorplan(element, 'open', 1, {} as never)
  await expect.poll(() => byId('wsT7')?.textContent).toBe('Room 7')
  expect(element.className).not.toContain('loading')
})

test('a floor that was overtaken leaves nothing behind', async () => {
  delete server.responses['/floor/1/graphic']
  const ends: number[] = []
  floorplan(element, 'open', 1, () => ends.push(1))
  await expect.poll(() => server.pendingRequests.length).toBe(1)
  const late = server.pendingRequests
  server.pendingRequests = []
  await opened(2)
  floorplan(element, 'selectWorkspace', 7)
  for (const request of late) request.respond(graphic)
  expect([ends, floorplan(element, 'getFloorId')]).toEqual([[], 2])
  expect(floorplan(element, 'getSelectedWorkspaceIds')).toEqual([7])
  expect(document.querySelectorAll('#svgDrawing')).toHaveLength(1)
})

test('desks are labelled with their number and their people, a few at a time', async () => {
  await opened(1)
  server.respond('/component/501/person', 500)
  server.respond('/component/502/person', undefined)
  await expect.poll(() => byId('scolT503')?.textContent).toBe('Åse Nygård')
  server.requests = []
  const failure = () => element.querySelector('.overPicture')
  expect(failure()).not.toBeNull()
  floorplan(element, 'open', 1)
  expect([server.requests, failure()]).toEqual([['/component/501/person'], null])
  floorplan(element, 'open', 1)
  server.respond('/component/501/person', 500)
  failure()!.querySelector<HTMLElement>('[data-role=input]')!.click()
  server.respond('/component/501/person', [])
  expect([byId('scolT501')?.textContent, failure()]).toEqual(['1', null])
  const label = byId('scolT502')
  expect([label.textContent, label.getAttribute('transform'), label.previousElementSibling!.id]).toEqual([
    'D2',
    'matrix(1 0 0 1 5 4) translate(-0.5 0.25)',
    'scol502',
  ])
})

test('the label of a selected desk shows while the others are too small to be read', async () => {
  server.responses['/component/501/person'] = []
  await opened(1)
  await expect.poll(() => byId('scolT501')?.textContent).toBe('1')
  Object.assign(element.parentElement!.style, { width: '320px' })
  floorplan(element, 'enableWorkspaceComponentSelectionType')
  floorplan(element, 'zoomWorkspaceComponent', 501)
  const isShown = () => byId('scolT501').getClientRects().length > 0
  expect(isShown()).toBe(false)
  floorplan(element, 'selectWorkspaceComponent', 501)
  expect(isShown()).toBe(true)
})

test('the dark edge around what is selected is whole, also where its outline begins and ends', async () => {
  await opened(1)
  const corners = (id: string) => {
    const { left, top, right, bottom } = byId(id).getBoundingClientRect()
    const outside = [
      [left - 1.5, top - 1.5],
      [right + 1.5, top - 1.5],
      [right + 1.5, bottom + 1.5],
      [left - 1.5, bottom + 1.5],
    ] as const
    return outside.map(([x, y]) => document.elementFromPoint(x, y)!.id)
  }
  floorplan(element, 'selectWorkspace', 7)
  expect(corners('wsF7')).toEqual(Array(4).fill('wsF7'))
  floorplan(element, 'enableWorkspaceComponentSelectionType')
  floorplan(element, 'selectWorkspaceComponent', 501, false, true)
  expect(corners('scol501')).toEqual(Array(4).fill('scol501'))
})

test('a tap selects a room or lets it go, and what ends a drag does not', async () => {
  await opened(1)
  const tap = (id: string) => byId(id).dispatchEvent(new MouseEvent('click', { bubbles: true }))
  tap('wsF102')
  tap('wsT7')
  expect(floorplan(element, 'getSelectedWorkspaceIds')).toEqual([7, 102])
  expect(byId('wsF7').style.cssText).toBe('opacity: 1; fill: rgb(255, 0, 0);')
  tap('wsF7')
  expect(floorplan(element, 'getNumberOfSelectedWorkspaces')).toBe(1)
  expect(heard).toEqual(['workspaceSelected', 'workspaceSelected', 'workspaceUnselected'])

  const at = centre('wsF7')
  let buttons = 1
  const mouse = (type: string, moved: number) => {
    const place = { clientX: at.clientX + moved, clientY: at.clientY }
    byId('wsF7').dispatchEvent(new MouseEvent(type, { ...place, buttons, bubbles: true }))
  }
  mouse('mousedown', 0)
  for (const way of [0, 10, 20]) mouse('mousemove', way)
  mouse('mouseup', 20)
  mouse('mousemove', 60)
  tap('wsF7')
  expect(floorplan(element, 'getSelectedWorkspaceIds')).toEqual([102])
  expect(matrix()).toEqual([1, 0, 0, 1, expect.closeTo(2), 0])
  mouse('mousedown', 0)
  tap('wsF7')
  expect(floorplan(element, 'getSelectedWorkspaceIds')).toEqual([7, 102])

  // The menu that the press has opened has swallowed its end.
  buttons = 0
  for (const way of [0, 10, 20]) mouse('mousemove', way)
  expect(matrix()).toEqual([1, 0, 0, 1, expect.closeTo(2), 0])
})

test('a room takes the taps within its outline, and only while it can be seen', async () => {
  await opened(1)
  const { right, top } = byId('wsF7').getBoundingClientRect()
  const tapped = (x: number) => document.elementFromPoint(x, top + 20)?.id
  expect([tapped(right - 2), tapped(right + 2)]).toEqual(['wsF7', 'svgDrawing'])
  element.style.visibility = 'hidden'
  expect(tapped(right - 2)).not.toBe('wsF7')
})

test('fingers and the wheel scale the drawing about the place beneath them, and best fit undoes it', async () => {
  await opened(1)
  const before = centre('wsF7')
  const wheel = (deltaY: number) =>
    byId('wsF7').dispatchEvent(new WheelEvent('wheel', { ...before, deltaY, bubbles: true }))
  wheel(-1)
  expect(matrix()).toEqual([1.1, 0, 0, 1.1, expect.closeTo(-0.4), expect.closeTo(-0.3)])
  wheel(250)
  expect(matrix()[0]).toBeCloseTo(0.99)
  floorplan(element, 'fitBest')

  const fingers = (...places: number[]) => {
    const touches = places.map((x, identifier) => {
      return new Touch({ identifier, target: element, clientX: before.clientX + x, clientY: before.clientY })
    })
    const move = new TouchEvent('touchmove', { touches, bubbles: true, cancelable: true })
    byId('wsF7').dispatchEvent(move)
    expect(move.defaultPrevented).toBe(true)
  }
  for (const half of [10, 0, 20]) fingers(-half, half)
  expect(matrix()[0]).toBeCloseTo(2)
  expect(centre('wsF7')).toEqual({ clientX: expect.closeTo(before.clientX), clientY: expect.closeTo(before.clientY) })
  byId('wsF7').dispatchEvent(new MouseEvent('click', { bubbles: true }))
  expect(heard).toEqual([])

  floorplan(element, 'zoomWorkspace', 7)
  expect([viewBox(), matrix()]).toEqual(['-8 -6 24 18', [1, 0, 0, 1, 0, 0]])
  floorplan(element, 'enableWorkspaceComponentSelectionType')
  floorplan(element, 'zoomWorkspaceComponent', 503)
  expect(viewBox()!.split(' ').map(Number)).toEqual([5.3, -0.4, 2.4, 4.8].map(value => expect.closeTo(value)))
  // A board on a wall is no more than a line.
  byId('syctol31').firstElementChild!.setAttribute('d', 'M-1 0L1 0')
  floorplan(element, 'zoomWorkspaceComponent', 501)
  expect(viewBox()).toBe('-1 -1 6 6')
  floorplan(element, 'fitBest')
  expect([viewBox(), matrix()]).toEqual(['-1 -1 26 16', [1, 0, 0, 1, 0, 0]])
})

test('the drawing of another server is fitted and looks as it was drawn, with names in its rooms', async () => {
  server.responses['/floor/1/graphic'] = foreignGraphic
  Object.assign(element.parentElement!.style, { width: '780px', height: '480px' })
  await opened(1)
  const box = (id: string) => byId(id).getBoundingClientRect()
  expect([box('svgDrawing').width, box('svgDrawing').height]).toEqual([780, 480])
  const paint = (id: string) => {
    const { fill, stroke, strokeOpacity } = getComputedStyle(byId(id))
    return [fill, strokeOpacity === '0' ? 'none' : stroke]
  }
  expect([paint('wsF7'), paint('scol501')]).toEqual([
    ['none', 'none'],
    ['rgb(255, 165, 0)', 'none'],
  ])
  byId('wsTitle7').dispatchEvent(new MouseEvent('click', { bubbles: true }))
  expect([box('wsTitle7').width > 0, floorplan(element, 'getSelectedWorkspaceIds')]).toEqual([true, []])

  const isWithin = (inner: DOMRect, outer: DOMRect) =>
    inner.left > outer.left && inner.right < outer.right && inner.top > outer.top && inner.bottom < outer.bottom
  for (const id of [7, 102]) {
    floorplan(element, 'zoomWorkspace', id)
    expect(centre(`wsF${id}`)).toEqual({ clientX: expect.closeTo(390), clientY: expect.closeTo(240) })
    expect(isWithin(box(`wsT${id}`), box(`wsF${id}`))).toBe(true)
    const { a, b, c, d } = (byId(`wsT${id}`) as never as SVGTextElement).getScreenCTM()!
    expect([a * d > b * c, paint(`wsT${id}`)[0]], 'the name can be read').toEqual([true, 'rgb(0, 0, 0)'])
  }
  floorplan(element, 'selectWorkspace', 102)
  const { fill, fillOpacity, strokeOpacity } = getComputedStyle(byId('wsF102'))
  expect([fill, fillOpacity, strokeOpacity]).toEqual(['rgb(255, 0, 0)', '1', '1'])
  floorplan(element, 'selectWorkspaceComponent', 501)
  expect(paint('seat')[0]).toBe('rgb(255, 0, 0)')

  const before = centre('wsF102')
  byId('wsF102').dispatchEvent(new WheelEvent('wheel', { ...before, deltaY: -1, bubbles: true }))
  expect(centre('wsF102')).toEqual({ clientX: expect.closeTo(before.clientX), clientY: expect.closeTo(before.clientY) })
})

test("names show as soon as they can be read, and the server's own texts always", async () => {
  await opened(1)
  const isShown = (id = 'wsT7') => byId(id).getClientRects().length > 0
  expect([isShown(), isShown('scale')]).toEqual([false, true])
  Object.assign(element.parentElement!.style, { width: '1000px', height: '1000px' })
  floorplan(element, 'zoomWorkspace', 102)
  expect(isShown()).toBe(true)
  floorplan(element, 'hideWorkspaceTextForAllExcept', ['102'])
  expect(isShown()).toBe(false)
})

test('a name that is wider than its room is drawn smaller, within the walls', async () => {
  server.responses['/floor/1/workspace/info'] = [{ id: 7, name: 'Personalsjef, lønn, arkiv og innkjøp' }, rooms[2]]
  Object.assign(element.parentElement!.style, { width: '624px', height: '800px' })
  await opened(1)
  const [name, room] = ['wsT7', 'wsF7'].map(id => byId(id).getBoundingClientRect())
  expect(name!.height).toBeGreaterThan(7)
  expect([name!.left - room!.left, room!.right - name!.right].map(gap => gap > 4 && gap < 12)).toEqual([true, true])
  // Those of the usual size show beside it.
  expect(byId('wsT103').getBoundingClientRect().height).toBeGreaterThan(name!.height)
})

test('components take the place of rooms while their button is active', async () => {
  await opened(1)
  const button = document.createElement('div')
  Object.assign(button, { id: 'selectionTypeButton' })
  actionButton(button)
  floorplan(element, 'getActionButtonsContainer')!.append(button)
  const shownGroups = () =>
    [...byId('svgDrawingGroup').children].filter(it => it.getClientRects().length).map(it => it.id)
  expect(shownGroups()).toEqual(['', 'workspacesFrontGroup'])
  floorplan(element, 'selectAllWorkspaces')
  floorplan(element, 'enableWorkspaceComponentSelectionType')
  floorplan(element, 'selectAllWorkspaceComponents')
  expect([shownGroups(), actionButton(button, 'isActive')]).toEqual([['', 'workspaceCompOutlinesGroup'], true])
  expect(floorplan(element, 'getNumberOfSelectedWorkspaces')).toBe(3)
  expect(floorplan(element, 'getSelectedWorkspaceComponentIds')).toEqual([501, 502, 503])
  byId('scol503').firstElementChild!.dispatchEvent(new MouseEvent('click', { bubbles: true }))
  expect(floorplan(element, 'getSelectedWorkspaceComponentIds')).toEqual([501, 502])
  floorplan(element, 'enableWorkspaceSelectionType')
  floorplan(element, 'unselectAllWorkspaceComponents')
  expect([shownGroups(), actionButton(button, 'isActive')]).toEqual([['', 'workspacesFrontGroup'], false])
  expect(heard).toEqual([
    'workspaceSelected',
    'workspaceComponentSelected',
    'workspaceComponentUnselected',
    'workspaceComponentUnselected',
  ])
})

test('a room takes one colour, or several as rows of dots, until it is reset', async () => {
  await opened(1)
  const fill = (id: number) => byId(`wsB${id}`).style.fill
  floorplan(element, 'setWorkspaceColor', 7, ['#ff0000', '{"fillPatternName":"x","color":"#00ff00"}', 'blue'])
  floorplan(element, 'setWorkspaceColor', 7, ['#ff0000', '#00ff00'])
  floorplan(element, 'setWorkspaceColor', 102, '{"fillPatternName":"x","color":"#00ff00"}')
  floorplan(element, 'setWorkspaceColor', 103, null)
  const [pattern, another] = document.querySelectorAll('pattern')
  expect(another).toBeUndefined()
  expect(fill(7)).toBe(`url("#${pattern!.id}")`)
  expect(pattern!.getAttribute('width')).toBe('0.8')
  expect([...pattern!.children].map(dot => dot.getAttribute('fill')).join()).toBe('#ff0000,#00ff00,#ff0000,#00ff00')
  expect([fill(102), fill(103)]).toEqual(['rgb(0, 255, 0)', 'rgb(255, 255, 255)'])
  for (const noColor of ['{"fillPatternName":"x"}', 'url("#svgDrawingGroup")']) {
    floorplan(element, 'setWorkspaceColor', 103, noColor)
    expect(fill(103)).toBe('rgb(255, 255, 255)')
  }
  floorplan(element, 'resetWorkspaceColors')
  expect([document.querySelectorAll('pattern').length, fill(7)]).toEqual([0, 'rgb(255, 255, 255)'])
})

test.each([false, null as never])(
  'a host that takes clicks itself is told of them, without a selection by %j',
  async no => {
    const clicked: number[] = []
    setUp({ allowWorkspaceSelection: no, allowZoomAndPan: no, onWorkspaceClick: id => clicked.push(id) })
    await opened(1)
    byId('wsF7').dispatchEvent(new WheelEvent('wheel', { deltaY: 1, bubbles: true }))
    byId('wsF7').dispatchEvent(new MouseEvent('click', { bubbles: true }))
    expect([clicked, heard, matrix()[0]]).toEqual([[7], [], 1])
    // A finger scrolls the page beneath.
    expect(getComputedStyle(floorplan(element, 'getGraphics')!).touchAction).toBe('auto')
  },
)
