/**
 * The pointer events of a building scene, such as `workspaceClick` and `doorHover`. They are derived from the events of
 * the `gScene`, which only knows types and ids.
 */

import type { Vector3 } from 'three'
import { type Events, listen, raise } from '../../core/events.ts'
import { gScene } from '../generic/gScene.ts'
import type { Hoverable } from '../model/gModelInst.ts'
import { gBuildingSceneModelObjType as types } from '../model/graphModel.ts'
import { buildingBehaviour } from './buildingBehaviour.ts'

type Entity = 'workspace' | 'component' | 'door' | 'window'

/** For each kind of entity, the types of the objects that raise its pointer events. */
const objTypesByEntity: Record<Entity, readonly number[]> = {
  workspace: [types.WORKSPACE],
  component: [types.COMPONENT, types.COMPONENT_PRESSURE_PLATE],
  door: [types.DOOR_TRIGGER],
  window: [types.WINDOW_TRIGGER],
}

const entities = Object.keys(objTypesByEntity) as Entity[]

/** The options that enable the pointer events of each kind of entity, such as `doorTriggers`. */
export type PointerEventOptions = Record<`${Entity}Triggers`, boolean>

/** Returns whether an entity's pointer events are enabled. Only the value `true` enables them. */
const areEventsEnabled = (options: PointerEventOptions, entity: Entity) => options[`${entity}Triggers`] === true

const gestures = ['Mouseup', 'Click', 'Mousedown', 'Drop', 'Dragover', 'Hover', 'Unhover'] as const
type Gesture = (typeof gestures)[number]

/** The events and their `detail` fields. At runtime, `Hover` and `Unhover` events have no `point`. */
type EntityEvents = {
  [Name in Entity as `${Name}${Gesture}`]: { [Id in `${Name}Id`]: number } & { point: Vector3 }
}
type ExtraEvents = {
  [Name in `extra${Gesture}`]: { parentObjType: number; parentObjId: number; extraName: string; point: Vector3 }
}

declare module '../../core/events.ts' {
  interface Events extends EntityEvents, ExtraEvents {}
}

/** Returns the types of the objects for which the `gScene` must raise pointer events. */
export function getHoverables(options: PointerEventOptions): Hoverable[] {
  const enabledEntities = entities.filter(entity => areEventsEnabled(options, entity))
  return enabledEntities.flatMap(entity => objTypesByEntity[entity]).map(objType => ({ objType }))
}

export function enablePointerEvents(scene: HTMLElement, entity: Entity): void {
  for (const objType of objTypesByEntity[entity]) gScene(scene, 'enableTriggersForHoverable', { objType })
}

export function disablePointerEvents(scene: HTMLElement, entity: Entity): void {
  for (const objType of objTypesByEntity[entity]) gScene(scene, 'disableTriggersForHoverable', { objType })
}

/** Raises events such as `workspaceClick` on `element` when the `gScene` raises events such as `objClick`. */
export function forwardPointerEvents(element: HTMLElement, scene: HTMLElement, options: PointerEventOptions): void {
  for (const gesture of gestures) {
    listen(scene, `obj${gesture}`, event => {
      if (gesture === 'Click' && buildingBehaviour.logsClicks) console.log(event)
      const { detail } = event
      const isOnAttachedObject = 'isExtra' in detail
      if (isOnAttachedObject) raiseExtraEvent(element, gesture, detail)
      else raiseEntityEvent(element, gesture, detail, options)
    })
  }
}

function raiseExtraEvent(element: HTMLElement, gesture: Gesture, detail: { isExtra: true }): void {
  const { isExtra: _isExtra, ...fields } = detail
  raiseEventByName(element, `extra${gesture}`, fields)
}

function raiseEntityEvent(
  element: HTMLElement,
  gesture: Gesture,
  detail: { objType: number; objId: number | null | undefined },
  options: PointerEventOptions,
): void {
  const { objType, objId, ...otherFields } = detail
  const entity = entities.find(name => objTypesByEntity[name].includes(objType))
  if (!entity || !areEventsEnabled(options, entity)) return
  raiseEventByName(element, `${entity}${gesture}`, { [`${entity}Id`]: objId, ...otherFields })
}

/** Raises an event whose name is only known at runtime, so that the compiler can't check the fields of `detail`. */
function raiseEventByName(element: HTMLElement, name: keyof (EntityEvents & ExtraEvents), detail: object): void {
  raise(element, name as 'workspaceClick', detail as Events['workspaceClick'])
}
