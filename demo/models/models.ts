/** Puts the models of buildings and floors together from the plans and the organisation's rows. */

import type { FloorPlan } from '../organisation/plan/floorPlan.ts'
import { furnitureTypes } from '../organisation/plan/furniture.ts'
import type {
  Building,
  Component,
  ComponentType,
  Floor,
  OpeningRow,
  PointerRow,
  Workspace,
} from '../organisation/records.ts'
import { fittingGeometries } from './fittings.ts'
import { type GraphModel, objectType } from './graphModel.ts'
import { lights } from './lights.ts'
import { materialsOf, textures } from './materials.ts'
import { doorGeometries, windowGeometries } from './openings.ts'
import { pointerTemplate } from './pointers.ts'
import { isVast, outlineGeometry, slabGeometry, workspaceGeometries } from './rooms.ts'
import { componentInstances, furnitureTemplates, pointerInstance } from './templates.ts'
import { wallGeometries } from './walls.ts'

/**
 * Both the thickness of the slab and the part of a storey's height that the outer walls leave free
 * for the slab above.
 */
const slab = 0.3
const ceiling = 2.5
/** Thousands of boxes are only as high as their doors, which halves what their walls are made of. */
const boxHeight = 2.1

/** Only what its floors share: whatever it showed itself would stand in the way of each of them. */
export function buildingModel({ id }: Building): GraphModel {
  // Floor models leave materials, textures and lights empty and name materials that only this
  // model defines, so a floor needs its building's model to be shown.
  return { ...emptyModel(objectType.building, id, 0), textures, materials: materialsOf(id), lights }
}

/** The rows that stand on a floor. */
export interface FloorContents {
  /**
   * The rows refer to walls, openings, rooms and furniture by their index in this plan, so both
   * must belong together.
   */
  plan: FloorPlan
  workspaces: readonly Workspace[]
  doors: readonly OpeningRow[]
  windows: readonly OpeningRow[]
  components: readonly Component[]
  componentTypes: readonly ComponentType[]
  pointers: readonly PointerRow[]
  /** Whether stairs lead on to another floor. */
  hasFloorAbove: boolean
}

export function floorModel({ id, height, referenceHeight }: Floor, contents: FloorContents): GraphModel {
  const { plan } = contents
  // A height of 3.5 gives outer walls of 3.2 and inner walls of 2.5; a height of 2.6 gives 2.3 for
  // both. Without a positive height, the outer walls end at the ceiling.
  const outer = height > 0 ? height - slab : ceiling
  const inner = isVast(plan) ? boxHeight : Math.min(outer, ceiling)
  // An index that the plan lacks is not caught here: a missing wall throws, and a missing opening
  // is passed on as undefined.
  const doors = contents.doors.map(({ id, wall, opening }) => {
    return { id, wall: plan.walls[wall]!, opening: plan.walls[wall]!.doors[opening]! }
  })
  const windows = contents.windows.map(({ id, wall, opening }) => {
    return { id, wall: plan.walls[wall]!, opening: plan.walls[wall]!.windows[opening]! }
  })
  // Placed once, because templates, instances and pointers all have to go by the same positions
  // and mirroring.
  const components = contents.components.map(component => placedComponent(plan, component))
  // The empty model comes first, so that the lists below replace its empty ones.
  return {
    ...emptyModel(objectType.floor, id, referenceHeight),
    templates: templatesOf(components, contents),
    geometries: [
      slabGeometry(plan, slab),
      ...workspaceGeometries(
        contents.workspaces.map(({ id, room }) => ({ id, room: plan.rooms[room]! })),
        plan,
      ),
      outlineGeometry(id, plan),
      ...wallGeometries(plan, { outer, inner }),
      ...fittingGeometries(plan.rooms, { rise: contents.hasFloorAbove ? height : null, ceiling }),
      ...doorGeometries(doors, isVast(plan)),
      ...windowGeometries(windows),
    ],
    templateInstances: [...components.flatMap(componentInstances), ...pointersOver(components, contents.pointers)],
  }
}

function placedComponent({ furniture }: FloorPlan, { id, typeId, furniture: piece, placing }: Component) {
  const { at, turn, type } = furniture[piece]!
  // `placing` can be null or leave out fields; the piece then keeps its size and is not flipped.
  const { scaleX = 1, scaleY = 1, flipX = false, flipY = false } = placing ?? {}
  const { elevation = 0, height } = furnitureTypes[type]
  return {
    id,
    typeId,
    at: { ...at, z: elevation },
    turn,
    scale: { x: scaleX, y: scaleY },
    // mirrored from front to back, a piece is also turned halfway round: left and right are exchanged either way
    isMirrored: flipX !== flipY,
    top: elevation + height,
  }
}

type PlacedPiece = ReturnType<typeof placedComponent>

/**
 * Returns templates only for the types that stand on this floor, in the order of `componentTypes`.
 * One mirrored piece is enough for its type to be requested with mirroring. The pointer template
 * is added once, however many pointers there are.
 */
function templatesOf(components: readonly PlacedPiece[], { componentTypes, pointers }: FloorContents) {
  const used = new Set(components.map(({ typeId }) => typeId))
  const mirrored = new Set(components.filter(({ isMirrored }) => isMirrored).map(({ typeId }) => typeId))
  return [
    ...componentTypes
      .filter(({ id }) => used.has(id))
      .flatMap(({ id, name }) => furnitureTemplates(id, name, mirrored.has(id))),
    ...(pointers.length > 0 ? [pointerTemplate] : []),
  ]
}

/**
 * Sets each pointer 0.1 above the top of its piece and turns it the same way. A piece at elevation
 * 0.7 with height 0.3 has its pointer at 1.1. A pointer whose component is not on this floor is
 * left out.
 */
function pointersOver(components: readonly PlacedPiece[], pointers: readonly PointerRow[]) {
  return pointers.flatMap(({ id, componentId }) => {
    const component = components.find(candidate => candidate.id === componentId)
    return component
      ? [pointerInstance({ id, at: { ...component.at, z: component.top + 0.1 }, turn: component.turn })]
      : []
  })
}

/**
 * Creates new lists on each call, so that no two models share one. Only the height differs in the
 * position: 0 for buildings, the reference height for floors.
 */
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
