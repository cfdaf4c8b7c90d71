/**
 * The picture on the floor page: one view, which shows one floor after another. Its code comes with the first floor, since
 * a scene weighs more than the whole start page.
 */
import { newIcon } from '../../../components/icons.ts'
import { chainResult, failedResult, type Result, successfulResult } from '../../../core/deferred.ts'
import { loadModule } from '../../../core/loadModule.ts'
import { type LoadTracker, trackLoads } from '../../../core/trackLoads.ts'
import { selectionType } from '../../../floorplan/floorButtons.ts'
import type { Fill, FloorSource, FloorView, NewFloorView, SelectableKind } from '../../../floorplan/floorView.ts'
import { type GenerationProfile, profile } from '../../generations.ts'
import type { Selectable } from './list.ts'
import { kinds, kindsOfType, type Selection } from './selection.ts'

const floorViews: Record<NonNullable<GenerationProfile['floorView']>, () => Promise<NewFloorView>> = {
  blocks: async () => (await import('../../../scene/floor/blockFloorScene.ts')).newBlockFloorScene,
  scene: async () => (await import('../../../scene/floor/floorScene.ts')).newFloorScene,
}

export const fetchFloorView = (): Result<NewFloorView> => loadModule(floorViews[profile.floorView ?? 'scene'])

const byId = (id: string) => document.getElementById(id)!
const fitBestButton = () => byId('actionButtonContainer').querySelector<HTMLElement>('[data-name="bestFit"]')!

export class Picture {
  readonly #selection: Selection
  readonly #fetchView: typeof fetchFloorView
  readonly #shows: LoadTracker
  readonly #fills = new Map<number, Fill>()
  #code: Result<NewFloorView> | undefined
  #view: FloorView | undefined

  constructor(selection: Selection, fetchView: typeof fetchFloorView, life: AbortSignal) {
    this.#selection = selection
    this.#fetchView = fetchView
    this.#shows = trackLoads(life)
    for (const mode of ['2d', '3d'] as const) {
      const button = byId(`switchTo${mode.toUpperCase()}Button`)
      button.append(newIcon(`camera_${mode}`))
      button.addEventListener('click', () => {
        this.#view?.setMode?.(mode)
        offerMode(mode === '2d' ? '3d' : '2d')
      })
    }
    fitBestButton().hidden = true
    const observer = new ResizeObserver(() => this.#view?.resize())
    observer.observe(byId('floorGraphicsOutput'))
    life.addEventListener('abort', () => {
      observer.disconnect()
      this.#view?.destroy()
    })
  }

  /** Fetches the view's code, so that it is there when the user turns to the picture. */
  fetch(): Result<NewFloorView> {
    if (this.#code) return this.#code
    const code = this.#fetchView()
    this.#code = code
    return code.fail(() => {
      this.#code = undefined
    })
  }

  show(floor: FloorSource): Result<unknown> {
    const isNewest = this.#shows.start()
    offerMode()
    return chainResult(this.fetch(), newView => {
      if (!isNewest()) return successfulResult(undefined)
      try {
        this.#view ??= this.#newView(newView)
      } catch (failure) {
        // Some browsers refuse to draw in three dimensions. The list is of use without the picture.
        console.error(failure)
        return failedResult(failure)
      }
      const { setMode } = this.#view
      const complete = (otherMode?: '2d' | '3d') => {
        if (!isNewest()) return
        offerMode(otherMode)
        this.#repeat()
      }
      return this.#view.show(floor).done(
        () => complete(setMode && '3d'),
        () => complete(),
      )
    })
  }

  /** The next floor has a view of its own. */
  drop(): void {
    this.#view?.destroy()
    this.#view = undefined
    offerMode()
  }

  writeNames(floor: FloorSource): Result<unknown> {
    return this.#view?.writeNames?.(floor) ?? successfulResult(undefined)
  }

  #newView(newView: NewFloorView): FloorView {
    const view = newView(byId('floorGraphicsOutput'), (kind, id) => {
      if (kindsOfType[selectionType()].includes(kind)) this.#selection.toggle(kind, id)
    })
    fitBestButton().hidden = !view.fitBest
    return view
  }

  /** Tells again what the view may have missed while it was building. */
  #repeat(): void {
    this.setSelectable()
    for (const kind of kinds) this.showSelection(kind)
    for (const [id, fill] of this.#fills) this.#view?.setFill(id, fill)
    this.zoomToChosen()
  }

  /** Tells the view what taps select now. */
  setSelectable(): void {
    this.#view?.setSelectable?.(kindsOfType[selectionType()])
  }

  /** The view gets a list of its own, which it may keep. */
  showSelection(kind: SelectableKind, isQuiet?: boolean): void {
    this.#view?.showSelection(kind, new Set(this.#selection.idsOf(kind)), isQuiet)
  }

  getVisibleComponentIds(): readonly number[] | null | undefined {
    return this.#view?.getVisibleComponentIds?.()
  }

  /** What was just ticked in the list, or is selected alone and not by a tap on the picture, is what the user wants to see. */
  zoomToChosen(tapped?: Selectable): void {
    const selected = kinds.flatMap(kind => [...this.#selection.idsOf(kind)].map(id => ({ kind, id })))
    const isTapped = ({ kind, id }: (typeof selected)[number]) => kind === tapped?.kind && id === tapped.id
    const chosen = selected.length > 1 ? selected.find(isTapped) : selected[0]
    if (chosen) this.#view?.zoomTo?.(chosen.kind, chosen.id)
  }

  fitBest(): void {
    this.#view?.fitBest?.()
  }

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

/** Offers the other of the two ways to look at the floor; none while there is only one. */
function offerMode(mode?: '2d' | '3d'): void {
  byId('switchTo2DButton').hidden = mode !== '2d'
  byId('switchTo3DButton').hidden = mode !== '3d'
}
