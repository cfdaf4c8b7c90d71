/**
 * The top-level resources of the catalogue: everything that the files of this folder export, except for `shared.ts`.
 */

import * as buildings from './buildings.ts'
import * as cleaning from './cleaning.ts'
import * as components from './components.ts'
import * as errandSetup from './errandSetup.ts'
import * as errands from './errands.ts'
import * as floors from './floors.ts'
import * as head from './head.ts'
import * as leases from './leases.ts'
import * as navigation from './navigation.ts'
import * as operations from './operations.ts'
import * as people from './people.ts'
import * as property from './property.ts'
import * as surveys from './surveys.ts'
import * as workspaces from './workspaces.ts'

export const sections = {
  ...head,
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

/** In the paths of these resources, ids are encoded with `encodeReadableSegment`. */
export const errandSections = { ...errands, ...errandSetup, ...operations }
