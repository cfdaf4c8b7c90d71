/** Applies the scale, rotation and position of template instances to their three.js objects. */

import { Euler, type Object3D, Vector3 } from 'three'
import type { GTemplateInstance, GVector3 } from './graphModel.ts'
import { modelBehaviour } from './modelBehaviour.ts'

/** Sets the position, rotation and scale of a three.js object to those of a template instance. */
export function placeInstance(object: Object3D, instance: GTemplateInstance, isFbxModel: boolean): void {
  const { scale, flip, translation, rotation, position } = instance
  object.rotation.copy(toEuler(rotation))
  object.position.copy(position)
  if (isFbxModel && modelBehaviour.usesSimpleFbxPlacement) {
    object.position.sub(translation)
    object.scale.copy(scale)
    return
  }
  if (modelBehaviour.subtractsTranslation) {
    object.position.sub(new Vector3().copy(translation).applyEuler(object.rotation))
  }
  if (modelBehaviour.scalesInstances) object.scale.copy(mirrorScale(scale, flip))
}

/** Converts the angles about the three axes to a three.js rotation. Their order depends on the framework version. */
export function toEuler({ x, y, z }: GVector3): Euler {
  return new Euler(x, y, z, modelBehaviour.rotationOrder)
}

/** Returns the scale with a minus sign for each axis that is mirrored. */
function mirrorScale(scale: GVector3, flip: GTemplateInstance['flip']): GVector3 {
  const isXMirrored = modelBehaviour.swapsFlippedAxes ? flip.y : flip.x
  const isYMirrored = modelBehaviour.swapsFlippedAxes ? flip.x : flip.y
  return {
    x: isXMirrored ? -scale.x : scale.x,
    y: isYMirrored ? -scale.y : scale.y,
    z: flip.z ? -scale.z : scale.z,
  }
}
