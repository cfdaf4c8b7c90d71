/** How the things of a graph model are found: by type and id, by index, and by what a tap may hit. */
import type { Object3D } from 'three'
import { type GModelInst, gModelType, type Hoverable, type ObjectEntry } from './gModelInst.ts'

type Part = number | null | undefined

/** What has no whole name is found by its index alone. */
export function keyOf(objType: Part, objId: Part, index: number): string {
  return objType && objId ? `${objType}_${objId}` : `-${index}`
}

export function takeIndex(inst: GModelInst): number {
  return inst._objIdxCounter++
}

/** A key that comes a second time names the newer thing. */
export function indexObject(
  inst: GModelInst,
  object: Object3D | null,
  { objType, objId }: { objType?: Part; objId?: Part },
  index: number,
  entry: ObjectEntry,
): void {
  const key = keyOf(objType, objId, index)
  inst.objTable[key] = entry
  inst.idxTable[index] = key
  if (object) object.userData = { oN: key, oX: index, oT: objType, oI: objId }
}

export function isHoverable(inst: GModelInst, { objType, objId }: { objType?: Part; objId?: Part }): boolean {
  if (objType == null) return false
  return inst.hoverables.some(each => each.objType === objType && (each.objId == null || each.objId === objId))
}

export function addHoverables(inst: GModelInst, hoverables: readonly Hoverable[]): void {
  for (const { objType, objId } of hoverables) {
    const isKnown = inst.hoverables.some(each => each.objType === objType && (each.objId ?? null) === (objId ?? null))
    if (!isKnown) inst.hoverables.push(objId == null ? { objType } : { objType, objId })
  }
}

/** Takes a thing out of the scene. Its entry stays, for what takes its place. */
export function removeModel(inst: GModelInst, objType: number, objId: number): void {
  const entry = inst.objTable[`${objType}_${objId}`]
  if (entry?.mT !== gModelType.GROUP && entry?.mT !== gModelType.MESH) return
  const index = inst.hoverableMeshesIdxs.indexOf(entry.m.userData['oX'])
  if (index >= 0) inst.hoverableMeshesIdxs.splice(index, 1)
  entry.m.removeFromParent()
}

export function getObjIdsOfObjType(inst: GModelInst, objType: number): number[] {
  const start = `${objType}_`
  const keys = Object.keys(inst.objTable).filter(key => key.startsWith(start))
  return keys.map(key => Number(key.slice(start.length)))
}

export function getObjsOfObjType(inst: GModelInst, objType: number): ObjectEntry[] {
  return getObjIdsOfObjType(inst, objType).map(id => inst.objTable[`${objType}_${id}`]!)
}
