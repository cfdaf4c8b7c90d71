/** What can be selected on a floor, as its list shows it and "Select all" takes it. */
import type { AssetInfo } from '../../../catalogue/records.ts'
import { converted } from '../../../core/deferred.ts'
import type { SelectableKind } from '../../../floorplan/floorView.ts'
import { floorplanDataUtils, hasAssetInfos } from './floorplanData.ts'

export interface Entry {
  kind: SelectableKind
  id: number
  name: string
}

const { getAssetInfos, getComponentInfos, getWorkspaceInfos } = floorplanDataUtils

const workspaces = (page: Element) =>
  converted(getWorkspaceInfos(page), infos => infos.map(({ id, name }): Entry => ({ kind: 'workspace', id, name })))

const components = (page: Element) =>
  converted(getComponentInfos(page), infos =>
    infos.map(({ id, typeName }): Entry => ({ kind: 'component', id, name: typeName })),
  )

const assets = (page: Element) => converted(getAssetInfos(page), infos => infos.map(assetEntry))

function assetEntry({ entityType, entityId, typeName }: AssetInfo): Entry {
  const kind = entityType === 'DOOR' ? 'door' : entityType === 'WINDOW' ? 'window' : 'component'
  return { kind, id: entityId, name: typeName }
}

/** Of the server's lists, the one that tells of all entities of a kind. */
export const entriesOfKind = { workspace: workspaces, component: components, door: assets, window: assets }

export type SelectionType = 'workspace' | 'component'

export function listEntries(page: Element, type: SelectionType) {
  if (type === 'workspace') return workspaces(page)
  return hasAssetInfos ? assets(page) : components(page)
}
