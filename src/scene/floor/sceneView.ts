/**
 * What the pictures of floors as scenes have in common, however a floor is built. Each floor gets a scene of its own; all
 * of them are drawn with one graphics context, since browsers allow a page only a few.
 */
import { type Box3, Vector3 } from 'three'
import { removeElement } from '../../components/elements.ts'
import { type Deferred, deferred } from '../../core/deferred.ts'
import { raise } from '../../core/events.ts'
import type { OnTap, SelectableKind } from '../../floorplan/floorView.ts'
import { clientSizeOf } from '../core/cameraState.ts'
import type { Lens } from '../core/cameras.ts'
import { disposeRenderer, newRenderer, onContextLost } from '../core/renderer.ts'
import { margin, spaceAround } from './spaceAround.ts'

/** Through a wider angle, the walls of a floor would lean outwards and hide its rooms. So a long one is seen from far away. */
export const lens: Lens = { angle: 30, far: 10_000 }

export abstract class SceneView {
  protected readonly container: HTMLElement
  protected readonly onTap: OnTap
  protected readonly renderer = newRenderer()
  readonly #ending = new AbortController()
  protected scene: HTMLElement | null = null
  /** Ends when the floor stands, or can't, or is left. */
  protected building: Deferred<void, unknown> | undefined
  protected mode: '2d' | '3d' = '2d'
  /** What stays in sight until the user moves the view: the whole floor, also when the phone is turned, or one thing. */
  protected inSight: 'floor' | { kind: SelectableKind; id: number } | null = 'floor'

  constructor(container: HTMLElement, onTap: OnTap) {
    this.container = container
    this.onTap = onTap
    onContextLost(this.renderer, () => raise(container, 'pictureLost'), this.#ending.signal)
  }

  /** The scene is drawn as large as the container is now. */
  protected abstract updateSize(): void

  /** Has the camera see the box, from the side with so many pixels free below it. A plan is always there at once. */
  protected abstract lookAt(box: Box3, margin: number, below: number, isCalm: boolean): void

  /** Around what is drawn of the floor, once it stands. */
  protected abstract floorBox(): Box3 | null | undefined

  protected begin(): Deferred<void, unknown> {
    this.leave()
    this.building = deferred()
    return this.building
  }

  protected take(scene: HTMLElement): void {
    this.scene = scene
    const letGo = () => {
      this.inSight = null
    }
    scene.addEventListener('pointermove', ({ buttons }) => buttons && letGo())
    scene.addEventListener('wheel', letGo, { passive: true })
  }

  resize(): void {
    this.updateSize()
    if (this.inSight === 'floor') this.#fit(false)
  }

  fitBest(): void {
    this.#fit(true)
  }

  /** The whole floor, clear of the buttons that lie over the picture. */
  #fit(isCalm: boolean): void {
    const box = this.floorBox()
    if (!box) return
    const below = this.#buttonsHeight()
    if (this.mode === '2d') {
      const space = spaceAround(box.getSize(new Vector3()), clientSizeOf(this.container), below)
      box.min.y -= space.below
      box.max.y += space.above
    }
    this.lookAt(box, margin, below, isCalm)
    this.inSight = 'floor'
  }

  /** From the view's lower edge. It grows with the text size. */
  #buttonsHeight(): number {
    const buttons = this.container.querySelector('.actionButtons')
    return buttons ? this.container.getBoundingClientRect().bottom - buttons.getBoundingClientRect().top : 0
  }

  destroy(): void {
    this.leave()
    this.#ending.abort()
    disposeRenderer(this.renderer)
  }

  /** Who waits for the floor is told last, and may tell at once what is selected. */
  protected leave(): void {
    removeElement(this.scene)
    this.scene = null
    // Should the next floor fail, this one must not be taken for it.
    this.renderer.clear()
    this.mode = '2d'
    const left = this.building
    this.building = undefined
    left?.succeed()
  }
}
