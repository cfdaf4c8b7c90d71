/** The font of the texts in scenes. The glyphs of rare letters are loaded only when a text contains such letters. */

import latinTypeface from '@fontsource/nunito/files/nunito-latin-700-normal.woff?typeface'
import { Font } from 'three/examples/jsm/loaders/FontLoader.js'
import type { GModel, GObject, GText } from './graphModel.ts'

/**
 * The typefaces for scripts. Both names refer to the same typeface, which was called `ARIAL_BOLD` before framework 2.5.
 */
export const fonts = { NUNITO_BOLD: latinTypeface, ARIAL_BOLD: latinTypeface }

/**
 * The font of all scenes. It is a single object, because the triangles of the glyphs are cached for each font object.
 */
export const boldFont = new Font(latinTypeface)

/**
 * Loads the glyphs of rare letters if the texts contain some. The promise must be fulfilled before the texts are
 * measured or drawn. Returns undefined if all glyphs are already loaded.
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

export function textsOf(templatesOrInstances: readonly { texts: readonly GText[] }[]): string[] {
  return templatesOrInstances.flatMap(({ texts }) => texts.map(({ outputValue }) => outputValue))
}
