/** The furniture of a block scene: what is drawn of it, what is marked, and what is labelled. */
import { Box3, Group, Matrix4, type Mesh, type Object3D, Vector3 } from 'three'
import { framework } from '../../core/framework.ts'
import { type Id, sameId } from '../../core/ids.ts'
import { addPolygon, newTriangles } from '../geometry/triangles.ts'
import { newBorder, segmentsAlong } from '../helpers/borders.ts'
import { disposeLabel, makeComponentTextPlane } from '../helpers/labels.ts'
import { parseMatrix } from '../model/fbx.ts'
import { blockForm } from './blockForm.ts'
import { placeLabel } from './cameras.ts'
import type { ComponentInfo } from './hostData.ts'
import { selectionRing } from './rooms.ts'
import { coloredLines, coloredSurface, hitArea, materials, onGround, solid } from './shapes.ts'
import {
  type BlockFloor,
  type BlockState,
  type BlockView,
  type Label,
  redrawAll,
  shownFloor,
  shownFloors,
} from './state.ts'
import { type DrawnComponent, mergeOutlines, mergeSymbols, modelPlacement, placed } from './symbols.ts'

const form = blockForm(framework)

const isVisible = ({ hidden }: BlockState, { id, typeId, typeGroupName }: ComponentInfo) =>
  !hidden.groupNames.includes(typeGroupName) && !hidden.typeIds.includes(typeId) && !hidden.componentIds.includes(id)

/** Draws the furniture of the shown floors anew, without what is hidden. */
export function drawComponents(state: BlockState, view: BlockView): void {
  for (const floor of shownFloors(view)) {
    const drawn = floor.components
      .filter(info => isVisible(state, info))
      .flatMap(info => {
        const type = view.types.get(info.typeId)
        return type ? [{ info: placed(info), ...type }] : []
      })
    dropDrawn(floor)
    floor.furniture = furnitureOf(floor.ground, drawn)
    const { positions, ids, locations } = mergeOutlines(drawn, form)
    floor.hits = hitArea(floor.ground, positions, ids)
    floor.locations = locations
    for (const object of [floor.furniture, floor.hits]) {
      object.position.z = form.symbolHeight
      floor.ground.add(object)
    }
  }
  redrawAll(view)
}

function dropDrawn({ furniture, hits }: BlockFloor): void {
  // Models are shared: only what was merged for this picture ends with it.
  for (const object of [...(furniture?.children ?? []), hits])
    if (object && 'geometry' in object) (object as Mesh).geometry.dispose()
  furniture?.removeFromParent()
  hits?.removeFromParent()
}

type Drawn = DrawnComponent & { info: ComponentInfo; model: Object3D | null }

function furnitureOf(ground: Group, components: readonly Drawn[]): Group {
  const group = new Group()
  const { fills, lines } = mergeSymbols(
    components.filter(({ model }) => !model),
    form,
  )
  if (fills.positions.length > 0) group.add(coloredSurface(ground, fills))
  if (lines.positions.length > 0) group.add(coloredLines(ground, lines))
  for (const { info, model } of components) if (model) group.add(placedModel(ground, info, model))
  return group
}

function placedModel(ground: Group, info: Drawn['info'], model: Object3D): Group {
  const copy = model.clone()
  if (info.typeModel3DMatrix) {
    try {
      copy.applyMatrix4(parseMatrix(info.typeModel3DMatrix))
    } catch (failure) {
      console.error(`The model of the component ${info.id} stands as it was drawn.`, failure)
    }
  }
  const placed = new Group()
  placed.applyMatrix4(new Matrix4().fromArray(modelPlacement(info, form)))
  placed.position.sub(ground.position)
  placed.add(copy)
  return placed
}

/** Adds to a list of what is hidden, or takes from it. Only a change draws anew. */
export function setHidden<Value>(state: BlockState, list: Value[], value: Value, visible: boolean): void {
  const index = list.indexOf(value)
  if (visible === index < 0) return
  if (visible) list.splice(index, 1)
  else list.push(value)
  if (state.view) drawComponents(state, state.view)
}

export function getVisibleComponentIds(state: BlockState, typeGroupName?: string | null, typeId?: Id | null): number[] {
  const isAsked = (info: ComponentInfo) =>
    isVisible(state, info) &&
    (typeGroupName == null || info.typeGroupName === typeGroupName) &&
    (typeId == null || sameId(info.typeId, typeId))
  return getComponentInfos(state)
    .filter(isAsked)
    .map(({ id }) => id)
}

export const getComponentInfos = ({ view }: BlockState): ComponentInfo[] =>
  view ? shownFloors(view).flatMap(({ components }) => components) : []

const markerKey = (type: string, id: Id) => `${type}:${id}`

export function addFloorSelectionMarker(
  view: BlockView,
  floorId: Id,
  x: number,
  y: number,
  z: number,
  sizeX: number | undefined,
  sizeY: number | undefined,
  referenceType: string,
  referenceId: Id,
): void {
  const floor = shownFloor(view, floorId)
  if (!floor) return
  const ring = selectionRing({ x, y }, sizeX, sizeY, form.ringWidth)
  floor.markers.set(markerKey(referenceType, referenceId), { ...ring, height: z })
  drawRings(view, floor)
}

/** Without an id, all markers of the type. */
export function removeFloorSelectionMarker(
  view: BlockView,
  floorId: Id,
  referenceType: string,
  referenceId?: Id | null,
): void {
  const floor = shownFloor(view, floorId)
  if (!floor) return
  for (const key of floor.markers.keys()) {
    if (referenceId == null ? key.startsWith(`${referenceType}:`) : key === markerKey(referenceType, referenceId))
      floor.markers.delete(key)
  }
  drawRings(view, floor)
}

/** Those of a floor are one shape, and so are the lines that show the thin rings from afar. */
function drawRings(view: BlockView, floor: BlockFloor): void {
  for (const drawn of floor.rings) {
    drawn.removeFromParent()
    drawn.geometry.dispose()
  }
  const { ground } = floor
  const rings = newTriangles()
  const ends: number[] = []
  for (const { outer, inner, height } of floor.markers.values()) {
    addPolygon(rings, outer, [inner], height)
    ends.push(...segmentsAlong([...outer, outer[0]!], height))
  }
  const drawn =
    ends.length > 0
      ? [solid(ground, rings, materials.marker), newBorder(onGround(ground, ends), materials.markerLine)]
      : []
  floor.rings = drawn.map(mesh => Object.assign(mesh, { zPos3d: 0, zPos2d: floor.height }))
  for (const mesh of floor.rings) putLabel(view, ground, mesh, 0, 0)
  redrawAll(view)
}

/** The shown floor that draws the component, and where. */
function locate(view: BlockView, componentId: Id) {
  for (const floor of shownFloors(view)) {
    const location = floor.locations.get(componentId)
    if (location) return { floor, ...location }
  }
  return null
}

/** About what is drawn of it. */
export function boxOf(view: BlockView, componentId: Id): Box3 | null {
  const location = locate(view, componentId)
  if (!location) return null
  const { floor, middleX, middleY, width, height } = location
  const middle = new Vector3(middleX, middleY, 0).add(floor.group.position)
  return new Box3().setFromCenterAndSize(middle, new Vector3(width, height, 0))
}

export function addComponentSelectionMarker(view: BlockView, ids: Id | readonly Id[]): void {
  const marked = new Set<BlockFloor>()
  for (const id of [ids].flat()) {
    const location = locate(view, id)
    if (!location) continue
    const { floor, middleX, middleY, width, height } = location
    const size = Math.max(width, height)
    const ring = selectionRing({ x: middleX, y: middleY }, size, size, form.ringWidth)
    floor.markers.set(markerKey('component', id), { ...ring, height: 0.2 })
    marked.add(floor)
  }
  for (const floor of marked) drawRings(view, floor)
}

export function removeAllComponentSelectionMarkers(view: BlockView): void {
  for (const { id } of shownFloors(view)) removeFloorSelectionMarker(view, id, 'component')
}

/** Where labels lie: a little apart from each other, so that none flickers through another. */
export function asLabel(plane: Mesh, floorHeight: number): Label {
  const zPos3d = 0.25 + Math.random() * 0.25
  return Object.assign(plane, { zPos3d, zPos2d: floorHeight + zPos3d })
}

export function putLabel(view: BlockView, parent: Object3D, label: Label, x: number, y: number): void {
  label.position.set(x, y, 0)
  placeLabel(view, label)
  parent.add(label)
}

/** A component that is labelled again has one label. */
export function addComponentAttributeIdLabel(view: BlockView, ids: Id | readonly Id[]): void {
  for (const id of [ids].flat()) {
    const location = locate(view, id)
    const info = location?.floor.infos.get(id)
    if (!location || !info) continue
    const former = view.componentLabels.get(id)
    if (former) disposeLabel(former)
    const label = asLabel(makeComponentTextPlane([info.componentAttributeId ?? '']), location.floor.height)
    putLabel(view, location.floor.group, label, location.middleX, location.middleY)
    view.componentLabels.set(id, label)
  }
  redrawAll(view)
}

export function removeComponentAttributeIdLabel(view: BlockView, floorId: Id): void {
  const floor = shownFloor(view, floorId)
  for (const [id, label] of view.componentLabels) {
    if (!floor || label.parent !== floor.group) continue
    disposeLabel(label)
    view.componentLabels.delete(id)
  }
  redrawAll(view)
}
