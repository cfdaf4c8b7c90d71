/** Finds the meshes under a pointer. Each scene maps them to its own rooms and furniture. */

import {
  type Box3,
  type Camera,
  type Intersection,
  type Mesh,
  type Object3D,
  OrthographicCamera,
  Raycaster,
  Vector2,
  type Vector2Like,
} from 'three'
import { acceleratedRaycast, MeshBVH } from 'three-mesh-bvh'

export interface SceneRaycaster {
  /**
   * Returns the intersections with the targets and their descendants, as far as the camera shows them, nearest first.
   * `point` is in normalised device coordinates: see `toDeviceCoordinates`.
   */
  intersectionsAt(point: Vector2Like, camera: Camera): Intersection<Mesh>[]
  /** Call this after an object was added, removed, hidden or moved. */
  invalidate(): void
}

interface Target {
  mesh: Mesh
  /** The mesh's bounding box in world coordinates. */
  boundingBox: Box3
}

/** `listTargets` returns the objects to search, with current world matrices. It is called again after `invalidate`. */
export function createSceneRaycaster(listTargets: () => Iterable<Object3D>): SceneRaycaster {
  const raycaster = new Raycaster()
  let targets: Target[] | null = null

  return {
    intersectionsAt(point, camera) {
      targets ??= readTargets(listTargets())
      setRay(raycaster, point, camera)
      const intersections: Intersection[] = []
      for (const { mesh, boundingBox } of targets) {
        const canBeHit = mesh.layers.test(camera.layers) && raycaster.ray.intersectsBox(boundingBox)
        if (canBeHit) raycast(mesh, raycaster, intersections)
      }
      return intersections.sort((a, b) => a.distance - b.distance) as Intersection<Mesh>[]
    },
    invalidate() {
      targets = null
    },
  }
}

function readTargets(objects: Iterable<Object3D>): Target[] {
  const meshes = new Set<Mesh>()
  for (const object of objects) {
    if (hasVisibleAncestors(object)) collectVisibleMeshes(object, meshes)
  }
  return Array.from(meshes, mesh => {
    if (!mesh.geometry.boundingBox) mesh.geometry.computeBoundingBox()
    const boundingBox = mesh.geometry.boundingBox!.clone().applyMatrix4(mesh.matrixWorld).expandByScalar(1e-6)
    return { mesh, boundingBox }
  })
}

function hasVisibleAncestors({ parent }: Object3D): boolean {
  return !parent || (parent.visible && hasVisibleAncestors(parent))
}

function collectVisibleMeshes(object: Object3D, meshes: Set<Mesh>): void {
  if (!object.visible) return
  if ('geometry' in object) meshes.add(object as Mesh)
  for (const child of object.children) collectVisibleMeshes(child, meshes)
}

function setRay(raycaster: Raycaster, point: Vector2Like, camera: Camera): void {
  camera.updateMatrixWorld()
  raycaster.setFromCamera(new Vector2(point.x, point.y), camera)
  raycaster.layers.mask = camera.layers.mask
  // The near plane of the 2D camera is behind the camera: start the ray there, to hit objects above the camera too.
  if (camera instanceof OrthographicCamera) raycaster.ray.recast(camera.near)
}

/** Meshes with at least this number of triangles are searched with a bounding volume hierarchy. */
const minTrianglesForTree = 3000

function raycast(mesh: Mesh, raycaster: Raycaster, intersections: Intersection[]): void {
  const triangleCount = mesh.isMesh ? (mesh.geometry.index?.count ?? 0) / 3 : 0
  if (triangleCount >= minTrianglesForTree) raycastWithBoundsTree(mesh, raycaster, intersections)
  else mesh.raycast(raycaster, intersections)
}

/**
 * Adds the intersections with a mesh, using a bounding volume hierarchy. Building it takes a while, so it is cached on
 * the geometry.
 */
export function raycastWithBoundsTree(mesh: Mesh, raycaster: Raycaster, intersections: Intersection[]): void {
  // `indirect` keeps the triangles in their order. Callers need this: they find out from the `faceIndex` of an
  // intersection which object was hit.
  mesh.geometry.boundsTree ??= new MeshBVH(mesh.geometry, { indirect: true })
  acceleratedRaycast.call(mesh, raycaster, intersections)
}

/**
 * Converts the position of a pointer event to normalised device coordinates: from -1 to 1, with 0 in the centre of the
 * element and y pointing up.
 */
export function toDeviceCoordinates(event: { clientX: number; clientY: number }, element: Element): Vector2 {
  const { left, top, width, height } = element.getBoundingClientRect()
  return new Vector2((2 * (event.clientX - left)) / width - 1, 1 - (2 * (event.clientY - top)) / height)
}
