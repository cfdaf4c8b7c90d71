/** Rings around components. Those of one floor are drawn together. */
import {
  Box3,
  BufferAttribute,
  type BufferGeometry,
  Color,
  Mesh,
  MeshPhongMaterial,
  RingGeometry,
  Vector3,
} from 'three'
import { mergeGeometries } from 'three/examples/jsm/utils/BufferGeometryUtils.js'
import type { Id } from '../../core/ids.ts'
import { checkAndConvertColorToSceneColor } from '../core/fillColor.ts'
import { gModel } from '../model/gModel.ts'
import type { GroupEntry } from '../model/gModelInst.ts'
import { gBuildingSceneModelObjType } from '../model/graphModel.ts'
import { buildingForm } from './buildingForm.ts'
import { addFloorExtra, markersName, removeFloorExtra } from './floorExtras.ts'
import { modelsOf, stateOf } from './state.ts'
import { holderOf, objectOf } from './visibleObjects.ts'

const { COMPONENT, FLOOR } = gBuildingSceneModelObjType

/** Belongs to the page: every scene's rings are drawn with it. */
const COMPONENT_MARKER_MATERIAL = new MeshPhongMaterial({ vertexColors: true, specular: 0 })

const red = new Color(1, 0, 0)

/** Scripts name a component by its number or by the same number as text. */
type Ids = Id | readonly Id[]
const numbers = (ids: Ids) => [ids].flat().map(Number)

export function addComponentMarker(element: HTMLElement, ids: Ids, markerColor?: unknown, skipUpdate?: boolean): void {
  const state = stateOf(element)
  const { keepsRings } = buildingForm
  const color = (!keepsRings && [checkAndConvertColorToSceneColor(markerColor)].flat()[0]) || red
  const components = numbers(ids).filter(
    id => objectOf(entryOf(element, id)) && !(keepsRings && hasComponentMarker(element, id)),
  )
  if (components.length === 0) return
  const marked = new Set(components)
  state.componentMarkers = [
    ...state.componentMarkers.filter(({ componentId }) => !marked.has(componentId)),
    ...components.map(componentId => newMarker(element, componentId, color)),
  ]
  showChange(element, skipUpdate)
}

const entryOf = (element: Element, componentId: number) => modelsOf(element).objTable[`${COMPONENT}_${componentId}`]

/** The floor may stand anywhere: the ring lies in its frame, and moves with it. */
function newMarker(element: HTMLElement, componentId: number, color: Color) {
  const entry = entryOf(element, componentId)!
  const { m: floor } = holderOf(modelsOf(element), entry) as GroupEntry
  const object = objectOf(entry)!
  object.updateWorldMatrix(true, true)
  const box = new Box3().setFromObject(object, true)
  // Without a shape it is marked where it stands.
  if (box.isEmpty()) box.expandByPoint(object.getWorldPosition(new Vector3()))
  const { x, y } = floor.worldToLocal(box.getCenter(new Vector3()))
  return {
    floorId: floor.userData['oI'],
    componentId,
    geometry: ringAround(box.getSize(new Vector3()), color).translate(x, y, 0.21),
  }
}

function ringAround({ x: width, y: depth }: { x: number; y: number }, { r, g, b }: Color): BufferGeometry {
  const radius = Math.max(width, depth) / 2 + buildingForm.ring.gap
  const ring = new RingGeometry(radius, radius + buildingForm.ring.width, 32)
  const colors = new Float32Array(ring.getAttribute('position').count * 3)
  for (let index = 0; index < colors.length; index += 3) colors.set([r, g, b], index)
  return ring.setAttribute('color', new BufferAttribute(colors, 3))
}

export function removeComponentMarker(element: HTMLElement, ids: Ids, skipUpdate?: boolean): void {
  const state = stateOf(element)
  const removed = new Set(numbers(ids))
  const left = state.componentMarkers.filter(({ componentId }) => !removed.has(componentId))
  if (left.length === state.componentMarkers.length) return
  state.componentMarkers = left
  showChange(element, skipUpdate)
}

export function removeAllComponentMarkers(element: HTMLElement, skipUpdate?: boolean): void {
  stateOf(element).componentMarkers = []
  showChange(element, skipUpdate)
}

/** Who changes many markers can have them drawn once, by the last call. */
function showChange(element: HTMLElement, skipUpdate?: boolean): void {
  if (skipUpdate !== true || !buildingForm.skipsUpdates) updateComponentMarkers(element)
}

export function updateComponentMarkers(element: HTMLElement): void {
  const { componentMarkers } = stateOf(element)
  for (const floorId of gModel.getObjIdsOfObjType(modelsOf(element), FLOOR)) {
    removeFloorExtra(element, floorId, markersName)
    const rings = componentMarkers.filter(marker => marker.floorId === floorId).map(({ geometry }) => geometry)
    if (rings.length === 0) continue
    addFloorExtra(element, floorId, markersName, new Mesh(mergeGeometries(rings), COMPONENT_MARKER_MATERIAL))
  }
}

export function hasComponentMarker(element: Element, componentId: Id): boolean {
  const id = Number(componentId)
  return stateOf(element).componentMarkers.some(marker => marker.componentId === id)
}
