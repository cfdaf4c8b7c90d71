/**
 * The script `library/base.js` for organisations' own pages: texts and formatters, pages with headers and footers,
 * lists, and the operations of the servers.
 */
import '../../account/namespace.ts'
import '../../components/theme.css'
import '../../core/messages/fi.ts'
import '../../core/messages/no.ts'
import '../../core/messages/sv.ts'
import '../../core/library/namespace.ts'
import '../../catalogue/namespace.ts'
import '../../components/namespace.ts'
