/** Gives the typeface the letters of its extended part, such as š, đ and ŋ. */
import latin from '@fontsource/nunito/files/nunito-latin-700-normal.woff?typeface'
import extended from '@fontsource/nunito/files/nunito-latin-ext-700-normal.woff?typeface'

latin.glyphs = { ...extended.glyphs, ...latin.glyphs }
