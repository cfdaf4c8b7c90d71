/** Where a scene's things are, whether they are shown, and what hangs on them. */
import { Box3, type Object3D, Vector3, type Vector3Like } from 'three'
import '../core/visibleBox.ts'
import { isNonEmptyString } from '../model/extras.ts'
import { gModel } from '../model/gModel.ts'
import { type GroupEntry, gModelType, type MeshEntry } from '../model/gModelInst.ts'
import { findEntry, type GSceneContext, redrawAll } from './context.ts'
import { drawableAtIndex } from './objectColors.ts'
import { sceneForm } from './sceneForm.ts'

/** An object or one of its geometries. Triangles and lines of a geometry can't be hidden or moved by themselves. */
function placedEntry(
  context: GSceneContext,
  objType: number,
  objId: number,
  refusal: string,
): GroupEntry | MeshEntry | null {
  const entry = findEntry(context, objType, objId)
  if (entry?.mT === gModelType.GROUP || entry?.mT === gModelType.MESH) return entry
  console.warn(`The object does not support ${refusal}, it is not of GROUP or MESH model type.`)
  return null
}

export function setObjVisible(context: GSceneContext, objType: number, objId: number, visible: boolean): void {
  const entry = placedEntry(context, objType, objId, 'hide/show')
  if (!entry) return
  entry.m.visible = visible
  redrawAll(context)
}

export function isObjHidden(context: GSceneContext, objType: number, objId: number): boolean {
  return !placedEntry(context, objType, objId, 'hide/show')?.m.visible
}

export function getObjPosition(context: GSceneContext, objType: number, objId: number): Vector3 | undefined {
  return placedEntry(context, objType, objId, 'getPosition')?.m.position.clone()
}

/** Coordinates that are left out stay. Without a position, the object goes back to where its model has it. */
export function setObjPosition(
  context: GSceneContext,
  objType: number,
  objId: number,
  position?: Partial<Vector3Like> | null,
  name?: string | null,
  addition?: boolean,
): void {
  const entry = placedEntry(context, objType, objId, sceneForm.refusedMove)
  if (!entry) return
  const { position: current } = entry.m
  if (position) {
    for (const axis of ['x', 'y', 'z'] as const) {
      const value = position[axis]
      if (value != null) current[axis] = addition === true ? current[axis] + value : value
    }
    if (name != null) saveObjNamedPosition(context, objType, objId, name, position)
  } else {
    current.copy(entry.oP)
    if (isNonEmptyString(name)) saveObjNamedPosition(context, objType, objId, name, entry.oP)
  }
  redrawAll(context)
}

export function setObjPositionByName(context: GSceneContext, objType: number, objId: number, name: string): void {
  const entry = placedEntry(context, objType, objId, 'named positions')
  if (!entry) return
  if (Object.hasOwn(entry.nP, name)) setObjPosition(context, objType, objId, entry.nP[name])
  else console.warn(`No named position exists on object with the name: ${name}. The position will not be changed`)
}

export function saveObjNamedPosition(
  context: GSceneContext,
  objType: number,
  objId: number,
  name: string,
  position: Partial<Vector3Like>,
): void {
  const entry = placedEntry(context, objType, objId, 'named positions')
  if (!entry) return
  if (isNonEmptyString(name) && position && typeof position === 'object') {
    const { x, y, z } = position
    entry.nP[name] = Object.fromEntries(Object.entries({ x, y, z }).filter(([, value]) => value !== undefined))
  } else {
    console.warn('Can not save named position, the name is not valid or the position is not valid.')
  }
}

/** The scene object that extras hang on. */
function holderOfExtras(context: GSceneContext, objType: number, objId: number): Object3D | undefined {
  const entry = findEntry(context, objType, objId)
  if (entry?.mT === gModelType.GROUP) return entry.m
  console.error('Extra objects are only supported by model objects of GROUP type.')
  return undefined
}

export function addObjExtra(
  context: GSceneContext,
  objType: number,
  objId: number,
  name: string,
  extra: Object3D,
  isHoverable?: boolean,
): void {
  const holder = holderOfExtras(context, objType, objId)
  if (holder) gModel.addExtra(context.gModel, holder, name, extra, isHoverable)
  redrawAll(context)
}

export function removeObjExtra(context: GSceneContext, objType: number, objId: number, name: string): void {
  const holder = holderOfExtras(context, objType, objId)
  if (holder) gModel.removeExtra(context.gModel, holder, name)
  redrawAll(context)
}

export function hasObjExtra(context: GSceneContext, objType: number, objId: number, name: string) {
  const holder = holderOfExtras(context, objType, objId)
  return holder && gModel.hasExtra(context.gModel, holder, name)
}

export function getObjExtra(context: GSceneContext, objType: number, objId: number, name: string) {
  const holder = holderOfExtras(context, objType, objId)
  return holder && gModel.getExtra(context.gModel, holder, name)
}

export function getObjExtras(
  context: GSceneContext,
  objType: number,
  objId: number,
  filter?: RegExp | ((name: string) => unknown),
) {
  const holder = holderOfExtras(context, objType, objId)
  return holder && gModel.getExtras(context.gModel, holder, filter)
}

/** In the world's coordinates. Of triangles and lines it is the same whether they are hidden or not. */
export function getObjBoundingBox(context: GSceneContext, objType: number, objId: number): Box3 | null {
  const entry = findEntry(context, objType, objId)
  if (!entry) return null
  if (entry.mT === gModelType.GROUP || entry.mT === gModelType.MESH) {
    entry.m.updateWorldMatrix(true, false)
    return new Box3().setFromVisibleObject(entry.m)
  }
  const holder = drawableAtIndex(context, entry.iM)
  if (!holder || entry.m.length === 0) return null
  holder.updateWorldMatrix(true, false)
  const positions = holder.geometry.getAttribute('position')
  const box = new Box3()
  const corner = new Vector3()
  for (const record of entry.m) {
    const corners = 'iC' in record ? [record.iA, record.iB, record.iC] : [record.iA, record.iB]
    for (const at of corners) box.expandByPoint(corner.fromBufferAttribute(positions, at))
  }
  return box.applyMatrix4(holder.matrixWorld)
}
