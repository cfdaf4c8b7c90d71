/** A floor's records, small enough to know what lies where: two rooms side by side, with a desk in the middle of the left. */
import type {
  ComponentTypeWithGraphics,
  FloorInfo,
  FloorWorkspaceInfo,
  PlacedComponentInfo,
  Point,
} from '../src/catalogue/records.ts'

export const square = (x: number, y: number, side: number): Point[] => [
  { x, y },
  { x: x + side, y },
  { x: x + side, y: y + side },
  { x, y: y + side },
  { x, y },
]

/** Each is 10 metres wide and deep: 17 and 18 on floor 1. */
export function smallRooms(floorId: number): FloorWorkspaceInfo[] {
  return [0, 10].map((x, index) => ({
    id: floorId * 10 + 7 + index,
    name: `${floorId}.00${index + 1}`,
    grossarea: 100,
    netarea: 95,
    utilityCoord: { x: x + 5, y: 5 },
    outline: { coords: square(x, 0, 10) },
  }))
}

export const deskType: ComponentTypeWithGraphics = {
  id: 4,
  graphics: [{ style: 'fillPattern:SOLID;fillFgColor:#00ff00', coords: square(-2, -2, 4) }],
}

/** The desk is 15 on floor 1, and 4 metres wide and deep. */
export function smallFloorInfo(floorId: number): FloorInfo {
  const desk: PlacedComponentInfo = {
    id: floorId * 10 + 5,
    typeId: deskType.id,
    typeName: 'Desk',
    typeGroupName: 'Furniture',
    x: 5,
    y: 5,
    rotation: 0,
    scaleX: 1,
    scaleY: 1,
    flipX: false,
    flipY: false,
    transX: 0,
    transY: 0,
  }
  const floor = { id: floorId, name: `Floor ${floorId}`, grossarea: 200, netarea: 190 }
  return {
    ...floor,
    buildingId: 1,
    buildingName: 'Town Hall',
    floorComponentInfos: [],
    workspaceComponentInfos: [desk],
  }
}
