/** The definitions of properties, by category. The values that an entity holds for them stand below the entity. */
import { read, remove, type Section, save } from '../declare.ts'
import { movable } from './shared.ts'

export const propertyCategory = {
  path: '/rest/v1/propertycategory[/{propertyCategoryId}]',
  update: save(),
  del: remove(),
  ...movable,
  property: {
    path: '/property',
    newDefault: { path: '/newdefault', get: read('type', 'namePrefix', 'defaultLabel') },
  },
  properties: { path: '/property', get: read() },
} satisfies Section

const newDefault = { path: '/newdefault', get: read('defaultLabel') } satisfies Section

export const propertyCategories = {
  path: '/rest/v1/propertycategory',
  nonTree: { path: '/nontree/{ownerType}', get: read(), newDefault },
  tree: { path: '/tree/{ownerType}/{treeId}/{treeLevel}', get: read(), newDefault },
} satisfies Section

export const property = {
  path: '/rest/v1/property/{propertyId}',
  get: read(),
  update: save(),
  del: remove(),
  ...movable,
} satisfies Section

export const report = { path: '/rest/v1/report' } satisfies Section
