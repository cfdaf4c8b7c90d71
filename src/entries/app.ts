/** The start page of a generation. */
import '../components/theme.css'
import './waiting.css'
import '../app/messages/en.ts'
import '../app/messages/early.ts'
import '../app/messages/no.ts'
import '../app/messages/sv.ts'
import '../core/messages/no.ts'
import '../core/messages/sv.ts'
// For scripts that organisations add to the page: it stands before `appReady`.
import '../account/namespace.ts'
import '../app/namespace.ts'
import '../catalogue/namespace.ts'
import '../components/namespace.ts'
import '../core/library/namespace.ts'
import '../floorplan/namespace.ts'
import '../location/namespace.ts'
import { startGeneration } from '../app/startUp.ts'

startGeneration()
