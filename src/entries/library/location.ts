/**
 * The script `library/location.js` for organisations' own pages: a map and a list of the organisation's buildings, and
 * breadcrumbs.
 */
import '../../account/namespace.ts'
import '../../components/theme.css'
import '../../location/namespace.ts'
