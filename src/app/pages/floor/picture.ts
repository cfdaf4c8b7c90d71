/**
 * The picture on the floor page. A single floor view shows one floor after another. The code of the view is larger than
 * the rest of the app, so it is only loaded when the user opens the first floor.
 */
import { newIcon } from '../../../components/icons.ts'
import { chainResult, failedResult, type Result, successfulResult } from '../../../core/deferred.ts'
import { loadModule } from '../../../core/loadModule.ts'
import { type Load, type LoadTracker, trackLoads } from '../../../core/trackLoads.ts'
import { selectionType } from '../../../floorplan/floorButtons.ts'
import type { Fill, FloorSource, FloorView, FloorViewFactory, SelectableKind } from '../../../floorplan/floorView.ts'
import { type GenerationProfile, profile } from '../../generations.ts'
import { allKinds, kindsOfType, type SelectableId, type Selection } from './selection.ts'

const viewModules: Record<NonNullable<GenerationProfile['floorView']>, () => Promise<FloorViewFactory>> = {
  blocks: async () => (await import('../../../scene/floor/blockFloorScene.ts')).newBlockFloorScene,
  scene: async () => (await import('../../../scene/floor/floorScene.ts')).newFloorScene,
}

/** Loads the floor view of this version of the app. The result is the function that creates the view. */
export const loadFloorViewFactory = (): Result<FloorViewFactory> =>
  loadModule(viewModules[profile.floorView ?? 'scene'])

type Mode = '2d' | '3d'

const byId = (id: string) => document.getElementById(id)!
const modeButton = (mode: Mode) => byId(`switchTo${mode.toUpperCase()}Button`)
const fitBestButton = () => byId('actionButtonContainer').querySelector<HTMLElement>('[data-name="bestFit"]')!

export class Picture {
  readonly #selection: Selection
  readonly #loadFactory: typeof loadFloorViewFactory
  readonly #floorLoads: LoadTracker
  /** The colours of the workspaces, by the workspaces' ids. */
  readonly #fills = new Map<number, Fill>()
  #loadingFactory: Result<FloorViewFactory> | undefined
  #view: FloorView | undefined

  constructor(selection: Selection, loadFactory: typeof loadFloorViewFactory, signal: AbortSignal) {
    this.#selection = selection
    this.#loadFactory = loadFactory
    this.#floorLoads = trackLoads(signal)
    this.#setUpModeButton('2d')
    this.#setUpModeButton('3d')
    fitBestButton().hidden = true
    const observer = new ResizeObserver(() => this.#view?.resize())
    observer.observe(byId('floorGraphicsOutput'))
    signal.addEventListener('abort', () => {
      observer.disconnect()
      this.#view?.destroy()
    })
  }

  #setUpModeButton(mode: Mode): void {
    const button = modeButton(mode)
    button.append(newIcon(`camera_${mode}`))
    button.addEventListener('click', () => {
      this.#view?.setMode?.(mode)
      showModeButton(mode === '2d' ? '3d' : '2d')
    })
  }

  /** Starts to load the view's code before the user opens the tab with the picture. */
  preloadCode(): void {
    this.#loadViewFactory()
  }

  /** Loads the function that creates the view. The result is cached, unless loading has failed. */
  #loadViewFactory(): Result<FloorViewFactory> {
    if (this.#loadingFactory) return this.#loadingFactory
    this.#loadingFactory = this.#loadFactory()
    return this.#loadingFactory.fail(() => {
      this.#loadingFactory = undefined
    })
  }

  /** Loads and shows a floor. The result fails if the picture can't be shown. */
  show(floor: FloorSource): Result<unknown> {
    const floorLoad = this.#floorLoads.start()
    showModeButton(undefined)
    return chainResult(this.#loadViewFactory(), viewFactory => {
      if (floorLoad.isOutdated) return successfulResult(undefined)
      try {
        this.#view ??= this.#createView(viewFactory)
      } catch (error) {
        // Some browsers don't support WebGL. The user can still use the list.
        console.error(error)
        return failedResult(error)
      }
      return this.#showInView(this.#view, floor, floorLoad)
    })
  }

  #showInView(view: FloorView, floor: FloorSource, floorLoad: Load): Result<unknown> {
    const onShown = () => {
      if (floorLoad.isOutdated) return
      if (view.setMode) showModeButton('3d')
      this.#updateView()
    }
    const onFailure = () => {
      if (!floorLoad.isOutdated) this.#updateView()
    }
    return view.show(floor).done(onShown, onFailure)
  }

  /** Removes the view. The next call of `show` creates a new one. */
  destroyView(): void {
    this.#view?.destroy()
    this.#view = undefined
    showModeButton(undefined)
  }

  showNames(floor: FloorSource): Result<unknown> {
    return this.#view?.showNames?.(floor) ?? successfulResult(undefined)
  }

  #createView(viewFactory: FloorViewFactory): FloorView {
    const onTap = (kind: SelectableKind, id: number) => {
      const isSelectable = kindsOfType(selectionType()).includes(kind)
      if (isSelectable) this.#selection.toggle(kind, id)
    }
    const view = viewFactory(byId('floorGraphicsOutput'), onTap)
    fitBestButton().hidden = !view.fitBest
    return view
  }

  /** Passes the selection and the colours to the view again, because the view ignores changes while a floor loads. */
  #updateView(): void {
    this.updateSelectableKinds()
    for (const kind of allKinds()) this.showSelection(kind)
    for (const [id, fill] of this.#fills) this.#view?.setFill(id, fill)
    this.zoomToSelected()
  }

  /** Tells the view which kinds of things the user can select at the moment. */
  updateSelectableKinds(): void {
    this.#view?.setSelectableKinds?.(kindsOfType(selectionType()))
  }

  showSelection(kind: SelectableKind, notifiesScripts = true): void {
    // The view gets a copy, because it may store the set.
    const selectedIds = new Set(this.#selection.idsOf(kind))
    this.#view?.showSelection(kind, selectedIds, notifiesScripts)
  }

  /** Returns the ids of the components that scripts haven't hidden, or no list if the view doesn't support this. */
  getVisibleComponentIds(): readonly number[] | null | undefined {
    return this.#view?.getVisibleComponentIds?.()
  }

  /**
   * Zooms to the selected room, component, door or window. If several are selected, only zooms to the one that the user
   * has just tapped in the list.
   */
  zoomToSelected(tapped?: SelectableId): void {
    const selected = this.#selection.getAll()
    const isTapped = ({ kind, id }: SelectableId) => kind === tapped?.kind && id === tapped.id
    const target = selected.length === 1 ? selected[0] : selected.find(isTapped)
    if (target) this.#view?.zoomTo?.(target.kind, target.id)
  }

  fitBest(): void {
    this.#view?.fitBest?.()
  }

  /** Sets a workspace's colour. Without a fill, the workspace gets its original colour again. */
  setFill(workspaceId: number, fill?: Fill | null): void {
    if (fill) this.#fills.set(workspaceId, fill)
    else this.#fills.delete(workspaceId)
    this.#view?.setFill(workspaceId, fill || null)
  }

  resetFills(): void {
    this.#fills.clear()
    this.#view?.resetFills()
  }
}

/** Shows the button that switches to this mode, and hides the button for the other mode. Without a mode, hides both. */
function showModeButton(shownMode: Mode | undefined): void {
  modeButton('2d').hidden = shownMode !== '2d'
  modeButton('3d').hidden = shownMode !== '3d'
}
