/** The typeface that scenes write with. Letters that few texts have are fetched for those texts. */
import latin from '@fontsource/nunito/files/nunito-latin-700-normal.woff?typeface'
import { Font } from 'three/examples/jsm/loaders/FontLoader.js'
import type { GObject, GText } from './graphModel.ts'

/** Scripts of earlier frameworks ask for the typeface by the other name. */
export const fonts = { NUNITO_BOLD: latin, ARIAL_BOLD: latin }

/** One for all scenes: cutting its letters into triangles takes time. */
export const boldFont = new Font(latin)

/** To be awaited before the texts are measured or cut. It answers nothing where there is nothing to wait for. */
export function loadGlyphs(texts: readonly (string | null)[]): Promise<void> | undefined {
  const hasAll = texts.every(text => Array.from(text ?? '').every(character => latin.glyphs[character]))
  return hasAll ? undefined : fetchMoreLetters()
}

async function fetchMoreLetters(): Promise<void> {
  try {
    await import('./extendedGlyphs.ts')
  } catch (failure) {
    console.error('Letters such as š, đ and ŋ are drawn as question marks.', failure)
  }
}

interface Written {
  texts: readonly GText[]
}

export const textsOf = (things: readonly Written[]) =>
  things.flatMap(({ texts }) => texts.map(({ outputValue }) => outputValue))

/** Also on what stands in its parts. */
export const textsIn = ({ templateInstances, children }: GObject): string[] => [
  ...textsOf(templateInstances),
  ...children.flatMap(textsIn),
]
