/** Texts on floors, such as the names of the rooms. All texts that are added under one name are a single mesh. */

import { type BufferGeometry, Mesh, type MeshPhongMaterial } from 'three'
import type { Font } from 'three/examples/jsm/loaders/FontLoader.js'
import { cameraLayer } from '../core/cameras.ts'
import { gScene } from '../generic/gScene.ts'
import { createTextGeometry, measureText } from '../model/textGeometry.ts'
import { addFloorExtra, extraNameForTexts, removeFloorExtra } from './floorExtras.ts'
import { addOutlines, createReadableTextMaterial } from './readableTexts.ts'
import { type BuildingState, modelsOf, stateOf } from './state.ts'
import { arrangeTextBlock, type BlockLine, type FloorTextBlock } from './textBlocks.ts'

/** Adds texts to a floor. They replace earlier texts with the same name, unless all new texts are blank. */
export function addFloorTexts(
  element: HTMLElement,
  floorId: number,
  name: string,
  blocks: readonly FloorTextBlock[],
): void {
  const { font, textMaterial } = modelsOf(element)
  if (!font || !textMaterial) return
  const lines = arrangeMostReadableLinesFirst(font, blocks)
  if (lines.length === 0) return
  const state = stateOf(element)
  const mesh = createTextMesh(state, createTextGeometry(font, lines), textMaterial)
  mesh.renderOrder = 1
  addFloorExtra(element, floorId, extraNameForTexts(name), mesh)
  if (state.keepsTextsReadable) state.linesByMesh.set(mesh, lines)
}

/**
 * Returns the lines of all blocks. Those that are readable from farthest away come first, because `showReadableLines`
 * draws only the first lines.
 */
function arrangeMostReadableLinesFirst(font: Font, blocks: readonly FloorTextBlock[]): BlockLine[] {
  const measureLine = (text: string, size: number) => measureText(font, text, size)
  const lines = blocks.flatMap(block => arrangeTextBlock(block, measureLine))
  return lines.sort((a, b) => a.minPixelsPerMetre - b.minPixelsPerMetre)
}

function createTextMesh(state: BuildingState, geometry: BufferGeometry, textMaterial: MeshPhongMaterial): Mesh {
  if (!state.keepsTextsReadable) return new Mesh(geometry, textMaterial)
  state.readableTextMaterial ??= createReadableTextMaterial(textMaterial, state.signal)
  return new Mesh(addOutlines(geometry), state.readableTextMaterial.material)
}

export function removeFloorTexts(element: HTMLElement, floorId: number, name: string): void {
  removeFloorExtra(element, floorId, extraNameForTexts(name))
}

/**
 * Enlarges and rotates the texts so that they are readable in the current view. Texts that would still be too small are
 * hidden.
 */
export function updateReadableTexts(element: Element, pixelsPerMetre: number): void {
  const { linesByMesh, readableTextMaterial, scene } = stateOf(element)
  readableTextMaterial?.update(gScene(scene, 'getCamera')!, pixelsPerMetre)
  for (const [mesh, lines] of linesByMesh) {
    const isRemoved = !mesh.parent
    if (isRemoved) linesByMesh.delete(mesh)
    else showReadableLines(mesh, lines, pixelsPerMetre)
  }
}

/** Draws only the lines of a mesh that are readable at this scale. They are at the start of the geometry. */
function showReadableLines({ geometry, layers }: Mesh, lines: readonly BlockLine[], pixelsPerMetre: number): void {
  const firstUnreadableLine = lines.findIndex(({ minPixelsPerMetre }) => pixelsPerMetre < minPixelsPerMetre)
  const areAllReadable = firstUnreadableLine === -1
  geometry.setDrawRange(0, areAllReadable ? Infinity : geometry.groups[firstUnreadableLine]!.start)
  // If the mesh is on no layer, three.js skips it, and doesn't upload its geometry to the GPU.
  const areAllUnreadable = firstUnreadableLine === 0
  if (areAllUnreadable) layers.disableAll()
  else layers.set(cameraLayer.all)
}
