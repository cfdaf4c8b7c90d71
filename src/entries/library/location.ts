/** `library/location.js`: the organisation's buildings on a map and in a list, and breadcrumbs. */
import '../../account/namespace.ts'
import '../../components/theme.css'
import '../../location/namespace.ts'
