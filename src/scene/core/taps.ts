/**
 * What lies under a finger. One service for all scenes: it looks at every shape that can be hit, nearest first, and the
 * scene tells whose it is.
 */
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

/** From -1 to 1, to the right and up from the middle of the view. */
export interface ViewPoint {
  x: number
  y: number
}

export interface RayService {
  /** Everything that the ray meets of the objects and what they hold, nearest first, if the camera sees it. */
  hitsAt(point: ViewPoint, camera: Camera): Intersection<Mesh>[]
  /** Something was added, removed, hidden or moved. */
  outdated(): void
}

/** From so many triangles on, a search tree finds the one that was hit. */
const manyTriangles = 3000

/** `listTargets` names what can be hit, each in its place. It is asked again whenever something has changed. */
export function rayServiceOf(listTargets: () => Iterable<Object3D>): RayService {
  const raycaster = new Raycaster()
  /** Each with its box in the world. */
  let shapes: { shape: Mesh; box: Box3 }[] = []
  let stale = true

  function refresh(): void {
    const found = new Set<Mesh>()
    for (const target of listTargets()) {
      if (isShown(target)) collect(target, found)
    }
    shapes = Array.from(found, shape => {
      if (!shape.geometry.boundingBox) shape.geometry.computeBoundingBox()
      return { shape, box: shape.geometry.boundingBox!.clone().applyMatrix4(shape.matrixWorld).expandByScalar(1e-6) }
    })
    stale = false
  }

  return {
    hitsAt(point, camera) {
      if (stale) refresh()
      camera.updateMatrixWorld()
      raycaster.setFromCamera(new Vector2(point.x, point.y), camera)
      raycaster.layers.mask = camera.layers.mask
      const { ray } = raycaster
      // A camera that looks straight down also sees what lies higher than itself.
      if (camera instanceof OrthographicCamera) ray.recast(camera.near)
      const hits: Intersection[] = []
      for (const { shape, box } of shapes) {
        if (shape.layers.test(camera.layers) && ray.intersectsBox(box)) raycast(shape, hits)
      }
      return hits.sort((a, b) => a.distance - b.distance) as Intersection<Mesh>[]
    },
    outdated() {
      stale = true
    },
  }

  function raycast(shape: Mesh, hits: Intersection[]): void {
    const hasMany = shape.isMesh && (shape.geometry.index?.count ?? 0) >= 3 * manyTriangles
    if (hasMany) raycastByTree(shape, raycaster, hits)
    else shape.raycast(raycaster, hits)
  }
}

/** Adds where the ray meets the mesh. The search tree takes a while to grow, and is kept for all rays to come. */
export function raycastByTree(mesh: Mesh, raycaster: Raycaster, hits: Intersection[]): void {
  // The triangles stay in their order: whose they are is told by their number.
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

/** Where a pointer is within an element's view. */
export function viewPointOf(event: { clientX: number; clientY: number }, element: Element): ViewPoint {
  const { left, top, width, height } = element.getBoundingClientRect()
  return { x: (2 * (event.clientX - left)) / width - 1, y: 1 - (2 * (event.clientY - top)) / height }
}
