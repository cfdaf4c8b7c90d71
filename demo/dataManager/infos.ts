/** The information records: an entity's own fields together with what other tables know about it. */
import type { Point } from '../organisation/geometry.ts'
import { type Component, classifications, type Floor, type Person, type Workspace } from '../organisation/records.ts'
import type { Store } from './store.ts'

export function workspacesOn(store: Store, floors: readonly Floor[]): Workspace[] {
  const ids = new Set(floors.map(({ id }) => id))
  return store.workspaces.all().filter(({ floorId }) => ids.has(floorId))
}

export function personsIn(store: Store, workspaces: readonly Workspace[]): Person[] {
  const ids = new Set(workspaces.map(({ id }) => id))
  return store.persons.all().filter(({ workspaceIds }) => workspaceIds.some(id => ids.has(id)))
}

export function componentsIn(store: Store, workspaces: readonly Workspace[]): Component[] {
  const ids = new Set(workspaces.map(({ id }) => id))
  return store.components.all().filter(({ workspaceId }) => workspaceId !== null && ids.has(workspaceId))
}

/** The areas and the people of a part of the organisation. */
export function areaInfo(store: Store, workspaces: readonly Workspace[]) {
  const sum = (field: 'grossarea' | 'netarea') =>
    Math.round(100 * workspaces.reduce((total, workspace) => total + (workspace[field] ?? 0), 0)) / 100
  return {
    grossarea: sum('grossarea'),
    netarea: sum('netarea'),
    numPlacedPersons: personsIn(store, workspaces).length,
  }
}

/** What a workspace is, and as much of its room's place in the plan as the query asks for. */
export function workspaceInfos(store: Store, workspaces: readonly Workspace[], query: URLSearchParams) {
  const wants = (key: string) => query.get(key) === 'true'
  const placed = new Map<number, number>()
  for (const { workspaceIds } of store.persons.all()) {
    for (const id of workspaceIds) placed.set(id, (placed.get(id) ?? 0) + 1)
  }
  return workspaces.map(workspace => {
    const floor = store.floors.get(workspace.floorId)
    const room = store.plans.get(workspace.floorId)!.rooms[workspace.room]!
    const owner = store.organisations.get(workspace.ownerId)
    const services = workspace.extraCleaningServiceTypeIds.flatMap(id => store.extraCleaningServiceTypes.get(id) ?? [])
    return {
      ...workspace,
      ...classificationFields(store, workspace),
      floorName: floor?.name,
      ownerName: owner?.name ?? null,
      ownerCode: owner?.code ?? null,
      extraCleaningServiceTypeColors: services.map(({ color }) => color).join(',') || null,
      numPlacedPersons: placed.get(workspace.id) ?? 0,
      ...(wants('includeUtilityCoord') && { utilityCoord: room.label }),
      ...(wants('includeOutline') && { outline: closed(room.outline) }),
      ...(wants('includeOutlineHoles') && { outlineHoles: room.holes.map(closed) }),
    }
  })
}

/** An outline as the server writes it: its last point repeats the first. */
export function closed(corners: readonly Point[]) {
  return { coords: [...corners, corners[0]!] }
}

/** For each classification the value's name and colour; the usage level's name goes by "usageName". */
function classificationFields(store: Store, workspace: Workspace) {
  const category = store.workspaceCategories.get(
    store.classifications.workspacetype.get(workspace.typeId)?.categoryId ?? null,
  )
  const fields: Record<string, unknown> = {
    categoryId: category?.id ?? null,
    categoryName: category?.name ?? null,
    categoryColor: category?.color ?? null,
  }
  for (const resource of Object.keys(classifications) as (keyof typeof classifications)[]) {
    const stem = classifications[resource]
    const value = store.classifications[resource].get(workspace[`${stem}Id`])
    fields[stem === 'usageLevel' ? 'usageName' : `${stem}Name`] = value?.name ?? null
    fields[`${stem}Color`] = value?.color ?? null
  }
  return fields
}

export function componentInfos(store: Store, components: readonly Component[], query: URLSearchParams) {
  const includeAttributes = query.get('includeAttributes') === 'true'
  return components.map(({ id, uid, name, typeId, floorId, workspaceId, attributes }) => {
    const type = store.componentTypes.get(typeId)
    const workspace = store.workspaces.get(workspaceId)
    return {
      id,
      uid,
      name,
      typeId,
      typeName: type?.name,
      typeGroupName: type?.groupName,
      containerType: workspace ? 'workspace' : 'floor',
      containerId: workspaceId ?? floorId,
      workspaceId,
      workspaceName: workspace?.name ?? null,
      workspacePopularName: workspace?.popularName ?? null,
      attributes: includeAttributes ? attributes : undefined,
    }
  })
}
