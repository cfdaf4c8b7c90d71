/** Puts the models of buildings and floors together from the plans and the organisation's rows. */

import type { FloorPlan } from '../organisation/plan/floorPlan.ts'
import { furnitureTypes } from '../organisation/plan/furniture.ts'
import type { Building, Component, ComponentType, Floor, OpeningRow, Workspace } from '../organisation/records.ts'
import { type GraphModel, objectType } from './graphModel.ts'
import { lights } from './lights.ts'
import { materials } from './materials.ts'
import { doorGeometries, windowGeometries } from './openings.ts'
import { isVast, outlineGeometry, slabGeometry, workspaceGeometries } from './rooms.ts'
import { componentInstances, furnitureTemplates } from './templates.ts'
import { wallGeometries } from './walls.ts'

const slab = 0.3
const ceiling = 2.7
const parapet = 1.1

/** Only what its floors share: whatever it showed itself would stand in the way of each of them. */
export function buildingModel({ id }: Building): GraphModel {
  return { ...emptyModel(objectType.building, id, 0), materials, lights }
}

/** The rows that stand on a floor. */
export interface FloorContents {
  plan: FloorPlan
  workspaces: readonly Workspace[]
  doors: readonly OpeningRow[]
  windows: readonly OpeningRow[]
  components: readonly Component[]
  componentTypes: readonly ComponentType[]
}

export function floorModel({ id, height, referenceHeight }: Floor, contents: FloorContents): GraphModel {
  const { plan } = contents
  const outer = height > 0 ? height - slab : parapet
  const doors = contents.doors.map(({ id, wall, opening }) => {
    return { id, wall: plan.walls[wall]!, opening: plan.walls[wall]!.doors[opening]! }
  })
  const windows = contents.windows.map(({ id, wall, opening }) => {
    return { id, wall: plan.walls[wall]!, opening: plan.walls[wall]!.windows[opening]! }
  })
  const typesUsed = new Set(contents.components.map(({ typeId }) => typeId))
  return {
    ...emptyModel(objectType.floor, id, referenceHeight),
    templates: contents.componentTypes
      .filter(type => typesUsed.has(type.id))
      .flatMap(type => furnitureTemplates(type.id, type.name)),
    geometries: [
      slabGeometry(plan, slab),
      ...workspaceGeometries(
        contents.workspaces.map(({ id, room }) => ({ id, room: plan.rooms[room]! })),
        plan,
      ),
      outlineGeometry(id, plan),
      ...wallGeometries(plan, { outer, inner: Math.min(outer, ceiling) }),
      ...doorGeometries(doors, isVast(plan)),
      ...windowGeometries(windows),
    ],
    templateInstances: contents.components.flatMap(({ id, typeId, furniture }) => {
      const { at, turn, type } = plan.furniture[furniture]!
      return componentInstances({ id, typeId, at: { ...at, z: furnitureTypes[type].elevation ?? 0 }, turn })
    }),
  }
}

function emptyModel(objType: number, objId: number, height: number): GraphModel {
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
