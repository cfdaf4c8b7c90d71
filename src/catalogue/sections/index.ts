/** All sections of the catalogue, in the order in which they grew. */
import * as buildings from './buildings.ts'
import * as components from './components.ts'
import * as floors from './floors.ts'
import * as head from './head.ts'
import * as navigation from './navigation.ts'
import * as people from './people.ts'
import * as workspaces from './workspaces.ts'

export const sections = { ...head, ...navigation, ...components, ...buildings, ...floors, ...people, ...workspaces }

export const errandSections = {}
