/** The font of the texts in scenes. Letters that few texts need are loaded only for those texts. */

import latinTypeface from '@fontsource/nunito/files/nunito-latin-700-normal.woff?typeface'
import { Font } from 'three/examples/jsm/loaders/FontLoader.js'
import type { GModel, GObject, GText } from './graphModel.ts'

/** The typefaces for scripts. Before framework 2.5, the name was `ARIAL_BOLD`. */
export const fonts = { NUNITO_BOLD: latinTypeface, ARIAL_BOLD: latinTypeface }

/** The font of all scenes. They share it, because the triangles of its glyphs are cached for each font. */
export const boldFont = new Font(latinTypeface)

/**
 * Loads the extended glyphs if one of the texts needs them. Wait for this before you measure or draw the texts. Returns
 * undefined if there is nothing to wait for.
 */
export function loadGlyphs(texts: readonly (string | null)[]): Promise<void> | undefined {
  return texts.every(hasAllGlyphs) ? undefined : loadExtendedGlyphs()
}

function hasAllGlyphs(text: string | null): boolean {
  return Array.from(text ?? '').every(character => latinTypeface.glyphs[character])
}

async function loadExtendedGlyphs(): Promise<void> {
  try {
    await import('./extendedGlyphs.ts')
  } catch (error) {
    console.error('Letters such as š, đ and ŋ are drawn as question marks.', error)
  }
}

/** Returns the texts on all objects and templates of a model. */
export function textsOfModel(model: GModel): string[] {
  return [...textsOf(model.templates), ...textsOfObject(model)]
}

function textsOfObject({ templateInstances, children }: GObject): string[] {
  return [...textsOf(templateInstances), ...children.flatMap(textsOfObject)]
}

/** Returns the texts on templates or template instances. */
export function textsOf(templatesOrInstances: readonly { texts: readonly GText[] }[]): string[] {
  return templatesOrInstances.flatMap(({ texts }) => texts.map(({ outputValue }) => outputValue))
}
