/** The typefaces that scenes write with. Only the extended part holds letters such as š, đ and ŋ. */
import latin from '@fontsource/nunito/files/nunito-latin-700-normal.woff?typeface'
import extended from '@fontsource/nunito/files/nunito-latin-ext-700-normal.woff?typeface'
import { Font } from 'three/examples/jsm/loaders/FontLoader.js'

export const fonts = {
  NUNITO_BOLD: { ...latin, glyphs: { ...extended.glyphs, ...latin.glyphs } },
}

/** One for all scenes: cutting its letters into triangles takes time. */
export const boldFont = new Font(fonts.NUNITO_BOLD)
