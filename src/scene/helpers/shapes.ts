/** Small functions for working with three.js objects. They are exposed to scripts on `$`. */

import { Box3, EdgesGeometry, LineBasicMaterial, LineSegments, type Mesh, type Object3D, Vector3 } from 'three'
import '../core/threeSetup.ts'

export const axis3D = { X: 0, Y: 1, Z: 2 } as const

/** Creates lines along the edges of a mesh. They use the mesh's local coordinates. */
export function createStandardEdgesHelperForMesh(mesh: Mesh, color: string | number): LineSegments {
  return new LineSegments(new EdgesGeometry(mesh.geometry), new LineBasicMaterial({ color }))
}

/** Returns the centre of the object's bounding box in world coordinates. */
export function getObj3dCenter(object: Object3D): Vector3 {
  return new Box3().setFromObject(object).getCenter(new Vector3())
}
