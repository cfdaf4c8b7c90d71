/** Marks components with rings. All rings on a floor are a single mesh. */

import {
  Box3,
  BufferAttribute,
  type BufferGeometry,
  Color,
  Mesh,
  MeshPhongMaterial,
  type Object3D,
  RingGeometry,
  Vector3,
} from 'three'
import { mergeGeometries } from 'three/examples/jsm/utils/BufferGeometryUtils.js'
import type { Id } from '../../core/ids.ts'
import { toList } from '../../core/toList.ts'
import { checkAndConvertColorToSceneColor } from '../core/fillColor.ts'
import { gModel } from '../model/gModel.ts'
import type { ObjectEntry } from '../model/gModelInst.ts'
import { gBuildingSceneModelObjType } from '../model/graphModel.ts'
import { findOwnerGroup, threeObjectOf } from '../model/objectIndex.ts'
import { buildingBehaviour } from './buildingBehaviour.ts'
import { addFloorExtra, extraNameForMarkers, removeFloorExtra } from './floorExtras.ts'
import { type ComponentMarker, modelsOf, stateOf } from './state.ts'

const { COMPONENT, FLOOR } = gBuildingSceneModelObjType

/** The material of the markers in all scenes of the page. It is never disposed. */
const markerMaterial = new MeshPhongMaterial({ vertexColors: true, specular: 0 })

const red = new Color(1, 0, 0)

/** Scripts pass ids as numbers or strings. */
type Ids = Id | readonly Id[]

const toNumbers = (ids: Ids): number[] => toList(ids).map(Number)

/**
 * Marks components with rings. If `skipUpdate` is true, the rings aren't drawn before the next update of the markers.
 */
export function addComponentMarker(element: HTMLElement, ids: Ids, color?: unknown, skipUpdate?: boolean): void {
  const markerColor = toMarkerColor(color)
  const componentIds = toNumbers(ids).filter(id => canAddMarker(element, id))
  if (componentIds.length === 0) return
  const newMarkers = componentIds.map(id => createMarker(element, id, markerColor))
  const state = stateOf(element)
  state.componentMarkers = [...withoutComponents(state.componentMarkers, componentIds), ...newMarkers]
  updateUnlessSkipped(element, skipUpdate)
}

export function removeComponentMarker(element: HTMLElement, ids: Ids, skipUpdate?: boolean): void {
  const state = stateOf(element)
  const remainingMarkers = withoutComponents(state.componentMarkers, toNumbers(ids))
  if (remainingMarkers.length === state.componentMarkers.length) return
  state.componentMarkers = remainingMarkers
  updateUnlessSkipped(element, skipUpdate)
}

export function removeAllComponentMarkers(element: HTMLElement, skipUpdate?: boolean): void {
  stateOf(element).componentMarkers = []
  updateUnlessSkipped(element, skipUpdate)
}

export function hasComponentMarker(element: Element, componentId: Id): boolean {
  const id = Number(componentId)
  return stateOf(element).componentMarkers.some(marker => marker.componentId === id)
}

function updateUnlessSkipped(element: HTMLElement, skipUpdate?: boolean): void {
  const isSkipped = skipUpdate === true && buildingBehaviour.canSkipMarkerUpdates
  if (!isSkipped) updateComponentMarkers(element)
}

/** Draws the markers on all floors again, as one mesh for each floor. */
export function updateComponentMarkers(element: HTMLElement): void {
  const { componentMarkers } = stateOf(element)
  for (const floorId of gModel.getObjIdsOfObjType(modelsOf(element), FLOOR)) {
    removeFloorExtra(element, floorId, extraNameForMarkers)
    const rings = componentMarkers.filter(marker => marker.floorId === floorId).map(({ geometry }) => geometry)
    if (rings.length === 0) continue
    addFloorExtra(element, floorId, extraNameForMarkers, new Mesh(mergeGeometries(rings), markerMaterial))
  }
}

function withoutComponents(markers: readonly ComponentMarker[], componentIds: readonly number[]): ComponentMarker[] {
  const excludedIds = new Set(componentIds)
  return markers.filter(({ componentId }) => !excludedIds.has(componentId))
}

/** Returns whether the component can be marked. Components that are only a part of their floor's geometry can't. */
function canAddMarker(element: HTMLElement, componentId: number): boolean {
  const hasObject = threeObjectOf(findComponentEntry(element, componentId)) !== undefined
  return hasObject && (buildingBehaviour.replacesMarkers || !hasComponentMarker(element, componentId))
}

function toMarkerColor(color: unknown): Color {
  if (!buildingBehaviour.hasMarkerColors) return red
  const sceneColor: unknown = checkAndConvertColorToSceneColor(color)
  const firstColor = Array.isArray(sceneColor) ? sceneColor[0] : sceneColor
  return firstColor || red
}

function findComponentEntry(element: Element, componentId: number): ObjectEntry | undefined {
  return modelsOf(element).objTable[`${COMPONENT}_${componentId}`]
}

/** The height of the ring above the floor, in metres. */
const ringElevation = 0.21

function createMarker(element: HTMLElement, componentId: number, color: Color): ComponentMarker {
  const entry = findComponentEntry(element, componentId)!
  const floor = findOwnerGroup(modelsOf(element), entry)!
  const { oI: floorId } = floor.userData
  const worldBox = measureObject(threeObjectOf(entry)!)
  // The ring's position is relative to the floor, so that it moves with the floor.
  const { x, y } = floor.worldToLocal(worldBox.getCenter(new Vector3()))
  const { x: width, y: depth } = worldBox.getSize(new Vector3())
  const ring = createRing(Math.max(width, depth) / 2, color)
  return { floorId, componentId, geometry: ring.translate(x, y, ringElevation) }
}

/** Returns the bounding box in world coordinates. The box of an object without a shape contains only its position. */
function measureObject(object: Object3D): Box3 {
  object.updateWorldMatrix(true, true)
  const box = new Box3().setFromObject(object, true)
  return box.isEmpty() ? box.expandByPoint(object.getWorldPosition(new Vector3())) : box
}

function createRing(componentRadius: number, { r, g, b }: Color): BufferGeometry {
  const { gap, width } = buildingBehaviour.markerRing
  const innerRadius = componentRadius + gap
  const ring = new RingGeometry(innerRadius, innerRadius + width, 32)
  const colors = new Float32Array(ring.getAttribute('position').count * 3)
  for (let index = 0; index < colors.length; index += 3) colors.set([r, g, b], index)
  return ring.setAttribute('color', new BufferAttribute(colors, 3))
}
