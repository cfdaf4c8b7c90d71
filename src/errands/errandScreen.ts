/** The screen that shows an errand: its card, its buttons and the dialogs of its flows. */

import type { ErrandDataInfo, ErrandField } from '../catalogue/records.ts'
import { componentState } from '../core/componentState.ts'
import { putRecord } from '../core/records.ts'
import type { ErrandController } from './field.ts'

declare module '../core/records.ts' {
  interface ElementRecords {
    /**
     * Whether the user wants to edit fields that are usually read-only. This record is on the `footer` of the errand's
     * screen.
     */
    forced_edit: boolean
    /**
     * The framework sets this record of the card to null when the user taps "Mark unread", and before a flow reloads
     * the errand. It never reads the record: only the scripts of organisations do.
     */
    old_readByUserInCurrentPhase: boolean | null
  }
}

type Container = HTMLElement | null | undefined

/** The functions of an errand's controller that its buttons and flows call. */
export interface ScreenController extends ErrandController {
  getPictureButtonsContent(): Container
  getButtonsContent(): Container
  setErrandContent(content: Container): this
  setPictureButtonsContent(content: Container): this
  setButtonsContent(content: Container): this
  loadErrandValues(
    errand: ErrandDataInfo,
    fields: ErrandField[],
    flowId: undefined,
    unlocksReadonlyFields: boolean,
    reloadErrand?: () => void,
    onSuccess?: () => void,
    onFailure?: () => void,
  ): unknown
  initPictureButton(errand: ErrandDataInfo): unknown
}

export interface ErrandScreen {
  controller: ScreenController
  errand: ErrandDataInfo
  /**
   * The errand's card. Don't read it from the controller: while the fields of a dialog are being built, the
   * controller's `getErrandContent` returns the body of the dialog.
   */
  card: HTMLElement
  /** Aborted when the card is removed. */
  signal: AbortSignal
  /** The element below the fields, to which the pictures and buttons are added. */
  footer: HTMLElement
  /** Contains the buttons. It is added to the footer after the pictures. */
  buttons: HTMLElement
  goToPreviousPage(): void
  reloadContainerContent(dontTriggerReadUpdate?: boolean): void
}

/** Resets a record of the card that only the scripts of organisations read. */
export function resetReadStateForScripts(card: Element): void {
  putRecord(card, 'old_readByUserInCurrentPhase', null)
}

const cards = componentState<AbortSignal>('errandCard')

/** Returns the signal that is aborted when the card is removed. After that, late responses are ignored. */
export const signalOf = (card: Element) => cards.getOrInitState(card, signal => signal)

interface FieldsToLoad {
  /** The card or dialog in which the fields are built. */
  content: HTMLElement
  errand: ErrandDataInfo
  fields: ErrandField[]
  /** Whether the user wants to edit fields that are usually read-only. */
  unlocksReadonlyFields: boolean
  reloadErrand?: () => void
  onSuccess?: () => void
  onFailure?: () => void
}

/**
 * Calls the controller's `loadErrandValues` with named arguments. The function itself needs them in a fixed order,
 * because the scripts of organisations call it, too.
 */
export function loadFields(controller: ScreenController, fieldsToLoad: FieldsToLoad): void {
  const { content, errand, fields, unlocksReadonlyFields, reloadErrand, onSuccess, onFailure } = fieldsToLoad
  const previousContent = controller.getErrandContent()
  const flowId = undefined
  // `loadErrandValues` builds the fields in the element that `getErrandContent` returns at the time of the call.
  controller.setErrandContent(content)
  controller.loadErrandValues(errand, fields, flowId, unlocksReadonlyFields, reloadErrand, onSuccess, onFailure)
  controller.setErrandContent(previousContent)
}

/** Returns the element that contains the strip of pictures and its separator. */
export function pictureWrapperOf(controller: ScreenController): HTMLElement | null {
  const pictureStrip = controller.getPictureButtonsContent()?.querySelector('[data-role="pictureSelect"]')
  return pictureStrip?.parentElement ?? null
}

export const cardAndDialogsOf = ({ id }: ErrandDataInfo) => [
  ...document.querySelectorAll<HTMLElement>(`[data-errandid="${id}"]`),
]

/** Returns false if the user has left the errand. */
export const isErrandOpen = (errand: ErrandDataInfo) => cardAndDialogsOf(errand).length > 0
