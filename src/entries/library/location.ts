/** `library/location.js`: a map and a list of the organisation's buildings, and breadcrumbs. */
import '../../account/namespace.ts'
import '../../components/theme.css'
import '../../location/namespace.ts'
