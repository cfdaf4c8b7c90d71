/**
 * Lets Leaflet work on pages whose content security policy requires trusted HTML. Import this file before Leaflet,
 * which inserts HTML as soon as it is loaded. The browser passes all other untrusted HTML to this default policy too,
 * including that of organisations' scripts. They find their elements by id and name, so `SANITIZE_DOM: false` keeps
 * these attributes.
 */
import DOMPurify from 'dompurify'
import { trustedTypes, trustedTypesPolicy } from '../../core/trustedTypes.ts'

trustedTypes?.createPolicy('default', {
  createHTML: markup =>
    DOMPurify.sanitize(markup, { TRUSTED_TYPES_POLICY: trustedTypesPolicy as never, SANITIZE_DOM: false }),
})
