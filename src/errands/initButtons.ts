/** Builds the buttons below an errand's fields: "Mark unread", "Comments" and the flows. */

import './errandButtons.css'
import { getCommentPermissionByUser } from '../account/access.ts'
import { vorhold } from '../account/vorhold.ts'
import { dataSources } from '../catalogue/dataSources.ts'
import type { Errand, ErrandDataInfo, PhaseFlowInfo } from '../catalogue/records.ts'
import { fetchContent, fetchList } from '../catalogue/serverCalls.ts'
import { div } from '../components/elements.ts'
import { newButton } from '../components/forms/button.ts'
import { newButtonGroup } from '../components/forms/buttonGroup.ts'
import { activatePage } from '../components/frame/activatePage.ts'
import { newLoadFailure } from '../components/loadFailure.ts'
import { findComponent } from '../core/component.ts'
import { chainResult, deferred, type Result } from '../core/deferred.ts'
import { refTypes } from '../core/enums.ts'
import type { FailedResponse } from '../core/failedResponse.ts'
import { locale } from '../core/locale.ts'
import { checkRecordIfFailed } from '../core/lostResponses.ts'
import { errandDataUtils } from './errandData.ts'
import {
  type ErrandScreen,
  isErrandOpen,
  resetReadStateForScripts,
  type ScreenController,
  signalOf,
} from './errandScreen.ts'
import { errandStateOf } from './errandState.ts'
import { errandOperationsOf } from './errandUrls.ts'
import { flowActions } from './flowActions.ts'
import { translateLabel } from './labels.ts'
import { reportFailure } from './saving.ts'
import { screenBehaviour } from './screenBehaviour.ts'

type Flag = boolean | null | undefined

/**
 * Which parts of the screen are shown. True shows a part; false and null hide it. If a flag is missing, the part is
 * shown unless the errand's data hides it.
 */
export interface ButtonsToInit {
  pictureButton?: Flag
  unreadButton?: Flag
  commentButton?: Flag
  errandTypePhaseTypeFlowButton?: Flag
}

/**
 * Builds the buttons at the end of `footer`, after the errand's pictures. Returns the controller immediately.
 * `onSuccess` runs when everything is loaded. Parts that can't be loaded show a message with a retry button instead.
 */
export function initButtons<Self extends ScreenController>(
  this: Self,
  footer: HTMLElement,
  buttonsToInit: ButtonsToInit | null | undefined,
  errand: ErrandDataInfo,
  goToPreviousPage: () => void,
  reloadContainerContent: (dontTriggerReadUpdate?: boolean) => void,
  onSuccess?: () => void,
): Self {
  const card = this.getErrandContent()!
  const signal = signalOf(card)
  const buttons = div('buttonContainer')
  buttons.style.width = '100%'
  this.setButtonsContent(buttons)
  const screen: ErrandScreen = {
    controller: this,
    errand,
    card,
    signal,
    footer,
    buttons,
    goToPreviousPage() {
      if (isErrandOpen(errand)) goToPreviousPage()
    },
    reloadContainerContent(...args) {
      if (isErrandOpen(errand)) reloadContainerContent(...args)
    },
  }
  enableOldCardIfRemoved(screen)

  // After a failure, parts can be loaded again, but `onSuccess` runs only once.
  const { result: allPartsLoaded, succeed: markAllPartsLoaded } = deferred()
  allPartsLoaded.done(() => {
    if (!signal.aborted) onSuccess?.()
  })
  loadVisibleParts(screen, buttonsToInit ?? {}, markAllPartsLoaded)
  return this
}

/** Loads the parts of the footer that the user may see. `onReady` runs when they are loaded or show a failure. */
function loadVisibleParts(screen: ErrandScreen, buttonsToInit: ButtonsToInit, onReady: () => void): void {
  const load = (canViewComments: boolean) => {
    const visibleParts = selectVisibleParts(buttonsToInit, screen.errand, canViewComments)
    const isFooterEmpty = !Object.values(visibleParts).includes(true)
    // If there is nothing to show, the caller needn't wait for the next response.
    if (isFooterEmpty) onReady()
    loadFooter(screen, visibleParts, onReady)
  }
  vorhold.currentUser().done(
    user => load(getCommentPermissionByUser(user).view),
    () => load(false),
  )
}

/** If the card is removed before it is shown, lets the user continue with the old card of the errand. */
function enableOldCardIfRemoved({ errand, signal }: ErrandScreen): void {
  const handleFailedReload = errandStateOf(errand.id).trackReload()
  signal.addEventListener('abort', handleFailedReload)
}

/** Which parts of the footer are shown. */
type VisibleParts = Record<'pictures' | 'unread' | 'comments' | 'flows', boolean>

function selectVisibleParts(
  buttonsToInit: ButtonsToInit,
  errand: ErrandDataInfo,
  canViewComments: boolean,
): VisibleParts {
  const { pictureButton, unreadButton, commentButton, errandTypePhaseTypeFlowButton } = buttonsToInit
  const { errandCanHideParts, hasCommentButton, checksCommentPermission } = screenBehaviour()
  const arePicturesHiddenByErrand = errandCanHideParts && errand.usePictureButton === false
  const isUnreadHiddenByErrand = errandCanHideParts && errand.useUnreadButton === false
  const areCommentsAllowed = canViewComments || !checksCommentPermission
  return {
    pictures: isPartShown(pictureButton, arePicturesHiddenByErrand),
    unread: isPartShown(unreadButton, isUnreadHiddenByErrand),
    comments: isPartShown(commentButton) && hasCommentButton && areCommentsAllowed,
    flows: isPartShown(errandTypePhaseTypeFlowButton),
  }
}

const isPartShown = (requestedFlag: Flag, isHiddenByErrand = false) =>
  requestedFlag === undefined ? !isHiddenByErrand : Boolean(requestedFlag)

function loadFooter(screen: ErrandScreen, visibleParts: VisibleParts, onReady: () => void): void {
  const { card, signal, footer } = screen
  errandDataUtils.getErrandInfo(card).done(
    errandInfo => {
      if (!signal.aborted) buildFooter(screen, visibleParts, errandInfo, onReady)
    },
    () => {
      footer.append(newLoadFailure(() => loadFooter(screen, visibleParts, onReady)))
      onReady()
    },
  )
}

const flowGroupClass = 'flowButtonGroup marginTop'

function buildFooter(
  screen: ErrandScreen,
  visibleParts: VisibleParts,
  errandInfo: ErrandDataInfo,
  onReady: () => void,
): void {
  const { footer, buttons } = screen
  if (visibleParts.pictures) buildPictures(screen)
  footer.append(buttons)
  const unreadAndCommentGroup = buildUnreadAndCommentButtons(screen, visibleParts, errandInfo.id)
  if (!visibleParts.flows) {
    onReady()
    return
  }
  const sharedGroup = screenBehaviour().hasSingleButtonGroup ? unreadAndCommentGroup : null
  const flowGroup = sharedGroup ?? newButtonGroup(buttons, { styleClass: flowGroupClass })
  loadFlows(screen, flowGroup, errandInfo, onReady)
}

/** Builds the pictures above the buttons, unless the caller has chosen another element for them. */
function buildPictures({ controller, footer, errand }: ErrandScreen): void {
  if (!controller.getPictureButtonsContent()) controller.setPictureButtonsContent(footer)
  controller.initPictureButton(errand)
}

/** Builds the buttons "Mark unread" and "Comments" in a group. Returns null if both are hidden. */
function buildUnreadAndCommentButtons(
  { card, buttons }: ErrandScreen,
  visibleParts: VisibleParts,
  errandId: number,
): HTMLElement | null {
  if (!visibleParts.unread && !visibleParts.comments) return null
  const { makeUnreadOperationButtonLabel, commentButtonLabel } = locale.msgMobileCommon.errand
  const group = newButtonGroup(buttons, { styleClass: screenBehaviour().buttonGroupClass })
  const addButton = (name: string, label: string, onClick: () => void) =>
    newButton(group, { id: `${card.id}_${name}`, label, styleClass: 'flowButton quiet', onClick })
  if (visibleParts.unread) {
    addSeparator(group)
    const unreadButton = addButton('unreadButton', makeUnreadOperationButtonLabel, () => markUnread(card, errandId))
    errandStateOf(errandId).disableWhileLocked(unreadButton)
  }
  if (visibleParts.comments) addButton('commentButton', commentButtonLabel, () => openComments(errandId))
  return group
}

function addSeparator(group: HTMLElement): void {
  const separator = document.createElement('hr')
  if (screenBehaviour().buttonSeparator === 'above') group.before(separator)
  else group.after(separator)
}

function loadFlows(screen: ErrandScreen, group: HTMLElement, errandInfo: ErrandDataInfo, onReady: () => void): void {
  const { controller, card, errand } = screen
  if (!hasFlows(errand)) {
    onReady()
    return
  }
  const errandRoleId = card.getAttribute('data-errandroleid')
  const query = { errandId: errandInfo.id, errandRoleId, forMobileApplication: true }
  const { getFlows } = errandOperationsOf(controller.getUrls())
  fetchList(getFlows, errand.currentPhaseTypeId, query).done(
    flows => {
      const offeredFlows = flows.filter(flow => isOffered(flow, errand))
      for (const flow of offeredFlows) addFlowButton(screen, group, flow)
      onReady()
    },
    () => {
      group.append(newLoadFailure(() => loadFlows(screen, group, errandInfo, onReady)))
      onReady()
    },
  )
}

function hasFlows({ finished }: ErrandDataInfo): boolean {
  const { errandsWithFlows } = screenBehaviour()
  if (errandsWithFlows === 'unfinished') return finished === false
  return errandsWithFlows === 'all' || typeof finished === 'boolean'
}

/** The types of flows that don't move the errand to another phase, with the CSS classes of their buttons. */
const quietFlowClasses: Record<string, string> = { CLOSE: 'quiet', FORCEDEDIT: 'quiet', DELETE: 'quiet delete' }

/**
 * Whether the errand offers a flow. A finished errand only offers flows that are meant for finished errands, and that
 * move it to another phase.
 */
function isOffered({ forFinishedPhase, flowActionType }: PhaseFlowInfo, { finished }: ErrandDataInfo): boolean {
  if (!screenBehaviour().flowsDependOnFinished) return true
  if (!finished) return forFinishedPhase !== true
  return forFinishedPhase === true && !Object.hasOwn(quietFlowClasses, flowActionType)
}

function addFlowButton(screen: ErrandScreen, group: HTMLElement, flow: PhaseFlowInfo): void {
  const { id, label, flowActionType } = flow
  const addClickListener = Object.hasOwn(flowActions, flowActionType) ? flowActions[flowActionType] : undefined
  if (!addClickListener) {
    console.error('Could not execute flow button command.', flow)
    return
  }
  const button = newButton(group, {
    id: `${screen.card.id}_flowButton_${id}`,
    label: translateLabel(label),
    styleClass: `flowButton ${quietFlowClasses[flowActionType] ?? ''}`,
  })
  const changesErrand = flowActionType !== 'CLOSE'
  if (changesErrand) errandStateOf(screen.errand.id).disableWhileLocked(button)
  addClickListener(screen, { info: flow, button })
}

/**
 * Marks the errand as unread. For this, the whole errand is sent to the server, including its current phase. If the
 * server received this request after a flow, the errand would return to its old phase. The request therefore counts as
 * a save, because flows wait for saves.
 */
function markUnread(card: HTMLElement, errandId: number): void {
  const save = errandStateOf(errandId).queueSave(card, () => saveAsUnread(card))
  save.fail(failed => reportFailure(errandId, failed, locale.msgMobileCommon.errand.makeUnreadOperationButtonLabel))
}

function saveAsUnread(card: HTMLElement): Result<unknown, FailedResponse> {
  return chainResult(errandDataUtils.getErrand(card), errand => {
    resetReadStateForScripts(card)
    const save = errandDataUtils.saveErrand(card, { ...errand, readByUserInCurrentPhase: false })
    const fetchErrand = () => fetchContent(dataSources.errand.get, errand.id, undefined)
    const isUnread = (storedErrand: Errand) => storedErrand.readByUserInCurrentPhase === false
    return checkRecordIfFailed(save, fetchErrand, isUnread).fail(() => console.error('Could not save errand!'))
  })
}

/** Opens the comments of the errand. If the user has come from there, goes back without loading the comments again. */
function openComments(errandId: number): void {
  const cameFromComments = document.getElementById('pageErrand')?.getAttribute('prevpage') === 'pageComments'
  if (cameFromComments && screenBehaviour().returnsToComments) {
    const isGoingBack = true
    activatePage('pageComments', undefined, isGoingBack)
    return
  }
  const pageComments = findComponent('pageComments')
  pageComments?.(document.getElementById('pageComments'), 'init', refTypes.ERRAND, errandId)
  activatePage('pageComments')
}
