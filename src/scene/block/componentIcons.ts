/** Shows icons above furniture. Taps on an icon are detected with an invisible ring below the icon. */

import type { Mesh } from 'three'
import { dataSources } from '../../catalogue/dataSources.ts'
import { callServer } from '../../catalogue/serverCalls.ts'
import { allResults, chainResult, deferred, type Result, successfulResult } from '../../core/deferred.ts'
import type { Id } from '../../core/ids.ts'
import { imageDataUrl } from '../../core/imageDataUrl.ts'
import { toList } from '../../core/toList.ts'
import { trackLoads } from '../../core/trackLoads.ts'
import { createTapRing, makeComponentIcon } from '../helpers/componentIconMeshes.ts'
import { disposeTexturedMesh } from '../helpers/labels.ts'
import { type ComponentInfo, requestFromHost } from './hostData.ts'
import { type BlockFloor, type BlockState, type BlockView, redrawAll } from './state.ts'

type Ids = readonly Id[] | null | undefined

/**
 * Adds icons to all components of the given types and type groups on loaded floors. `componentIds` limits this to some
 * components. `onComplete` is called once, when all icons are visible.
 */
export function createComponentIcons(
  state: BlockState,
  typeIds: Ids,
  typeGroupNames: readonly string[] | null | undefined,
  componentIds: Ids,
  color: string,
  onComplete?: () => void,
): void {
  const { view } = state
  if (!view) return
  const getsIcon = createIconFilter(typeIds, typeGroupNames, componentIds)
  const pendingIcons: Result<Mesh>[] = []
  for (const floor of view.floors.filter(({ isLoaded }) => isLoaded)) {
    for (const component of floor.components.filter(getsIcon)) {
      pendingIcons.push(showIcon(state, view, floor, component, color))
    }
  }
  allResults(pendingIcons).done(() => onComplete?.())
}

/** Returns a function that checks whether a component gets an icon. Ids can be numbers or strings. */
function createIconFilter(
  typeIds: Ids,
  typeGroupNames: readonly string[] | null | undefined,
  componentIds: Ids,
): (component: ComponentInfo) => boolean {
  const typeIdSet = new Set(typeIds?.map(String))
  const componentIdSet = componentIds && new Set(componentIds.map(String))
  return ({ id, typeId, typeGroupName }) => {
    const hasTypeWithIcon = typeIdSet.has(String(typeId)) || typeGroupNames?.includes(typeGroupName) === true
    const isAmongComponents = !componentIdSet || componentIdSet.has(String(id))
    return hasTypeWithIcon && isAmongComponents
  }
}

/** Changes the colour of existing icons. `onSingleComplete` is called once for each changed icon. */
export function setIconColor(
  state: BlockState,
  ids: Id | readonly Id[],
  color: string,
  onSingleComplete?: () => void,
): void {
  const { view } = state
  if (!view) return
  for (const id of toList(ids)) {
    const icon = view.componentIcons.get(id)
    const floor = icon && view.floors.find(({ group }) => group === icon.parent)
    const component = floor?.componentsById.get(id)
    if (floor && component) showIcon(state, view, floor, component, color).done(() => onSingleComplete?.())
  }
}

/**
 * Creates an icon and shows it above the component, unless a newer icon has been requested for the component by then.
 */
function showIcon(
  state: BlockState,
  view: BlockView,
  floor: BlockFloor,
  component: ComponentInfo,
  color: string,
): Result<Mesh> {
  const loadTracker = view.componentIconLoads.get(component.id) ?? trackLoads()
  view.componentIconLoads.set(component.id, loadTracker)
  const iconLoad = loadTracker.start()
  return createIcon(state, view, component, color).done(icon => {
    if (!iconLoad.isOutdated) replaceIcon(view, floor, component, icon)
  })
}

function replaceIcon(view: BlockView, floor: BlockFloor, { id, x, y }: ComponentInfo, icon: Mesh): void {
  const previousIcon = view.componentIcons.get(id)
  if (previousIcon) disposeTexturedMesh(previousIcon)
  const hasHitArea = previousIcon !== undefined
  if (!hasHitArea) addHitArea(view, floor, { id, x, y })
  icon.position.set(x, y, iconHeightOn(floor))
  floor.group.add(icon)
  view.componentIcons.set(id, icon)
  redrawAll(view)
}

/**
 * Returns the height of icons above the floor, in metres. Icons are above the walls, so that the walls don't cover
 * them.
 */
const iconHeightOn = (floor: BlockFloor) => Math.max(4, floor.height + 0.1)

/** Adds the ring that receives the taps on an icon. It stays when the icon is replaced. */
function addHitArea(view: BlockView, floor: BlockFloor, { id, x, y }: Pick<ComponentInfo, 'id' | 'x' | 'y'>): void {
  const ring = createTapRing(id)
  ring.position.set(x, y, -0.5)
  floor.group.add(ring)
  view.iconHitAreas.push(ring)
}

/** Creates the icon of a component. If its type has no icon file or loading fails, the icon shows a default picture. */
function createIcon(state: BlockState, view: BlockView, { id, typeId }: ComponentInfo, color: string): Result<Mesh> {
  const { result, succeed } = deferred<Mesh>()
  const onIconCreated = (icon: Mesh) => {
    if (!state.signal.aborted) succeed(icon)
  }
  loadIconFile(state, view, typeId).done(
    file => makeComponentIcon(id, color, file && imageDataUrl(file), onIconCreated),
    () => makeComponentIcon(id, color, undefined, onIconCreated),
  )
  return result
}

function loadIconFile({ settings, signal }: BlockState, view: BlockView, typeId: number): Result<string | undefined> {
  if (!settings.fnGetComponentTypeIconData) return successfulResult(undefined)
  const iconData = requestFromHost<{ id: number } | null | undefined>(signal, onData =>
    settings.fnGetComponentTypeIconData?.(typeId, onData),
  )
  return chainResult(iconData, data => (data?.id ? fetchIconFile(view, data.id) : successfulResult(undefined)))
}

/** Requests the content of an icon file. It is cached, because many components have the same icon. */
function fetchIconFile({ iconFiles }: BlockView, iconId: number): Result<string | undefined> {
  const file = iconFiles.get(iconId) ?? callServer(dataSources.componentTypeIcon.fileData.get, iconId, undefined)
  iconFiles.set(iconId, file)
  return file
}
