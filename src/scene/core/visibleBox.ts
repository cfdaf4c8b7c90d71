/** Adds methods to `Box3` that measure only the visible parts of an object, vertex by vertex. Layers are ignored. */

import { Box3, type BufferAttribute, type BufferGeometry, type Object3D, Vector3 } from 'three'

declare module 'three' {
  interface Box3 {
    /** Expands the box to contain the visible parts of the object and its descendants. */
    expandByVisibleObject(object: Object3D): this
    setFromVisibleObject(object: Object3D): this
  }
}

Object.assign(Box3.prototype, {
  expandByVisibleObject(this: Box3, object: Object3D) {
    expandByVisibleParts(this, object)
    return this
  },
  setFromVisibleObject(this: Box3, object: Object3D) {
    return this.makeEmpty().expandByVisibleObject(object)
  },
})

function expandByVisibleParts(box: Box3, object: Object3D): void {
  const isGizmo = 'isTransformControlsRoot' in object
  if (!object.visible || isGizmo) return
  object.updateWorldMatrix(false, false)
  const { geometry } = object as { geometry?: BufferGeometry }
  if (geometry?.hasAttribute('position')) expandByGeometry(box, geometry, object)
  for (const child of object.children) expandByVisibleParts(box, child)
}

const geometryBox = new Box3()
const vertex = new Vector3()

function expandByGeometry(box: Box3, geometry: BufferGeometry, { matrixWorld }: Object3D): void {
  if (!geometry.boundingBox) geometry.computeBoundingBox()
  geometryBox.copy(geometry.boundingBox!).applyMatrix4(matrixWorld)
  // Instanced geometries, such as wide lines, hold the vertices of a single instance: use their bounding box instead.
  const isInstanced = 'isInstancedBufferGeometry' in geometry
  if (isInstanced) {
    box.union(geometryBox)
    return
  }
  // Most shapes of a floor are inside the box already, and can't expand it: skip their vertices.
  if (box.containsBox(geometryBox)) return
  const positions = geometry.getAttribute('position') as BufferAttribute
  for (let index = 0; index < positions.count; index++) {
    box.expandByPoint(vertex.fromBufferAttribute(positions, index).applyMatrix4(matrixWorld))
  }
}
