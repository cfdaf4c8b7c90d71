/**
 * Batches are groups of objects that the draw list renders with one draw call each. This file has what both kinds of
 * batches share.
 */

import type { BufferGeometry, LineSegments, Material, Mesh, Object3D } from 'three'

export type Drawable = Mesh<BufferGeometry, Material> | LineSegments<BufferGeometry, Material>

export interface Batch {
  /** The object that is rendered instead of the drawables in this batch. */
  readonly object: Object3D
  /** Changes the batch to show these drawables. Returns false if they need a new batch. */
  update(drawables: readonly Drawable[]): boolean
  /** Prepares the batch for the next frame. `pixelsPerMetre` is the current scale of the view. */
  beforeRender(pixelsPerMetre: number): void
  dispose(): void
}

export const isDrawable = (object: Object3D): object is Drawable =>
  (object as Mesh).isMesh === true || (object as LineSegments).isLineSegments === true

/** Returns the same key for drawables that three.js renders in the same way, apart from their geometry. */
export const renderKeyOf = ({ type, material, layers, renderOrder }: Drawable) =>
  `${type} ${material.id} ${layers.mask} ${renderOrder}`
