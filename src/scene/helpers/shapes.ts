/** Small helps with the toolkit's shapes. */
import { Box3, EdgesGeometry, LineBasicMaterial, LineSegments, type Mesh, type Object3D, Vector3 } from 'three'
import '../core/threeSetup.ts'

export const axis3D = { X: 0, Y: 1, Z: 2 } as const

/** Lines along the edges of a mesh, where it has them itself: the mesh may stand anywhere. */
export function createStandardEdgesHelperForMesh(mesh: Mesh, color: string | number): LineSegments {
  return new LineSegments(new EdgesGeometry(mesh.geometry), new LineBasicMaterial({ color }))
}

export function getObj3dCenter(object: Object3D): Vector3 {
  return new Box3().setFromObject(object).getCenter(new Vector3())
}
