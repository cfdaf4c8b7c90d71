/** The screen that shows an errand: its card, its buttons and the dialogs of its flows. */

import type { ErrandDataInfo, ErrandField } from '../catalogue/records.ts'
import { componentState } from '../core/componentState.ts'
import { putRecord } from '../core/records.ts'
import type { ErrandController } from './field.ts'

declare module '../core/records.ts' {
  interface ElementRecords {
    /** On the element with the buttons: whether the user wants to edit fields that are usually read-only. */
    forced_edit: boolean
    /**
     * On the card: set to null by "Mark unread", and before a flow reloads the errand. Only the scripts of
     * organisations read this value.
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

/** Sets the record `old_readByUserInCurrentPhase`, which only the scripts of organisations read, to null. */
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

/** Calls the controller's `loadErrandValues`, whose arguments can't change, because scripts use them. */
export function loadFields(controller: ScreenController, fieldsToLoad: FieldsToLoad): void {
  const { content, errand, fields, unlocksReadonlyFields, reloadErrand, onSuccess, onFailure } = fieldsToLoad
  const previousContent = controller.getErrandContent()
  const flowId = undefined
  // The fields are built in the element that is the controller's errand content during the call.
  controller.setErrandContent(content)
  controller.loadErrandValues(errand, fields, flowId, unlocksReadonlyFields, reloadErrand, onSuccess, onFailure)
  controller.setErrandContent(previousContent)
}

/** Returns the element that contains the strip of pictures and its separator. */
export function pictureWrapperOf(controller: ScreenController): HTMLElement | null {
  const pictureStrip = controller.getPictureButtonsContent()?.querySelector('[data-role="pictureSelect"]')
  return pictureStrip?.parentElement ?? null
}

/** Returns the errand's card and its open dialogs. */
export const cardAndDialogsOf = ({ id }: ErrandDataInfo) => [
  ...document.querySelectorAll<HTMLElement>(`[data-errandid="${id}"]`),
]

/** Returns false if the user has left the errand. */
export const isErrandOpen = (errand: ErrandDataInfo) => cardAndDialogsOf(errand).length > 0
