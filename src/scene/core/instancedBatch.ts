/** Renders copies of one shape as instances, with a single draw call. */

import {
  type BufferGeometry,
  InstancedBufferAttribute,
  InstancedMesh,
  LineSegments,
  type Material,
  Matrix4,
  Sphere,
} from 'three'
import { type Batch, type Drawable, renderKeyOf } from './batch.ts'

/** Shapes with at most this opacity are treated as shadows. */
const maxShadowOpacity = 0.1

/**
 * The smallest width, in pixels, at which shadows are drawn. Narrower ones can't be seen, and drawing thousands of them
 * takes as long as drawing the objects that cast them.
 */
const minShadowWidth = 8

/** Returns the same key for drawables that can be instances of one batch. */
export function instanceKeyOf(drawable: Drawable): string {
  const key = `${renderKeyOf(drawable)} ${drawable.geometry.id}`
  // three.js sets the front side of triangles once per draw call, so each mirrored shape needs its own.
  const isMirrored = drawable.matrixWorld.determinant() < 0
  return isMirrored ? `${key} ${drawable.id}` : key
}

export class InstancedBatch implements Batch {
  readonly object: InstancedMesh | InstancedLines
  readonly #matrices: InstancedBufferAttribute
  /** The width of the largest instance, in metres. */
  #largestWidth = 0

  constructor(drawables: readonly Drawable[]) {
    const [first] = drawables as [Drawable]
    const { geometry, material, layers, renderOrder } = first
    this.#matrices = new InstancedBufferAttribute(new Float32Array(drawables.length * 16), 16)
    this.object = 'isMesh' in first ? new InstancedMesh(geometry, material, 0) : new InstancedLines(geometry, material)
    this.object.instanceMatrix = this.#matrices
    this.object.layers.mask = layers.mask
    this.object.renderOrder = renderOrder
    this.object.frustumCulled = false
    this.object.boundingSphere = new Sphere()
    this.update(drawables)
  }

  update(drawables: readonly Drawable[]): boolean {
    const capacity = this.#matrices.count
    if (drawables.length > capacity) return false
    this.#placeInstances(drawables)
    this.#largestWidth = 2 * this.object.geometry.boundingSphere!.radius * largestScaleOf(drawables)
    return true
  }

  #placeInstances(drawables: readonly Drawable[]): void {
    this.object.count = drawables.length
    // Matrices are relative to the first instance: far from the origin, the GPU's 32-bit floats are too coarse.
    this.object.matrixWorld.copyPosition(drawables[0]!.matrixWorld)
    const worldToBatch = this.object.matrixWorld.clone().invert()
    const instanceMatrix = new Matrix4()
    drawables.forEach(({ matrixWorld }, index) => {
      instanceMatrix.multiplyMatrices(worldToBatch, matrixWorld).toArray(this.#matrices.array, index * 16)
    })
    this.#matrices.needsUpdate = true
  }

  beforeRender(pixelsPerMetre: number): void {
    const isShadow = (this.object.material as Material).opacity <= maxShadowOpacity
    this.object.visible = !isShadow || this.#largestWidth * pixelsPerMetre >= minShadowWidth
  }

  dispose(): void {
    this.object.dispose()
  }
}

function largestScaleOf(drawables: readonly Drawable[]): number {
  let largestScale = 0
  for (const { matrixWorld } of drawables) largestScale = Math.max(largestScale, matrixWorld.getMaxScaleOnAxis())
  return largestScale
}

/** three.js only has a class for instanced meshes, but also renders lines as instances if they have the same fields. */
class InstancedLines extends LineSegments<BufferGeometry, Material> {
  readonly isInstancedMesh = true
  instanceMatrix!: InstancedBufferAttribute
  readonly instanceColor = null
  readonly morphTexture = null
  boundingSphere: Sphere | null = null
  override count = 0
}
