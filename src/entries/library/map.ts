/** The script `library/map.js` for organisations' own pages: an empty map, to which scripts add markers and areas. */
import '../../components/theme.css'
import { publish } from '../../core/library/publish.ts'
import { gMap, newGMap } from '../../location/gMap.ts'

publish({ gMap, newGMap })
