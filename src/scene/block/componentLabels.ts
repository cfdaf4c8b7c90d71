/** Shows labels with the attribute ids of components. */

import type { Id } from '../../core/ids.ts'
import { toList } from '../../core/toList.ts'
import { disposeTexturedMesh, makeComponentTextPlane } from '../helpers/labels.ts'
import { findVisibleComponent } from './components.ts'
import { addAtHeightForCurrentCamera, createLabel } from './labels.ts'
import { type BlockView, findVisibleFloor, redrawAll } from './state.ts'

/** Adds labels to components, and replaces the labels that they already have. */
export function addComponentLabels(view: BlockView, ids: Id | readonly Id[]): void {
  for (const id of toList(ids)) {
    const component = findVisibleComponent(view, id)
    // Components that are hidden, or whose floor is, are skipped before disposal, so a label they
    // already have stays.
    if (!component) continue
    const { floor, location } = component
    const previousLabel = view.componentLabels.get(id)
    // The map entry is overwritten below, so the old label must be released while it can still be
    // found.
    if (previousLabel) disposeTexturedMesh(previousLabel)
    const text = floor.componentsById.get(id)?.componentAttributeId ?? ''
    const label = createLabel(makeComponentTextPlane([text]), location.centre, floor.height)
    addAtHeightForCurrentCamera(view, floor.group, label)
    view.componentLabels.set(id, label)
  }
  redrawAll(view)
}

/**
 * Labels don't store their floor, so they are matched by their parent group. Does nothing if the
 * floor isn't visible.
 */
export function removeComponentLabels(view: BlockView, floorId: Id): void {
  const floor = findVisibleFloor(view, floorId)
  if (!floor) return
  for (const [id, label] of view.componentLabels) {
    if (label.parent !== floor.group) continue
    disposeTexturedMesh(label)
    // Deleting the current entry while looping over a `Map` doesn't make the loop skip later ones.
    view.componentLabels.delete(id)
  }
  redrawAll(view)
}
