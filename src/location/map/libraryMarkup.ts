/**
 * The map library writes its controls as markup, the first time when it is loaded: import this before it. Where the page
 * reads only trusted markup, a browser asks this policy for any other, that of the page's own scripts too. They find what
 * they have written by its ids and names.
 */
import DOMPurify from 'dompurify'
import { trusted, trustedTypes } from '../../core/trusted.ts'

trustedTypes?.createPolicy('default', {
  createHTML: markup => DOMPurify.sanitize(markup, { TRUSTED_TYPES_POLICY: trusted as never, SANITIZE_DOM: false }),
})
