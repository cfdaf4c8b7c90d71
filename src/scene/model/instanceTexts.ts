/** Creates the texts on template instances, such as the number of a desk. */

import { type BufferGeometry, Mesh, Vector3 } from 'three'
import type { GModelInst } from './gModelInst.ts'
import type { GText } from './graphModel.ts'
import { modelBehaviour } from './modelBehaviour.ts'
import { toEuler } from './placement.ts'
import { createTextGeometry } from './textGeometry.ts'

/** The font size in metres of texts whose scale is 1. */
const fontSize = 1.2

/**
 * Creates the mesh of a text on a template instance, `elevation` metres above the text's position. Returns null if the
 * text is blank. `instanceAngle` is the rotation of the instance about the z axis: a text that would be upside down on
 * the screen is turned by 180 degrees.
 */
export function createInstanceText(
  models: GModelInst,
  text: GText,
  instanceAngle: number,
  elevation: number,
): Mesh | null {
  const { outputValue, scale, rotation, color } = text
  if (!models.font || !outputValue?.trim()) return null
  const geometry = createTextGeometry(models.font, [
    { text: outputValue, size: fontSize, x: 0, y: 0, z: 0, color: [color.r, color.g, color.b] },
  ])
  if (isUpsideDown(instanceAngle + rotation.z)) turnUpsideDown(geometry)
  geometry.scale(scale.x, scale.y, scale.z)
  const mesh = new Mesh(geometry, models.textMaterial)
  placeText(mesh, text, elevation)
  return mesh
}

function isUpsideDown(angle: number): boolean {
  const fullTurn = 2 * Math.PI
  const angleWithinTurn = ((angle % fullTurn) + fullTurn) % fullTurn
  return angleWithinTurn > Math.PI / 2 && angleWithinTurn <= (3 * Math.PI) / 2
}

/** Rotates the text by 180 degrees about its centre, so that it stays in the same place. */
function turnUpsideDown(geometry: BufferGeometry): void {
  const { width, height } = measureSize(geometry)
  geometry.rotateZ(Math.PI).translate(width, height, 0)
}

/** Applies the text's position, rotation and alignment to its mesh, and lifts the mesh by `elevation` metres. */
function placeText(mesh: Mesh, text: GText, elevation: number): void {
  const offset = alignmentOffset(text, measureSize(mesh.geometry))
  mesh.rotation.copy(toEuler(text.rotation))
  mesh.position.copy(text.position)
  if (modelBehaviour.rotatesTextOffset) mesh.geometry.translate(-offset.x, -offset.y, elevation)
  else mesh.position.add(new Vector3(-offset.x, -offset.y, elevation))
}

interface Size {
  width: number
  height: number
}

/** Returns where the alignment point of a text is, seen from the text's lower left corner. */
function alignmentOffset({ halign, valign }: GText, { width, height }: Size): { x: number; y: number } {
  const xByAlignment: Record<string, number> = { CENTER: width / 2, RIGHT: width }
  const yByAlignment: Record<string, number> = { MIDDLE: height / 2, TOP: height }
  return { x: xByAlignment[halign] ?? 0, y: yByAlignment[valign] ?? 0 }
}

function measureSize(geometry: BufferGeometry): Size {
  geometry.computeBoundingBox()
  const { min, max } = geometry.boundingBox!
  return { width: max.x - min.x, height: max.y - min.y }
}
