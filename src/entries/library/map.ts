/** `library/map.js`: a map for any page of an organisation. */
import '../../components/theme.css'
import { publish } from '../../core/library/publish.ts'
import { gMap, newGMap } from '../../location/gMap.ts'

publish({ gMap, newGMap })
