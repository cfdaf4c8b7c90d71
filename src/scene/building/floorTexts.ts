/** Texts on floors, such as the names of the rooms. All those of one name are drawn together. */
import { Mesh } from 'three'
import { gScene } from '../generic/gScene.ts'
import { createTextGeometry, measureText } from '../model/textGeometry.ts'
import { addFloorExtra, removeFloorExtra, textsName } from './floorExtras.ts'
import { leastReadable, readableTexts, withEdges } from './readableTexts.ts'
import { modelsOf, stateOf } from './state.ts'
import { type FloorTextBlock, placeBlock } from './textBlocks.ts'

/** Without any text to show, the former ones of the name stay. */
export function addFloorTexts(
  element: HTMLElement,
  floorId: number,
  name: string,
  blocks: readonly FloorTextBlock[],
): void {
  const { font, textMaterial } = modelsOf(element)
  if (!font || !textMaterial) return
  const lines = blocks.flatMap(block => placeBlock(block, (text, size) => measureText(font, text, size)))
  if (lines.length === 0) return
  // The largest first: the small ones are left out as long as nobody could read them.
  lines.sort((one, other) => other.reach - one.reach)
  const state = stateOf(element)
  if (state.readsFromAfar) state.readable ??= readableTexts(textMaterial, state.life)
  const letters = createTextGeometry(font, lines)
  const texts = state.readable ? new Mesh(withEdges(letters), state.readable.material) : new Mesh(letters, textMaterial)
  texts.renderOrder = 1
  addFloorExtra(element, floorId, textsName(name), texts)
  const reaches = lines.map(({ reach }) => reach)
  if (state.readable) state.floorTexts.set(texts, reaches)
}

export function removeFloorTexts(element: HTMLElement, floorId: number, name: string): void {
  removeFloorExtra(element, floorId, textsName(name))
}

/** Leaves out what is too small to be read at the moment, however much it grows. */
export function showReadableTexts(element: Element, pixelsPerMetre: number): void {
  const { floorTexts, readable, scene } = stateOf(element)
  readable?.lookFrom(gScene(scene, 'getCamera')!, pixelsPerMetre)
  for (const [texts, sizes] of floorTexts) {
    if (!texts.parent) floorTexts.delete(texts)
    const tooSmall = sizes.findIndex(size => size * pixelsPerMetre < leastReadable)
    texts.geometry.setDrawRange(0, tooSmall < 0 ? Infinity : texts.geometry.groups[tooSmall]!.start)
    // Seen by no camera, they don't even take up graphics memory.
    texts.layers.mask = tooSmall === 0 ? 0 : 1
  }
}
