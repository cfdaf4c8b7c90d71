/** Measures the objects of a scene. */

import { Box3, type BufferGeometry, Vector3 } from 'three'
import '../core/visibleBox.ts'
import type { FaceRecord, SegmentRecord } from '../model/gModelInst.ts'
import { hasThreeObject } from '../model/objectIndex.ts'
import { findEntry, type GSceneContext } from './context.ts'
import { findMeshByIndex } from './objectColors.ts'

/**
 * Returns the box around an object in world coordinates. Hidden parts of groups and meshes don't count. Faces and line
 * segments have a box even if they are hidden.
 */
export function getObjBoundingBox(context: GSceneContext, objType: number, objId: number): Box3 | null {
  const entry = findEntry(context, objType, objId)
  if (!entry) return null
  if (hasThreeObject(entry)) {
    const { m: object } = entry
    object.updateWorldMatrix(true, false)
    return new Box3().setFromVisibleObject(object)
  }
  const { m: parts, iM: meshIndex } = entry
  const mesh = findMeshByIndex(context, meshIndex)
  if (!mesh || parts.length === 0) return null
  mesh.updateWorldMatrix(true, false)
  return boundsOfParts(parts, mesh.geometry).applyMatrix4(mesh.matrixWorld)
}

/** Returns the box around some faces or line segments of a geometry. */
function boundsOfParts(parts: readonly (FaceRecord | SegmentRecord)[], geometry: BufferGeometry): Box3 {
  const positions = geometry.getAttribute('position')
  const bounds = new Box3()
  const point = new Vector3()
  const addVertex = (vertex: number) => bounds.expandByPoint(point.fromBufferAttribute(positions, vertex))
  for (const part of parts) {
    addVertex(part.iA)
    addVertex(part.iB)
    if ('iC' in part) addVertex(part.iC)
  }
  return bounds
}
