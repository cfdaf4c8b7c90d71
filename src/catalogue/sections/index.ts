/** Collects the top-level resources of the catalogue from the files in this folder. */

import * as buildings from './buildings.ts'
import * as cleaning from './cleaning.ts'
import * as components from './components.ts'
import * as errandSetup from './errandSetup.ts'
import * as errands from './errands.ts'
import * as floors from './floors.ts'
import * as leases from './leases.ts'
import * as navigation from './navigation.ts'
import * as operations from './operations.ts'
import * as people from './people.ts'
import * as property from './property.ts'
import * as servers from './servers.ts'
import * as surveys from './surveys.ts'
import * as workspaces from './workspaces.ts'

export const resources = {
  ...servers,
  ...components,
  ...navigation,
  ...buildings,
  ...floors,
  ...workspaces,
  ...people,
  ...leases,
  ...surveys,
  ...property,
  ...cleaning,
}

/**
 * The resources for errands and for operations management. In their paths, ids keep characters such as "@". In the
 * paths of all other resources, these characters are percent-encoded.
 */
export const errandResources = { ...errands, ...errandSetup, ...operations }
