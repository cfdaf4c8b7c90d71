/** The start page of a generation. */
import '../components/theme.css'
import '../app/messages/en.ts'
import '../app/messages/no.ts'
import '../app/messages/sv.ts'
import '../core/messages/no.ts'
import '../core/messages/sv.ts'
import { startGeneration } from '../app/startUp.ts'

startGeneration()

// Nothing in the app waits for the console's namespace.
window.addEventListener('load', () => import('../app/namespace.ts'))
