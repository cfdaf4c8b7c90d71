/** The pointer events of a building scene: the generic scene's, under the names of what people know. */
import type { Vector3 } from 'three'
import { type Events, listen, raise } from '../../core/events.ts'
import { gScene } from '../generic/gScene.ts'
import type { Hoverable } from '../model/gModelInst.ts'
import { gBuildingSceneModelObjType as types } from '../model/graphModel.ts'
import { buildingForm } from './buildingForm.ts'

/** What is picked stands for an entity, and a door or window is picked by the shape that fills its opening. */
const pickedTypes: Record<'workspace' | 'component' | 'door' | 'window', readonly number[]> = {
  workspace: [types.WORKSPACE],
  component: [types.COMPONENT, types.COMPONENT_PRESSURE_PLATE],
  door: [types.DOOR_TRIGGER],
  window: [types.WINDOW_TRIGGER],
}

type Entity = keyof typeof pickedTypes
export type Triggers = Record<`${Entity}Triggers`, boolean>

const entities = Object.keys(pickedTypes) as Entity[]

const gestures = ['Mouseup', 'Click', 'Mousedown', 'Drop', 'Dragover', 'Hover', 'Unhover'] as const
type Gesture = (typeof gestures)[number]

/** Hovering has no point. */
type EntityEvents = {
  [Name in Entity as `${Name}${Gesture}`]: { [Id in `${Name}Id`]: number } & { point: Vector3 }
}
type ExtraEvents = {
  [Name in `extra${Gesture}`]: { parentObjType: number; parentObjId: number; extraName: string; point: Vector3 }
}

declare module '../../core/events.ts' {
  interface Events extends EntityEvents, ExtraEvents {}
}

/** Only entities whose option is exactly true are picked. */
export function hoverablesOf(triggers: Triggers): Hoverable[] {
  const picked = entities.filter(entity => triggers[`${entity}Triggers`] === true)
  return picked.flatMap(entity => pickedTypes[entity].map(objType => ({ objType })))
}

export function switchTriggers(scene: HTMLElement, entity: Entity, enabled: boolean): void {
  for (const objType of pickedTypes[entity]) {
    gScene(scene, enabled ? 'enableTriggersForHoverable' : 'disableTriggersForHoverable', { objType })
  }
}

export function raiseEntityEvents(element: HTMLElement, scene: HTMLElement, triggers: Triggers): void {
  for (const gesture of gestures) {
    listen(scene, `obj${gesture}`, event => {
      const { detail } = event
      if (gesture === 'Click' && buildingForm.logsClicks) console.log(event)
      if ('isExtra' in detail) {
        const { isExtra, ...extra } = detail
        raiseAny(element, `extra${gesture}`, extra)
        return
      }
      const { objType, objId, ...rest } = detail
      const entity = entities.find(each => pickedTypes[each].includes(objType))
      if (entity && triggers[`${entity}Triggers`] === true) {
        raiseAny(element, `${entity}${gesture}`, { [`${entity}Id`]: objId, ...rest })
      }
    })
  }
}

/** The names are put together above, where the compiler can't match each with its fields. */
function raiseAny(element: HTMLElement, name: keyof (EntityEvents & ExtraEvents), detail: object): void {
  raise(element, name as 'workspaceClick', detail as Events['workspaceClick'])
}
