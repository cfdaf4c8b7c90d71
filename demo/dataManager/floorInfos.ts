/** A floor's information, with as much of its plan as the query asks for. */
import { modelMatrix } from '../models/modelFiles.ts'
import { toCentimetre } from '../organisation/geometry.ts'
import type { Door, Furniture, Opening, Wall } from '../organisation/plan/floorPlan.ts'
import type { Component, Floor } from '../organisation/records.ts'
import { placed } from '../pictures/pathData.ts'
import { areaInfo, closed, workspacesOn } from './infos.ts'
import type { Store } from './store.ts'

export function floorInfos(store: Store, floors: readonly Floor[], query: URLSearchParams) {
  const wants = (key: string) => query.get(key) === 'true'
  return floors.map(floor => {
    const plan = store.plans.get(floor.id)!
    return {
      ...floor,
      buildingName: store.buildings.get(floor.buildingId)?.name,
      ...areaInfo(store, workspacesOn(store, [floor])),
      ...(wants('includeWallInfos') && { wallInfos: plan.walls.map(wall => wallInfo(wall, wants)) }),
      ...(wants('includeColumnInfos') && {
        columnInfos: plan.columns.map(column => (wants('includeColumnOutlines') ? { outline: closed(column) } : {})),
      }),
      ...(wants('includeFloorComponentInfos') && { floorComponentInfos: placedComponents(store, floor, false) }),
      ...(wants('includeWorkspaceComponentInfos') && { workspaceComponentInfos: placedComponents(store, floor, true) }),
    }
  })
}

function wallInfo({ from, to, thickness, doors, windows }: Wall, wants: (key: string) => boolean) {
  return {
    startX: from.x,
    startY: from.y,
    endX: to.x,
    endY: to.y,
    typeThickness: thickness,
    ...(wants('includeWallDoorInfos') && { doorInfos: doors.map(doorInfo) }),
    ...(wants('includeWallWindowInfos') && { windowInfos: windows.map(openingInfo) }),
  }
}

function openingInfo({ at, width, height, threshold }: Opening) {
  return { x: at.x, y: at.y, typeWidth: width, typeHeight: height, typeThreshold: threshold }
}

function doorInfo(door: Door) {
  const typeLayoutType = door.isSliding ? 'SLIDING' : 'NORMAL'
  return { ...openingInfo(door), typeLayoutType, typeHangType: door.hinge, viewPoint: door.opensTo }
}

function placedComponents(store: Store, floor: Floor, inWorkspaces: boolean) {
  const { furniture } = store.plans.get(floor.id)!
  return store.components
    .all()
    .filter(({ floorId, workspaceId }) => floorId === floor.id && (workspaceId !== null) === inWorkspaces)
    .map(component => {
      const type = store.componentTypes.get(component.typeId)
      return {
        id: component.id,
        name: component.name,
        typeId: component.typeId,
        typeName: type?.name,
        typeGroupName: type?.groupName,
        typeModel3DMatrix: type && modelMatrix(type.name),
        componentAttributeId: component.attributes.find(({ name }) => name === 'Workstation-ID')?.value,
        ...placementOf(component, furniture[component.furniture]!),
      }
    })
}

/** A symbol is stretched and mirrored, moved by its offset, and turned; then its origin comes to x and y. */
function placementOf({ placing }: Component, { at, turn }: Furniture) {
  const whole = { scaleX: 1, scaleY: 1, flipX: false, flipY: false, transX: 0, transY: 0, ...placing }
  const [offset] = placed([{ x: whole.transX, y: whole.transY }], at, turn + (whole.flipY ? 180 : 0))
  return { x: toCentimetre(offset!.x), y: toCentimetre(offset!.y), rotation: turn, ...whole }
}
