/** The typefaces that scenes write with. Only the extended part holds letters such as š, đ and ŋ. */
import latin from '@fontsource/nunito/files/nunito-latin-700-normal.woff?typeface'
import extended from '@fontsource/nunito/files/nunito-latin-ext-700-normal.woff?typeface'
import { Font } from 'three/examples/jsm/loaders/FontLoader.js'

const bold = { ...latin, glyphs: { ...extended.glyphs, ...latin.glyphs } }

/** Scripts of earlier frameworks ask for the typeface by the other name. */
export const fonts = { NUNITO_BOLD: bold, ARIAL_BOLD: bold }

/** One for all scenes: cutting its letters into triangles takes time. */
export const boldFont = new Font(bold)
