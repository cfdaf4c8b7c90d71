/**
 * The base class of the pictures that show a floor as a 3D scene. Each floor gets a new scene, but all scenes share one
 * renderer: browsers only allow a few WebGL contexts per page.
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
 * The field of view is small: with a larger one, the walls would lean outwards and hide the rooms. The camera is
 * therefore far away from large floors.
 */
export const lens: Lens = { angle: 30, far: 10_000 }

export abstract class BaseFloorScene {
  protected readonly container: HTMLElement
  protected readonly onTap: OnTap
  protected readonly renderer = newRenderer()
  readonly #lifetime = new AbortController()
  /** The element of the scene that shows the current floor. */
  protected scene: HTMLElement | null = null
  /** Settles when the current floor is visible, can't be shown, or is replaced by another one. */
  protected loading: Deferred<void, unknown> | undefined
  protected mode: '2d' | '3d' = '2d'
  /** What the camera was pointed at last. Null after the user has moved the camera. */
  protected cameraTarget: 'floor' | { kind: SelectableKind; id: number } | null = 'floor'

  constructor(container: HTMLElement, onTap: OnTap) {
    this.container = container
    this.onTap = onTap
    onContextLost(this.renderer, () => raise(container, 'pictureLost'), this.#lifetime.signal)
  }

  /** Adapts the scene to the size of the container. */
  protected abstract resizeScene(): void

  /**
   * Points the camera at the box. In 3D, `bottomPixels` stay free at the bottom of the view, and the movement can be
   * animated.
   */
  protected abstract showBox(box: Box3, margin: number, bottomPixels: number, isAnimated: boolean): void

  /** Returns nothing while the floor isn't loaded. */
  protected abstract getFloorBox(): Box3 | null | undefined

  /** Removes the current floor. The caller settles the returned `Deferred` when the next one is loaded. */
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
    scene.addEventListener('pointermove', ({ buttons }) => buttons && onCameraMoved())
    scene.addEventListener('wheel', onCameraMoved, { passive: true })
  }

  /**
   * Call this when the container has another size. The whole floor stays visible if the user hasn't moved the camera.
   */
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
      const { below, above } = calculateFloorPadding(
        box.getSize(new Vector3()),
        clientSizeOf(this.container),
        buttonsHeight,
      )
      box.min.y -= below
      box.max.y += above
    }
    this.showBox(box, fitMargin, buttonsHeight, isAnimated)
    this.cameraTarget = 'floor'
  }

  /** Returns how many pixels at the bottom of the container are covered by buttons. This depends on the text size. */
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
    // If the next floor can't be shown, the canvas must not show this one.
    this.renderer.clear()
    this.mode = '2d'
    // Settle the result last, because its callbacks can call this view again.
    const { loading } = this
    this.loading = undefined
    loading?.succeed()
  }
}
