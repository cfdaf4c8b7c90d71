/** Measures the objects of a scene. */

import { Box3, type BufferGeometry, Vector3 } from 'three'
import '../core/visibleBox.ts'
import { type FacesEntry, gModelType, type SegmentsEntry } from '../model/gModelInst.ts'
import { findEntry, type GSceneContext } from './context.ts'
import { findMeshByIndex } from './objectColors.ts'

/**
 * Returns the box around an object in world coordinates. Hidden parts of groups and meshes don't count. Faces and line
 * segments have a box even if they are hidden.
 */
export function getObjBoundingBox(context: GSceneContext, objType: number, objId: number): Box3 | null {
  const entry = findEntry(context, objType, objId)
  if (!entry) return null
  if (entry.mT === gModelType.GROUP || entry.mT === gModelType.MESH) {
    entry.m.updateWorldMatrix(true, false)
    return new Box3().setFromVisibleObject(entry.m)
  }
  const mesh = findMeshByIndex(context, entry.iM)
  if (!mesh || entry.m.length === 0) return null
  mesh.updateWorldMatrix(true, false)
  return boundsOfParts(entry, mesh.geometry).applyMatrix4(mesh.matrixWorld)
}

/** Returns the box around some faces or line segments of a geometry. */
function boundsOfParts({ m: parts }: FacesEntry | SegmentsEntry, geometry: BufferGeometry): Box3 {
  const positions = geometry.getAttribute('position')
  const bounds = new Box3()
  const vertex = new Vector3()
  for (const part of parts) {
    bounds.expandByPoint(vertex.fromBufferAttribute(positions, part.iA))
    bounds.expandByPoint(vertex.fromBufferAttribute(positions, part.iB))
    if ('iC' in part) bounds.expandByPoint(vertex.fromBufferAttribute(positions, part.iC))
  }
  return bounds
}
