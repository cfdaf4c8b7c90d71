/** Renders small shapes that have the same material and parent as one geometry, with a single draw call. */

import { BufferAttribute, BufferGeometry, LineSegments, Mesh, type Object3D } from 'three'
import { type Batch, type Drawable, renderKeyOf } from './batch.ts'

/** Larger shapes aren't merged: that would save few draw calls and copy a lot of data. */
const maxVertexCount = 3000

const attributeNames = ['position', 'normal', 'uv', 'color'] as const

/** Whether the drawable is small, has no transformation of its own, and only has attributes that can be merged. */
export function canMerge(drawable: Drawable): boolean {
  const { geometry } = drawable
  const attributes = attributeNames.map(name => geometry.getAttribute(name)).filter(Boolean)
  return (
    (geometry.getAttribute('position')?.count ?? Infinity) <= maxVertexCount &&
    geometry.index !== null &&
    geometry.drawRange.count === Infinity &&
    attributes.every(({ array, normalized }) => array instanceof Float32Array && !normalized) &&
    hasIdentityMatrix(drawable)
  )
}

const hasIdentityMatrix = ({ matrix: { elements } }: Object3D) =>
  elements.every((value, index) => value === (index % 5 === 0 ? 1 : 0))

/** Returns the same key for drawables that can be merged into one batch. */
export function mergeKeyOf(drawable: Drawable): string {
  const attributes = attributeNames.filter(name => drawable.geometry.hasAttribute(name))
  return `${renderKeyOf(drawable)} in ${drawable.parent!.id}: ${attributes}`
}

export class MergedBatch implements Batch {
  readonly object: Mesh | LineSegments
  readonly #parent: Object3D
  readonly #drawables: readonly Drawable[]
  readonly #geometries: readonly BufferGeometry[]
  /** The index of each drawable's first vertex in the merged geometry. */
  readonly #firstVertices: readonly number[]
  /** The version of each drawable's colours that was copied last. Empty if the drawables have no colours. */
  readonly #colorVersions: number[]

  constructor(drawables: readonly Drawable[]) {
    const [first] = drawables as [Drawable]
    this.#parent = first.parent!
    this.#drawables = drawables
    this.#geometries = drawables.map(({ geometry }) => geometry)
    this.#colorVersions = first.geometry.hasAttribute('color')
      ? this.#geometries.map(geometry => colorsOf(geometry).version)
      : []
    this.#firstVertices = firstVerticesOf(this.#geometries)
    const merged = mergeGeometries(this.#geometries, this.#firstVertices)
    this.object = 'isMesh' in first ? new Mesh(merged, first.material) : new LineSegments(merged, first.material)
    this.object.layers.mask = first.layers.mask
    this.object.renderOrder = first.renderOrder
    this.object.matrixWorld.copy(this.#parent.matrixWorld)
  }

  update(drawables: readonly Drawable[]): boolean {
    const hasSameGeometries =
      drawables.length === this.#geometries.length &&
      drawables.every(({ geometry }, index) => geometry === this.#geometries[index])
    if (hasSameGeometries) this.object.matrixWorld.copy(this.#parent.matrixWorld)
    return hasSameGeometries
  }

  /** Copies the colours that have changed since the last frame. */
  beforeRender(): void {
    if (this.#colorVersions.length === 0) return
    this.#drawables.forEach(({ geometry }, index) => {
      const colors = colorsOf(geometry)
      if (colors.version === this.#colorVersions[index]) return
      this.#colorVersions[index] = colors.version
      this.#copyColors(colors, this.#firstVertices[index]!)
    })
  }

  #copyColors(source: BufferAttribute, firstVertex: number): void {
    const merged = colorsOf(this.object.geometry)
    const offset = firstVertex * merged.itemSize
    merged.array.set(source.array, offset)
    merged.addUpdateRange(offset, source.array.length)
    merged.needsUpdate = true
    // three.js clears update ranges after an upload. The source is never uploaded, so its ranges would pile up.
    source.clearUpdateRanges()
  }

  dispose(): void {
    this.object.geometry.dispose()
  }
}

const colorsOf = (geometry: BufferGeometry) => geometry.getAttribute('color') as BufferAttribute

const vertexCountOf = (geometry: BufferGeometry) => geometry.getAttribute('position').count

function firstVerticesOf(geometries: readonly BufferGeometry[]): number[] {
  const firstVertices: number[] = []
  let vertexCount = 0
  for (const geometry of geometries) {
    firstVertices.push(vertexCount)
    vertexCount += vertexCountOf(geometry)
  }
  return firstVertices
}

function mergeGeometries(geometries: readonly BufferGeometry[], firstVertices: readonly number[]): BufferGeometry {
  const merged = new BufferGeometry()
  for (const name of attributeNames) {
    if (geometries[0]!.hasAttribute(name)) merged.setAttribute(name, mergeAttributes(geometries, name))
  }
  return merged.setIndex(mergeIndices(geometries, firstVertices))
}

function mergeAttributes(geometries: readonly BufferGeometry[], name: string): BufferAttribute {
  const { itemSize } = geometries[0]!.getAttribute(name)
  const vertexCount = geometries.reduce((count, geometry) => count + vertexCountOf(geometry), 0)
  const merged = new Float32Array(vertexCount * itemSize)
  let offset = 0
  for (const geometry of geometries) {
    const { array } = geometry.getAttribute(name)
    merged.set(array, offset)
    offset += array.length
  }
  return new BufferAttribute(merged, itemSize)
}

/** Joins the indices of all triangles or lines, and adapts them to the merged vertices. */
function mergeIndices(geometries: readonly BufferGeometry[], firstVertices: readonly number[]): BufferAttribute {
  const merged = new Uint32Array(geometries.reduce((length, { index }) => length + index!.count, 0))
  let offset = 0
  geometries.forEach(({ index }, position) => {
    const firstVertex = firstVertices[position]!
    for (const vertex of index!.array) merged[offset++] = firstVertex + vertex
  })
  return new BufferAttribute(merged, 1)
}
