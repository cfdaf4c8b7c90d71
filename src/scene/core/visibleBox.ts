/** The box around all that is visible of an object, vertex by vertex. Layers don't count. */
import { Box3, type BufferGeometry, type Object3D, Vector3 } from 'three'

declare module 'three' {
  interface Box3 {
    /** Grows by what is visible of the object and of all that it holds. */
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
    // The vertices of wide lines are those of a single one, from which all are drawn.
    if ('isInstancedBufferGeometry' in geometry) box.union(outline)
    // A shape within the box leaves it as it is: most of a floor's thousands do.
    const isInside = box.containsBox(outline)
    for (let index = 0; !isInside && index < positions.count; index++) {
      box.expandByPoint(vertex.fromBufferAttribute(positions, index).applyMatrix4(object.matrixWorld))
    }
  }
  for (const child of object.children) expand(box, child)
}
