/** Texts on floors, such as the names of the rooms. All texts that are added under one name are a single mesh. */

import { type BufferGeometry, Mesh, type MeshPhongMaterial } from 'three'
import { cameraLayer } from '../core/cameras.ts'
import { gScene } from '../generic/gScene.ts'
import { createTextGeometry, measureText } from '../model/textGeometry.ts'
import { addFloorExtra, removeFloorExtra, textsExtraName } from './floorExtras.ts'
import { addOutlines, createReadableTextMaterial, minReadableSize } from './readableTexts.ts'
import { type BuildingState, modelsOf, stateOf } from './state.ts'
import { arrangeTextBlock, type FloorTextBlock } from './textBlocks.ts'

/** Adds texts to a floor, which replace those with the same name. If there is nothing to draw, the old texts stay. */
export function addFloorTexts(
  element: HTMLElement,
  floorId: number,
  name: string,
  blocks: readonly FloorTextBlock[],
): void {
  const { font, textMaterial } = modelsOf(element)
  if (!font || !textMaterial) return
  const lines = blocks.flatMap(block => arrangeTextBlock(block, (text, size) => measureText(font, text, size)))
  if (lines.length === 0) return
  // `showReadableLines` draws only the start of the geometry, so the largest lines must come first.
  const largestLinesFirst = [...lines].sort((a, b) => b.maxCommonSize - a.maxCommonSize)
  const geometry = createTextGeometry(font, largestLinesFirst)
  const state = stateOf(element)
  const mesh = state.hasReadableTexts
    ? createReadableMesh(state, geometry, textMaterial)
    : new Mesh(geometry, textMaterial)
  mesh.renderOrder = 1
  addFloorExtra(element, floorId, textsExtraName(name), mesh)
  if (state.hasReadableTexts) {
    const maxSizes = largestLinesFirst.map(({ maxCommonSize }) => maxCommonSize)
    state.maxTextSizes.set(mesh, maxSizes)
  }
}

function createReadableMesh(state: BuildingState, geometry: BufferGeometry, textMaterial: MeshPhongMaterial): Mesh {
  state.readableTextMaterial ??= createReadableTextMaterial(textMaterial, state.signal)
  return new Mesh(addOutlines(geometry), state.readableTextMaterial.material)
}

export function removeFloorTexts(element: HTMLElement, floorId: number, name: string): void {
  removeFloorExtra(element, floorId, textsExtraName(name))
}

/** Adapts the readable texts to the camera. Hides those that would be too small to read even at their largest size. */
export function updateReadableTexts(element: Element, pixelsPerMetre: number): void {
  const { maxTextSizes, readableTextMaterial, scene } = stateOf(element)
  readableTextMaterial?.update(gScene(scene, 'getCamera')!, pixelsPerMetre)
  for (const [mesh, maxSizes] of maxTextSizes) {
    const isRemoved = !mesh.parent
    if (isRemoved) maxTextSizes.delete(mesh)
    else showReadableLines(mesh, maxSizes, pixelsPerMetre)
  }
}

/** The lines of the mesh are sorted by size, so the readable ones are at the start of the geometry. */
function showReadableLines({ geometry, layers }: Mesh, maxSizes: readonly number[], pixelsPerMetre: number): void {
  const firstUnreadable = maxSizes.findIndex(size => size * pixelsPerMetre < minReadableSize)
  const end = firstUnreadable === -1 ? Infinity : geometry.groups[firstUnreadable]!.start
  geometry.setDrawRange(0, end)
  // Without a layer, the mesh is invisible to the camera, and its geometry isn't uploaded to the GPU.
  if (firstUnreadable === 0) layers.disableAll()
  else layers.set(cameraLayer.all)
}
