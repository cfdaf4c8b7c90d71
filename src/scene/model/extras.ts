/**
 * Extras: three.js objects that callers attach to an object of a model under a name, such as the texts on a floor. They
 * move with that object, and are shown and hidden with it.
 */

import type { Object3D } from 'three'
import { identityOf } from './entries.ts'
import type { Extra, GModelInst } from './gModelInst.ts'
import { modelBehaviour } from './modelBehaviour.ts'

type ObjectsByName = Record<string, Object3D>

/** Returns the object's extras by name, or undefined for template instances and meshes, which can't have extras. */
function extrasOf(parent: Object3D | null | undefined): ObjectsByName | undefined {
  return parent?.userData?.['extras']
}

export const isNonEmptyString = (value: unknown): value is string => typeof value === 'string' && value !== ''

const hoverableKeyOf = (parent: Object3D, name: string) => `${parent.uuid}_${name}`

/** Attaches an object to a parent. An earlier extra with the same name is removed. */
export function addExtra(
  models: GModelInst,
  parent: Object3D,
  name: string,
  attachedObject: Extra,
  isHoverable?: boolean,
): void {
  const extras = extrasOf(parent)
  if (!extras || !isNonEmptyString(name) || !attachedObject) {
    console.warn(modelBehaviour.addExtraWarning)
    return
  }
  removeExtra(models, parent, name)
  const { objType: parentObjType, objId: parentObjId } = identityOf(parent)
  Object.assign(attachedObject, { isExtra: true, parentObjType, parentObjId, extraName: name })
  parent.add(attachedObject)
  extras[name] = attachedObject
  if (isHoverable === true) models.hoverableExtras[hoverableKeyOf(parent, name)] = attachedObject
}

export function removeExtra(models: GModelInst, parent: Object3D, name: string): void {
  const extras = extrasOf(parent)
  if (!extras || !isNonEmptyString(name)) {
    // The misspelt word stays, because scripts may compare the message.
    console.warn('Could not remove extra from object, one of the paramters is not valid.')
    return
  }
  extras[name]?.removeFromParent()
  delete extras[name]
  delete models.hoverableExtras[hoverableKeyOf(parent, name)]
}

/**
 * Returns whether the parent has an extra with this name. Since framework 2.5, returns the extra itself or undefined.
 */
export function hasExtra(_models: GModelInst, parent: Object3D, name: string): Object3D | boolean | undefined {
  const extra = isNonEmptyString(name) ? extrasOf(parent)?.[name] : undefined
  return modelBehaviour.hasExtraReturnsExtra ? extra : extra !== undefined
}

export function getExtra(_models: GModelInst, parent: Object3D, name: string): Object3D | undefined {
  const extras = extrasOf(parent)
  if (!extras || !isNonEmptyString(name)) {
    console.warn('Could not get extra of object, one of the parameters is not valid.')
    return undefined
  }
  return extras[name]
}

/**
 * Returns the parent's extras by name. `filter` limits them to some names: those that match a pattern, or those for
 * which a function returns true.
 */
export function getExtras(
  _models: GModelInst,
  parent: Object3D,
  filter?: RegExp | ((name: string) => unknown),
): ObjectsByName | undefined {
  const extras = extrasOf(parent)
  if (!extras) {
    console.warn('Could not get extras of object, one of the parameters is not valid.')
    return undefined
  }
  if (filter === undefined) return { ...extras }
  if (typeof filter !== 'function' && !(filter instanceof RegExp)) {
    console.error('Invalid variable type of fnNameFilterOrRegEx, must be a RegExp or a function!')
    return {}
  }
  const matchesFilter = (name: string) => {
    return filter instanceof RegExp ? name.search(filter) >= 0 : filter(name) === true
  }
  return Object.fromEntries(Object.entries(extras).filter(([name]) => matchesFilter(name)))
}
