/** Publishes the drawn floor plan on `$`, for organisations' scripts. */
import { publish } from '../../core/library/publish.ts'
import { floorplan } from './floorplan.ts'

publish({ floorplan })
