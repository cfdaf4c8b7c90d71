/** Where the instances of templates stand, and how their texts lie. */
import { type BufferGeometry, Euler, type Object3D, Vector3 } from 'three'
import type { GTemplateInstance, GText, GVector3 } from './graphModel.ts'
import { modelForm } from './modelForm.ts'

const { placesVertices, scalesInstances } = modelForm

/** The order in which the toolkit turns something about fixed axes, or about its own. */
const turning = placesVertices ? 'ZYX' : 'XYZ'

const turnOf = ({ x, y, z }: GVector3) => new Euler(x, y, z, turning)

/** Puts an instance, with all its parts in it, where it belongs in its object. */
export function placeInstance(instance: Object3D, placement: GTemplateInstance): void {
  const { scale, flip, translation, rotation, position } = placement
  instance.rotation.copy(turnOf(rotation))
  instance.position.copy(position)
  if (placesVertices) instance.position.sub(new Vector3().copy(translation).applyEuler(instance.rotation))
  if (scalesInstances) instance.scale.copy(mirrored(scale, flip))
}

/** Earlier frameworks place an FBX model by its instance, and never mirror it. */
export function placeModelInstance(instance: Object3D, placement: GTemplateInstance): void {
  const { scale, translation, rotation, position } = placement
  instance.rotation.copy(turnOf(rotation))
  instance.position.copy(position).sub(translation)
  instance.scale.copy(scale)
}

/** From 2.5 on, a flip along x mirrors y, and the other way round: servers rely on it. */
export function mirrored(scale: GVector3, flip: GTemplateInstance['flip']): GVector3 {
  const [x, y] = placesVertices ? [flip.x, flip.y] : [flip.y, flip.x]
  return { x: x ? -scale.x : scale.x, y: y ? -scale.y : scale.y, z: flip.z ? -scale.z : scale.z }
}

/** Puts a text where its anchor belongs. Earlier frameworks measure the way to the anchor along the turned text. */
export function placeText(
  text: Object3D,
  geometry: BufferGeometry,
  { rotation, position }: GText,
  anchor: { x: number; y: number },
  ground: number,
): void {
  text.rotation.copy(turnOf(rotation))
  text.position.copy(position)
  if (placesVertices) geometry.translate(-anchor.x, -anchor.y, ground)
  else text.position.add(new Vector3(-anchor.x, -anchor.y, ground))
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
