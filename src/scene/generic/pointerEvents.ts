/**
 * Raises events for the object under the pointer. For a tap, browsers send a mouse move, a press and a release at the
 * same position. A click is a release at the position of the press, so that dragging the view isn't a click.
 */

import type { Intersection, Mesh, Object3D, Vector3 } from 'three'
import { raise } from '../../core/events.ts'
import { toDeviceCoordinates } from '../core/sceneRaycaster.ts'
import { entryIndexOf, hasEntry, identityOf } from '../model/entries.ts'
import type { Extra, GModelInst, Hoverable } from '../model/gModelInst.ts'
import { findEntryByIndex, includesEntity, isSameHoverable, threeObjectOf } from '../model/objectIndex.ts'
import type { GSceneContext } from './context.ts'
import { sceneBehaviour } from './sceneBehaviour.ts'

interface ObjectIdentity {
  objType: number
  objId: number | null | undefined
}

interface ExtraIdentity {
  isExtra: true
  parentObjType: number
  parentObjId: number
  extraName: string
}

/**
 * Identifies what is under the pointer: an object of the model, or something that was attached to such an object with
 * `addExtra`.
 */
type PointerTarget = ObjectIdentity | ExtraIdentity

type TargetWithPoint = PointerTarget & { point: Vector3 }

declare module '../../core/events.ts' {
  interface Events {
    objHover: PointerTarget
    objUnhover: PointerTarget
    objMousedown: TargetWithPoint
    objMouseup: TargetWithPoint
    objClick: TargetWithPoint
    objDragover: TargetWithPoint & { dragoverEvent: DragEvent }
    objDrop: TargetWithPoint & { dropEvent: DragEvent }
  }
}

export interface PointerListeners {
  /** Ignores further movements. Presses and releases still raise events for the last object under the pointer. */
  stopHovering(): void
  remove(): void
}

declare module './context.ts' {
  interface GSceneContext {
    pointerListeners?: PointerListeners | undefined
  }
}

interface PointerHit {
  target: PointerTarget
  /** The point of the target that is under the pointer, in world coordinates. */
  point: Vector3
}

export function listenToPointer(context: GSceneContext): PointerListeners {
  const { element } = context
  const lifetime = new AbortController()
  const { signal } = lifetime
  let hovered: PointerHit | null = null
  let pressPosition = { pageX: 0, pageY: 0 }

  function updateHovered(event: MouseEvent): void {
    if (!context.camera) return
    const point = toDeviceCoordinates(event, element)
    const hit = findHit(context, context.raycaster.intersectionsAt(point, context.camera))
    const previous = hovered
    hovered = hit
    if (hit && previous && isSameTarget(hit.target, previous.target)) return
    if (previous && raisesUnhoverOf(context, previous.target)) raise(element, 'objUnhover', previous.target)
    if (hit) raise(element, 'objHover', hit.target)
  }

  const detailOf = ({ target, point }: PointerHit): TargetWithPoint => ({ ...target, point })

  function onMouseDown({ pageX, pageY }: MouseEvent): void {
    pressPosition = { pageX, pageY }
    if (hovered) raise(element, 'objMousedown', detailOf(hovered))
  }

  function onMouseUp({ pageX, pageY }: MouseEvent): void {
    if (hovered) raise(element, 'objMouseup', detailOf(hovered))
    const isClick = pageX === pressPosition.pageX && pageY === pressPosition.pageY
    if (hovered && isClick) raise(element, 'objClick', detailOf(hovered))
  }

  function onDragOver(event: DragEvent): void {
    updateHovered(event)
    if (hovered) raise(element, 'objDragover', { ...detailOf(hovered), dragoverEvent: event })
  }

  function onDrop(event: DragEvent): void {
    if (hovered) raise(element, 'objDrop', { ...detailOf(hovered), dropEvent: event })
  }

  element.addEventListener('mousemove', updateHovered, { signal })
  element.addEventListener('dragover', onDragOver, { signal })
  element.addEventListener('mousedown', onMouseDown, { signal })
  element.addEventListener('mouseup', onMouseUp, { signal })
  element.addEventListener('drop', onDrop, { signal })
  return {
    stopHovering: () => element.removeEventListener('mousemove', updateHovered),
    remove: () => lifetime.abort(),
  }
}

/** Returns the nearest hit on an object that raises events, or on an object that was attached with `addExtra`. */
function findHit(context: GSceneContext, intersections: Intersection<Mesh>[]): PointerHit | null {
  for (const intersection of intersections) {
    const target = extraIdentityOf(intersection.object) ?? findHoverable(context, intersection)
    if (target) return { target, point: intersection.point }
  }
  return null
}

function extraIdentityOf({ isExtra, parentObjType, parentObjId, extraName }: Extra): ExtraIdentity | null {
  if (!isExtra) return null
  return { isExtra, parentObjType: parentObjType!, parentObjId: parentObjId!, extraName: extraName! }
}

function findHoverable(context: GSceneContext, intersection: Intersection<Mesh>): ObjectIdentity | null {
  if (!intersection.face) return null
  const owners = findOwners(context.gModel, intersection.object, intersection.face.a)
  const hoverable = owners.find(owner => includesEntity(context.hoverables, owner))
  return hoverable && !isDisabled(context, hoverable) ? hoverable : null
}

/**
 * Returns the objects that a triangle can belong to: the object whose type and id are stored for the vertex, the mesh,
 * and the nearest ancestor of the mesh that has an entry in the model.
 */
function findOwners(models: GModelInst, mesh: Mesh, vertex: number): ObjectIdentity[] {
  const { geometry } = mesh
  const vertexOwner = {
    objType: geometry.getAttribute('objType')?.getX(vertex),
    objId: geometry.getAttribute('objId')?.getX(vertex),
  }
  const registeredObject = findRegisteredObject(models, mesh)
  const owners = [vertexOwner, identityOf(mesh), registeredObject && identityOf(registeredObject)]
  return owners.filter((owner): owner is ObjectIdentity => owner?.objType != null)
}

/** Returns the object itself or its nearest ancestor that has an entry in the model. */
function findRegisteredObject(models: GModelInst, object: Object3D): Object3D | undefined {
  if (hasEntry(object)) return threeObjectOf(findEntryByIndex(models, entryIndexOf(object)))
  return object.parent ? findRegisteredObject(models, object.parent) : undefined
}

const raisesUnhoverOf = (context: GSceneContext, target: PointerTarget) =>
  sceneBehaviour.raisesUnhoverOfDisabled || !isDisabled(context, target)

const isDisabled = ({ disabledHoverables }: GSceneContext, target: PointerTarget) =>
  'objType' in target && includesEntity(disabledHoverables, target)

function isSameTarget(a: PointerTarget, b: PointerTarget): boolean {
  if ('isExtra' in a) return 'isExtra' in b && isSameExtra(a, b)
  return !('isExtra' in b) && a.objType === b.objType && a.objId === b.objId
}

const isSameExtra = (a: ExtraIdentity, b: ExtraIdentity) =>
  a.extraName === b.extraName && a.parentObjType === b.parentObjType && a.parentObjId === b.parentObjId

export function disableTriggers({ disabledHoverables }: GSceneContext, hoverable: Hoverable): void {
  const isInList = disabledHoverables.some(disabled => isSameHoverable(disabled, hoverable))
  if (!isInList) disabledHoverables.push(hoverable)
}

/**
 * Reverses a call of `disableTriggers` with the same type and id. If a whole type is disabled, single objects of this
 * type can't be enabled.
 */
export function enableTriggers({ disabledHoverables }: GSceneContext, hoverable: Hoverable): void {
  const index = disabledHoverables.findIndex(disabled => isSameHoverable(disabled, hoverable))
  if (index >= 0) disabledHoverables.splice(index, 1)
}
