/**
 * What lies under a finger. One service for all scenes: it looks at every shape that can be hit, nearest first, and the
 * scene tells whose it is.
 */
import {
  Box3,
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
  let shapes: Mesh[] = []
  /** Six numbers for each shape: the corners of its box in the world. */
  let boxes = new Float64Array()
  let stale = true

  function refresh(): void {
    const found = new Set<Mesh>()
    for (const target of listTargets()) {
      if (isShown(target)) collect(target, found)
    }
    shapes = [...found]
    boxes = new Float64Array(shapes.length * 6)
    const box = new Box3()
    shapes.forEach((shape, index) => {
      if (!shape.geometry.boundingBox) shape.geometry.computeBoundingBox()
      box.copy(shape.geometry.boundingBox!).applyMatrix4(shape.matrixWorld)
      boxes.set([...box.min.toArray(), ...box.max.toArray()], index * 6)
    })
    stale = false
  }

  return {
    hitsAt(point, camera) {
      if (stale) refresh()
      camera.updateMatrixWorld()
      raycaster.setFromCamera(new Vector2(point.x, point.y), camera)
      raycaster.layers.mask = camera.layers.mask
      const { origin, direction } = raycaster.ray
      // A camera that looks straight down also sees what lies higher than itself.
      if (camera instanceof OrthographicCamera) origin.addScaledVector(direction, camera.near)
      const [from, along] = [origin.toArray(), direction.toArray()]
      const hits: Intersection[] = []
      shapes.forEach((shape, index) => {
        if (shape.layers.test(camera.layers) && meets(from, along, boxes, index * 6)) raycast(shape, hits)
      })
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

/** Whether a ray meets a box. Boxes without a height are met as well. */
function meets(origin: number[], direction: number[], boxes: Float64Array, at: number): boolean {
  let entry = -Infinity
  let exit = Infinity
  for (let axis = 0; axis < 3; axis++) {
    const start = origin[axis]!
    const along = direction[axis]!
    const low = boxes[at + axis]! - 1e-6
    const high = boxes[at + axis + 3]! + 1e-6
    if (along === 0) {
      if (start < low || start > high) return false
      continue
    }
    const one = (low - start) / along
    const other = (high - start) / along
    entry = Math.max(entry, Math.min(one, other))
    exit = Math.min(exit, Math.max(one, other))
  }
  return entry <= exit
}

/** Where a pointer is within an element's view. */
export function viewPointOf(event: { clientX: number; clientY: number }, element: Element): ViewPoint {
  const { left, top, width, height } = element.getBoundingClientRect()
  return { x: (2 * (event.clientX - left)) / width - 1, y: 1 - (2 * (event.clientY - top)) / height }
}
