/** Draws the furniture of a block scene, except for components that scripts have hidden. */

import { Box3, Group, Matrix4, type Mesh, type Object3D, type Vector2Like, Vector3 } from 'three'
import { type Id, sameId } from '../../core/ids.ts'
import { parseMatrix } from '../model/fbx.ts'
import { type BlockBehaviour, blockBehaviour } from './blockBehaviour.ts'
import type { ComponentInfo } from './hostData.ts'
import { createHitMesh, createSymbolFills, createSymbolLines } from './meshes.ts'
import {
  type BlockFloor,
  type BlockState,
  type BlockView,
  type ComponentType,
  redrawAll,
  visibleFloorsOf,
} from './state.ts'
import {
  type ComponentLocation,
  createHitTriangles,
  locateComponents,
  mergeSymbols,
  type Placement,
  placementMatrixOf,
  withDefaultPlacement,
} from './symbolPlacement.ts'

/** A component with its symbol and its 3D model, if its type has one. */
type VisibleComponent = Omit<ComponentType, 'id'> & { info: ComponentInfo & Placement }

/** Draws the furniture on all visible floors again. Needed after floors or components were shown or hidden. */
export function drawComponents(state: BlockState, view: BlockView): void {
  for (const floor of visibleFloorsOf(view)) {
    removeFurniture(floor)
    addFurniture(floor, findVisibleComponents(state, view, floor))
  }
  redrawAll(view)
}

function removeFurniture({ furniture, hitMesh }: BlockFloor): void {
  for (const child of furniture?.children ?? []) {
    // All components of a type share the geometries of its 3D model.
    const is3DModel = child instanceof Group
    if (!is3DModel) (child as Mesh).geometry.dispose()
  }
  hitMesh?.geometry.dispose()
  furniture?.removeFromParent()
  hitMesh?.removeFromParent()
}

function findVisibleComponents(state: BlockState, view: BlockView, floor: BlockFloor): VisibleComponent[] {
  const visibleComponents: VisibleComponent[] = []
  for (const info of floor.components) {
    const type = view.componentTypes.get(info.typeId)
    if (!type || isHidden(state, info)) continue
    visibleComponents.push({ info: withDefaultPlacement(info), symbol: type.symbol, model: type.model })
  }
  return visibleComponents
}

function addFurniture(floor: BlockFloor, components: readonly VisibleComponent[]): void {
  const behaviour = blockBehaviour()
  const origin = floor.shapes.position
  floor.furniture = createFurniture(components, origin, behaviour)
  floor.hitMesh = createHitMesh(createHitTriangles(components, behaviour), origin)
  floor.componentLocations = locateComponents(components, behaviour)
  for (const object of [floor.furniture, floor.hitMesh]) {
    object.position.z = behaviour.symbolHeight
    floor.shapes.add(object)
  }
}

function createFurniture(
  components: readonly VisibleComponent[],
  origin: Vector2Like,
  behaviour: BlockBehaviour,
): Group {
  const furniture = new Group()
  const componentsWithoutModel = components.filter(({ model }) => !model)
  const { fills, lines } = mergeSymbols(componentsWithoutModel, behaviour)
  if (fills.positions.length > 0) furniture.add(createSymbolFills(fills, origin))
  if (lines.positions.length > 0) furniture.add(createSymbolLines(lines, origin))
  for (const { info, model } of components) {
    if (model) furniture.add(createModelCopy(model, info, origin, behaviour))
  }
  return furniture
}

function createModelCopy(
  model: Object3D,
  info: VisibleComponent['info'],
  origin: Vector2Like,
  behaviour: BlockBehaviour,
): Group {
  const copy = model.clone()
  const matrixOfType = parseMatrixOfType(info)
  if (matrixOfType) copy.applyMatrix4(matrixOfType)
  const group = new Group().add(copy)
  group.applyMatrix4(new Matrix4().fromArray(placementMatrixOf(info, behaviour)))
  group.position.x -= origin.x
  group.position.y -= origin.y
  return group
}

/** Returns the matrix that the models of all components of the same type have, or null if there is no valid one. */
function parseMatrixOfType({ id, typeModel3DMatrix }: ComponentInfo): Matrix4 | null {
  if (!typeModel3DMatrix) return null
  try {
    return parseMatrix(typeModel3DMatrix)
  } catch (error) {
    console.error(`The matrix of component ${id} is invalid. Its model is shown without it.`, error)
    return null
  }
}

const isHidden = ({ hidden }: BlockState, { id, typeId, typeGroupName }: ComponentInfo) =>
  hidden.groupNames.includes(typeGroupName) || hidden.typeIds.includes(typeId) || hidden.componentIds.includes(id)

/**
 * Shows or hides a type group, a type or a single component. `value` is its name or id, and `hiddenValues` is the list
 * in `state.hidden` that contains such names or ids.
 */
export function setVisible<Value>(state: BlockState, hiddenValues: Value[], value: Value, isVisible: boolean): void {
  const index = hiddenValues.indexOf(value)
  const wasVisible = index < 0
  if (isVisible === wasVisible) return
  if (isVisible) hiddenValues.splice(index, 1)
  else hiddenValues.push(value)
  if (state.view) drawComponents(state, state.view)
}

/** Returns the components on the visible floors, even those that are hidden. */
export const getComponentInfos = ({ view }: BlockState): ComponentInfo[] =>
  view ? visibleFloorsOf(view).flatMap(({ components }) => components) : []

/** Returns the ids of all visible components, or only those of a type group or type. */
export function getVisibleComponentIds(state: BlockState, typeGroupName?: string | null, typeId?: Id | null): number[] {
  return getComponentInfos(state)
    .filter(info => !isHidden(state, info))
    .filter(info => typeGroupName == null || info.typeGroupName === typeGroupName)
    .filter(info => typeId == null || sameId(info.typeId, typeId))
    .map(({ id }) => id)
}

/** Returns the location of a component and its floor, or null if the component is hidden or its symbol has no area. */
export function findVisibleComponent(
  view: BlockView,
  componentId: Id,
): { floor: BlockFloor; location: ComponentLocation } | null {
  for (const floor of visibleFloorsOf(view)) {
    const location = floor.componentLocations.get(componentId)
    if (location) return { floor, location }
  }
  return null
}

/** Returns the bounding box of a component's symbol, in the coordinates of the scene. */
export function componentBoundsOf(view: BlockView, componentId: Id): Box3 | null {
  const component = findVisibleComponent(view, componentId)
  if (!component) return null
  const { floor, location } = component
  const centre = new Vector3(location.centre.x, location.centre.y, 0).add(floor.group.position)
  return new Box3().setFromCenterAndSize(centre, new Vector3(location.width, location.height, 0))
}
