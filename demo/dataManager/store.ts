/** The organisation's data as the data manager holds it. */
import { type Classification, classifications, type Organisation } from '../organisation/records.ts'
import { Table } from '../tables/table.ts'

export function newStore(first: Organisation) {
  const resources = Object.keys(classifications) as Classification[]
  const tables = {
    navigations: new Table(first.navigations),
    folders: new Table(first.folders),
    folderPlaces: new Table(first.folderPlaces),
    buildings: new Table(first.buildings),
    buildingPlaces: new Table(first.buildingPlaces),
    floors: new Table(first.floors),
    workspaces: new Table(first.workspaces),
    doors: new Table(first.doors),
    windows: new Table(first.windows),
    workspaceCategories: new Table(first.workspaceCategories),
    extraCleaningServiceTypes: new Table(first.extraCleaningServiceTypes),
    componentTypes: new Table(first.componentTypes),
    components: new Table(first.components),
    pointers: new Table(first.pointers),
    organisations: new Table(first.organisations),
    persons: new Table(first.persons),
    documentFiles: new Table(first.documentFiles),
    galleryImages: new Table(first.galleryImages),
  }
  const values = Object.fromEntries(
    resources.map(resource => [resource, new Table(first.classifications[resource])]),
  ) as Record<Classification, Table<Organisation['classifications'][Classification][number]>>

  function reset() {
    for (const table of [...Object.values(tables), ...Object.values(values)]) table.reset()
  }
  return { ...tables, classifications: values, plans: first.plans, reset }
}

export type Store = ReturnType<typeof newStore>
