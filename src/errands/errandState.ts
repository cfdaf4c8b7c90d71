/**
 * Coordinates the saves, flows, deletions and reloads of each errand. The section "The status of an errand" of
 * ARCHITECTURE.md explains what waits for what.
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
    /**
     * Succeeds when a field has no pending saves. This record is on the field's row. Each save of the field stores a
     * new result here.
     */
    onUpdatePromise: Result<void, never>
  }
}

/**
 * Whether the user can change an errand:
 *
 * - `enabled`: the user can edit the fields and run flows.
 * - `locked`: the user has started a flow or a deletion, and it hasn't ended yet. The fields are disabled, and so are
 *   the buttons that change the errand.
 * - `outdated`: the flow or deletion has succeeded, but the screen still shows the errand as it was before. The same
 *   fields and buttons stay disabled until the reloaded errand is shown.
 *
 * If the status is `locked` or `outdated` for longer than a minute, the fields are enabled again, but not the buttons:
 * a flow must not run twice.
 */
type Status = 'enabled' | 'locked' | 'outdated'

/** A save that hasn't succeeded or failed yet. It is in flight, or waits for an earlier save of the same field. */
interface PendingSave {
  row: Element
  /** The saves of an errand are numbered from 1, in the order in which they are queued. */
  number: number
  /** Succeeds when the save has ended, even if the value could not be saved. */
  ended: Result<void, never>
  markEnded(): void
}

const registeredElements = componentState<void>('errandState')

/**
 * The status of one errand, its pending saves, and the elements that show it. All cards and dialogs of the errand share
 * this object. It is kept after they are closed, because saves may still be pending.
 */
export class ErrandState {
  #status: Status = 'enabled'
  /** Enables the fields after a minute in the status `locked` or `outdated`. */
  #statusTimeout: ReturnType<typeof setTimeout> | undefined
  /** Whether the last flow has changed the errand. If so, the buttons stay disabled until the errand is reloaded. */
  #isErrandChanged = false
  #outdatedController = new AbortController()
  /** When the last save, flow or deletion began, in milliseconds. */
  #lastChangeTime = 0

  readonly #pendingSaves = new Set<PendingSave>()
  /** The number of the last save of each row, including saves that have ended. */
  readonly #lastSaveNumbers = new WeakMap<Element, number>()
  /** How many saves were queued so far. */
  #saveCount = 0
  /** How many values could not be saved so far. A failure doesn't count if the user has changed the field again. */
  failedSaveCount = 0

  /** The cards and dialogs that show fields of the errand. */
  readonly #contents = new Set<HTMLElement>()
  /** The buttons that change the errand. */
  readonly #buttons = new Set<HTMLElement>()

  /** Succeeds when the errand is deleted. Fails if the last deletion has failed, or if there was none. */
  deletion: Result<unknown> = failedResult(undefined)

  /**
   * Calls `startSave` as soon as the earlier saves of the row have ended. The save is pending until the result of
   * `startSave` settles. The returned result then settles in the same way. `isLatestSave` returns false if another save
   * of the row was queued in the meantime. To save the whole errand, pass its card as the row.
   */
  queueSave<Value, Reason>(
    row: Element,
    startSave: (isLatestSave: () => boolean) => Result<Value, Reason>,
  ): Result<Value, Reason> {
    const previousSaveEnded = this.pendingSaves(row).at(-1)?.ended ?? successfulResult(undefined)
    const save = this.#addPendingSave(row)
    const isLatestSave = () => this.#lastSaveNumbers.get(row) === save.number
    const endSave = () => this.#endSave(save)
    return chainResult(previousSaveEnded, () => startSave(isLatestSave)).done(endSave, endSave)
  }

  #addPendingSave(row: Element): PendingSave {
    const { result: ended, succeed: markEnded } = deferred<void, never>()
    this.#saveCount++
    const save = { row, number: this.#saveCount, ended, markEnded }
    this.#lastSaveNumbers.set(row, save.number)
    this.#lastChangeTime = Date.now()
    this.#pendingSaves.add(save)
    putRecord(row, 'onUpdatePromise', this.#waitForSavesOf(row))
    return save
  }

  #endSave(save: PendingSave): void {
    this.#pendingSaves.delete(save)
    save.markEnded()
    raiseWorkEnded()
  }

  /** Returns the pending saves of a row, or those of the whole errand. */
  pendingSaves(row?: Element): readonly PendingSave[] {
    return [...this.#pendingSaves].filter(save => !row || save.row === row)
  }

  hasPendingSaves(row?: Element): boolean {
    return this.pendingSaves(row).length > 0
  }

  /** Succeeds when the row has no pending saves. Saves that are queued in the meantime must have ended, too. */
  #waitForSavesOf(row: Element): Result<void, never> {
    const lastSave = this.pendingSaves(row).at(-1)
    return lastSave ? chainResult(lastSave.ended, () => this.#waitForSavesOf(row)) : successfulResult(undefined)
  }

  /** Whether a save, a flow or a deletion is pending. */
  #hasPendingChange(): boolean {
    return this.#status === 'locked' || this.hasPendingSaves()
  }

  /** Whether the field in a row can be rebuilt now: the user isn't working in it, and it has no pending saves. */
  canReplaceField(row: Element): boolean {
    return !this.hasPendingSaves(row) && !isInUse(row)
  }

  /**
   * Call this before you request fields from the server, and call the returned function when the response has arrived.
   * It returns whether a save was queued in between: the response may then lack the latest value. Pass a row to check
   * only the saves of this row.
   */
  trackSaves(): (row?: Element) => boolean {
    const saveCountAtStart = this.#saveCount
    return row => {
      const lastSaveNumber = row ? this.#lastSaveNumbers.get(row) : this.#saveCount
      return lastSaveNumber !== undefined && lastSaveNumber > saveCountAtStart
    }
  }

  /**
   * Succeeds when no save, flow or deletion is pending, but at the latest a minute after the last one has begun. Call
   * this before you request the errand from the server. Before you run a flow, call `saveAllEdits` instead.
   */
  waitForChanges(): Result<void, never> {
    const { result, succeed } = deferred<void, never>()
    const timer = setTimeout(succeed, this.#lastChangeTime + responseTimeout - Date.now())
    runWhen(() => !this.#hasPendingChange(), succeed)
    return result.done(() => clearTimeout(timer))
  }

  /**
   * Aborted when the errand becomes outdated. This cancels the callbacks that wait for the errand to be idle, because
   * they were meant for the old card.
   */
  get outdatedSignal(): AbortSignal {
    return this.#outdatedController.signal
  }

  /**
   * Runs the callback once, as soon as the errand is idle: no save, flow or deletion is pending, and the user isn't
   * working on the errand. Use this to replace the card or to open a window over it. While the dialog of a flow is
   * open, the errand is only idle if `requestedBy` is an element in that dialog.
   */
  runWhenIdle(
    callback: () => void,
    { signal = this.outdatedSignal, requestedBy }: { signal?: AbortSignal; requestedBy?: Element } = {},
  ): void {
    runWhen(() => this.#isIdle(requestedBy), callback, signal)
  }

  #isIdle(requestedBy: Element | undefined): boolean {
    // The callback may replace the whole screen, so a button that is pressed anywhere on it would lose its click.
    if (this.#hasPendingChange() || isPressed(document)) return false
    const isOtherDialog = (content: HTMLElement) =>
      content.matches('[data-role="contentBody"]') && !content.contains(requestedBy ?? null)
    // The user can't be working in a hidden card, so hidden cards are skipped. A card is hidden while a dialog is open
    // over it. Pages of organisations may also hide a card before they replace it.
    const visibleContents = this.contentsInDocument().filter(isShown)
    return !visibleContents.some(content => isInUse(content) || isOtherDialog(content))
  }

  contentsInDocument(): HTMLElement[] {
    return [...this.#contents].filter(({ isConnected }) => isConnected)
  }

  /** Whether a flow or a deletion has been started and hasn't ended yet. */
  get isLocked(): boolean {
    return this.#status === 'locked'
  }

  /** Call this when the user has started a flow or a deletion. */
  lock(): void {
    if (this.#status === 'locked') return
    this.#lastChangeTime = Date.now()
    this.#setStatus('locked')
    this.#setFieldsInert(true)
  }

  /** Call this when a flow or a deletion has failed. */
  unlock(): void {
    this.#setStatus('enabled')
    raiseWorkEnded()
  }

  /**
   * Call this when a flow or a deletion has succeeded. Pass a function as `reload` that loads the changed errand.
   *
   * If the reload fails, the fields are enabled again. The buttons stay disabled, so that the user can't run the same
   * flow a second time. Pass `isErrandChanged: false` if a second time does no harm, because the flow only makes more
   * fields editable. The buttons are then enabled, too.
   */
  markOutdated({ reload, isErrandChanged = true }: { reload?: () => void; isErrandChanged?: boolean } = {}): void {
    this.#isErrandChanged = isErrandChanged
    this.#outdatedController.abort()
    this.#outdatedController = new AbortController()
    this.#setStatus('outdated')
    reload?.()
    raiseWorkEnded()
  }

  /**
   * Call this when a reload begins, and the returned function when the reload has failed or was cancelled. The user can
   * then continue with the outdated errand, unless a newer reload is in progress.
   */
  trackReload(): () => void {
    const { outdatedSignal } = this
    return () => {
      // The signal is aborted when another flow has made the errand outdated again. That flow has started a newer
      // reload.
      const isNewerReloadInProgress = outdatedSignal.aborted
      if (this.#status === 'outdated' && !isNewerReloadInProgress) this.#letUserContinue()
    }
  }

  /** Registers a card or dialog that shows the current fields of the errand. This ends the status `outdated`. */
  addContent(content: HTMLElement): void {
    this.#register(content, this.#contents)
    if (this.#status !== 'locked') this.#setStatus('enabled')
  }

  /**
   * Call this for each button that changes the errand. The button is disabled when a flow or a deletion begins. After a
   * success, it stays disabled until the errand is reloaded. The reload creates new buttons, which are enabled from the
   * start.
   */
  disableWhileLocked(element: HTMLElement): void {
    this.#register(element, this.#buttons)
    button(element, 'disabled', this.#status === 'locked')
  }

  /** Runs the callback, unless the errand is deleted. If a deletion is pending, waits until the deletion has failed. */
  runUnlessDeleted(callback: () => void): void {
    this.deletion.fail(callback)
  }

  /** Runs the callback if the errand is deleted. If a deletion is pending, waits until the deletion has succeeded. */
  runIfDeleted(callback: () => void): void {
    this.deletion.done(callback)
  }

  #register(element: HTMLElement, elements: Set<HTMLElement>): void {
    registeredElements.initState(element, signal => {
      elements.add(element)
      signal.addEventListener('abort', () => elements.delete(element))
    })
  }

  #setStatus(status: Status): void {
    this.#status = status
    const isEnabled = status === 'enabled'
    for (const element of this.#buttons) button(element, 'disabled', !isEnabled)
    clearTimeout(this.#statusTimeout)
    if (isEnabled) this.#setFieldsInert(false)
    else this.#statusTimeout = setTimeout(() => this.#letUserContinue(), responseTimeout)
  }

  /**
   * Enables the fields, although the flow hasn't ended or the errand isn't reloaded. Also enables the buttons if
   * running the last flow again does no harm.
   */
  #letUserContinue(): void {
    const canUseButtons = this.#status === 'outdated' && !this.#isErrandChanged
    if (canUseButtons) this.#setStatus('enabled')
    else this.#setFieldsInert(false)
  }

  #setFieldsInert(isInert: boolean): void {
    for (const content of this.#contents) content.inert = isInert
  }
}

const errandStates = new Map<number, ErrandState>()

export function errandStateOf(errandId: Id): ErrandState {
  const id = Number(errandId)
  const state = errandStates.get(id) ?? new ErrandState()
  errandStates.set(id, state)
  return state
}

export const hasAnyPendingSave = () => [...errandStates.values()].some(state => state.hasPendingSaves())
