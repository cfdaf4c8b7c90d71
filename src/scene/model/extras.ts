/**
 * Extras: three.js objects that callers attach to an object of a model under a name, such as the texts on a floor. They
 * move with that object, and are shown and hidden with it.
 */

import type { Object3D } from 'three'
import { identityOf } from './entries.ts'
import type { Extra, GModelInst } from './gModelInst.ts'
import { modelBehaviour } from './modelBehaviour.ts'

type Extras = Record<string, Object3D>

/** Returns the object's extras by name, or undefined for template instances and meshes, which can't have extras. */
function extrasOf(object: Object3D | null | undefined): Extras | undefined {
  return object?.userData?.['extras']
}

export const isNonEmptyString = (value: unknown): value is string => typeof value === 'string' && value !== ''

const hoverableKeyOf = (object: Object3D, name: string) => `${object.uuid}_${name}`

/** Attaches an extra to an object. An earlier extra with the same name is removed. */
export function addExtra(
  models: GModelInst,
  object: Object3D,
  name: string,
  extra: Extra,
  isHoverable?: boolean,
): void {
  const extras = extrasOf(object)
  if (!extras || !isNonEmptyString(name) || !extra) {
    console.warn(modelBehaviour.addExtraWarning)
    return
  }
  removeExtra(models, object, name)
  const { objType: parentObjType, objId: parentObjId } = identityOf(object)
  Object.assign(extra, { isExtra: true, parentObjType, parentObjId, extraName: name })
  object.add(extra)
  extras[name] = extra
  if (isHoverable === true) models.hoverableExtras[hoverableKeyOf(object, name)] = extra
}

export function removeExtra(models: GModelInst, object: Object3D, name: string): void {
  const extras = extrasOf(object)
  if (!extras || !isNonEmptyString(name)) {
    // The misspelt word stays, because scripts may compare the message.
    console.warn('Could not remove extra from object, one of the paramters is not valid.')
    return
  }
  extras[name]?.removeFromParent()
  delete extras[name]
  delete models.hoverableExtras[hoverableKeyOf(object, name)]
}

/**
 * Returns whether the object has an extra with this name. Since framework 2.5, returns the extra itself or undefined.
 */
export function hasExtra(_models: GModelInst, object: Object3D, name: string): Object3D | boolean | undefined {
  const extra = isNonEmptyString(name) ? extrasOf(object)?.[name] : undefined
  return modelBehaviour.hasExtraReturnsExtra ? extra : extra !== undefined
}

export function getExtra(_models: GModelInst, object: Object3D, name: string): Object3D | undefined {
  const extras = extrasOf(object)
  if (!extras || !isNonEmptyString(name)) {
    console.warn('Could not get extra of object, one of the parameters is not valid.')
    return undefined
  }
  return extras[name]
}

/**
 * Returns the object's extras by name. `filter` limits them to some names: those that match a pattern, or those for
 * which a function returns true.
 */
export function getExtras(
  _models: GModelInst,
  object: Object3D,
  filter?: RegExp | ((name: string) => unknown),
): Extras | undefined {
  const extras = extrasOf(object)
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
