/**
 * Coordinates the saves, flows and reloads of each errand. The section "The states of an errand" of ARCHITECTURE.md
 * explains what waits for what.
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
    /** On the row of a field: succeeds when the row has no pending saves. Each save replaces this record. */
    onUpdatePromise: Result<void, never>
  }
}

/**
 * Whether the user can change an errand:
 *
 * - `enabled`: the fields and buttons work.
 * - `locked`: a flow or a deletion is in flight. The fields are disabled, and so are the buttons that change the
 *   errand.
 * - `outdated`: the flow or deletion has succeeded, but the screen still shows the errand as it was before. Fields and
 *   buttons stay disabled until the reloaded errand is shown.
 *
 * If this takes longer than a minute, the fields are enabled again, but not the buttons: a flow must not run twice.
 */
type Status = 'enabled' | 'locked' | 'outdated'

/** A save that is queued or in flight. */
interface PendingSave {
  row: Element
  ended: Result<void, never>
}

const registeredElements = componentState<void>('errandState')

/**
 * The state of one errand. All cards and dialogs that show the errand share it, and it outlives them, because a save
 * continues after its card was closed.
 */
export class ErrandState {
  #status: Status = 'enabled'
  /** After a minute, enables the fields although the errand is still locked or outdated. */
  #waitTimer: ReturnType<typeof setTimeout> | undefined
  /** If a flow has changed the errand, the buttons of the outdated screen must not be enabled again. */
  #isErrandChanged = false
  #outdated = new AbortController()
  /** When the last save, flow or deletion began, in milliseconds. */
  #lastChangeTime = 0

  readonly #pendingSaves = new Set<PendingSave>()
  /** For each row, the value of `saveCount` after its last save began. */
  readonly #lastSaveNumbers = new WeakMap<Element, number>()
  /** How many saves have begun so far. Callers remember it with a request, to recognise an outdated response. */
  saveCount = 0
  /** How many values could not be saved so far. */
  failedSaveCount = 0

  /** The cards and dialogs that show fields of the errand. */
  readonly #contents = new Set<HTMLElement>()
  /** The buttons that change the errand. */
  readonly #buttons = new Set<HTMLElement>()

  /** The result of the last deletion, or a failure if there was none. */
  deletion: Result<unknown> = failedResult(undefined)

  /**
   * Starts a save when all earlier saves of the same row have ended. A save of the whole errand passes the card as its
   * row. `isLatestSave` returns false as soon as the row has a newer save.
   */
  queueSave(row: Element, startSave: (onEnd: () => void, isLatestSave: () => boolean) => void): void {
    const { result: ended, succeed } = deferred<void, never>()
    const save = { row, ended }
    const previousSave = this.pendingSaves(row).at(-1)
    this.saveCount++
    const saveNumber = this.saveCount
    this.#lastSaveNumbers.set(row, saveNumber)
    this.#lastChangeTime = Date.now()
    this.#pendingSaves.add(save)
    putRecord(row, 'onUpdatePromise', this.#pendingSavesEnded(row))

    const isLatestSave = () => this.#lastSaveNumbers.get(row) === saveNumber
    const onEnd = () => {
      this.#pendingSaves.delete(save)
      succeed()
      raiseWorkEnded()
    }
    if (previousSave) previousSave.ended.done(() => startSave(onEnd, isLatestSave))
    else startSave(onEnd, isLatestSave)
  }

  /** The pending saves of a row, or of the whole errand. */
  pendingSaves(row?: Element): readonly PendingSave[] {
    return [...this.#pendingSaves].filter(save => !row || save.row === row)
  }

  hasPendingSaves(row?: Element): boolean {
    return this.pendingSaves(row).length > 0
  }

  /** Succeeds when the row has no pending saves, including those that begin in the meantime. */
  #pendingSavesEnded(row: Element): Result<void, never> {
    const lastSave = this.pendingSaves(row).at(-1)
    return lastSave ? chainResult(lastSave.ended, () => this.#pendingSavesEnded(row)) : successfulResult(undefined)
  }

  #isChangeInFlight(): boolean {
    return this.#status === 'locked' || this.hasPendingSaves()
  }

  /**
   * Whether the field in a row can be replaced now by one from a response. `saveCountAtRequest` is the `saveCount` from
   * when the request was sent: a response that is older than the last save of the row would bring the old value back.
   */
  canReplaceField(row: Element, saveCountAtRequest = this.saveCount): boolean {
    const lastSaveNumber = this.#lastSaveNumbers.get(row) ?? 0
    return !isInUse(row) && !this.hasPendingSaves(row) && lastSaveNumber <= saveCountAtRequest
  }

  /**
   * Succeeds when no save, flow or deletion is in flight, at the latest a minute after the last one began. Wait for
   * this before you request the errand from the server. Before you run a flow, call `saveAllEdits` instead.
   */
  waitForChanges(): Result<void, never> {
    const { result, succeed } = deferred<void, never>()
    const timer = setTimeout(succeed, this.#lastChangeTime + responseTimeout - Date.now())
    runWhen(() => !this.#isChangeInFlight(), succeed)
    return result.done(() => clearTimeout(timer))
  }

  /** Aborted when the errand becomes outdated, to cancel what was planned for the card shown until then. */
  get outdatedSignal(): AbortSignal {
    return this.#outdated.signal
  }

  /**
   * Runs the callback when no change is in flight and the user isn't working on the errand. Use it to replace the card
   * or to open a window over it. An open dialog of a flow counts as work, unless `requestedBy` is an element in that
   * dialog.
   */
  runWhenIdle(
    callback: () => void,
    { signal = this.outdatedSignal, requestedBy }: { signal?: AbortSignal; requestedBy?: Element } = {},
  ): void {
    const isOtherDialog = (content: HTMLElement) =>
      content.matches('[data-role="contentBody"]') && !content.contains(requestedBy ?? null)
    const isIdle = () => {
      // The callback may replace the whole screen, so a button that is pressed anywhere on it would lose its click.
      if (this.#isChangeInFlight() || isPressed(document)) return false
      // Hidden cards don't count: a dialog hides the card below it, and a host may hide the card that it will replace.
      const visibleContents = this.contentsInDocument().filter(isShown)
      return !visibleContents.some(content => isInUse(content) || isOtherDialog(content))
    }
    runWhen(isIdle, callback, signal)
  }

  contentsInDocument(): HTMLElement[] {
    return [...this.#contents].filter(({ isConnected }) => isConnected)
  }

  /** Call this when a flow or a deletion begins. */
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
   * Call this when a flow or a deletion has succeeded. `isErrandChanged` is false if the flow only makes other fields
   * editable: if the reload fails, the buttons are then enabled again.
   */
  markOutdated({ reload, isErrandChanged = true }: { reload?: () => void; isErrandChanged?: boolean } = {}): void {
    this.#isErrandChanged = isErrandChanged
    this.#outdated.abort()
    this.#outdated = new AbortController()
    this.#setStatus('outdated')
    reload?.()
    raiseWorkEnded()
  }

  /**
   * Call this when a reload has failed or was cancelled, with the `outdatedSignal` from when it began. If that signal
   * is aborted, the errand has become outdated again since, and a newer reload is in progress.
   */
  reloadFailed(outdatedSignal: AbortSignal): void {
    if (this.#status === 'outdated' && !outdatedSignal.aborted) this.#stopWaiting()
  }

  /** Registers a card or dialog whose fields are up to date. This ends the status `outdated`. */
  addContent(content: HTMLElement): void {
    this.#register(content, this.#contents)
    if (this.#status !== 'locked') this.#setStatus('enabled')
  }

  /**
   * Registers a button that changes the errand. While the errand is outdated, new buttons are enabled, because they
   * belong to the reloaded screen.
   */
  addButton(element: HTMLElement): void {
    this.#register(element, this.#buttons)
    button(element, 'disabled', this.#status === 'locked')
  }

  /** Runs the callback immediately, or if a deletion is in flight, as soon as it has failed. */
  runUnlessDeleted(callback: () => void): void {
    this.deletion.fail(callback)
  }

  #register(element: HTMLElement, elements: Set<HTMLElement>): void {
    registeredElements.startLifetime(element, signal => {
      elements.add(element)
      signal.addEventListener('abort', () => elements.delete(element))
    })
  }

  #setStatus(status: Status): void {
    this.#status = status
    const isEnabled = status === 'enabled'
    for (const element of this.#buttons) button(element, 'disabled', !isEnabled)
    clearTimeout(this.#waitTimer)
    if (isEnabled) this.#setFieldsInert(false)
    else this.#waitTimer = setTimeout(() => this.#stopWaiting(), responseTimeout)
  }

  /** Lets the user continue with the shown fields, although the flow hasn't ended or the errand isn't reloaded. */
  #stopWaiting(): void {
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
