/** Publishes the map of buildings, the list beside it and the breadcrumbs on `$`, for organisations' scripts. */
import { publish } from '../core/library/publish.ts'
import { location } from './location.ts'
import { locationList } from './locationList.ts'
import { locationMap } from './locationMap.ts'
import { componentPath, nodePath, organisationPath, personPath } from './path/entityPaths.ts'
import { locationPath } from './path/locationPath.ts'
import { locationPathItem } from './path/locationPathItem.ts'

publish({
  componentPath,
  location,
  locationList,
  locationMap,
  locationPath,
  locationPathItem,
  nodePath,
  organisationPath,
  personPath,
})
