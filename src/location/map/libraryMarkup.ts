/**
 * Creates the page's default policy for untrusted HTML. Leaflet needs it on pages whose content security policy
 * requires trusted HTML. Import this file before Leaflet, which inserts HTML as soon as it is loaded.
 */
import DOMPurify from 'dompurify'
import { trustedTypes, trustedTypesPolicy } from '../../core/trustedTypes.ts'

// The browser also passes the HTML of organisations' scripts through this policy. `SANITIZE_DOM: false` keeps the ids
// and names by which these scripts find their elements.
trustedTypes?.createPolicy('default', {
  createHTML: markup =>
    DOMPurify.sanitize(markup, { TRUSTED_TYPES_POLICY: trustedTypesPolicy as never, SANITIZE_DOM: false }),
})
