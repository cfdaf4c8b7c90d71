/** `library/base.js`: texts and formats, the frame of pages, lists, and the calls to the servers. */
import '../../account/namespace.ts'
import '../../components/theme.css'
import '../../core/messages/fi.ts'
import '../../core/messages/no.ts'
import '../../core/messages/sv.ts'
import '../../core/library/namespace.ts'
import '../../catalogue/namespace.ts'
import '../../components/namespace.ts'
