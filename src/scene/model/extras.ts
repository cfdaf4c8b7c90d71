/** Scene objects that callers hang on a model's object under a name. They move, hide and show with it. */
import type { Object3D } from 'three'
import type { Extra, GModelInst } from './gModelInst.ts'
import { modelForm } from './modelForm.ts'

type Extras = Record<string, Object3D>

/** Only a model's objects carry extras: instances of templates and single geometries don't. */
function extrasOf(object: Object3D | null | undefined): Extras | undefined {
  return object?.userData?.['extras']
}

export const isNonEmptyString = (name: unknown): name is string => typeof name === 'string' && name !== ''

const hoverableKey = (object: Object3D, name: string) => `${object.uuid}_${name}`

export function addExtra(inst: GModelInst, object: Object3D, name: string, extra: Extra, isHoverable?: boolean): void {
  const extras = extrasOf(object)
  if (!extras || !isNonEmptyString(name) || !extra) {
    console.warn(`Could not add extra to object, one of the ${modelForm.parameters} is not valid.`)
    return
  }
  removeExtra(inst, object, name)
  const { oT: parentObjType, oI: parentObjId } = object.userData
  Object.assign(extra, { isExtra: true, parentObjType, parentObjId, extraName: name })
  object.add(extra)
  extras[name] = extra
  if (isHoverable === true) inst.hoverableExtras[hoverableKey(object, name)] = extra
}

export function removeExtra(inst: GModelInst, object: Object3D, name: string): void {
  const extras = extrasOf(object)
  if (!extras || !isNonEmptyString(name)) {
    console.warn('Could not remove extra from object, one of the paramters is not valid.')
    return
  }
  extras[name]?.removeFromParent()
  delete extras[name]
  delete inst.hoverableExtras[hoverableKey(object, name)]
}

/** Answers the extra itself, for scripts that go on with it, or true to those of earlier frameworks. It never complains. */
export function hasExtra(_inst: GModelInst, object: Object3D, name: string): Object3D | boolean | undefined {
  const extra = isNonEmptyString(name) ? extrasOf(object)?.[name] : undefined
  return modelForm.answersExtras ? extra : extra !== undefined
}

export function getExtra(_inst: GModelInst, object: Object3D, name: string): Object3D | undefined {
  const extras = extrasOf(object)
  if (!extras || !isNonEmptyString(name)) {
    console.warn('Could not get extra of object, one of the parameters is not valid.')
    return undefined
  }
  return extras[name]
}

/** A filter lets names through by a pattern, or by answering true. */
export function getExtras(
  _inst: GModelInst,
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
  const passes = (name: string) => (filter instanceof RegExp ? name.search(filter) >= 0 : filter(name) === true)
  return Object.fromEntries(Object.entries(extras).filter(([name]) => passes(name)))
}
