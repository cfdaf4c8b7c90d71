/** Where the instances of templates stand, and how their texts lie. */
import type { Object3D } from 'three'
import { framework } from '../../core/framework.ts'
import type { GTemplateInstance, GVector3 } from './graphModel.ts'

/** Puts an instance, with all its parts in it, where it belongs in its object. */
export type PlaceInstance = (instance: Object3D, placement: GTemplateInstance) => void

/** Before, instances keep their template's size and hand. */
const scalesInstances = framework.atLeast('2.6')

/** Turned about its own x, then y, then z. */
export const placeInstance: PlaceInstance = (instance, { scale, flip, rotation, position }) => {
  if (scalesInstances) {
    const { x, y, z } = mirrored(scale, flip)
    instance.scale.set(x, y, z)
  }
  instance.rotation.set(rotation.x, rotation.y, rotation.z, 'XYZ')
  instance.position.set(position.x, position.y, position.z)
}

/** A flip along x mirrors y, and the other way round: servers rely on it. */
export function mirrored(scale: GVector3, flip: GTemplateInstance['flip']): GVector3 {
  return { x: flip.y ? -scale.x : scale.x, y: flip.x ? -scale.y : scale.y, z: flip.z ? -scale.z : scale.z }
}

/** Whether a text turned by the angle would stand on its head. */
export function isUpsideDown(angle: number): boolean {
  const turn = 2 * Math.PI
  const rest = ((angle % turn) + turn) % turn
  return rest > Math.PI / 2 && rest <= (3 * Math.PI) / 2
}

/** How far a text is moved back from its position, for the point of it that is to stand there. */
export function anchorOf(
  { width, height }: { width: number; height: number },
  { halign, valign }: { halign: string; valign: string },
): { x: number; y: number } {
  const along: Record<string, number> = { CENTER: width / 2, RIGHT: width }
  const across: Record<string, number> = { MIDDLE: height / 2, TOP: height }
  return { x: along[halign] ?? 0, y: across[valign] ?? 0 }
}
