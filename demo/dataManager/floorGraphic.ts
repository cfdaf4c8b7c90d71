/**
 * The routes of a floor's drawing. It is an SVG document, and the app finds the workspaces, components and groups in it
 * by their ids and classes.
 */

import { hasFlag, type Routes } from '../http/request.ts'
import { ContentResponse } from '../http/responses.ts'
import { boundsOf, type Point, roundToCentimetres, toPlanPoint } from '../organisation/geometry.ts'
import type { FloorPlan, Furniture, Room } from '../organisation/plan/floorPlan.ts'
import type { Component, Floor, Workspace } from '../organisation/records.ts'
import { doorsPath, stairsAndShaftsPath, wallsPath, windowsPath } from '../pictures/floorPlanPaths.ts'
import { furnitureSymbol } from '../pictures/furnitureSymbols.ts'
import { linePath, polygonPath, symbolTransform } from '../pictures/svgPath.ts'
import { componentsInWorkspaces, componentsOutsideWorkspaces } from './floorInfos.ts'
import { workspacesOn } from './infos.ts'
import type { Store } from './store.ts'

const wallColor = '#2f3d4a'
const lineColor = '#66788a'

export function floorGraphicRoutes(store: Store): Routes {
  return {
    'GET /rest/v1/floor/:id/graphic': ({ params, query }) => {
      const floor = store.floors.getOrFail(params['id'])
      return new ContentResponse('image/svg+xml', drawFloor(store, floor, query))
    },
    'GET /rest/v1/floor/:id/graphic/exist': ({ params }) => {
      const floor = store.floors.getOrFail(params['id'])
      return store.plans.has(floor.id)
    },
  }
}

/** Draws the floor. The query contains the line width in millimetres, and which components are included. */
function drawFloor(store: Store, floor: Floor, query: URLSearchParams): string {
  const plan = store.plans.get(floor.id)!
  const strokeWidth = (Number(query.get('sWMulti')) || 1) / 1000
  const workspaces = workspacesOn(store, [floor])
  const workspaceComponents = hasFlag(query, 'incWsComps') ? componentsInWorkspaces(store, floor) : []
  const otherComponents = hasFlag(query, 'incFlComps') ? componentsOutsideWorkspaces(store, floor) : []
  const tapAreas = workspaceComponents.map(component => componentTapArea(plan, component))
  return `<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" id="svgDrawing" viewBox="${viewBoxOf(plan)}" width="100%" height="100%">
<defs>${symbolDefinitions(store, [...workspaceComponents, ...otherComponents])}</defs>
<g id="svgDrawingGroup" transform="matrix(1,0,0,1,0,0)">
<g fill="#ffffff">${drawWorkspaceBackgrounds(plan, workspaces)}</g>
<g id="workspacesFrontGroup">${drawWorkspaceTapAreas(plan, workspaces)}</g>
${drawWalls(plan, strokeWidth)}
<g id="floorCompOutlinesGroup">${drawFurniture(plan, otherComponents, strokeWidth)}</g>
<g id="workspaceCompOutlinesGroup">${drawFurniture(plan, workspaceComponents, strokeWidth)}${tapAreas.join('')}</g>
${plan.untrustedSvg ?? ''}</g>
</svg>`
}

function drawWorkspaceBackgrounds({ rooms }: FloorPlan, workspaces: readonly Workspace[]): string {
  const paths = workspaces.map(({ id, room }) => {
    return `<path id="wsB${id}" class="workspaceBack" d="${roomPath(rooms[room]!)}"/>`
  })
  return paths.join('')
}

/** Draws invisible shapes in front of the workspaces. They receive the taps. */
function drawWorkspaceTapAreas({ rooms }: FloorPlan, workspaces: readonly Workspace[]): string {
  const paths = workspaces.map(({ id, room }) => {
    return `<path id="wsF${id}" class="workspaceFront" opacity="0" d="${roomPath(rooms[room]!)}"/>`
  })
  return paths.join('')
}

/** Draws the walls, and everything that is built into them or into the rooms. */
function drawWalls(plan: FloorPlan, strokeWidth: number): string {
  return `<g pointer-events="none" fill="none" stroke="${lineColor}" stroke-width="${strokeWidth}">
<path d="${stairsAndShaftsPath(plan)}"/>
<path fill="${wallColor}" stroke="none" d="${wallsPath(plan)}"/>
<path fill="#ffffff" d="${windowsPath(plan)}"/>
<path stroke="${wallColor}" stroke-width="${1.5 * strokeWidth}" d="${doorsPath(plan)}"/>
</g>`
}

function viewBoxOf({ outline }: FloorPlan): string {
  const margin = 1
  const bounds = boundsOf(outline)
  const left = bounds.left - margin
  const top = -bounds.top - margin // in SVG, y points downwards
  const width = bounds.right + margin - left
  const height = -bounds.bottom + margin - top
  return [left, top, width, height].map(roundToCentimetres).join(' ')
}

/**
 * Returns the room's outline as one continuous line. It goes from the first corner to each hole, around the hole in the
 * opposite direction, and back to the first corner.
 */
function roomPath({ outline, holes }: Room): string {
  const detours = holes.flatMap(hole => [...closePolygon(hole).reverse(), outline[0]!])
  return linePath([...closePolygon(outline), ...detours])
}

const closePolygon = (corners: readonly Point[]) => [...corners, corners[0]!]

/** Returns a `<symbol>` for each type of the components. The tap areas refer to them. */
function symbolDefinitions({ componentTypes }: Store, components: readonly Component[]): string {
  const usedTypeIds = new Set(components.map(({ typeId }) => typeId))
  const usedTypes = componentTypes.all().filter(({ id }) => usedTypeIds.has(id))
  const definitions = usedTypes.map(({ id, name }) => {
    const path = linePath(closePolygon(furnitureSymbol(name).outline))
    return `<symbol id="syctol${id}" overflow="visible"><path d="${path}"/></symbol>`
  })
  return definitions.join('')
}

/** Draws all components with only two paths, because phones need seconds to show thousands of paths. */
function drawFurniture(plan: FloorPlan, components: readonly Component[], strokeWidth: number): string {
  const pieces = components.map(component => plan.furniture[component.furniture]!)
  const outlines = pieces.map(piece => polygonPath(placeOnPlan(furnitureSymbol(piece.type).outline, piece)))
  const details = pieces.flatMap(piece =>
    furnitureSymbol(piece.type).details.map(line => linePath(placeOnPlan(line, piece))),
  )
  return `<g pointer-events="none" fill="#ffffff" stroke="${lineColor}" stroke-width="${strokeWidth}"><path d="${outlines.join('')}"/><path fill="none" d="${details.join('')}"/></g>`
}

/** Moves and rotates points of a symbol to the place of the furniture on the floor. */
function placeOnPlan(symbolPoints: readonly Point[], { center, rotation }: Furniture): Point[] {
  return symbolPoints.map(point => toPlanPoint(point, center, rotation))
}

function componentTapArea({ furniture }: FloorPlan, { id, typeId, furniture: index }: Component): string {
  const { center, rotation } = furniture[index]!
  return `<use id="scol${id}" class="workspaceComponent" xlink:href="#syctol${typeId}" transform="${symbolTransform(center, rotation)}" opacity="0"/>`
}
