/** Draws the furniture of a block scene, and hides what scripts don't want to show. */

import { Box3, Group, Matrix4, type Mesh, type Object3D, type Vector2Like, Vector3 } from 'three'
import { type Id, sameId } from '../../core/ids.ts'
import { parseMatrix } from '../model/fbx.ts'
import { type BlockForm, blockForm } from './blockForm.ts'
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
  locateComponents,
  mergeHitAreas,
  mergeSymbols,
  modelMatrixOf,
  type Placement,
  withDefaultPlacement,
} from './symbolPlacement.ts'

/** A component with its symbol and its 3D model, if its type has one. */
type VisibleComponent = Omit<ComponentType, 'id'> & { info: ComponentInfo & Placement }

/** Replaces the furniture on all visible floors. Call this after floors or components were shown or hidden. */
export function drawComponents(state: BlockState, view: BlockView): void {
  for (const floor of visibleFloorsOf(view)) {
    removeFurniture(floor)
    addFurniture(floor, findVisibleComponents(state, view, floor))
  }
  redrawAll(view)
}

function removeFurniture({ furniture, hitMesh }: BlockFloor): void {
  // The merged symbols are only used here, but all components of a type share the geometry of its 3D model.
  for (const child of furniture?.children ?? []) {
    if ('geometry' in child) (child as Mesh).geometry.dispose()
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
  const form = blockForm()
  const origin = floor.shapes.position
  const { positions, ids } = mergeHitAreas(components, form)
  floor.furniture = createFurniture(components, origin, form)
  floor.hitMesh = createHitMesh(positions, ids, origin)
  floor.componentLocations = locateComponents(components, form)
  for (const object of [floor.furniture, floor.hitMesh]) {
    object.position.z = form.symbolHeight
    floor.shapes.add(object)
  }
}

function createFurniture(components: readonly VisibleComponent[], origin: Vector2Like, form: BlockForm): Group {
  const furniture = new Group()
  const componentsWithoutModel = components.filter(({ model }) => !model)
  const { fills, lines } = mergeSymbols(componentsWithoutModel, form)
  if (fills.positions.length > 0) furniture.add(createSymbolFills(fills, origin))
  if (lines.positions.length > 0) furniture.add(createSymbolLines(lines, origin))
  for (const { info, model } of components) {
    if (model) furniture.add(createModelCopy(model, info, origin, form))
  }
  return furniture
}

function createModelCopy(model: Object3D, info: VisibleComponent['info'], origin: Vector2Like, form: BlockForm): Group {
  const copy = model.clone()
  if (info.typeModel3DMatrix) {
    try {
      copy.applyMatrix4(parseMatrix(info.typeModel3DMatrix))
    } catch (error) {
      console.error(`The matrix of component ${info.id} is invalid. Its model is shown without it.`, error)
    }
  }
  const placedCopy = new Group().add(copy)
  placedCopy.applyMatrix4(new Matrix4().fromArray(modelMatrixOf(info, form)))
  placedCopy.position.x -= origin.x
  placedCopy.position.y -= origin.y
  return placedCopy
}

const isHidden = ({ hidden }: BlockState, { id, typeId, typeGroupName }: ComponentInfo) =>
  hidden.groupNames.includes(typeGroupName) || hidden.typeIds.includes(typeId) || hidden.componentIds.includes(id)

/**
 * Adds a value to one of the lists in `state.hidden`, or removes it. Draws the furniture again if the list has changed.
 */
export function setHidden<Value>(state: BlockState, hiddenValues: Value[], value: Value, visible: boolean): void {
  const index = hiddenValues.indexOf(value)
  const isVisible = index < 0
  if (visible === isVisible) return
  if (visible) hiddenValues.splice(index, 1)
  else hiddenValues.push(value)
  if (state.view) drawComponents(state, state.view)
}

/** Returns the components of the visible floors, including hidden ones. */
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

/** Finds a visible component. Returns null if it is hidden, or if its symbol has no area. */
export function findComponent(
  view: BlockView,
  componentId: Id,
): { floor: BlockFloor; location: ComponentLocation } | null {
  for (const floor of visibleFloorsOf(view)) {
    const location = floor.componentLocations.get(componentId)
    if (location) return { floor, location }
  }
  return null
}

/** Returns the box around the component's symbol, in the coordinates of the scene. */
export function componentBoundsOf(view: BlockView, componentId: Id): Box3 | null {
  const component = findComponent(view, componentId)
  if (!component) return null
  const { floor, location } = component
  const centre = new Vector3(location.centre.x, location.centre.y, 0).add(floor.group.position)
  return new Box3().setFromCenterAndSize(centre, new Vector3(location.width, location.height, 0))
}
