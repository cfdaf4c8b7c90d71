/**
 * What is drawn in place of a scene's models. Their tree is the truth: scripts read it, taps are tested against it, and
 * what is hidden, moved or coloured changes there. But a floor has thousands of small things, and drawing them one by one
 * would take longer than a frame. So this list follows the tree: copies of one shape become one draw call, and so do small
 * shapes of one material that lie in one object.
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
  /** Something was added, removed, hidden or moved, or has another material. */
  outdated(): void
  /** Puts everything in its place, if something has changed. */
  settle(): void
  /** Told how large a metre is on the screen, it leaves out what is too small to be seen. */
  draw(renderer: WebGLRenderer, camera: Camera, pixelsPerMetre?: number): void
  dispose(): void
}

export type Drawable = Mesh<BufferGeometry, Material> | LineSegments<BufferGeometry, Material>

/** Stands for several drawables. */
interface Batch {
  readonly drawn: Object3D
  isSeen?(pixelsPerMetre: number): boolean
  /** Null when other drawables need another batch. */
  follow(members: readonly Drawable[]): Batch | null
  /** Takes over the colours that have changed. */
  recolour(): void
  dispose(): void
}

/** A shade that is less wide, in pixels, can't be seen. To draw thousands takes as long as to draw what casts them. */
const leastShade = 8
const shadeOpacity = 0.1

/** Merging larger ones would save few calls and copy much. */
const mostVerticesMerged = 3000

/** `models` lies directly in the scene. Whatever else does is drawn as it is. */
export function drawListOf(scene: Scene, models: Object3D): DrawList {
  let batches = new Map<string, Batch>()
  let drawn: Object3D[] = []
  let extent = new Box3()
  let stale = true
  let unsettled = true

  /** Thousands of places are worked out anew only when one has changed, not for each frame. */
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
      const former = batches.get(key)?.follow(members)
      kept.set(key, former ?? make(members))
      drawn.push(kept.get(key)!.drawn)
    }
    const small = new Map<string, Drawable[]>()
    for (const [look, members] of alike) {
      const [first] = members
      if (members.length > 1) batch(look, members, crowdOf)
      else if (canMerge(first!)) addTo(small, mergeKey(first!), first!)
      else drawn.push(first!)
    }
    for (const [key, members] of small) {
      if (members.length > 1) batch(key, members, mergedOf)
      else drawn.push(members[0]!)
    }
    for (const [key, former] of batches) if (kept.get(key) !== former) former.dispose()
    batches = kept
    stale = false
  }

  return {
    outdated() {
      stale = true
      unsettled = true
    },
    settle,
    draw(renderer, camera, pixelsPerMetre = Infinity) {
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
      // Whatever else lies in the scene may be nearer than the models.
      const giveBack =
        others.length === 0 && !extent.isEmpty() && camera instanceof PerspectiveCamera
          ? lookPast(camera, extent)
          : () => {}
      try {
        renderer.render(scene, camera)
      } finally {
        giveBack()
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
 * The depths that a picture can tell apart are dealt out from the nearest one that it can show. Beginning where the models
 * do, they are fine enough for a whole street, and cost nothing, unlike depths on a logarithmic scale: with those, the
 * graphics processor works out each pixel that is hidden too. Answers how to have the camera as it was.
 */
function lookPast(camera: PerspectiveCamera, extent: Box3): () => void {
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

/** What can't be seen isn't drawn: it would still hide what lies behind it. */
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
    // A mirrored shape shows its other side, which one call for all of them can't know.
    const mirrored = object.matrixWorld.determinant() < 0
    addTo(alike, `${lookOf(object)} ${object.geometry.id}${mirrored ? ` ${object.id}` : ''}`, object)
  } else if ('isGroup' in object || object.type === 'Object3D') {
    for (const child of object.children) collect(child, drawn, alike)
  } else {
    drawn.push(object)
  }
}

const lookOf = (object: Drawable) => `${object.type} ${object.material.id} ${object.layers.mask} ${object.renderOrder}`

/** Many copies of one shape, each in its place. */
function crowdOf(members: readonly Drawable[]): Batch {
  const { geometry, material, layers, renderOrder } = members[0]!
  const places = new InstancedBufferAttribute(new Float32Array(members.length * 16), 16)
  const drawn = 'isMesh' in members[0]! ? new InstancedMesh(geometry, material, 0) : crowdOfLines(geometry, material)
  drawn.instanceMatrix = places
  drawn.layers.mask = layers.mask
  drawn.renderOrder = renderOrder
  drawn.frustumCulled = false
  drawn.boundingSphere = new Sphere()

  /** From the first copy: far from the origin, the graphics processor's short numbers can't tell the copies' places apart. */
  const place = new Matrix4()
  /** Of the largest copy. */
  let width = 0
  const batch: Batch = {
    drawn,
    isSeen: pixelsPerMetre => material.opacity > shadeOpacity || width * pixelsPerMetre >= leastShade,
    follow(others) {
      if (others.length > places.count) return null
      drawn.count = others.length
      drawn.matrixWorld.copyPosition(others[0]!.matrixWorld)
      const toFirst = drawn.matrixWorld.clone().invert()
      let scale = 0
      others.forEach(({ matrixWorld }, index) => {
        place.multiplyMatrices(toFirst, matrixWorld).toArray(places.array, index * 16)
        scale = Math.max(scale, matrixWorld.getMaxScaleOnAxis())
      })
      width = 2 * geometry.boundingSphere!.radius * scale
      places.needsUpdate = true
      return batch
    },
    recolour() {},
    dispose: () => drawn.dispose(),
  }
  return batch.follow(members)!
}

/** The toolkit has a class for copies of a mesh only, but it draws lines with the same fields in the same way. */
function crowdOfLines(geometry: BufferGeometry, material: Material): InstancedMesh {
  const fields = { isInstancedMesh: true, instanceColor: null, morphTexture: null, count: 0 }
  const lines = Object.assign(new LineSegments(geometry, material), fields, {
    dispose: () => (lines as unknown as InstancedMesh).dispatchEvent({ type: 'dispose' }),
  })
  return lines as unknown as InstancedMesh
}

const mergedAttributes = ['position', 'normal', 'uv', 'color'] as const

const hasMoved = ({ matrix: { elements } }: Object3D) =>
  elements.some((value, index) => value !== (index % 5 === 0 ? 1 : 0))

function canMerge(object: Drawable): boolean {
  const { geometry } = object
  const attributes = mergedAttributes.map(name => geometry.getAttribute(name)).filter(Boolean)
  return (
    (geometry.getAttribute('position')?.count ?? Infinity) <= mostVerticesMerged &&
    geometry.index !== null &&
    geometry.drawRange.count === Infinity &&
    attributes.every(({ array, normalized }) => array instanceof Float32Array && !normalized) &&
    !hasMoved(object)
  )
}

const mergeKey = (object: Drawable) =>
  `${lookOf(object)} in ${object.parent!.id}: ${mergedAttributes.filter(name => object.geometry.hasAttribute(name))}`

/** Several small shapes in one, in the frame of the object that holds them. */
function mergedOf(members: readonly Drawable[]): Batch {
  const [first] = members
  const geometry = new BufferGeometry()
  const verticesOf = (member: Drawable) => member.geometry.getAttribute('position').count
  const vertexCount = members.reduce((count, member) => count + verticesOf(member), 0)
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
    start += verticesOf(member)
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
    follow(others) {
      const isSame = others.length === members.length && others.every((other, at) => other.geometry === shapes[at])
      if (isSame) drawn.matrixWorld.copy(first!.parent!.matrixWorld)
      return isSame ? batch : null
    },
    recolour() {
      members.forEach((member, at) => {
        if (!versions || versions[at] === versionOf(member)) return
        versions[at] = versionOf(member)
        const own = member.geometry.getAttribute('color') as BufferAttribute
        // It is never uploaded itself, and would remember every change.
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
