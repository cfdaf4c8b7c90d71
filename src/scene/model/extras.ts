/**
 * Extras are three.js objects that callers add to an object of a model under a name, such as the texts on a floor. They
 * move with the object, and are shown and hidden with it.
 */

import type { Object3D } from 'three'
import type { Extra, GModelInst } from './gModelInst.ts'
import { modelForm } from './modelForm.ts'

type Extras = Record<string, Object3D>

/** Returns undefined if the object can't have extras: instances of templates and single geometries can't. */
function extrasOf(object: Object3D | null | undefined): Extras | undefined {
  return object?.userData?.['extras']
}

export const isNonEmptyString = (value: unknown): value is string => typeof value === 'string' && value !== ''

const hoverableKeyOf = (object: Object3D, name: string) => `${object.uuid}_${name}`

/** Adds an extra, which replaces an earlier one with the same name. */
export function addExtra(
  models: GModelInst,
  object: Object3D,
  name: string,
  extra: Extra,
  isHoverable?: boolean,
): void {
  const extras = extrasOf(object)
  if (!extras || !isNonEmptyString(name) || !extra) {
    console.warn(`Could not add extra to object, one of the ${modelForm.parametersSpelling} is not valid.`)
    return
  }
  removeExtra(models, object, name)
  const { oT: parentObjType, oI: parentObjId } = object.userData
  Object.assign(extra, { isExtra: true, parentObjType, parentObjId, extraName: name })
  object.add(extra)
  extras[name] = extra
  if (isHoverable === true) models.hoverableExtras[hoverableKeyOf(object, name)] = extra
}

export function removeExtra(models: GModelInst, object: Object3D, name: string): void {
  const extras = extrasOf(object)
  if (!extras || !isNonEmptyString(name)) {
    // The spelling is the original one, in case that scripts check the message.
    console.warn('Could not remove extra from object, one of the paramters is not valid.')
    return
  }
  extras[name]?.removeFromParent()
  delete extras[name]
  delete models.hoverableExtras[hoverableKeyOf(object, name)]
}

/** Since framework 2.5, returns the extra itself instead of true, and undefined if there is none. */
export function hasExtra(_models: GModelInst, object: Object3D, name: string): Object3D | boolean | undefined {
  const extra = isNonEmptyString(name) ? extrasOf(object)?.[name] : undefined
  return modelForm.hasExtraReturnsExtra ? extra : extra !== undefined
}

export function getExtra(_models: GModelInst, object: Object3D, name: string): Object3D | undefined {
  const extras = extrasOf(object)
  if (!extras || !isNonEmptyString(name)) {
    console.warn('Could not get extra of object, one of the parameters is not valid.')
    return undefined
  }
  return extras[name]
}

/** Returns all extras, or those whose name matches the pattern or for which the function returns true. */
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
