/** The start page of each generation, such as `v2_6/index.html`. */
import '../components/theme.css'
import './waiting.css'
import '../app/messages/en.ts'
import '../app/messages/early.ts'
import '../app/messages/no.ts'
import '../app/messages/sv.ts'
import '../core/messages/no.ts'
import '../core/messages/sv.ts'
// These modules publish functions on `$`. Organisations' scripts can use the functions before the event `appReady`.
import '../account/namespace.ts'
import '../app/namespace.ts'
import '../catalogue/namespace.ts'
import '../components/namespace.ts'
import '../core/library/namespace.ts'
import '../floorplan/namespace.ts'
import '../location/namespace.ts'
import { startApp } from '../app/startUp.ts'

startApp()
