/**
 * Tells a scene's owner what lies under the pointer. A finger's tap arrives from the browser as a move, a press and a
 * release at one place. A click is a release exactly where the press was, so a drag that turns the view never is one.
 */
import type { Intersection, Mesh, Object3D, Vector3 } from 'three'
import { raise } from '../../core/events.ts'
import { toDeviceCoordinates } from '../core/sceneRaycaster.ts'
import type { Extra, GModelInst, Hoverable, ObjectUserData } from '../model/gModelInst.ts'
import type { GSceneContext } from './context.ts'
import { sceneForm } from './sceneForm.ts'

/** What can be under the pointer: a thing of the model, or something that hangs on one. */
export type Hovered =
  | { objType: number; objId: number | null | undefined }
  | { isExtra: true; parentObjType: number; parentObjId: number; extraName: string }

type Picked = Hovered & { point: Vector3 }

declare module '../../core/events.ts' {
  interface Events {
    objHover: Hovered
    objUnhover: Hovered
    objMousedown: Picked
    objMouseup: Picked
    objClick: Picked
    objDragover: Picked & { dragoverEvent: DragEvent }
    objDrop: Picked & { dropEvent: DragEvent }
  }
}

export interface PointerEvents {
  /** Presses and releases still count for what was under the pointer last. */
  stopHovering(): void
  end(): void
}

declare module './context.ts' {
  interface GSceneContext {
    pointers?: PointerEvents | undefined
  }
}

export function listenToPointer(context: GSceneContext): PointerEvents {
  const { element, disabledHoverables } = context
  const lifetime = new AbortController()
  let hovered: Hovered | null = null
  let point: Vector3 | null = null
  let pressedAt = { pageX: 0, pageY: 0 }

  function pick(event: MouseEvent): void {
    if (!context.camera) return
    const found = find(context.raycaster.intersectionsAt(toDeviceCoordinates(event, element), context.camera))
    const isDisabled = hovered && 'objType' in hovered && matches(disabledHoverables, hovered)
    if (isDisabled && !sceneForm.tellsOfDisabled) hovered = null
    if (found && hovered && isSame(found, hovered)) return
    if (hovered) {
      const left = hovered
      hovered = null
      raise(element, 'objUnhover', left)
    }
    hovered = found
    if (found) raise(element, 'objHover', found)
  }

  function find(hits: Intersection<Mesh>[]): Hovered | null {
    for (const hit of hits) {
      point = hit.point
      const extra: Extra = hit.object
      if (extra.isExtra) {
        const { parentObjType, parentObjId, extraName } = extra
        return { isExtra: true, parentObjType: parentObjType!, parentObjId: parentObjId!, extraName: extraName! }
      }
      if (!hit.face) continue
      const thing = candidates(context.gModel, hit).find(candidate => matches(context.hoverables, candidate))
      if (thing && !matches(disabledHoverables, thing)) return thing
    }
    return null
  }

  const picked = () => ({ ...hovered!, point: point! })
  element.addEventListener('mousemove', pick, { signal: lifetime.signal })
  element.addEventListener(
    'dragover',
    event => {
      pick(event)
      if (hovered) raise(element, 'objDragover', { ...picked(), dragoverEvent: event })
    },
    { signal: lifetime.signal },
  )
  element.addEventListener(
    'mousedown',
    ({ pageX, pageY }) => {
      pressedAt = { pageX, pageY }
      if (hovered) raise(element, 'objMousedown', picked())
    },
    { signal: lifetime.signal },
  )
  element.addEventListener(
    'mouseup',
    ({ pageX, pageY }) => {
      if (!hovered) return
      raise(element, 'objMouseup', picked())
      if (hovered && pageX === pressedAt.pageX && pageY === pressedAt.pageY) raise(element, 'objClick', picked())
    },
    { signal: lifetime.signal },
  )
  element.addEventListener(
    'drop',
    event => {
      if (hovered) raise(element, 'objDrop', { ...picked(), dropEvent: event })
    },
    { signal: lifetime.signal },
  )
  return { stopHovering: () => element.removeEventListener('mousemove', pick), end: () => lifetime.abort() }
}

type Thing = { objType: number; objId: number | null | undefined }

/** Whose a triangle is: its first corner's, its shape's, or that of the nearest thing around the shape. */
function candidates({ objTable, idxTable }: GModelInst, { object, face }: Intersection<Mesh>): Thing[] {
  const { geometry } = object
  const ofCorner = (name: string) => geometry.getAttribute(name)?.getX(face!.a)
  const around = nearestIndexed(object)
  const entry = around && objTable[idxTable[around.oX]!]
  const data = entry && 'oP' in entry ? (entry.m.userData as ObjectUserData) : null
  const things = [
    { objType: ofCorner('objType'), objId: ofCorner('objId') },
    { objType: object.userData['oT'], objId: object.userData['oI'] },
    { objType: data?.oT, objId: data?.oI },
  ]
  return things.filter((thing): thing is Thing => thing.objType != null)
}

function nearestIndexed(object: Object3D | null): ObjectUserData | null {
  if (!object) return null
  const data = object.userData as Partial<ObjectUserData>
  return data.oX === undefined ? nearestIndexed(object.parent) : (data as ObjectUserData)
}

function matches(list: readonly Hoverable[], { objType, objId }: Thing): boolean {
  return list.some(each => each.objType === objType && (each.objId == null || each.objId === objId))
}

function isSame(one: Hovered, other: Hovered): boolean {
  const entries = Object.entries(one)
  return (
    Object.keys(other).length === entries.length && entries.every(([key, value]) => Reflect.get(other, key) === value)
  )
}

const isSameRecord = (one: Hoverable, other: Hoverable) =>
  one.objType === other.objType && (one.objId ?? null) === (other.objId ?? null)

export function disableTriggers({ disabledHoverables }: GSceneContext, hoverable: Hoverable): void {
  if (!disabledHoverables.some(each => isSameRecord(each, hoverable))) disabledHoverables.push(hoverable)
}

/** Takes back only what was disabled with the same record: a type stays disabled when one id of it is enabled. */
export function enableTriggers({ disabledHoverables }: GSceneContext, hoverable: Hoverable): void {
  const place = disabledHoverables.findIndex(each => isSameRecord(each, hoverable))
  if (place >= 0) disabledHoverables.splice(place, 1)
}
