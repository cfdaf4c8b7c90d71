/** Adds letters of the extended Latin alphabet, such as š, đ and ŋ, to the typeface of scenes. */

import latinTypeface from '@fontsource/nunito/files/nunito-latin-700-normal.woff?typeface'
import extendedTypeface from '@fontsource/nunito/files/nunito-latin-ext-700-normal.woff?typeface'

latinTypeface.glyphs = { ...extendedTypeface.glyphs, ...latinTypeface.glyphs }
