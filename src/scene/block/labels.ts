/**
 * Positions the labels of a block scene. In 3D, labels are close to the floor. In 2D, labels are above the walls,
 * because the walls would cover them.
 */

import type { Mesh, Object3D, Vector2Like } from 'three'
import { cameraType } from '../core/cameras.ts'
import { disposeTexturedMesh } from '../helpers/labels.ts'
import { type BlockView, type MeshWithHeights, redrawAll } from './state.ts'

/** Places a label on its floor. Its heights are slightly random, so that overlapping labels don't flicker. */
export function createLabel(mesh: Mesh, { x, y }: Vector2Like, floorHeight: number): MeshWithHeights {
  mesh.position.set(x, y, 0)
  const heightIn3D = 0.25 + Math.random() * 0.25
  return setHeightPerCamera(mesh, { in2D: floorHeight + heightIn3D, in3D: heightIn3D })
}

/** Sets the heights of a label or marker above the floor, in metres. `addAtHeightForCurrentCamera` uses one of them. */
export function setHeightPerCamera<AnyMesh extends Mesh>(
  mesh: AnyMesh,
  { in2D, in3D }: { in2D: number; in3D: number },
) {
  return Object.assign(mesh, { zPos2d: in2D, zPos3d: in3D })
}

export function addAtHeightForCurrentCamera(view: BlockView, parent: Object3D, mesh: MeshWithHeights): void {
  updateHeight(view, mesh)
  parent.add(mesh)
}

function updateHeight(view: BlockView, mesh: MeshWithHeights): void {
  mesh.position.z = view.cameraType === cameraType.CT2D ? mesh.zPos2d : mesh.zPos3d
}

/** Moves the labels and the selection markers to their heights for the current camera type. */
export function updateLabelHeights(view: BlockView): void {
  for (const label of view.workspaceLabels.values()) updateHeight(view, label)
  for (const label of view.componentLabels.values()) updateHeight(view, label)
  for (const { markerObjects } of view.floors) {
    for (const marker of markerObjects) updateHeight(view, marker)
  }
  redrawAll(view)
}

export function disposeLabels(labels: Map<number, MeshWithHeights>): void {
  for (const label of labels.values()) disposeTexturedMesh(label)
  labels.clear()
}
