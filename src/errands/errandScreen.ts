/** The screen that shows an errand: its card, its buttons and the dialogs of its flows. */

import type { ErrandDataInfo, ErrandField } from '../catalogue/records.ts'
import { componentState } from '../core/componentState.ts'
import type { ErrandController } from './field.ts'

declare module '../core/records.ts' {
  interface ElementRecords {
    /** On the element with the buttons: whether the user wants to edit fields that are usually read-only. */
    forced_edit: boolean
    /** On the card: null means that the host has to set the errand's read mark again. */
    old_readByUserInCurrentPhase: boolean | null
  }
}

type Container = HTMLElement | null | undefined

/** The functions of an errand's controller that its buttons need. */
export interface ScreenController extends ErrandController {
  getPictureButtonsContent(): Container
  getButtonsContent(): Container
  setErrandContent(content: Container): this
  setPictureButtonsContent(content: Container): this
  setButtonsContent(content: Container): this
  loadErrandValues(errand: ErrandDataInfo, fields: ErrandField[], flowId?: undefined, forcedEdit?: boolean): unknown
  initPictureButton(errand: ErrandDataInfo): unknown
}

export interface ErrandScreen {
  controller: ScreenController
  errand: ErrandDataInfo
  /** The errand's card. The controller's errand content can be the body of a dialog instead. */
  card: HTMLElement
  /** Contains the buttons. */
  appendTo: HTMLElement
  goToPreviousPage(): void
  reloadContainerContent(dontTriggerReadUpdate?: boolean): void
}

const cards = componentState<AbortSignal>('errandCard')

/** Aborted when the card is removed. After that, late responses neither change the card nor call the host. */
export const signalOf = (card: Element) => cards.startLifetimeOnce(card, signal => signal)

/** The element around the strip of pictures and its separator. It is hidden while a dialog is open. */
export function pictureWrapperOf(controller: ScreenController): HTMLElement | null {
  const pictureStrip = controller.getPictureButtonsContent()?.querySelector('[data-role="pictureSelect"]')
  return pictureStrip?.parentElement ?? null
}

/** All elements of the document that show fields of the errand: its card, and dialogs that were opened from it. */
export const contentsOf = ({ id }: ErrandDataInfo) => [
  ...document.querySelectorAll<HTMLElement>(`[data-errandid="${id}"]`),
]

/** Wraps a callback of the host, so that it isn't called if the user has left the errand in the meantime. */
export function ifStillShown<Arguments extends unknown[]>(
  errand: ErrandDataInfo,
  callback: (...args: Arguments) => void,
): (...args: Arguments) => void {
  return (...args) => {
    if (contentsOf(errand).length > 0) callback(...args)
  }
}
