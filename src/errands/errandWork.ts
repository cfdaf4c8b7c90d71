/**
 * What goes on with an errand: its saves, and the flow or the deletion that holds it. This belongs to the errand, not to a
 * card of it: saves outlive cards, and a flow's dialog shares them. Fields, flows and deletions tell it; who would exchange
 * a field or the whole card, or open a window over them, asks it first.
 */

import { button } from '../components/forms/button.ts'
import { isInUse, isPressed, raiseWorkEnded, runWhen } from '../components/userActivity.ts'
import { componentState } from '../core/componentState.ts'
import { chainResult, deferred, failedResult, type Result, successfulResult } from '../core/deferred.ts'
import type { Id } from '../core/ids.ts'
import { putRecord } from '../core/records.ts'
import { isShown } from '../core/siblings.ts'
import { responseTimeout } from '../platform/http.ts'

declare module '../core/records.ts' {
  interface ElementRecords {
    /** On a field's row, another one with each save: ends when none of the row's saves is on its way. */
    onUpdatePromise: Result<void, never>
  }
}

interface Save {
  row: Element
  ended: Result<void, never>
}

/**
 * An errand is awake, held by a flow or a deletion whose end nobody knows yet, or moved on by it: what stands on the screen
 * is then a former one, until it is loaded anew.
 */
type State = 'awake' | 'held' | 'movedOn'

const restingParts = componentState<void>('restsWithErrand')

export class ErrandWork {
  /** They go on when their rows are taken away. */
  readonly #saves = new Set<Save>()
  /** The number of each row's last one. */
  readonly #lastSaves = new WeakMap<Element, number>()
  /** How many there were: an answer of the server is older than a save that has begun since it was asked for. */
  savesBegun = 0
  savesFailed = 0

  /** What shows fields of the errand: its card, and the dialogs opened from it. */
  readonly #contents = new Set<HTMLElement>()
  /** What would change the errand. */
  readonly #buttons = new Set<HTMLElement>()
  #state: State = 'awake'
  /** What has moved the errand on has changed it. */
  #isChanged = false
  /** The last one. Whoever has to tell what can't be saved of the errand waits for it: that matters only if it fails. */
  deletion: Result<unknown> = failedResult(undefined)
  #lastBegin = 0
  #waking: ReturnType<typeof setTimeout> | undefined
  #phase = new AbortController()

  /** Starts the save when those before it in the row have ended. What is stored of the whole errand has its card as row. */
  save(row: Element, run: (onEnd: () => void) => void): void {
    const { result: ended, succeed } = deferred<void, never>()
    const save = { row, ended }
    const former = this.savesOf(row).at(-1)
    this.#saves.add(save)
    this.#lastBegin = Date.now()
    this.#lastSaves.set(row, ++this.savesBegun)
    putRecord(row, 'onUpdatePromise', this.#saved(row))
    const begin = () => {
      run(() => {
        this.#saves.delete(save)
        succeed()
        raiseWorkEnded()
      })
    }
    if (former) former.ended.done(begin)
    else begin()
  }

  /** Those that have not ended. */
  savesOf(row?: Element): readonly Save[] {
    return [...this.#saves].filter(save => !row || save.row === row)
  }

  #saved(row: Element): Result<void, never> {
    const last = this.savesOf(row).at(-1)
    return last ? chainResult(last.ended, () => this.#saved(row)) : successfulResult(undefined)
  }

  /** Whether a field may be built anew, with what was asked for when so many saves had begun. */
  isFree(row: Element, savesBegun = this.savesBegun): boolean {
    return !isInUse(row) && this.savesOf(row).length === 0 && (this.#lastSaves.get(row) ?? 0) <= savesBegun
  }

  /**
   * For who reads the errand to show it: ends when nothing is on its way, or has been for a minute. `editsSaved` is for who
   * goes on with the fields that people see.
   */
  settled(): Result<void, never> {
    const { result, succeed } = deferred<void, never>()
    const timer = setTimeout(succeed, this.#lastBegin + responseTimeout - Date.now())
    runWhen(() => this.#state !== 'held' && this.#saves.size === 0, succeed)
    return result.done(() => clearTimeout(timer))
  }

  /** Ends when a flow has moved the errand on: what was meant for its card before doesn't happen any more. */
  get phase(): AbortSignal {
    return this.#phase.signal
  }

  /**
   * Acts when nothing is on its way, and nobody is at work on the errand. A press counts wherever it is: what shows the
   * errand may exchange its whole screen. A flow's dialog is work too, but not for what is wanted from within it.
   */
  whenQuiet(act: () => void, { phase = this.phase, wantedBy }: { phase?: AbortSignal; wantedBy?: Element } = {}): void {
    const isUsed = (content: HTMLElement) =>
      isInUse(content) || (content.matches('[data-role="contentBody"]') && !content.contains(wantedBy ?? null))
    const isQuiet = () =>
      this.#state !== 'held' &&
      this.#saves.size === 0 &&
      !isPressed(document) &&
      // A host may hide the former card, and a dialog hides the one whose place it takes.
      !this.shownContents().filter(isShown).some(isUsed)
    runWhen(isQuiet, act, phase)
  }

  shownContents(): HTMLElement[] {
    return [...this.#contents].filter(({ isConnected }) => isConnected)
  }

  /** A flow or a deletion has begun: what is entered now comes too late. */
  hold(): void {
    if (this.#state === 'held') return
    this.#lastBegin = Date.now()
    this.#enter('held')
    this.#restFields(true)
  }

  /** It has come to nothing. */
  release(): void {
    this.#enter('awake')
    raiseWorkEnded()
  }

  /** It has changed the errand, or nothing but what people may edit of it. */
  moveOn(loadAnew?: () => void, isChanged = true): void {
    this.#isChanged = isChanged
    this.#phase.abort()
    this.#phase = new AbortController()
    this.#enter('movedOn')
    loadAnew?.()
    raiseWorkEnded()
  }

  /** The fields stand there, maybe anew. */
  addContent(content: HTMLElement): void {
    this.#add(this.#contents, content)
    if (this.#state !== 'held') this.#enter('awake')
  }

  /** The errand can't be loaded anew, as it was begun in that phase. */
  giveBack(phase: AbortSignal): void {
    if (this.#state === 'movedOn' && !phase.aborted) this.#goOn()
  }

  /** One that comes when the errand has moved on belongs to what it is now. */
  addButton(element: HTMLElement): void {
    this.#add(this.#buttons, element)
    button(element, 'disabled', this.#state === 'held')
  }

  #add(parts: Set<HTMLElement>, part: HTMLElement): void {
    restingParts.startLife(part, life => {
      parts.add(part)
      life.addEventListener('abort', () => parts.delete(part))
    })
  }

  /**
   * Until the errand is awake again, the buttons that would change it rest: they offer what is being done, or is done. Its
   * fields rest for a minute at most.
   */
  #enter(state: State): void {
    this.#state = state
    const isAwake = state === 'awake'
    for (const element of this.#buttons) button(element, 'disabled', !isAwake)
    clearTimeout(this.#waking)
    if (isAwake) this.#restFields(false)
    else this.#waking = setTimeout(() => this.#goOn(), responseTimeout)
  }

  /** People go on with what stands there: only what is done must not be offered again. */
  #goOn(): void {
    if (this.#state === 'movedOn' && !this.#isChanged) this.#enter('awake')
    else this.#restFields(false)
  }

  #restFields(doRest: boolean): void {
    for (const content of this.#contents) content.inert = doRest
  }
}

const errands = new Map<number, ErrandWork>()

/** What goes on with an errand, wherever it is shown. */
export function workOn(errandId: Id): ErrandWork {
  const id = Number(errandId)
  const work = errands.get(id) ?? new ErrandWork()
  errands.set(id, work)
  return work
}

/** Whether any errand has a save on its way. */
export const isAnySaved = () => [...errands.values()].some(work => work.savesOf().length > 0)
