/** Finds the shapes under a pointer by raycasting. Each scene maps them to its own rooms and furniture. */
import {
  type Box3,
  type Camera,
  type Intersection,
  type Mesh,
  type Object3D,
  OrthographicCamera,
  Raycaster,
  Vector2,
} from 'three'
import { acceleratedRaycast, MeshBVH } from 'three-mesh-bvh'

/** A point in normalised device coordinates: from -1 to 1, with 0 in the centre and y pointing up. */
export interface ViewPoint {
  x: number
  y: number
}

export interface SceneRaycaster {
  /** Returns the hits on the targets and their descendants, as far as the camera shows them, nearest first. */
  intersectionsAt(point: ViewPoint, camera: Camera): Intersection<Mesh>[]
  /** Call this after an object was added, removed, hidden or moved. */
  invalidate(): void
}

/** Meshes with at least this number of triangles are searched with a bounding volume hierarchy. */
const manyTriangles = 3000

/**
 * `listTargets` returns the objects that can be hit, with current world matrices. It is called again after
 * `invalidate`.
 */
export function createSceneRaycaster(listTargets: () => Iterable<Object3D>): SceneRaycaster {
  const raycaster = new Raycaster()
  let shapes: { shape: Mesh; worldBox: Box3 }[] = []
  let stale = true

  function refresh(): void {
    const found = new Set<Mesh>()
    for (const target of listTargets()) {
      if (isShown(target)) collect(target, found)
    }
    shapes = Array.from(found, shape => {
      if (!shape.geometry.boundingBox) shape.geometry.computeBoundingBox()
      return {
        shape,
        worldBox: shape.geometry.boundingBox!.clone().applyMatrix4(shape.matrixWorld).expandByScalar(1e-6),
      }
    })
    stale = false
  }

  return {
    intersectionsAt(point, camera) {
      if (stale) refresh()
      camera.updateMatrixWorld()
      raycaster.setFromCamera(new Vector2(point.x, point.y), camera)
      raycaster.layers.mask = camera.layers.mask
      const { ray } = raycaster
      // The near plane of the 2D camera is behind the camera: start the ray there, to hit objects above the camera too.
      if (camera instanceof OrthographicCamera) ray.recast(camera.near)
      const hits: Intersection[] = []
      for (const { shape, worldBox } of shapes) {
        if (shape.layers.test(camera.layers) && ray.intersectsBox(worldBox)) raycast(shape, hits)
      }
      return hits.sort((a, b) => a.distance - b.distance) as Intersection<Mesh>[]
    },
    invalidate() {
      stale = true
    },
  }

  function raycast(shape: Mesh, hits: Intersection[]): void {
    const hasMany = shape.isMesh && (shape.geometry.index?.count ?? 0) >= 3 * manyTriangles
    if (hasMany) raycastWithBoundsTree(shape, raycaster, hits)
    else shape.raycast(raycaster, hits)
  }
}

/**
 * Adds the hits on a mesh to `hits`, using a bounding volume hierarchy. Building it takes a while, so it is cached on
 * the geometry.
 */
export function raycastWithBoundsTree(mesh: Mesh, raycaster: Raycaster, hits: Intersection[]): void {
  // `indirect` keeps the order of the triangles: callers find the object that was hit by its `faceIndex`.
  mesh.geometry.boundsTree ??= new MeshBVH(mesh.geometry, { indirect: true })
  acceleratedRaycast.call(mesh, raycaster, hits)
}

function isShown(object: Object3D | null): boolean {
  return !object || (object.visible && isShown(object.parent))
}

function collect(object: Object3D, found: Set<Mesh>): void {
  if (!object.visible) return
  if ('geometry' in object) found.add(object as Mesh)
  for (const child of object.children) collect(child, found)
}

/** Converts the position of a pointer event to a point in the view of the element. */
export function toDeviceCoordinates(event: { clientX: number; clientY: number }, element: Element): ViewPoint {
  const { left, top, width, height } = element.getBoundingClientRect()
  return { x: (2 * (event.clientX - left)) / width - 1, y: 1 - (2 * (event.clientY - top)) / height }
}
