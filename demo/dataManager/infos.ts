/** Creates infos: records that combine an entity's own fields with data from other tables. */

import { hasFlag } from '../http/request.ts'
import type { Point } from '../organisation/geometry.ts'
import {
  allClassifications,
  type Building,
  type Classification,
  type Component,
  classificationPrefixes,
  type Floor,
  idFieldOf,
  type Person,
  type Workspace,
} from '../organisation/records.ts'
import type { Store } from './store.ts'

/**
 * Joins the store's tables in memory and shapes the results for the routes. The selection
 * functions narrow step by step, from buildings to floors to workspaces and on to persons or
 * components, each by collecting ids in a set and filtering a whole table. Their results therefore
 * keep table order and hold no row twice, even if the input repeats one. The info functions take
 * rows selected this way and add names, colours, totals and outlines from related tables, with
 * query flags deciding on the optional parts.
 */
export function floorsIn(store: Store, buildings: readonly Building[]): Floor[] {
  const buildingIds = new Set(buildings.map(({ id }) => id))
  return store.floors.all().filter(({ buildingId }) => buildingIds.has(buildingId))
}

export function workspacesOn(store: Store, floors: readonly Floor[]): Workspace[] {
  const floorIds = new Set(floors.map(({ id }) => id))
  return store.workspaces.all().filter(({ floorId }) => floorIds.has(floorId))
}

export function workspacesIn(store: Store, buildings: readonly Building[]): Workspace[] {
  return workspacesOn(store, floorsIn(store, buildings))
}

/**
 * A person can have several workspaces, but filtering the persons themselves returns each one
 * once. Somebody with the workspace ids 3 and 5 appears a single time when both workspaces are
 * given.
 */
export function personsIn(store: Store, workspaces: readonly Workspace[]): Person[] {
  const ids = new Set(workspaces.map(({ id }) => id))
  return store.persons.all().filter(({ workspaceIds }) => workspaceIds.some(id => ids.has(id)))
}

/**
 * Components that stand directly on a floor have a null workspace id and are left out.
 */
export function componentsIn(store: Store, workspaces: readonly Workspace[]): Component[] {
  const ids = new Set(workspaces.map(({ id }) => id))
  return store.components.all().filter(({ workspaceId }) => workspaceId !== null && ids.has(workspaceId))
}

/** Returns the total areas of the workspaces, and the number of persons in them. */
export function areaInfo(store: Store, workspaces: readonly Workspace[]) {
  // Missing areas count as 0. Only the sum is rounded to two decimals, so small fractions aren't
  // lost on the way: 10.004 + 10.004 = 20.008 gives 20.01, while rounding each area first would
  // give 20.
  const totalOf = (field: 'grossarea' | 'netarea') => {
    const total = workspaces.reduce((sum, workspace) => sum + (workspace[field] ?? 0), 0)
    return Math.round(100 * total) / 100
  }
  return {
    grossarea: totalOf('grossarea'),
    netarea: totalOf('netarea'),
    numPlacedPersons: personsIn(store, workspaces).length,
  }
}

/** Returns the workspaces with the names of their values, and with the outlines that the query asks for. */
export function workspaceInfos(store: Store, workspaces: readonly Workspace[], query: URLSearchParams) {
  // Counting once up front avoids a pass through all persons for every workspace.
  const personCounts = countPersonsByWorkspace(store)
  return workspaces.map(workspace => {
    const floor = store.floors.get(workspace.floorId)
    // `room` is the key of the workspace's room in its floor's plan. Both the plan and the room
    // must exist, because the label position and the outlines are read from the room without a
    // check.
    const room = store.plans.get(workspace.floorId)!.rooms[workspace.room]!
    const owner = store.organisations.get(workspace.ownerId)
    // The colours of these services are joined into one comma-separated field, which is null if
    // the workspace has none.
    const cleaningServices = store.extraCleaningServiceTypes.getAll(workspace.extraCleaningServiceTypeIds)
    // The workspace's own fields come first, so a derived field with the same name would replace
    // them.
    return {
      ...workspace,
      ...classificationFields(store, workspace),
      floorName: floor?.name,
      ownerName: owner?.name ?? null,
      ownerCode: owner?.code ?? null,
      extraCleaningServiceTypeColors: cleaningServices.map(({ color }) => color).join(',') || null,
      numPlacedPersons: personCounts.get(workspace.id) ?? 0,
      ...(hasFlag(query, 'includeUtilityCoord') && { utilityCoord: room.labelPosition }),
      ...(hasFlag(query, 'includeOutline') && { outline: toClosedOutline(room.outline) }),
      ...(hasFlag(query, 'includeOutlineHoles') && { outlineHoles: room.holes.map(toClosedOutline) }),
    }
  })
}

function countPersonsByWorkspace({ persons }: Store): Map<number, number> {
  const counts = new Map<number, number>()
  for (const { workspaceIds } of persons.all()) {
    // A person counts in each of their workspaces. Somebody with the ids 3 and 5 adds 1 to both,
    // so these counts can add up to more than the number that `areaInfo` returns for the same
    // workspaces.
    for (const id of workspaceIds) counts.set(id, (counts.get(id) ?? 0) + 1)
  }
  return counts
}

/** Converts a polygon to the server's format, in which the last point repeats the first one. */
export function toClosedOutline(polygon: readonly Point[]) {
  // The polygon must have at least one point. A triangle a, b, c becomes a, b, c, a in a new
  // array, and the plan's own outline stays unchanged.
  return { coords: [...polygon, polygon[0]!] }
}

/** Returns the names and colours of the workspace's values, as the fields `statusName`, `statusColor` and so on. */
function classificationFields(store: Store, workspace: Workspace) {
  const workspaceType = store.classifications.workspacetype.get(workspace.typeId)
  // The category is reached through the workspace's type. Without a type, the lookup gets null,
  // and the three category fields end up as null.
  const category = store.workspaceCategories.get(workspaceType?.categoryId ?? null)
  const fields: Record<string, unknown> = {
    categoryId: category?.id ?? null,
    categoryName: category?.name ?? null,
    categoryColor: category?.color ?? null,
  }
  for (const classification of allClassifications) {
    // A classification without a value still gets its two fields, set to null, so every workspace
    // info has the same keys.
    const value = store.classifications[classification].get(workspace[idFieldOf(classification)])
    fields[nameFieldOf(classification)] = value?.name ?? null
    fields[`${classificationPrefixes[classification]}Color`] = value?.color ?? null
  }
  return fields
}

/** The server calls the name of the usage level `usageName`, not `usageLevelName`. */
function nameFieldOf(classification: Classification) {
  // Only the name departs from the prefix. The colour field of the usage level is built from the
  // prefix like the others.
  return classification === 'workspaceusagelevel' ? 'usageName' : `${classificationPrefixes[classification]}Name`
}

export function componentInfos(store: Store, components: readonly Component[], query: URLSearchParams) {
  const includesAttributes = hasFlag(query, 'includeAttributes')
  // A component with a workspace reports that as its container, and one with a null workspace id
  // reports its floor. For example, `workspaceId` null and `floorId` 2 give the container type
  // `floor` and the id 2. Attributes that weren't requested are undefined, so JSON output omits
  // the field.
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
      attributes: includesAttributes ? attributes : undefined,
    }
  })
}
