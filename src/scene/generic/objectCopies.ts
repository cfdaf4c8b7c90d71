/** Copies the objects of a scene for the gizmo, and measures how the user has transformed the copies. */

import { Euler, Group, MathUtils, Matrix4, type Object3D, Quaternion, Vector3 } from 'three'
import { type Drawable, isDrawable } from '../core/batch.ts'
import { threeObjectOf } from '../model/objectIndex.ts'
import { findEntry, type GSceneContext } from './context.ts'

export interface ObjectReference {
  objType: number
  objId: number
}

export interface ObjectCopy {
  /** The object that was copied. */
  reference: ObjectReference
  copy: Object3D
}

/**
 * Returns copies of the objects. The caller must add the copies to `parent`: they are then in the same places in the
 * scene as the objects.
 */
export function copyObjects(
  context: GSceneContext,
  references: readonly ObjectReference[],
  parent: Object3D,
): ObjectCopy[] {
  context.drawList.updateMatrices()
  const worldToParent = parent.matrixWorld.clone().invert()
  const copies: ObjectCopy[] = []
  for (const { objType, objId } of references) {
    const object = threeObjectOf(findEntry(context, objType, objId))
    if (!object) {
      console.warn('The object does not support to be cloned, it is not of GROUP or MESH model type.')
      continue
    }
    const copy = copyVisibleParts(object)
    const objectToParent = new Matrix4().multiplyMatrices(worldToParent, object.matrixWorld)
    objectToParent.decompose(copy.position, copy.quaternion, copy.scale)
    copies.push({ reference: { objType, objId }, copy })
  }
  return copies
}

/**
 * Copies an object with its descendants, but without lights, which would make the scene brighter, and without
 * `userData`, which identifies the original.
 */
function copyVisibleParts(object: Object3D): Object3D {
  const copy = isDrawable(object) ? copyDrawable(object) : new Group()
  copy.position.copy(object.position)
  copy.quaternion.copy(object.quaternion)
  copy.scale.copy(object.scale)
  copy.layers.mask = object.layers.mask
  copy.visible = object.visible
  for (const child of object.children) {
    const isLight = 'isLight' in child
    if (!isLight) copy.add(copyVisibleParts(child))
  }
  return copy
}

/** Returns an object of the same class with the same geometry and material. */
function copyDrawable(drawable: Drawable): Object3D {
  const DrawableClass = drawable.constructor as new (...parts: unknown[]) => Object3D
  return new DrawableClass(drawable.geometry, drawable.material)
}

export interface WorldTransform {
  position: Vector3
  quaternion: Quaternion
  scale: Vector3
}

export function worldTransformOf(object: Object3D): WorldTransform {
  return {
    position: object.getWorldPosition(new Vector3()),
    quaternion: object.getWorldQuaternion(new Quaternion()),
    scale: object.getWorldScale(new Vector3()),
  }
}

/** How the user has transformed an object during a drag. `position` and `scale` are differences. */
export interface Transformation {
  position: Vector3
  quaternion: Quaternion
  /** The rotation as angles in radians. */
  euler: Euler
  /** The rotation as angles in degrees. */
  degrees: { x: number; y: number; z: number }
  scale: Vector3
}

export function measureTransformation(start: WorldTransform, end: WorldTransform): Transformation {
  const quaternion = end.quaternion.clone().multiply(start.quaternion.clone().invert())
  const euler = new Euler().setFromQuaternion(quaternion, 'XYZ')
  return {
    position: end.position.clone().sub(start.position),
    quaternion,
    euler,
    degrees: {
      x: MathUtils.radToDeg(euler.x),
      y: MathUtils.radToDeg(euler.y),
      z: MathUtils.radToDeg(euler.z),
    },
    scale: end.scale.clone().sub(start.scale),
  }
}
