/** Adds methods to `Box3` that measure only the visible parts of an object, vertex by vertex. Layers are ignored. */
import { Box3, type BufferGeometry, type Object3D, Vector3 } from 'three'

declare module 'three' {
  interface Box3 {
    /** Expands the box to contain the visible parts of the object and its descendants. */
    expandByVisibleObject(object: Object3D): this
    setFromVisibleObject(object: Object3D): this
  }
}

Object.assign(Box3.prototype, {
  expandByVisibleObject(this: Box3, object: Object3D) {
    expand(this, object)
    return this
  },
  setFromVisibleObject(this: Box3, object: Object3D) {
    return this.makeEmpty().expandByVisibleObject(object)
  },
})

const outline = new Box3()
const vertex = new Vector3()

function expand(box: Box3, object: Object3D): void {
  if (!object.visible || 'isTransformControlsRoot' in object) return
  object.updateWorldMatrix(false, false)
  const geometry = (object as { geometry?: BufferGeometry }).geometry
  const positions = geometry?.getAttribute('position')
  if (geometry && positions) {
    if (!geometry.boundingBox) geometry.computeBoundingBox()
    outline.copy(geometry.boundingBox!).applyMatrix4(object.matrixWorld)
    // Instanced geometries, such as wide lines, hold the vertices of a single instance: use their bounding box instead.
    if ('isInstancedBufferGeometry' in geometry) box.union(outline)
    // Most shapes of a floor are inside the box already, and can't expand it: skip their vertices.
    const isInside = box.containsBox(outline)
    for (let index = 0; !isInside && index < positions.count; index++) {
      box.expandByPoint(vertex.fromBufferAttribute(positions, index).applyMatrix4(object.matrixWorld))
    }
  }
  for (const child of object.children) expand(box, child)
}
