/** The data manager's tables. They contain the generated organisation, and the changes that the app has made. */

import {
  allClassifications,
  type Classification,
  type ClassificationValue,
  type Organisation,
} from '../organisation/records.ts'
import { Table } from '../tables/table.ts'

/**
 * Wraps the lists of an organisation in tables and hands them out as one store object that the
 * routes share. The type follows from what createStore returns, so a table added there is part of
 * it at once. Calling reset on the store resets its tables one after the other.
 */
export type Store = ReturnType<typeof createStore>

export function createStore(organisation: Organisation) {
  // Kept as an object of its own so that reset can walk through it; a table created outside it
  // would be missed.
  const tables = {
    navigations: new Table(organisation.navigations),
    folders: new Table(organisation.folders),
    folderPlacements: new Table(organisation.folderPlacements),
    buildings: new Table(organisation.buildings),
    buildingPlacements: new Table(organisation.buildingPlacements),
    floors: new Table(organisation.floors),
    workspaces: new Table(organisation.workspaces),
    doors: new Table(organisation.doors),
    windows: new Table(organisation.windows),
    workspaceCategories: new Table(organisation.workspaceCategories),
    extraCleaningServiceTypes: new Table(organisation.extraCleaningServiceTypes),
    componentTypes: new Table(organisation.componentTypes),
    components: new Table(organisation.components),
    pointers: new Table(organisation.pointers),
    organisations: new Table(organisation.organisations),
    persons: new Table(organisation.persons),
    documentFiles: new Table(organisation.documentFiles),
    galleryImages: new Table(organisation.galleryImages),
  }
  // The result of fromEntries has no exact keys, and the cast is right as long as
  // allClassifications names every classification.
  const classifications = Object.fromEntries(
    allClassifications.map(name => [name, new Table(organisation.classifications[name])]),
  ) as Record<Classification, Table<ClassificationValue>>

  function reset() {
    for (const table of [...Object.values(tables), ...Object.values(classifications)]) table.reset()
  }
  // The plans are passed on without a table around them, so reset doesn't touch them.
  return { ...tables, classifications, plans: organisation.plans, reset }
}
