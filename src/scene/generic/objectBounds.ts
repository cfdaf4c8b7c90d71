/** Calculates the bounding boxes of objects in a scene. */

import { Box3, type BufferGeometry, Vector3 } from 'three'
import '../core/visibleBox.ts'
import { verticesOf } from '../model/entries.ts'
import type { FaceRecord, SegmentRecord } from '../model/gModelInst.ts'
import { findMeshOfParts, isGroupOrMesh } from '../model/objectIndex.ts'
import { findEntry, type GSceneContext } from './context.ts'

/**
 * Returns the box around an object in world coordinates. Hidden parts of groups and meshes don't count. Faces and line
 * segments have a box even if they are hidden.
 */
export function getObjBoundingBox(context: GSceneContext, objType: number, objId: number): Box3 | null {
  const entry = findEntry(context, objType, objId)
  if (!entry) return null
  if (isGroupOrMesh(entry)) {
    const { m: object } = entry
    object.updateWorldMatrix(true, false)
    return new Box3().setFromVisibleObject(object)
  }
  const { m: parts } = entry
  const mesh = findMeshOfParts(context.gModel, entry)
  if (!mesh || parts.length === 0) return null
  mesh.updateWorldMatrix(true, false)
  return boundsOfParts(parts, mesh.geometry).applyMatrix4(mesh.matrixWorld)
}

function boundsOfParts(parts: readonly (FaceRecord | SegmentRecord)[], geometry: BufferGeometry): Box3 {
  const positions = geometry.getAttribute('position')
  const bounds = new Box3()
  const point = new Vector3()
  for (const part of parts) {
    for (const vertex of verticesOf(part)) bounds.expandByPoint(point.fromBufferAttribute(positions, vertex))
  }
  return bounds
}
