/** Texts on floors, such as the names of the rooms. All those of one name are drawn together. */
import { type Camera, Mesh } from 'three'
import { gScene } from '../generic/gScene.ts'
import { cutLines, extentOf } from '../model/lettering.ts'
import { addExtra, removeExtra, textsName } from './extras.ts'
import { modelOf, stateOf } from './state.ts'
import { type FloorTextBlock, placeBlock, turned } from './textBlocks.ts'

/** Without any text to show, the former ones of the name stay. */
export function addFloorTexts(
  element: HTMLElement,
  floorId: number,
  name: string,
  blocks: readonly FloorTextBlock[],
): void {
  const { font, textMaterial } = modelOf(element)
  if (!font) return
  const written = blocks.flatMap(block => {
    const lines = placeBlock(block, (text, size) => extentOf(font, text, size))
    return lines.map(line => ({ line, turned: turned(line, block) }))
  })
  if (written.length === 0) return
  // The largest first: the small ones are left out as long as nobody could read them.
  written.sort((one, other) => other.line.size - one.line.size)
  const lines = written.map(({ line }) => line)
  const texts = new Mesh(cutLines(font, lines), textMaterial)
  addExtra(element, floorId, textsName(name), texts)
  stateOf(element).floorTexts.set(texts, { lines, turned: written.map(({ turned }) => turned), isTurned: false })
}

export function removeFloorTexts(element: HTMLElement, floorId: number, name: string): void {
  removeExtra(element, floorId, textsName(name))
}

/** In pixels. */
const leastReadable = 11

/** Leaves out what is too small to be read at the moment, and turns what stands on its head. */
export function showReadableTexts(element: Element, pixelsPerMetre: number): void {
  const { floorTexts, readableTexts, scene } = stateOf(element)
  if (!readableTexts) return
  const uprightness = uprightnessOf(gScene(scene, 'getCamera')!)
  for (const [texts, kept] of floorTexts) {
    if (!texts.parent) floorTexts.delete(texts)
    const tooSmall = kept.lines.findIndex(({ size }) => size * pixelsPerMetre < leastReadable)
    // Seen by no camera, they don't even take up graphics memory.
    texts.layers.mask = tooSmall === 0 ? 0 : 1
    if (tooSmall === 0) continue
    // Seen from the side they stay as they are: they would turn to and fro under a finger.
    const isTurned = Math.abs(uprightness) < 0.2 ? kept.isTurned : uprightness < 0
    if (isTurned !== kept.isTurned) {
      kept.isTurned = isTurned
      texts.geometry.dispose()
      texts.geometry = cutLines(modelOf(element).font!, isTurned ? kept.turned : kept.lines)
    }
    texts.geometry.setDrawRange(0, tooSmall < 0 ? Infinity : texts.geometry.groups[tooSmall]!.start)
  }
}

/** From 1, where a floor's north is up on the screen, to -1, where it is down. */
function uprightnessOf({ matrixWorld: { elements } }: Camera): number {
  const [east, north] = [elements[4]!, elements[5]!]
  return north / (Math.hypot(east, north) || 1)
}
