/** Creates the graph models of buildings and floors from the organisation's rows and floor plans. */

import type { FloorPlan } from '../organisation/plan/floorPlan.ts'
import { furnitureTypes } from '../organisation/plan/furniture.ts'
import type { Component, ComponentType, Floor, OpeningRow, PointerRow, Workspace } from '../organisation/records.ts'
import { createDoorGeometries } from './doors.ts'
import { createComponentInstances, createFurnitureTemplates, type PlacedComponent } from './furnitureTemplates.ts'
import { type GraphModel, objectType, type Template, type TemplateInstance } from './graphModel.ts'
import { lights } from './lights.ts'
import { materialsOf, textures } from './materials.ts'
import { createPointerInstance, pointerTemplate } from './pointers.ts'
import { createRoomOutlines, createSlab, createWorkspaceGeometries, isLargeFloor } from './rooms.ts'
import { createStairAndLiftGeometries } from './stairsAndLifts.ts'
import type { WallHeights } from './wallHeights.ts'
import { createWallGeometries } from './walls.ts'
import { createWindowGeometries } from './windows.ts'

const slabThickness = 0.3
const ceilingHeight = 2.5
/** On large floors, the inner walls are as high as the doors. That halves the number of their surfaces. */
const innerWallHeightOfLargeFloors = 2.1

/** Creates the model of a building. It only contains what its floors share, such as materials and lights. */
export function createBuildingModel(buildingId: number): GraphModel {
  const model = createEmptyModel(objectType.building, buildingId, 0)
  return { ...model, textures, materials: materialsOf(buildingId), lights }
}

/** The rows from which a floor's model is created. */
export interface FloorContents {
  workspaces: readonly Workspace[]
  doors: readonly OpeningRow[]
  windows: readonly OpeningRow[]
  components: readonly Component[]
  componentTypes: readonly ComponentType[]
  pointers: readonly PointerRow[]
  hasFloorAbove: boolean
}

function wallHeightsOf(floor: Floor, isLarge: boolean): WallHeights {
  const outer = floor.height > 0 ? floor.height - slabThickness : ceilingHeight
  const inner = isLarge ? innerWallHeightOfLargeFloors : Math.min(outer, ceilingHeight)
  return { outer, inner }
}

export function createFloorModel(floor: Floor, plan: FloorPlan, contents: FloorContents): GraphModel {
  const isLarge = isLargeFloor(plan)
  const nextFloor = contents.hasFloorAbove ? floor.height : null
  const workspaces = contents.workspaces.map(({ id, room }) => ({ id, room: plan.rooms[room]! }))
  const doors = contents.doors.map(({ id, wall: wallIndex, opening: doorIndex }) => {
    const wall = plan.walls[wallIndex]!
    return { id, wall, opening: wall.doors[doorIndex]! }
  })
  const windows = contents.windows.map(({ id, wall: wallIndex, opening: windowIndex }) => {
    const wall = plan.walls[wallIndex]!
    return { id, wall, opening: wall.windows[windowIndex]! }
  })
  const components = contents.components.map(component => placeComponent(plan, component))
  return {
    ...createEmptyModel(objectType.floor, floor.id, floor.referenceHeight),
    templates: createTemplates(components, contents),
    geometries: [
      createSlab(plan, slabThickness),
      ...createWorkspaceGeometries(workspaces, plan),
      createRoomOutlines(floor.id, plan),
      ...createWallGeometries(plan, wallHeightsOf(floor, isLarge)),
      ...createStairAndLiftGeometries(plan.rooms, { nextFloor, ceiling: ceilingHeight }),
      ...createDoorGeometries(doors, isLarge),
      ...createWindowGeometries(windows),
    ],
    templateInstances: [
      ...components.flatMap(createComponentInstances),
      ...createPointerInstances(components, contents.pointers),
    ],
  }
}

interface ComponentWithTop extends PlacedComponent {
  /** The height of the component's upper edge above the floor. */
  top: number
}

function placeComponent({ furniture }: FloorPlan, component: Component): ComponentWithTop {
  const { id, typeId, placing } = component
  const { center, rotation, type } = furniture[component.furniture]!
  const { elevation = 0, height } = furnitureTypes[type]
  return {
    id,
    typeId,
    position: { ...center, z: elevation },
    rotation,
    scale: { x: placing?.scaleX ?? 1, y: placing?.scaleY ?? 1 },
    // The app also rotates vertically flipped components by 180 degrees, so they look as if flipped horizontally.
    isMirrored: (placing?.flipX ?? false) !== (placing?.flipY ?? false),
    top: elevation + height,
  }
}

/** Creates the templates of the component types on the floor, and the template of pointers if there are any. */
function createTemplates(components: readonly PlacedComponent[], contents: FloorContents): Template[] {
  const usedTypeIds = new Set(components.map(({ typeId }) => typeId))
  const mirroredTypeIds = new Set(components.filter(({ isMirrored }) => isMirrored).map(({ typeId }) => typeId))
  const templates = contents.componentTypes
    .filter(({ id }) => usedTypeIds.has(id))
    .flatMap(({ id, name }) => createFurnitureTemplates(id, name, mirroredTypeIds.has(id)))
  return contents.pointers.length > 0 ? [...templates, pointerTemplate] : templates
}

/** Places the pointers above their components. Pointers whose component has been deleted are left out. */
function createPointerInstances(
  components: readonly ComponentWithTop[],
  pointers: readonly PointerRow[],
): TemplateInstance[] {
  const instances: TemplateInstance[] = []
  for (const { id, componentId } of pointers) {
    const component = components.find(candidate => candidate.id === componentId)
    if (!component) continue
    const position = { ...component.position, z: component.top + 0.1 }
    instances.push(createPointerInstance({ id, position, rotation: component.rotation }))
  }
  return instances
}

function createEmptyModel(objType: number, objId: number, height: number): GraphModel {
  return {
    objType,
    objId,
    position: { x: 0, y: 0, z: height },
    textures: [],
    materials: [],
    templates: [],
    geometries: [],
    templateInstances: [],
    lights: [],
    children: [],
  }
}
