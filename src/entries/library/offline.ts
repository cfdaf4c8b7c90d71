/**
 * The script `library/offline.js` for organisations' own pages: the network state, operations that also work offline,
 * and a database on the device.
 */
import '../../account/namespace.ts'
import '../../components/theme.css'
import { publish } from '../../core/library/publish.ts'
import { offline } from '../../offline/offline.ts'
import { offlineDB } from '../../offline/offlineDB.ts'
import '../../offline/offlineDataManager.ts'

publish({ offline, offlineDB })
