/**
 * Draws a scene's models with few draw calls. Scripts, taps and colours use the tree of three.js objects, but a floor
 * has thousands of small objects, and drawing them one by one would take longer than a frame. The draw list therefore
 * derives batches from the tree: copies of a shape are drawn as instances, and small shapes with the same material and
 * parent are merged into one geometry.
 */
import {
  Box3,
  BufferAttribute,
  BufferGeometry,
  type Camera,
  InstancedBufferAttribute,
  type InstancedBufferGeometry,
  InstancedMesh,
  LineSegments,
  type Material,
  Matrix4,
  Mesh,
  type Object3D,
  PerspectiveCamera,
  type Scene,
  Sphere,
  Vector3,
  type WebGLRenderer,
} from 'three'

export interface DrawList {
  /** Call this after an object was added, removed, hidden or moved, or got another material. */
  invalidate(): void
  /** Updates the world matrices if something has changed. */
  updateMatrices(): void
  /** Renders the scene. With `pixelsPerMetre`, shadows that are too small to be seen are left out. */
  render(renderer: WebGLRenderer, camera: Camera, pixelsPerMetre?: number): void
  dispose(): void
}

export type Drawable = Mesh<BufferGeometry, Material> | LineSegments<BufferGeometry, Material>

/** Several drawables that are drawn with one draw call. */
interface Batch {
  readonly drawn: Object3D
  isSeen?(pixelsPerMetre: number): boolean
  /** Updates the batch to show these drawables. Returns null if they need a new batch. */
  update(members: readonly Drawable[]): Batch | null
  /** Copies the vertex colours that have changed. */
  recolour(): void
  dispose(): void
}

/**
 * The smallest width, in pixels, at which shadows are drawn. Narrower ones can't be seen, and drawing thousands of them
 * takes as long as drawing the objects that cast them.
 */
const leastShadowWidth = 8

/** Shapes with at most this opacity are treated as shadows. */
const shadowOpacity = 0.1

/** Larger shapes aren't merged: that would save few draw calls and copy a lot of data. */
const mostVerticesMerged = 3000

/** `models` must be a direct child of the scene. The scene's other children are drawn without batches. */
export function createDrawList(scene: Scene, models: Object3D): DrawList {
  let batches = new Map<string, Batch>()
  let drawn: Object3D[] = []
  let extent = new Box3()
  let stale = true
  let unsettled = true

  /** Updates the world matrices after a change. In every frame, this would be too slow for thousands of objects. */
  function settle(): void {
    if (unsettled) scene.updateMatrixWorld()
    unsettled = false
  }

  function refresh(): void {
    settle()
    drawn = []
    const alike = new Map<string, Drawable[]>()
    collect(models, drawn, alike)
    extent = extentOf([...alike.values()].flat())
    const kept = new Map<string, Batch>()
    const batch = (key: string, members: Drawable[], make: (members: readonly Drawable[]) => Batch) => {
      const former = batches.get(key)?.update(members)
      kept.set(key, former ?? make(members))
      drawn.push(kept.get(key)!.drawn)
    }
    const small = new Map<string, Drawable[]>()
    for (const [look, members] of alike) {
      const [first] = members
      if (members.length > 1) batch(look, members, instancedBatch)
      else if (canMerge(first!)) addTo(small, mergeKey(first!), first!)
      else drawn.push(first!)
    }
    for (const [key, members] of small) {
      if (members.length > 1) batch(key, members, mergedBatch)
      else drawn.push(members[0]!)
    }
    for (const [key, former] of batches) if (kept.get(key) !== former) former.dispose()
    batches = kept
    stale = false
  }

  return {
    invalidate() {
      stale = true
      unsettled = true
    },
    updateMatrices: settle,
    render(renderer, camera, pixelsPerMetre = Infinity) {
      const others = scene.children.filter(child => child !== models)
      if (stale) refresh()
      else for (const other of others) other.updateMatrixWorld()
      for (const batch of batches.values()) {
        batch.recolour()
        batch.drawn.visible = batch.isSeen?.(pixelsPerMetre) ?? true
      }
      const tree = scene.children
      scene.children = [...others, ...drawn]
      scene.matrixWorldAutoUpdate = false
      // The near plane only moves if the scene contains nothing but the models: it could cut off other objects.
      const restoreCamera =
        others.length === 0 && !extent.isEmpty() && camera instanceof PerspectiveCamera
          ? moveNearPlane(camera, extent)
          : () => {}
      try {
        renderer.render(scene, camera)
      } finally {
        restoreCamera()
        scene.children = tree
        scene.matrixWorldAutoUpdate = true
      }
    },
    dispose() {
      for (const batch of batches.values()) batch.dispose()
      batches.clear()
      drawn = []
      stale = true
      unsettled = true
    },
  }
}

function extentOf(shapes: readonly Drawable[]): Box3 {
  const extent = new Box3()
  const around = new Sphere()
  const box = new Box3()
  for (const { geometry, matrixWorld } of shapes) {
    if (!geometry.boundingSphere) geometry.computeBoundingSphere()
    extent.union(around.copy(geometry.boundingSphere!).applyMatrix4(matrixWorld).getBoundingBox(box))
  }
  return extent
}

/**
 * Moves the near plane up to the models, which makes the depth buffer precise enough for a whole street. A logarithmic
 * depth buffer would be precise too, but slower: with it, the GPU also shades hidden pixels. Returns a function that
 * restores the camera.
 */
function moveNearPlane(camera: PerspectiveCamera, extent: Box3): () => void {
  const { near, fov, aspect } = camera
  const corner = Math.tan((fov * Math.PI) / 360) * Math.hypot(1, aspect)
  const free = extent.distanceToPoint(camera.getWorldPosition(new Vector3())) / Math.hypot(1, corner)
  camera.near = Math.max(near, free * 0.95)
  camera.updateProjectionMatrix()
  return () => {
    camera.near = near
    camera.updateProjectionMatrix()
  }
}

function addTo<Key, Value>(lists: Map<Key, Value[]>, key: Key, value: Value): void {
  const list = lists.get(key)
  if (list) list.push(value)
  else lists.set(key, [value])
}

export const isDrawable = (object: Object3D): object is Drawable =>
  (object as Mesh).isMesh === true || (object as LineSegments).isLineSegments === true

/** Whether a material is invisible. Its shapes are skipped: with an opacity of 0, they would still hide others. */
const isInvisible = ({ opacity, visible }: Material) => opacity === 0 || !visible

function collect(object: Object3D, drawn: Object3D[], alike: Map<string, Drawable[]>): void {
  if (!object.visible) return
  const isPlain =
    object.children.length === 0 &&
    isDrawable(object) &&
    !Array.isArray(object.material) &&
    !(object.geometry as InstancedBufferGeometry).isInstancedBufferGeometry
  if (isPlain) {
    if (isInvisible(object.material)) return
    // three.js sets the front side of triangles once per draw call, so each mirrored shape needs its own.
    const mirrored = object.matrixWorld.determinant() < 0
    addTo(alike, `${lookOf(object)} ${object.geometry.id}${mirrored ? ` ${object.id}` : ''}`, object)
  } else if ('isGroup' in object || object.type === 'Object3D') {
    for (const child of object.children) collect(child, drawn, alike)
  } else {
    drawn.push(object)
  }
}

const lookOf = (object: Drawable) => `${object.type} ${object.material.id} ${object.layers.mask} ${object.renderOrder}`

/** Draws copies of one shape as instances. */
function instancedBatch(members: readonly Drawable[]): Batch {
  const { geometry, material, layers, renderOrder } = members[0]!
  const matrices = new InstancedBufferAttribute(new Float32Array(members.length * 16), 16)
  const drawn = 'isMesh' in members[0]! ? new InstancedMesh(geometry, material, 0) : instancedLines(geometry, material)
  drawn.instanceMatrix = matrices
  drawn.layers.mask = layers.mask
  drawn.renderOrder = renderOrder
  drawn.frustumCulled = false
  drawn.boundingSphere = new Sphere()

  const matrix = new Matrix4()
  let largestWidth = 0
  const batch: Batch = {
    drawn,
    isSeen: pixelsPerMetre => material.opacity > shadowOpacity || largestWidth * pixelsPerMetre >= leastShadowWidth,
    update(others) {
      if (others.length > matrices.count) return null
      drawn.count = others.length
      drawn.matrixWorld.copyPosition(others[0]!.matrixWorld)
      // Matrices are relative to the first copy: far from the origin, the GPU's 32-bit floats are too coarse.
      const toFirst = drawn.matrixWorld.clone().invert()
      let scale = 0
      others.forEach(({ matrixWorld }, index) => {
        matrix.multiplyMatrices(toFirst, matrixWorld).toArray(matrices.array, index * 16)
        scale = Math.max(scale, matrixWorld.getMaxScaleOnAxis())
      })
      largestWidth = 2 * geometry.boundingSphere!.radius * scale
      matrices.needsUpdate = true
      return batch
    },
    recolour() {},
    dispose: () => drawn.dispose(),
  }
  return batch.update(members)!
}

/** three.js only has a class for instanced meshes, but also draws lines as instances if they have the same fields. */
function instancedLines(geometry: BufferGeometry, material: Material): InstancedMesh {
  const fields = { isInstancedMesh: true, instanceColor: null, morphTexture: null, count: 0 }
  const lines = Object.assign(new LineSegments(geometry, material), fields, {
    dispose: () => (lines as unknown as InstancedMesh).dispatchEvent({ type: 'dispose' }),
  })
  return lines as unknown as InstancedMesh
}

const mergedAttributes = ['position', 'normal', 'uv', 'color'] as const

const isTransformed = ({ matrix: { elements } }: Object3D) =>
  elements.some((value, index) => value !== (index % 5 === 0 ? 1 : 0))

function canMerge(object: Drawable): boolean {
  const { geometry } = object
  const attributes = mergedAttributes.map(name => geometry.getAttribute(name)).filter(Boolean)
  return (
    (geometry.getAttribute('position')?.count ?? Infinity) <= mostVerticesMerged &&
    geometry.index !== null &&
    geometry.drawRange.count === Infinity &&
    attributes.every(({ array, normalized }) => array instanceof Float32Array && !normalized) &&
    !isTransformed(object)
  )
}

const mergeKey = (object: Drawable) =>
  `${lookOf(object)} in ${object.parent!.id}: ${mergedAttributes.filter(name => object.geometry.hasAttribute(name))}`

/** Merges small shapes into one geometry, in the coordinates of their common parent. */
function mergedBatch(members: readonly Drawable[]): Batch {
  const [first] = members
  const geometry = new BufferGeometry()
  const vertexCountOf = (member: Drawable) => member.geometry.getAttribute('position').count
  const vertexCount = members.reduce((count, member) => count + vertexCountOf(member), 0)
  for (const name of mergedAttributes.filter(name => first!.geometry.hasAttribute(name))) {
    const { itemSize } = first!.geometry.getAttribute(name)
    const array = new Float32Array(vertexCount * itemSize)
    let at = 0
    for (const member of members) {
      const values = member.geometry.getAttribute(name).array
      array.set(values, at)
      at += values.length
    }
    geometry.setAttribute(name, new BufferAttribute(array, itemSize))
  }

  const index = new Uint32Array(members.reduce((count, member) => count + member.geometry.index!.count, 0))
  const starts: number[] = []
  let start = 0
  let at = 0
  for (const member of members) {
    starts.push(start)
    for (const vertex of member.geometry.index!.array) index[at++] = start + vertex
    start += vertexCountOf(member)
  }
  geometry.setIndex(new BufferAttribute(index, 1))

  const drawn = 'isMesh' in first! ? new Mesh(geometry, first.material) : new LineSegments(geometry, first!.material)
  drawn.layers.mask = first!.layers.mask
  drawn.renderOrder = first!.renderOrder
  drawn.matrixWorld.copy(first!.parent!.matrixWorld)
  const colours = geometry.getAttribute('color') as BufferAttribute | undefined
  const versionOf = (member: Drawable) => (member.geometry.getAttribute('color') as BufferAttribute).version
  const versions = colours && members.map(versionOf)
  const shapes = members.map(member => member.geometry)

  const batch: Batch = {
    drawn,
    update(others) {
      const isSame = others.length === members.length && others.every((other, at) => other.geometry === shapes[at])
      if (isSame) drawn.matrixWorld.copy(first!.parent!.matrixWorld)
      return isSame ? batch : null
    },
    recolour() {
      members.forEach((member, at) => {
        if (!versions || versions[at] === versionOf(member)) return
        versions[at] = versionOf(member)
        const own = member.geometry.getAttribute('color') as BufferAttribute
        // three.js clears update ranges after an upload. This attribute is never uploaded, so its ranges would pile up.
        own.clearUpdateRanges()
        const { array } = own
        const offset = starts[at]! * colours!.itemSize
        colours!.array.set(array, offset)
        colours!.addUpdateRange(offset, array.length)
        colours!.needsUpdate = true
      })
    },
    dispose: () => geometry.dispose(),
  }
  return batch
}
