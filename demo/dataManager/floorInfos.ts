/** Creates the infos of floors. They contain the parts of the floor plan that the query asks for. */

import { hasFlag } from '../http/request.ts'
import { modelMatrix } from '../models/modelFiles.ts'
import { type Point, roundPoint, toPlanPoint } from '../organisation/geometry.ts'
import type { Door, Furniture, Opening, Wall } from '../organisation/plan/floorPlan.ts'
import type { Component, Floor, SymbolTransform } from '../organisation/records.ts'
import { areaInfo, toClosedOutline, workspacesOn } from './infos.ts'
import type { Store } from './store.ts'

export function floorInfos(store: Store, floors: readonly Floor[], query: URLSearchParams) {
  return floors.map(floor => {
    const { walls, columns } = store.plans.get(floor.id)!
    return {
      ...floor,
      buildingName: store.buildings.get(floor.buildingId)?.name,
      ...areaInfo(store, workspacesOn(store, [floor])),
      ...(hasFlag(query, 'includeWallInfos') && { wallInfos: walls.map(wall => wallInfo(wall, query)) }),
      ...(hasFlag(query, 'includeColumnInfos') && {
        columnInfos: columns.map(outline => columnInfo(outline, query)),
      }),
      ...(hasFlag(query, 'includeFloorComponentInfos') && {
        floorComponentInfos: placedComponentInfos(store, componentsOutsideWorkspaces(store, floor)),
      }),
      ...(hasFlag(query, 'includeWorkspaceComponentInfos') && {
        workspaceComponentInfos: placedComponentInfos(store, componentsInWorkspaces(store, floor)),
      }),
    }
  })
}

function wallInfo({ start, end, thickness, doors, windows }: Wall, query: URLSearchParams) {
  return {
    startX: start.x,
    startY: start.y,
    endX: end.x,
    endY: end.y,
    typeThickness: thickness,
    ...(hasFlag(query, 'includeWallDoorInfos') && { doorInfos: doors.map(doorInfo) }),
    ...(hasFlag(query, 'includeWallWindowInfos') && { windowInfos: windows.map(openingInfo) }),
  }
}

function columnInfo(outline: readonly Point[], query: URLSearchParams) {
  return hasFlag(query, 'includeColumnOutlines') ? { outline: toClosedOutline(outline) } : {}
}

function openingInfo({ center, width, height, sillHeight }: Opening) {
  return { x: center.x, y: center.y, typeWidth: width, typeHeight: height, typeThreshold: sillHeight }
}

function doorInfo(door: Door) {
  return {
    ...openingInfo(door),
    typeLayoutType: door.isSliding ? 'SLIDING' : 'NORMAL',
    typeHangType: door.hinge,
    viewPoint: door.opensTo,
  }
}

export function componentsInWorkspaces({ components }: Store, floor: Floor): Component[] {
  return components.all().filter(({ floorId, workspaceId }) => floorId === floor.id && workspaceId !== null)
}

export function componentsOutsideWorkspaces({ components }: Store, floor: Floor): Component[] {
  return components.all().filter(({ floorId, workspaceId }) => floorId === floor.id && workspaceId === null)
}

/** Returns the components with their types and their positions on the floor. */
function placedComponentInfos(store: Store, components: readonly Component[]) {
  return components.map(component => {
    const type = store.componentTypes.get(component.typeId)
    const { furniture } = store.plans.get(component.floorId)!
    return {
      id: component.id,
      name: component.name,
      typeId: component.typeId,
      typeName: type?.name,
      typeGroupName: type?.groupName,
      typeModel3DMatrix: type && modelMatrix(type.name),
      componentAttributeId: component.attributes.find(({ name }) => name === 'Workstation-ID')?.value,
      ...symbolPlacement(component, furniture[component.furniture]!),
    }
  })
}

const defaultTransform: SymbolTransform = { scaleX: 1, scaleY: 1, flipX: false, flipY: false, transX: 0, transY: 0 }

/**
 * Returns how the component's symbol is placed on the floor. The app scales and mirrors the symbol, subtracts the
 * offset `transX` and `transY`, rotates the result, and adds `x` and `y`. So `x` and `y` must include the rotated
 * offset.
 */
function symbolPlacement({ placing }: Component, { center, rotation }: Furniture) {
  const transform = { ...defaultTransform, ...placing }
  const offset = { x: transform.transX, y: transform.transY }
  // The app rotates symbols that are flipped vertically by another 180 degrees.
  const symbolRotation = transform.flipY ? rotation + 180 : rotation
  const position = roundPoint(toPlanPoint(offset, center, symbolRotation))
  return { ...position, rotation, ...transform }
}
