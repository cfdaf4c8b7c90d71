/** A floor's drawing, which the app shows and works on: it finds its parts by their ids and classes. */
import { Content } from '../http/answers.ts'
import type { Routes } from '../http/call.ts'
import type { Point } from '../organisation/geometry.ts'
import type { FloorPlan, Room } from '../organisation/plan/floorPlan.ts'
import type { Component, Floor } from '../organisation/records.ts'
import { doorsPath, fixturesPath, wallsPath, windowsPath } from '../pictures/buildingLines.ts'
import { furnitureShape } from '../pictures/furnitureShapes.ts'
import { line, placed, placement, shape } from '../pictures/pathData.ts'
import type { Store } from './store.ts'

const margin = 1
const wallColor = '#2f3d4a'
const lineColor = '#66788a'

export function floorGraphicRoutes(store: Store): Routes {
  return {
    'GET /rest/v1/floor/:id/graphic': ({ params, query }) =>
      new Content('image/svg+xml', floorGraphic(store, store.floors.find(params['id']), query)),
    'GET /rest/v1/floor/:id/graphic/exist': ({ params }) => store.plans.has(store.floors.find(params['id']).id),
  }
}

function floorGraphic(store: Store, floor: Floor, query: URLSearchParams) {
  const plan = store.plans.get(floor.id)!
  const strokeWidth = (Number(query.get('sWMulti')) || 1) / 1000
  const rooms = store.workspaces
    .all()
    .filter(({ floorId }) => floorId === floor.id)
    .map(({ id, room }) => ({ id, path: roomPath(plan.rooms[room]!) }))
  const components = store.components.all().filter(({ floorId }) => floorId === floor.id)
  const inRooms = query.get('incWsComps') === 'true' ? components.filter(({ workspaceId }) => workspaceId !== null) : []
  const free = query.get('incFlComps') === 'true' ? components.filter(({ workspaceId }) => workspaceId === null) : []
  const backs = rooms.map(({ id, path }) => `<path id="wsB${id}" class="workspaceBack" d="${path}"/>`)
  // Not seen, and all the same felt by a tap.
  const fronts = rooms.map(({ id, path }) => `<path id="wsF${id}" class="workspaceFront" opacity="0" d="${path}"/>`)
  return `<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" id="svgDrawing" viewBox="${viewBox(plan)}" width="100%" height="100%">
<defs>${symbols(store, [...inRooms, ...free])}</defs>
<g id="svgDrawingGroup" transform="matrix(1,0,0,1,0,0)">
<g fill="#ffffff">${backs.join('')}</g>
<g id="workspacesFrontGroup">${fronts.join('')}</g>
<g pointer-events="none" fill="none" stroke="${lineColor}" stroke-width="${strokeWidth}">
<path d="${fixturesPath(plan)}"/>
<path fill="${wallColor}" stroke="none" d="${wallsPath(plan)}"/>
<path fill="#ffffff" d="${windowsPath(plan)}"/>
<path stroke="${wallColor}" stroke-width="${1.5 * strokeWidth}" d="${doorsPath(plan)}"/>
</g>
<g id="floorCompOutlinesGroup">${furniture(plan, free, strokeWidth)}</g>
<g id="workspaceCompOutlinesGroup">${furniture(plan, inRooms, strokeWidth)}${inRooms.map(component => tapArea(plan, component)).join('')}</g>
${plan.foreignMarkup ?? ''}</g>
</svg>`
}

function viewBox({ outline }: FloorPlan) {
  const xs = outline.map(({ x }) => x)
  const ys = outline.map(({ y }) => -y)
  const [left, top] = [Math.min(...xs) - margin, Math.min(...ys) - margin]
  const size = [Math.max(...xs) + margin - left, Math.max(...ys) + margin - top]
  return [left, top, ...size].map(value => Math.round(value * 100) / 100).join(' ')
}

/** One line all around, without lifting the pen: a cut leads to each hole, around it the other way, and back. */
function roomPath({ outline, holes }: Room) {
  const closed = (corners: readonly Point[]) => [...corners, corners[0]!]
  return line([...closed(outline), ...holes.flatMap(hole => [...closed(hole).reverse(), outline[0]!])])
}

function symbols({ componentTypes }: Store, components: readonly Component[]) {
  const used = new Set(components.map(({ typeId }) => typeId))
  return componentTypes
    .all()
    .filter(({ id }) => used.has(id))
    .map(({ id, name }) => {
      const { outline } = furnitureShape(name)
      const path = line([...outline, outline[0]!])
      return `<symbol id="syctol${id}" overflow="visible"><path d="${path}"/></symbol>`
    })
    .join('')
}

/** All furniture in two paths: thousands of single pieces would take a phone seconds. */
function furniture({ furniture }: FloorPlan, components: readonly Component[], strokeWidth: number) {
  const pieces = components.map(component => {
    const { type, at, turn } = furniture[component.furniture]!
    const { outline, details } = furnitureShape(type)
    return {
      outline: shape(placed(outline, at, turn)),
      details: details.map(points => line(placed(points, at, turn))).join(''),
    }
  })
  const outlines = pieces.map(({ outline }) => outline).join('')
  const details = pieces.map(({ details }) => details).join('')
  return `<g pointer-events="none" fill="#ffffff" stroke="${lineColor}" stroke-width="${strokeWidth}"><path d="${outlines}"/><path fill="none" d="${details}"/></g>`
}

function tapArea({ furniture }: FloorPlan, { id, typeId, furniture: index }: Component) {
  const { at, turn } = furniture[index]!
  return `<use id="scol${id}" class="workspaceComponent" xlink:href="#syctol${typeId}" transform="${placement(at, turn)}" opacity="0"/>`
}
