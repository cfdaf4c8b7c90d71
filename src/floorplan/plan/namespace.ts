/** The drawn plan of a floor, on `$`. */
import { publish } from '../../core/library/publish.ts'
import { floorplan } from './floorplan.ts'

publish({ floorplan })
