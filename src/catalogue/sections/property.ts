/**
 * Operations on the definitions of properties. The values of a property are part of the records that have the property.
 */
import { httpDelete, httpGet, httpPutRecord, queryParameter, type Resource } from '../declare.ts'
import { moveOperations } from './shared.ts'

/**
 * Has no read operation of its own. The defaults for a new property are requested below its
 * category, with the property's type, a name prefix and a label, in that order.
 */
export const propertyCategory = {
  path: '/rest/v1/propertycategory[/{propertyCategoryId}]',
  update: httpPutRecord(),
  del: httpDelete(),
  ...moveOperations,
  property: {
    path: '/property',
    newDefault: {
      path: '/newdefault',
      get: httpGet(queryParameter('type'), queryParameter('namePrefix'), queryParameter('defaultLabel')),
    },
  },
  properties: { path: '/property', get: httpGet() },
} satisfies Resource

/**
 * Relative, so it works below both kinds of category list.
 */
const newDefault = { path: '/newdefault', get: httpGet(queryParameter('defaultLabel')) } satisfies Resource

/**
 * Categories outside a tree are found by owner type alone; those in a tree also need the tree's id
 * and level.
 */
export const propertyCategories = {
  path: '/rest/v1/propertycategory',
  nonTree: { path: '/nontree/{ownerType}', get: httpGet(), newDefault },
  tree: { path: '/tree/{ownerType}/{treeId}/{treeLevel}', get: httpGet(), newDefault },
} satisfies Resource

export const property = {
  path: '/rest/v1/property/{propertyId}',
  get: httpGet(),
  update: httpPutRecord(),
  del: httpDelete(),
  ...moveOperations,
} satisfies Resource

export const report = { path: '/rest/v1/report' } satisfies Resource
