/**
 * Positions the labels of a block scene. In 3D, labels are close to the floor. In 2D, labels are above the walls,
 * because the walls would cover them.
 */

import type { Mesh, Object3D } from 'three'
import { cameraType } from '../core/cameras.ts'
import { disposeLabel } from '../helpers/labels.ts'
import { type BlockView, type Label, redrawAll } from './state.ts'

/**
 * Turns a mesh into a label with heights for 2D and 3D. They are slightly random, so that overlapping labels don't
 * flicker.
 */
export function createLabel(mesh: Mesh, floorHeight: number): Label {
  const zPos3d = 0.25 + Math.random() * 0.25
  return Object.assign(mesh, { zPos3d, zPos2d: floorHeight + zPos3d })
}

export function addLabel(view: BlockView, parent: Object3D, label: Label, x: number, y: number): void {
  label.position.set(x, y, 0)
  updateLabelHeight(view, label)
  parent.add(label)
}

function updateLabelHeight(view: BlockView, label: Label): void {
  label.position.z = view.cameraType === cameraType.CT2D ? label.zPos2d : label.zPos3d
}

/** Moves all labels and markers to their heights for the current camera type. */
export function updateLabelHeights(view: BlockView): void {
  for (const label of view.workspaceLabels.values()) updateLabelHeight(view, label)
  for (const label of view.componentLabels.values()) updateLabelHeight(view, label)
  for (const { markerObjects } of view.floors) {
    for (const marker of markerObjects) updateLabelHeight(view, marker)
  }
  redrawAll(view)
}

export function disposeLabels(labels: Map<number, Label>): void {
  for (const label of labels.values()) disposeLabel(label)
  labels.clear()
}
