/**
 * The records of a small floor, for tests of scenes that build floors from records. It has two rooms side by side, and
 * a desk in the middle of the left one.
 */
import type {
  ComponentTypeWithGraphics,
  FloorInfo,
  FloorWorkspaceInfo,
  PlacedComponentInfo,
  Point,
} from '../src/catalogue/records.ts'

/** Returns the corners of a square, from the lower left one around to itself. */
export const squareOutline = (x: number, y: number, side: number): Point[] => [
  { x, y },
  { x: x + side, y },
  { x: x + side, y: y + side },
  { x, y: y + side },
  { x, y },
]

/** Returns the floor's two rooms, each 10 metres wide and deep. On floor 1, their ids are 17 and 18. */
export function createWorkspaceInfos(floorId: number): FloorWorkspaceInfo[] {
  const createWorkspace = (roomNumber: number, x: number): FloorWorkspaceInfo => ({
    id: floorId * 10 + 6 + roomNumber,
    name: `${floorId}.00${roomNumber}`,
    grossarea: 100,
    netarea: 95,
    utilityCoord: { x: x + 5, y: 5 },
    outline: { coords: squareOutline(x, 0, 10) },
  })
  return [createWorkspace(1, 0), createWorkspace(2, 10)]
}

/** The type of the desk. Its graphic is a green square, 4 metres wide and deep. */
export const deskType: ComponentTypeWithGraphics = {
  id: 4,
  graphics: [{ style: 'fillPattern:SOLID;fillFgColor:#00ff00', coords: squareOutline(-2, -2, 4) }],
}

/** Returns the floor with its desk. On floor 1, the id of the desk is 15. */
export function createFloorInfo(floorId: number): FloorInfo {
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
  return {
    id: floorId,
    name: `Floor ${floorId}`,
    grossarea: 200,
    netarea: 190,
    buildingId: 1,
    buildingName: 'Town Hall',
    floorComponentInfos: [],
    workspaceComponentInfos: [desk],
  }
}
