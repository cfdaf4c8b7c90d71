/** Icons that stand over components, and the rings by which they are hit. */
import type { Mesh } from 'three'
import { dataSources } from '../../catalogue/dataSources.ts'
import { callServer } from '../../catalogue/serverCalls.ts'
import type { Result } from '../../core/deferred.ts'
import type { Id } from '../../core/ids.ts'
import { imageDataUrl } from '../../core/imageDataUrl.ts'
import { trackLoads } from '../../core/trackLoads.ts'
import { disposeLabel, makeComponentIcon, makeComponentIconHitBox } from '../helpers/labels.ts'
import type { ComponentInfo } from './hostData.ts'
import { type BlockFloor, type BlockState, type BlockView, redrawAll } from './state.ts'

/** Over the floor, unless the walls are as high: seen from above, they would cut into the icons. */
const iconHeight = ({ height }: BlockFloor) => Math.max(4, height + 0.1)
const ringHeight = -0.5

/** Calls back once, when all of them stand. */
export function createComponentIcons(
  state: BlockState,
  typeIds: readonly Id[] | null | undefined,
  typeGroupNames: readonly string[] | null | undefined,
  componentIds: readonly Id[] | null | undefined,
  color: string,
  onComplete?: () => void,
): void {
  const { view } = state
  if (!view) return
  const [types, chosen] = [typeIds, componentIds].map(ids => ids && new Set(ids.map(String)))
  const matches = ({ id, typeId, typeGroupName }: ComponentInfo) =>
    Boolean(types?.has(String(typeId)) || typeGroupNames?.includes(typeGroupName)) &&
    (!chosen || chosen.has(String(id)))
  const places = view.floors
    .filter(({ isLoaded }) => isLoaded)
    .flatMap(floor => floor.components.filter(matches).map(info => ({ floor, info })))
  let missing = places.length
  if (missing === 0) onComplete?.()
  for (const { floor, info } of places) {
    bringIcon(state, view, floor, info, color, () => {
      missing--
      if (missing === 0) onComplete?.()
    })
  }
}

/** Calls back for each icon that has the new colour. */
export function setComponentColor(
  state: BlockState,
  ids: Id | readonly Id[],
  color: string,
  onSingleComplete?: () => void,
): void {
  const { view } = state
  for (const id of [ids].flat()) {
    const floor = view?.floors.find(({ group }) => group === view.icons.get(id)?.parent)
    const info = floor?.infos.get(id)
    if (!view || !floor || !info) continue
    bringIcon(state, view, floor, info, color, () => onSingleComplete?.())
  }
}

/** A component has one icon: the one that was asked for last, however late the others come. */
function bringIcon(
  state: BlockState,
  view: BlockView,
  floor: BlockFloor,
  info: ComponentInfo,
  color: string,
  onComplete: () => void,
): void {
  const loads = view.iconLoads.get(info.id) ?? trackLoads()
  view.iconLoads.set(info.id, loads)
  const isNewest = loads.start()
  makeIcon(state, info, color, icon => {
    if (isNewest()) putIcon(view, floor, info, icon)
    onComplete()
  })
}

function putIcon(view: BlockView, floor: BlockFloor, { id, x, y }: ComponentInfo, icon: Mesh): void {
  const former = view.icons.get(id)
  if (former) disposeLabel(former)
  else {
    makeComponentIconHitBox(id, '', ring => {
      ring.position.set(x, y, ringHeight)
      floor.group.add(ring)
      view.iconRings.push(ring)
    })
  }
  icon.position.set(x, y, iconHeight(floor))
  floor.group.add(icon)
  view.icons.set(id, icon)
  redrawAll(view)
}

function makeIcon(state: BlockState, info: ComponentInfo, color: string, onComplete: (icon: Mesh) => void): void {
  const { settings, life, view } = state
  const make = (picture?: string) =>
    makeComponentIcon(info.id, color, picture, icon => {
      if (!life.aborted) onComplete(icon)
    })
  if (!settings.fnGetComponentTypeIconData) {
    make()
    return
  }
  settings.fnGetComponentTypeIconData(info.typeId, data => {
    if (!data?.id || !view) return make()
    pictureOf(view, data.id).done(
      file => make(file && imageDataUrl(file)),
      () => make(),
    )
  })
}

/** Components of one type share it. */
function pictureOf({ pictures }: BlockView, iconId: number): Result<string | undefined> {
  const picture = pictures.get(iconId) ?? callServer(dataSources.componentTypeIcon.fileData.get, iconId, undefined)
  pictures.set(iconId, picture)
  return picture
}
