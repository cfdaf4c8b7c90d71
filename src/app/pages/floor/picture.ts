/**
 * The picture on the floor page: one floor view, which shows one floor after another. The view's code is larger than
 * the whole start page, so it is only loaded when the user opens the first floor.
 */
import { newIcon } from '../../../components/icons.ts'
import { chainResult, failedResult, type Result, successfulResult } from '../../../core/deferred.ts'
import { loadModule } from '../../../core/loadModule.ts'
import { type LoadTracker, trackLoads } from '../../../core/trackLoads.ts'
import { selectionType } from '../../../floorplan/floorButtons.ts'
import type { Fill, FloorSource, FloorView, FloorViewFactory, SelectableKind } from '../../../floorplan/floorView.ts'
import { type GenerationProfile, profile } from '../../generations.ts'
import type { Selectable } from './list.ts'
import { allKinds, kindsOfType, type Selection } from './selection.ts'

const viewModules: Record<NonNullable<GenerationProfile['floorView']>, () => Promise<FloorViewFactory>> = {
  blocks: async () => (await import('../../../scene/floor/blockFloorScene.ts')).newBlockFloorScene,
  scene: async () => (await import('../../../scene/floor/floorScene.ts')).newFloorScene,
}

/** Loads the function that creates the generation's floor view. */
export const loadFloorView = (): Result<FloorViewFactory> => loadModule(viewModules[profile.floorView ?? 'scene'])

type Mode = '2d' | '3d'

const byId = (id: string) => document.getElementById(id)!
const modeButton = (mode: Mode) => byId(`switchTo${mode.toUpperCase()}Button`)
const fitBestButton = () => byId('actionButtonContainer').querySelector<HTMLElement>('[data-name="bestFit"]')!

export class Picture {
  readonly #selection: Selection
  readonly #loadView: typeof loadFloorView
  readonly #loads: LoadTracker
  readonly #fills = new Map<number, Fill>()
  #loadingCode: Result<FloorViewFactory> | undefined
  #view: FloorView | undefined

  constructor(selection: Selection, loadView: typeof loadFloorView, signal: AbortSignal) {
    this.#selection = selection
    this.#loadView = loadView
    this.#loads = trackLoads(signal)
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

  /** Loads the view's code, or returns the result of the earlier call. After a failure, the next call tries again. */
  loadCode(): Result<FloorViewFactory> {
    if (this.#loadingCode) return this.#loadingCode
    const loading = this.#loadView()
    this.#loadingCode = loading
    return loading.fail(() => {
      this.#loadingCode = undefined
    })
  }

  /** Shows a floor. The result settles when the view is complete, or when it has failed. */
  show(floor: FloorSource): Result<unknown> {
    const isCurrent = this.#loads.start()
    showModeButton(undefined)
    return chainResult(this.loadCode(), newFloorView => {
      if (!isCurrent()) return successfulResult(undefined)
      try {
        this.#view ??= this.#createView(newFloorView)
      } catch (error) {
        // Some browsers don't support WebGL. The list can be used without the picture.
        console.error(error)
        return failedResult(error)
      }
      return this.#showInView(this.#view, floor, isCurrent)
    })
  }

  #showInView(view: FloorView, floor: FloorSource, isCurrent: () => boolean): Result<unknown> {
    return view.show(floor).done(
      () => {
        if (!isCurrent()) return
        if (view.setMode) showModeButton('3d')
        this.#updateView()
      },
      () => {
        if (isCurrent()) this.#updateView()
      },
    )
  }

  /** Removes the view. The next floor is shown in a new one. */
  destroyView(): void {
    this.#view?.destroy()
    this.#view = undefined
    showModeButton(undefined)
  }

  showNames(floor: FloorSource): Result<unknown> {
    return this.#view?.showNames?.(floor) ?? successfulResult(undefined)
  }

  #createView(newFloorView: FloorViewFactory): FloorView {
    const view = newFloorView(byId('floorGraphicsOutput'), (kind, id) => {
      if (kindsOfType(selectionType()).includes(kind)) this.#selection.toggle(kind, id)
    })
    fitBestButton().hidden = !view.fitBest
    return view
  }

  /** Passes the selection and the colours to the view, which ignores all changes while it is loading a floor. */
  #updateView(): void {
    this.updateSelectableKinds()
    for (const kind of allKinds()) this.showSelection(kind)
    for (const [id, fill] of this.#fills) this.#view?.setFill(id, fill)
    this.zoomToSelected()
  }

  /** Passes the kinds to the view that taps select at the moment. */
  updateSelectableKinds(): void {
    this.#view?.setSelectableKinds?.(kindsOfType(selectionType()))
  }

  showSelection(kind: SelectableKind, withoutScriptEvents?: boolean): void {
    // A copy, because the view may keep it.
    const selectedIds = new Set(this.#selection.idsOf(kind))
    this.#view?.showSelection(kind, selectedIds, withoutScriptEvents)
  }

  /** Returns the components that scripts haven't hidden, if the view supports that. */
  getVisibleComponentIds(): readonly number[] | null | undefined {
    return this.#view?.getVisibleComponentIds?.()
  }

  /**
   * Zooms to the selected thing. If several are selected, zooms to the one that the user has just tapped in the list,
   * or not at all.
   */
  zoomToSelected(tapped?: Selectable): void {
    const selected = allKinds().flatMap(kind => [...this.#selection.idsOf(kind)].map(id => ({ kind, id })))
    const isTapped = ({ kind, id }: Pick<Selectable, 'kind' | 'id'>) => kind === tapped?.kind && id === tapped.id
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

/** Shows the button that switches to this mode, and hides the other one. Without a mode, hides both. */
function showModeButton(shownMode: Mode | undefined): void {
  modeButton('2d').hidden = shownMode !== '2d'
  modeButton('3d').hidden = shownMode !== '3d'
}
