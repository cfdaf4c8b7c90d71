/**
 * Renders a scene's models with few draw calls. Scripts, taps and colours use the tree of three.js objects, but a floor
 * has thousands of small objects, and rendering them one by one would take longer than a frame. The draw list therefore
 * derives batches from the tree: copies of a shape are rendered as instances, and small shapes with the same material
 * and parent are merged into one geometry.
 */

import {
  Box3,
  type Camera,
  type InstancedBufferGeometry,
  type Material,
  type Object3D,
  PerspectiveCamera,
  type Scene,
  Sphere,
  Vector2,
  Vector3,
  type WebGLRenderer,
} from 'three'
import { type Batch, type Drawable, isDrawable } from './batch.ts'
import { InstancedBatch, instanceKeyOf } from './instancedBatch.ts'
import { canMerge, MergedBatch, mergeKeyOf } from './mergedBatch.ts'

type BatchClass = new (drawables: readonly Drawable[]) => Batch

export class DrawList {
  readonly #scene: Scene
  readonly #models: Object3D
  #batches = new Map<string, Batch>()
  /** The objects that are rendered: one for each batch, and the models that aren't in any batch. */
  #objects: Object3D[] = []
  /** The box around all models, in world coordinates. */
  #bounds = new Box3()
  #isOutdated = true
  #hasOutdatedMatrices = true

  /** `models` must be a direct child of the scene. The scene's other children are rendered without batches. */
  constructor(scene: Scene, models: Object3D) {
    this.#scene = scene
    this.#models = models
  }

  /** Call this after a model was added, removed, hidden or moved, or got another material. */
  invalidate(): void {
    this.#isOutdated = true
    this.#hasOutdatedMatrices = true
  }

  /** Updates the world matrices after a change. In every frame, this would be too slow for thousands of objects. */
  updateMatrices(): void {
    if (this.#hasOutdatedMatrices) this.#scene.updateMatrixWorld()
    this.#hasOutdatedMatrices = false
  }

  /** Renders the scene. With `pixelsPerMetre`, shadows that are too small to be seen are left out. */
  render(renderer: WebGLRenderer, camera: Camera, pixelsPerMetre = Infinity): void {
    const otherObjects = this.#scene.children.filter(child => child !== this.#models)
    if (this.#isOutdated) this.#update()
    else for (const object of otherObjects) object.updateMatrixWorld()
    for (const batch of this.#batches.values()) batch.beforeRender(pixelsPerMetre)

    // Other objects aren't in the bounds: a near plane that is close to the models could cut them off.
    const restoreNearPlane = otherObjects.length === 0 ? tightenNearPlane(camera, this.#bounds) : undefined
    try {
      this.#renderObjects(renderer, camera, [...otherObjects, ...this.#objects])
    } finally {
      restoreNearPlane?.()
    }
  }

  dispose(): void {
    for (const batch of this.#batches.values()) batch.dispose()
    this.#batches.clear()
    this.#objects = []
    this.invalidate()
  }

  /** Renders these objects instead of the scene's children. Their world matrices must be up to date. */
  #renderObjects(renderer: WebGLRenderer, camera: Camera, objects: Object3D[]): void {
    const scene = this.#scene
    const { children } = scene
    scene.children = objects
    scene.matrixWorldAutoUpdate = false
    try {
      renderer.render(scene, camera)
    } finally {
      scene.children = children
      scene.matrixWorldAutoUpdate = true
    }
  }

  /** Derives the batches from the current tree of objects. Batches of the last update are reused where possible. */
  #update(): void {
    this.updateMatrices()
    this.#objects = []
    const copies = new Map<string, Drawable[]>()
    collectObjects(this.#models, copies, this.#objects)
    this.#bounds = boundsOf([...copies.values()].flat())

    const batches = new Map<string, Batch>()
    const mergeable = new Map<string, Drawable[]>()
    for (const [key, drawables] of copies) {
      const [first] = drawables as [Drawable]
      if (drawables.length === 1 && canMerge(first)) addToGroup(mergeable, mergeKeyOf(first), first)
      else this.#addObject(batches, key, drawables, InstancedBatch)
    }
    for (const [key, drawables] of mergeable) this.#addObject(batches, key, drawables, MergedBatch)

    for (const [key, batch] of this.#batches) if (batches.get(key) !== batch) batch.dispose()
    this.#batches = batches
    this.#isOutdated = false
  }

  /** Adds a single drawable as it is, and several as a batch. */
  #addObject(batches: Map<string, Batch>, key: string, drawables: Drawable[], BatchClass: BatchClass): void {
    if (drawables.length === 1) {
      this.#objects.push(drawables[0]!)
      return
    }
    const lastBatch = this.#batches.get(key)
    const batch = lastBatch?.update(drawables) ? lastBatch : new BatchClass(drawables)
    batches.set(key, batch)
    this.#objects.push(batch.object)
  }
}

/**
 * Finds the visible objects in the tree below `object`. Drawables that can be in a batch are added to `copies`, grouped
 * with the copies of the same shape, and other objects to `unbatched`.
 */
function collectObjects(object: Object3D, copies: Map<string, Drawable[]>, unbatched: Object3D[]): void {
  if (!object.visible) return
  const isGroup = 'isGroup' in object || object.type === 'Object3D'
  if (canBeInBatch(object)) {
    if (!isInvisible(object.material)) addToGroup(copies, instanceKeyOf(object), object)
  } else if (isGroup) {
    for (const child of object.children) collectObjects(child, copies, unbatched)
  } else {
    unbatched.push(object)
  }
}

function canBeInBatch(object: Object3D): object is Drawable {
  return (
    isDrawable(object) &&
    object.children.length === 0 &&
    !Array.isArray(object.material) &&
    !(object.geometry as InstancedBufferGeometry).isInstancedBufferGeometry
  )
}

/** Whether a material is invisible. Its shapes are skipped: even with an opacity of 0, they would hide those behind. */
const isInvisible = ({ opacity, visible }: Material) => opacity === 0 || !visible

function addToGroup(groups: Map<string, Drawable[]>, key: string, drawable: Drawable): void {
  const group = groups.get(key)
  if (group) group.push(drawable)
  else groups.set(key, [drawable])
}

function boundsOf(drawables: readonly Drawable[]): Box3 {
  const bounds = new Box3()
  const sphere = new Sphere()
  const box = new Box3()
  for (const { geometry, matrixWorld } of drawables) {
    if (!geometry.boundingSphere) geometry.computeBoundingSphere()
    sphere.copy(geometry.boundingSphere!).applyMatrix4(matrixWorld)
    bounds.union(sphere.getBoundingBox(box))
  }
  return bounds
}

/** How far the near plane is moved, as a fraction of the distance at which it would touch the models. */
const nearPlaneFraction = 0.95

/**
 * Moves the near plane of a perspective camera up to the models, which makes the depth buffer precise enough for a
 * whole street. A logarithmic depth buffer would be precise too, but slower: with it, the GPU also shades hidden
 * pixels. Returns a function that restores the camera.
 */
function tightenNearPlane(camera: Camera, models: Box3): (() => void) | undefined {
  if (!(camera instanceof PerspectiveCamera) || models.isEmpty()) return undefined
  const originalNear = camera.near
  const distanceToModels = models.distanceToPoint(camera.getWorldPosition(new Vector3()))
  // The near plane is flat: its corners are farther from the camera than its centre, and must not reach the models.
  const maxNear = distanceToModels / cornerDistanceAtOneMetre(camera)
  setNearPlane(camera, Math.max(originalNear, nearPlaneFraction * maxNear))
  const restoreNearPlane = () => setNearPlane(camera, originalNear)
  return restoreNearPlane
}

/** Returns how far the camera is from the corners of its view, in a plane that is one metre in front of it. */
function cornerDistanceAtOneMetre(camera: PerspectiveCamera): number {
  const { x: width, y: height } = camera.getViewSize(1, new Vector2())
  return Math.hypot(width / 2, height / 2, 1)
}

function setNearPlane(camera: PerspectiveCamera, near: number): void {
  camera.near = near
  camera.updateProjectionMatrix()
}
