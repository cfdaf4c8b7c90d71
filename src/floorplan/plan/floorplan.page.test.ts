import { beforeEach, expect, test } from 'vitest'
import { type FakeServer, startFakeServer } from '../../../test/fakeServer.ts'
import { listen } from '../../core/events.ts'
import { actionButton } from '../actionButton.ts'
import { floorplan } from './floorplan.ts'
import type { FloorplanOptions } from './floorplanState.ts'

/**
 * A drawing with three rooms and three pieces of furniture. Room 102 is L-shaped, and room 103 surrounds a core.
 * Component 501 is a chair, 502 a desk whose position is its corner, and 503 a turned chair in a group.
 */
const drawing = `<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" id="svgDrawing" viewBox="-1 -1 26 16" width="100%" height="100%">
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

/** The drawing of another server: with a size in millimetres, mirrored and turned groups, styles, and short numbers. */
const otherServersDrawing = `<svg xmlns="http://www.w3.org/2000/svg" id="svgDrawing" viewBox="0 0 26 16" width="260mm" height="1600mm">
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
const createDesk = (id: number, typeId: number, deskNumber: string) => ({
  id,
  typeId,
  attributes: [null, 1, deskNumber].map(value => value && { name: 'Workstation-ID', value }),
})
const furniture = [createDesk(501, 31, ' '), createDesk(502, 32, ' D2 '), { id: 503, typeId: 31 }]
const responsesForFloor = (id: number) => ({
  [`/floor/${id}/workspace/info`]: rooms,
  [`/floor/${id}/workspace/component/info`]: furniture,
  [`/floor/${id}/graphic`]: drawing,
})

let server: FakeServer
let element: HTMLElement
let raisedEvents: string[]
const byId = (id: string) => document.getElementById(id)!
const viewBox = () => byId('svgDrawing').getAttribute('viewBox')
/** Returns the six numbers of the transform by which gestures move and scale the drawing. */
const drawingTransform = () =>
  byId('svgDrawingGroup')
    .getAttribute('transform')!
    .match(/-?[\d.]+(e-\d+)?/g)!
    .map(Number)
const openFloor = (id: number) => new Promise<void>(resolve => floorplan(element, 'open', id, resolve))
const centerOf = (id: string) => {
  const { x, y, width, height } = byId(id).getBoundingClientRect()
  return { clientX: x + width / 2, clientY: y + height / 2 }
}

function setUp(options?: FloorplanOptions): void {
  document.body.innerHTML = `<div style="position: fixed; inset: 0 auto auto 0; width: 260px; height: 160px">
    <div id="plan" data-role="floorplan">floorplan</div></div>`
  element = byId('plan')
  floorplan(element, options)
  raisedEvents = []
  for (const eventName of [
    'workspaceSelected',
    'workspaceUnselected',
    'workspaceComponentSelected',
    'workspaceComponentUnselected',
  ] as const) {
    listen(element, eventName, () => raisedEvents.push(eventName))
  }
}

beforeEach(() => {
  server = startFakeServer({
    ...responsesForFloor(1),
    ...responsesForFloor(2),
    '/component/503/person': [{ firstname: 'Åse', lastname: 'Nygård' }],
  })
  setUp()
})

test('loads a floor with three requests one after another, and adds the names of its rooms', async () => {
  server.responses = {}
  const loading = openFloor(1)
  for (const [path, response] of Object.entries(responsesForFloor(1))) {
    expect(server.pendingRequests.map(({ url }) => url.split('?')[0])).toEqual([path])
    expect(element.className).toContain('loading')
    server.respond(path, response)
  }
  await loading
  expect(element.className).not.toContain('loading')
  expect(server.requests.slice(0, 3)).toEqual([
    '/floor/1/workspace/info',
    '/floor/1/workspace/component/info?includeAttributes=true',
    '/floor/1/graphic?incWsComps=true&incFlComps=true&sWMulti=15',
  ])
  const names = [...document.querySelectorAll('[id^=wsT]')].map(name => [
    name.previousElementSibling!.id,
    name.textContent,
    Number(name.getAttribute('x')),
    Number(name.getAttribute('y')),
  ])
  expect(names).toEqual([
    ['wsF7', 'Room 7', 4, 3],
    // These names are where the room is widest: in the corner of the L-shaped room, and in one of the corners around
    // the core.
    ['wsF102', 'Room 102', expect.closeTo(11.17, 1), expect.closeTo(1.17, 1)],
    ['wsF103', 'Room 103', expect.closeTo(1.54, 1), expect.closeTo(12.46, 1)],
  ])
})

test("shows what couldn't be loaded, and loads only that when the floor is opened again", async () => {
  const failure = () => element.querySelector('.loadFailure')
  server.responses['/floor/1/graphic'] = 500
  await openFloor(1)
  expect([failure()!.className, floorplan(element, 'getFloorId')]).toEqual(['loadFailure noPicture', 1])
  Object.assign(server.responses, responsesForFloor(1), { '/floor/2/workspace/info': 500 })
  server.requests = []
  await openFloor(1)
  expect([failure(), server.requests[0]!.split('?')[0], byId('wsT7').textContent]).toEqual([
    null,
    '/floor/1/graphic',
    'Room 7',
  ])

  await openFloor(2)
  floorplan(element, 'selectWorkspace', 7)
  expect([failure()!.className, byId('wsF7').nextElementSibling!.id]).toEqual(['loadFailure overPicture', 'wsF102'])
  server.responses['/floor/2/workspace/info'] = rooms
  server.requests = []
  failure()!.querySelector('input')!.click()
  expect([element.className.includes('loading'), server.requests]).toEqual([false, ['/floor/2/workspace/info']])
  await expect.poll(() => byId('wsT7')?.textContent).toBe('Room 7')
  expect([failure(), floorplan(element, 'getSelectedWorkspaceIds')]).toEqual([null, [7]])
})

test("shows a floor in a page container that isn't set up, and ignores a callback that isn't a function", async () => {
  element.parentElement!.setAttribute('data-role', 'pageContainer')
  floorplan(element, 'open', 1, {} as never)
  await expect.poll(() => byId('wsT7')?.textContent).toBe('Room 7')
  expect(element.className).not.toContain('loading')
})

test('ignores the responses for a previous floor', async () => {
  delete server.responses['/floor/1/graphic']
  const completedFloors: number[] = []
  floorplan(element, 'open', 1, () => completedFloors.push(1))
  await expect.poll(() => server.pendingRequests.length).toBe(1)
  const requestsForPreviousFloor = server.pendingRequests
  server.pendingRequests = []
  await openFloor(2)
  floorplan(element, 'selectWorkspace', 7)
  for (const request of requestsForPreviousFloor) request.respond(drawing)
  expect([completedFloors, floorplan(element, 'getFloorId')]).toEqual([[], 2])
  expect(floorplan(element, 'getSelectedWorkspaceIds')).toEqual([7])
  expect(document.querySelectorAll('#svgDrawing')).toHaveLength(1)
})

test('never shows the drawing of a previous floor, even if it has loaded before the rooms, and the next one fails', async () => {
  delete server.responses['/floor/1/workspace/info']
  delete server.responses['/floor/1/graphic']
  floorplan(element, 'open', 1)
  // The drawing is requested when the rooms have taken too long.
  await expect.poll(() => server.pendingRequests.length).toBe(2)
  server.respond('/floor/1/graphic', drawing)
  server.responses['/floor/2/graphic'] = 500
  await openFloor(2)
  expect([document.querySelector('#svgDrawing'), element.querySelector('.loadFailure')!.className]).toEqual([
    null,
    'loadFailure noPicture',
  ])
})

test('labels furniture with its desk number and its people, and retries only the failed requests', async () => {
  await openFloor(1)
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

test('shows the label of selected furniture even if it is smaller than the labels that are always shown', async () => {
  server.responses['/component/501/person'] = []
  await openFloor(1)
  await expect.poll(() => byId('scolT501')?.textContent).toBe('1')
  Object.assign(element.parentElement!.style, { width: '320px' })
  floorplan(element, 'enableWorkspaceComponentSelectionType')
  floorplan(element, 'zoomWorkspaceComponent', 501)
  const isLabelShown = () => byId('scolT501').getClientRects().length > 0
  expect(isLabelShown()).toBe(false)
  floorplan(element, 'selectWorkspaceComponent', 501)
  expect(isLabelShown()).toBe(true)
})

test('outlines all corners of selected shapes, including the one where their path begins and ends', async () => {
  await openFloor(1)
  /** Returns the ids of the elements right outside the four corners, where the outline of the shape should be. */
  const elementsAtCorners = (id: string) => {
    const { left, top, right, bottom } = byId(id).getBoundingClientRect()
    const points = [
      [left - 1.5, top - 1.5],
      [right + 1.5, top - 1.5],
      [right + 1.5, bottom + 1.5],
      [left - 1.5, bottom + 1.5],
    ] as const
    return points.map(([x, y]) => document.elementFromPoint(x, y)!.id)
  }
  floorplan(element, 'selectWorkspace', 7)
  expect(elementsAtCorners('wsF7')).toEqual(Array(4).fill('wsF7'))
  floorplan(element, 'enableWorkspaceComponentSelectionType')
  floorplan(element, 'selectWorkspaceComponent', 501, false, true)
  expect(elementsAtCorners('scol501')).toEqual(Array(4).fill('scol501'))
})

test('selects or unselects a room by a tap, but not by the click at the end of a drag', async () => {
  await openFloor(1)
  const click = (id: string) => byId(id).dispatchEvent(new MouseEvent('click', { bubbles: true }))
  click('wsF102')
  click('wsT7')
  expect(floorplan(element, 'getSelectedWorkspaceIds')).toEqual([7, 102])
  expect(byId('wsF7').style.cssText).toBe('opacity: 1; fill: rgb(255, 0, 0);')
  click('wsF7')
  expect(floorplan(element, 'getNumberOfSelectedWorkspaces')).toBe(1)
  expect(raisedEvents).toEqual(['workspaceSelected', 'workspaceSelected', 'workspaceUnselected'])

  const { clientX: startX, clientY } = centerOf('wsF7')
  let buttons = 1
  const sendMouseEvent = (type: string, distance: number) => {
    byId('wsF7').dispatchEvent(new MouseEvent(type, { clientX: startX + distance, clientY, buttons, bubbles: true }))
  }
  sendMouseEvent('mousedown', 0)
  for (const distance of [0, 10, 20]) sendMouseEvent('mousemove', distance)
  sendMouseEvent('mouseup', 20)
  sendMouseEvent('mousemove', 60)
  click('wsF7')
  expect(floorplan(element, 'getSelectedWorkspaceIds')).toEqual([102])
  expect(drawingTransform()).toEqual([1, 0, 0, 1, expect.closeTo(2), 0])
  sendMouseEvent('mousedown', 0)
  click('wsF7')
  expect(floorplan(element, 'getSelectedWorkspaceIds')).toEqual([7, 102])

  // The button was released over a menu, so the page got no `mouseup`.
  buttons = 0
  for (const distance of [0, 10, 20]) sendMouseEvent('mousemove', distance)
  expect(drawingTransform()).toEqual([1, 0, 0, 1, expect.closeTo(2), 0])
})

test('a room gets only the taps inside its outline, and none while it is hidden', async () => {
  await openFloor(1)
  const { right, top } = byId('wsF7').getBoundingClientRect()
  const elementAt = (x: number) => document.elementFromPoint(x, top + 20)?.id
  expect([elementAt(right - 2), elementAt(right + 2)]).toEqual(['wsF7', 'svgDrawing'])
  element.style.visibility = 'hidden'
  expect(elementAt(right - 2)).not.toBe('wsF7')
})

test('zooms around the point under the fingers or the mouse, and returns to the initial view with fitBest', async () => {
  await openFloor(1)
  const initialCenter = centerOf('wsF7')
  const turnWheel = (deltaY: number) =>
    byId('wsF7').dispatchEvent(new WheelEvent('wheel', { ...initialCenter, deltaY, bubbles: true }))
  turnWheel(-1)
  expect(drawingTransform()).toEqual([1.1, 0, 0, 1.1, expect.closeTo(-0.4), expect.closeTo(-0.3)])
  turnWheel(250)
  expect(drawingTransform()[0]).toBeCloseTo(0.99)
  floorplan(element, 'fitBest')

  /** Moves two fingers to these horizontal distances from the centre of the room. */
  const moveFingers = (...distances: number[]) => {
    const touches = distances.map(
      (distance, identifier) =>
        new Touch({
          identifier,
          target: element,
          clientX: initialCenter.clientX + distance,
          clientY: initialCenter.clientY,
        }),
    )
    const touchMove = new TouchEvent('touchmove', { touches, bubbles: true, cancelable: true })
    byId('wsF7').dispatchEvent(touchMove)
    expect(touchMove.defaultPrevented).toBe(true)
  }
  for (const distance of [10, 0, 20]) moveFingers(-distance, distance)
  expect(drawingTransform()[0]).toBeCloseTo(2)
  const sameCenter = {
    clientX: expect.closeTo(initialCenter.clientX),
    clientY: expect.closeTo(initialCenter.clientY),
  }
  expect(centerOf('wsF7')).toEqual(sameCenter)
  byId('wsF7').dispatchEvent(new MouseEvent('click', { bubbles: true }))
  expect(raisedEvents).toEqual([])

  floorplan(element, 'zoomWorkspace', 7)
  expect([viewBox(), drawingTransform()]).toEqual(['-8 -6 24 18', [1, 0, 0, 1, 0, 0]])
  floorplan(element, 'enableWorkspaceComponentSelectionType')
  floorplan(element, 'zoomWorkspaceComponent', 503)
  expect(viewBox()!.split(' ').map(Number)).toEqual([5.3, -0.4, 2.4, 4.8].map(value => expect.closeTo(value)))
  // Some components are only a line, such as a board on a wall.
  byId('syctol31').firstElementChild!.setAttribute('d', 'M-1 0L1 0')
  floorplan(element, 'zoomWorkspaceComponent', 501)
  expect(viewBox()).toBe('-1 -1 6 6')
  floorplan(element, 'fitBest')
  expect([viewBox(), drawingTransform()]).toEqual(['-1 -1 26 16', [1, 0, 0, 1, 0, 0]])
})

test('fits the drawing of another server into the view, keeps its look, and adds legible names', async () => {
  server.responses['/floor/1/graphic'] = otherServersDrawing
  server.responses['/floor/1/workspace/info'] = [rooms[0], { id: 102, name: 102 }]
  Object.assign(element.parentElement!.style, { width: '780px', height: '480px' })
  await openFloor(1)
  const boundsOf = (id: string) => byId(id).getBoundingClientRect()
  expect([boundsOf('svgDrawing').width, boundsOf('svgDrawing').height]).toEqual([780, 480])
  const fillAndStrokeOf = (id: string) => {
    const { fill, stroke, strokeOpacity } = getComputedStyle(byId(id))
    return [fill, strokeOpacity === '0' ? 'none' : stroke]
  }
  expect([fillAndStrokeOf('wsF7'), fillAndStrokeOf('scol501')]).toEqual([
    ['none', 'none'],
    ['rgb(255, 165, 0)', 'none'],
  ])
  byId('wsTitle7').dispatchEvent(new MouseEvent('click', { bubbles: true }))
  expect([boundsOf('wsTitle7').width > 0, floorplan(element, 'getSelectedWorkspaceIds')]).toEqual([true, []])

  const isInside = (inner: DOMRect, outer: DOMRect) =>
    inner.left > outer.left && inner.right < outer.right && inner.top > outer.top && inner.bottom < outer.bottom
  for (const id of [7, 102]) {
    floorplan(element, 'zoomWorkspace', id)
    expect(centerOf(`wsF${id}`)).toEqual({ clientX: expect.closeTo(390), clientY: expect.closeTo(240) })
    expect(isInside(boundsOf(`wsT${id}`), boundsOf(`wsF${id}`))).toBe(true)
    const { a, b, c, d } = (byId(`wsT${id}`) as never as SVGTextElement).getScreenCTM()!
    const isMirrored = a * d <= b * c
    expect([isMirrored, fillAndStrokeOf(`wsT${id}`)[0]]).toEqual([false, 'rgb(0, 0, 0)'])
  }
  floorplan(element, 'selectWorkspace', 102)
  const { fill, fillOpacity, strokeOpacity } = getComputedStyle(byId('wsF102'))
  expect([fill, fillOpacity, strokeOpacity]).toEqual(['rgb(255, 0, 0)', '1', '1'])
  floorplan(element, 'selectWorkspaceComponent', 501)
  expect(fillAndStrokeOf('seat')[0]).toBe('rgb(255, 0, 0)')

  const { clientX, clientY } = centerOf('wsF102')
  byId('wsF102').dispatchEvent(new WheelEvent('wheel', { clientX, clientY, deltaY: -1, bubbles: true }))
  expect(centerOf('wsF102')).toEqual({ clientX: expect.closeTo(clientX), clientY: expect.closeTo(clientY) })
})

test("shows the names of rooms only when they are large enough to read, but the server's own texts always", async () => {
  await openFloor(1)
  const isShown = (id = 'wsT7') => byId(id).getClientRects().length > 0
  expect([isShown(), isShown('scale')]).toEqual([false, true])
  Object.assign(element.parentElement!.style, { width: '1000px', height: '1000px' })
  floorplan(element, 'zoomWorkspace', 102)
  expect(isShown()).toBe(true)
  floorplan(element, 'hideWorkspaceTextForAllExcept', ['102'])
  expect(isShown()).toBe(false)
})

test('draws a name smaller if it would be wider than its room', async () => {
  server.responses['/floor/1/workspace/info'] = [{ id: 7, name: 'Personalsjef, lønn, arkiv og innkjøp' }, rooms[2]]
  Object.assign(element.parentElement!.style, { width: '624px', height: '800px' })
  await openFloor(1)
  const [name, room] = ['wsT7', 'wsF7'].map(id => byId(id).getBoundingClientRect())
  expect(name!.height).toBeGreaterThan(7)
  expect([name!.left - room!.left, room!.right - name!.right].map(gap => gap > 4 && gap < 12)).toEqual([true, true])
  // Names of the usual size are shown at the same time.
  expect(byId('wsT103').getBoundingClientRect().height).toBeGreaterThan(name!.height)
})

test('shows and selects components instead of rooms while the button "Components" is active', async () => {
  await openFloor(1)
  const button = document.createElement('div')
  Object.assign(button, { id: 'selectionTypeButton' })
  actionButton(button)
  floorplan(element, 'getActionButtonsContainer')!.append(button)
  const shownGroups = () => {
    const groups = [...byId('svgDrawingGroup').children]
    return groups.filter(group => group.getClientRects().length > 0).map(({ id }) => id)
  }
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
  expect(raisedEvents).toEqual([
    'workspaceSelected',
    'workspaceComponentSelected',
    'workspaceComponentUnselected',
    'workspaceComponentUnselected',
  ])
})

test('fills a room with one colour, or with a pattern of dots in several colours, until it is reset', async () => {
  await openFloor(1)
  const fillOf = (id: number) => byId(`wsB${id}`).style.fill
  floorplan(element, 'setWorkspaceColor', 7, ['#ff0000', '{"fillPatternName":"x","color":"#00ff00"}', 'blue'])
  floorplan(element, 'setWorkspaceColor', 7, ['#ff0000', '#00ff00'])
  floorplan(element, 'setWorkspaceColor', 102, '{"fillPatternName":"x","color":"#00ff00"}')
  floorplan(element, 'setWorkspaceColor', 103, null)
  const [pattern, secondPattern] = document.querySelectorAll('pattern')
  expect(secondPattern).toBeUndefined()
  expect(fillOf(7)).toBe(`url("#${pattern!.id}")`)
  expect(pattern!.getAttribute('width')).toBe('0.8')
  expect([...pattern!.children].map(dot => dot.getAttribute('fill')).join()).toBe('#ff0000,#00ff00,#ff0000,#00ff00')
  expect([fillOf(102), fillOf(103)]).toEqual(['rgb(0, 255, 0)', 'rgb(255, 255, 255)'])
  for (const invalidColor of ['{"fillPatternName":"x"}', 'url("#svgDrawingGroup")']) {
    floorplan(element, 'setWorkspaceColor', 103, invalidColor)
    expect(fillOf(103)).toBe('rgb(255, 255, 255)')
  }
  floorplan(element, 'resetWorkspaceColors')
  expect([document.querySelectorAll('pattern').length, fillOf(7)]).toEqual([0, 'rgb(255, 255, 255)'])
})

test.each([false, null as never])(
  'calls the functions of a page without selecting or moving anything if the options are %j',
  async disabled => {
    const clickedIds: number[] = []
    setUp({
      allowWorkspaceSelection: disabled,
      allowZoomAndPan: disabled,
      onWorkspaceClick: id => clickedIds.push(id),
    })
    await openFloor(1)
    byId('wsF7').dispatchEvent(new WheelEvent('wheel', { deltaY: 1, bubbles: true }))
    byId('wsF7').dispatchEvent(new MouseEvent('click', { bubbles: true }))
    expect([clickedIds, raisedEvents, drawingTransform()[0]]).toEqual([[7], [], 1])
    // The user can scroll the page by dragging the drawing.
    expect(getComputedStyle(floorplan(element, 'getGraphics')!).touchAction).toBe('auto')
  },
)
