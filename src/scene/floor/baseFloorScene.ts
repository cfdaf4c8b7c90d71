/**
 * The base class of the views that show a floor as a 3D scene. Each floor gets a new scene, but all scenes share one
 * renderer, because browsers allow only a few WebGL contexts per page.
 */

import { type Box3, Vector3 } from 'three'
import { removeElement } from '../../components/elements.ts'
import { type Deferred, deferred } from '../../core/deferred.ts'
import { raise } from '../../core/events.ts'
import type { OnTap, SelectableKind } from '../../floorplan/floorView.ts'
import { clientSizeOf } from '../core/cameraState.ts'
import type { Lens } from '../core/cameras.ts'
import { disposeRenderer, newRenderer, onContextLost } from '../core/renderer.ts'
import { calculateFloorPadding, fitMargin } from './floorPadding.ts'

/**
 * The lens of the camera. With a larger angle of view, the walls would lean outwards and hide the rooms. Because of
 * the small angle, the camera is far away from large floors, so the far plane must be far away, too.
 */
export const lens: Lens = { angle: 30, far: 10_000 }

export abstract class BaseFloorScene {
  protected readonly container: HTMLElement
  protected readonly onTap: OnTap
  protected readonly renderer = newRenderer()
  readonly #lifetime = new AbortController()
  /** The element of the scene that shows the current floor. */
  protected scene: HTMLElement | null = null
  /** Settles when the current floor is visible, can't be shown, or is replaced by another floor. */
  protected loading: Deferred<void, unknown> | undefined
  protected mode: '2d' | '3d' = '2d'
  /** The object that the camera was last pointed at. Null after the user has moved the camera. */
  protected cameraTarget: 'floor' | { kind: SelectableKind; id: number } | null = 'floor'

  constructor(container: HTMLElement, onTap: OnTap) {
    this.container = container
    this.onTap = onTap
    onContextLost(this.renderer, () => raise(container, 'pictureLost'), this.#lifetime.signal)
  }

  /** Adapts the scene to the size of the container. */
  protected abstract resizeScene(): void

  /**
   * Moves the camera so that the box fills the view. In 3D, `freePixelsAtBottom` are kept free at the bottom of the
   * view, and the movement can be animated. In 2D, `freePixelsAtBottom` and `isAnimated` have no effect.
   */
  protected abstract showBox(box: Box3, margin: number, freePixelsAtBottom: number, isAnimated: boolean): void

  /** Returns the bounding box of the current floor, or null or undefined if the floor isn't loaded. */
  protected abstract getFloorBox(): Box3 | null | undefined

  /**
   * Removes the current floor. The caller settles the returned `Deferred` when the next floor is visible or has failed.
   */
  protected startLoading(): Deferred<void, unknown> {
    this.closeScene()
    this.loading = deferred()
    return this.loading
  }

  protected setScene(scene: HTMLElement): void {
    this.scene = scene
    const onCameraMoved = () => {
      this.cameraTarget = null
    }
    scene.addEventListener('pointermove', ({ buttons }) => {
      const isDragging = buttons !== 0
      if (isDragging) onCameraMoved()
    })
    scene.addEventListener('wheel', onCameraMoved, { passive: true })
  }

  /** Adapts the scene to a new size of the container. If the whole floor was visible, it stays visible. */
  resize(): void {
    this.resizeScene()
    if (this.cameraTarget === 'floor') this.#showWholeFloor(false)
  }

  fitBest(): void {
    this.#showWholeFloor(true)
  }

  #showWholeFloor(isAnimated: boolean): void {
    const box = this.getFloorBox()
    if (!box) return
    const buttonsHeight = this.#measureButtons()
    if (this.mode === '2d') {
      const { x: width, y: height } = box.getSize(new Vector3())
      const { below, above } = calculateFloorPadding({ width, height }, clientSizeOf(this.container), buttonsHeight)
      box.min.y -= below
      box.max.y += above
    }
    this.showBox(box, fitMargin, buttonsHeight, isAnimated)
    this.cameraTarget = 'floor'
  }

  /** Returns the height in pixels of the area at the bottom of the container that the buttons cover. */
  #measureButtons(): number {
    const buttons = this.container.querySelector('.actionButtons')
    return buttons ? this.container.getBoundingClientRect().bottom - buttons.getBoundingClientRect().top : 0
  }

  destroy(): void {
    this.closeScene()
    this.#lifetime.abort()
    disposeRenderer(this.renderer)
  }

  protected closeScene(): void {
    removeElement(this.scene)
    this.scene = null
    // If the next floor can't be shown, the canvas must not show the closed one.
    this.renderer.clear()
    this.mode = '2d'
    // The result settles last, because its callbacks can call functions of this view.
    const { loading } = this
    this.loading = undefined
    loading?.succeed()
  }
}
