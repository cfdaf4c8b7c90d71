/** Builds the buttons below an errand's fields: "Mark unread", "Comments" and the flows. */

import './errandButtons.css'
import { getCommentPermissionByUser } from '../account/access.ts'
import { vorhold } from '../account/vorhold.ts'
import { dataSources } from '../catalogue/dataSources.ts'
import type { ErrandDataInfo, PhaseFlowInfo } from '../catalogue/records.ts'
import { fetchContent, fetchList } from '../catalogue/serverCalls.ts'
import { div } from '../components/elements.ts'
import { newButton } from '../components/forms/button.ts'
import { newButtonGroup } from '../components/forms/buttonGroup.ts'
import { activatePage } from '../components/frame/activatePage.ts'
import { newLoadFailure } from '../components/loadFailure.ts'
import { findComponent } from '../core/component.ts'
import { chainResult, deferred } from '../core/deferred.ts'
import { refTypes } from '../core/enums.ts'
import { locale } from '../core/locale.ts'
import { recheckIfFailed } from '../core/lostResponses.ts'
import { putRecord } from '../core/records.ts'
import { errandDataUtils } from './errandData.ts'
import { type ErrandScreen, ifStillShown, type ScreenController, signalOf } from './errandScreen.ts'
import { errandStateOf } from './errandState.ts'
import { flowActions } from './flowActions.ts'
import { translateLabel } from './labels.ts'
import { reportFailure } from './saving.ts'
import { screenForm } from './screenForm.ts'

type Flag = boolean | null | undefined

/** Which parts of the screen are built. The errand decides about missing ones; null and false switch a part off. */
export interface ButtonsToInit {
  pictureButton?: Flag
  unreadButton?: Flag
  commentButton?: Flag
  errandTypePhaseTypeFlowButton?: Flag
}

/**
 * Builds the buttons at the end of the element, after the errand's pictures. Returns the controller immediately.
 * `onSuccess` runs when everything is loaded. Parts that can't be loaded show a message with a retry button instead.
 */
export function initButtons<Self extends ScreenController>(
  this: Self,
  appendTo: HTMLElement,
  buttonsToInit: ButtonsToInit | null | undefined,
  errand: ErrandDataInfo,
  goToPreviousPage: () => void,
  reloadContainerContent: (dontTriggerReadUpdate?: boolean) => void,
  onSuccess?: () => void,
): Self {
  const card = this.getErrandContent()!
  const signal = signalOf(card)
  const container = div('buttonContainer')
  container.style.width = '100%'
  this.setButtonsContent(container)

  const errandState = errandStateOf(errand.id)
  const { outdatedSignal } = errandState
  // If a new card is removed before it was shown, the user stays with the old one.
  signal.addEventListener('abort', () => errandState.handleFailedReload(outdatedSignal))

  const screen = {
    controller: this,
    errand,
    card,
    appendTo,
    goToPreviousPage: ifStillShown(errand, goToPreviousPage),
    reloadContainerContent: ifStillShown(errand, reloadContainerContent),
  }
  const build = (mayViewComments: boolean) => {
    const parts = selectParts(buttonsToInit ?? {}, errand, mayViewComments)
    loadParts(screen, container, parts, () => {
      if (!signal.aborted) onSuccess?.()
    })
  }
  vorhold.currentUser().done(
    user => build(getCommentPermissionByUser(user).view),
    () => build(false),
  )
  return this
}

type Parts = Record<'pictures' | 'unread' | 'comments' | 'flows', boolean>

function selectParts(buttonsToInit: ButtonsToInit, errand: ErrandDataInfo, mayViewComments: boolean): Parts {
  const { errandHidesParts, hasCommentButton, checksCommentPermission } = screenForm()
  const isEnabledByErrand = (flag: Flag) => !errandHidesParts || (flag ?? true)
  const {
    pictureButton = isEnabledByErrand(errand.usePictureButton),
    unreadButton = isEnabledByErrand(errand.useUnreadButton),
    commentButton = true,
    errandTypePhaseTypeFlowButton = true,
  } = buttonsToInit
  const canShowComments = hasCommentButton && (mayViewComments || !checksCommentPermission)
  return {
    pictures: Boolean(pictureButton),
    unread: Boolean(unreadButton),
    comments: Boolean(commentButton) && canShowComments,
    flows: Boolean(errandTypePhaseTypeFlowButton),
  }
}

function loadParts(screen: ErrandScreen, container: HTMLElement, parts: Parts, onReady: () => void): void {
  const { card, appendTo } = screen
  const signal = signalOf(card)
  // The errand can be loaded again after a failure, but `onReady` must run only once.
  const ready = deferred()
  ready.result.done(onReady)
  const hasNoParts = !Object.values(parts).includes(true)
  if (hasNoParts) ready.succeed()

  const load = () => {
    errandDataUtils.getErrandInfo(card).done(
      errandInfo => {
        if (!signal.aborted) buildParts(screen, container, parts, errandInfo, ready.succeed)
      },
      () => {
        appendTo.append(newLoadFailure(load))
        ready.succeed()
      },
    )
  }
  load()
}

const flowGroupClass = 'flowButtonGroup marginTop'

function buildParts(
  screen: ErrandScreen,
  container: HTMLElement,
  parts: Parts,
  errandInfo: ErrandDataInfo,
  onReady: () => void,
): void {
  const { controller, appendTo, errand } = screen
  if (parts.pictures) {
    if (!controller.getPictureButtonsContent()) controller.setPictureButtonsContent(appendTo)
    controller.initPictureButton(errand)
  }
  appendTo.append(container)
  const buttonGroup = buildButtonGroup(screen, container, parts, errandInfo)
  if (parts.flows) {
    const joinedGroup = screenForm().flowsJoinButtons ? buttonGroup : null
    const flowGroup = joinedGroup ?? newButtonGroup(container, { styleClass: flowGroupClass })
    loadFlows(screen, flowGroup, errandInfo, onReady)
  } else {
    onReady()
  }
}

/** Builds "Mark unread" and "Comments", with a separator. Returns null if there is neither of these buttons. */
function buildButtonGroup(
  { card }: ErrandScreen,
  container: HTMLElement,
  parts: Parts,
  { id }: ErrandDataInfo,
): HTMLElement | null {
  if (!parts.unread && !parts.comments) return null
  const { buttonSeparator, buttonGroupClass } = screenForm()
  const { makeUnreadOperationButtonLabel, commentButtonLabel } = locale.msgMobileCommon.errand
  const group = newButtonGroup(container, { styleClass: buttonGroupClass })
  const addButton = (name: string, label: string, onClick: () => void) =>
    newButton(group, { id: `${card.id}_${name}`, label, styleClass: 'flowButton quiet', onClick })
  if (parts.unread) {
    const separator = document.createElement('hr')
    if (buttonSeparator === 'above') group.before(separator)
    else group.after(separator)
    const unreadButton = addButton('unreadButton', makeUnreadOperationButtonLabel, () => markUnread(card, id))
    errandStateOf(id).addButton(unreadButton)
  }
  if (parts.comments) addButton('commentButton', commentButtonLabel, () => openComments(id))
  return group
}

function loadFlows(screen: ErrandScreen, group: HTMLElement, errandInfo: ErrandDataInfo, onReady: () => void): void {
  const { controller, card, errand } = screen
  if (!hasFlows(errand)) {
    onReady()
    return
  }
  const errandRoleId = card.getAttribute('data-errandroleid')
  const query = { errandId: errandInfo.id, errandRoleId, forMobileApplication: true }
  const { errandTypePhaseTypeFlowGetFunction } = controller.getUrls()
  fetchList(errandTypePhaseTypeFlowGetFunction, errand.currentPhaseTypeId, query).done(
    flows => {
      for (const flow of flows.filter(flow => isOffered(flow, errand))) addFlowButton(screen, group, flow)
      onReady()
    },
    () => {
      group.append(newLoadFailure(() => loadFlows(screen, group, errandInfo, onReady)))
      onReady()
    },
  )
}

function hasFlows({ finished }: ErrandDataInfo): boolean {
  const { errandsWithFlows } = screenForm()
  if (errandsWithFlows === 'unfinished') return finished === false
  return errandsWithFlows === 'all' || typeof finished === 'boolean'
}

/** The classes of the flows that don't move the errand to another phase. */
const quietFlowClasses: Record<string, string> = { CLOSE: 'quiet', FORCEDEDIT: 'quiet', DELETE: 'quiet delete' }

/** A finished errand offers only flows that are meant for it, and that move it to another phase. */
function isOffered({ forFinishedPhase, flowActionType }: PhaseFlowInfo, { finished }: ErrandDataInfo): boolean {
  if (!screenForm().flowsDependOnFinished) return true
  if (!finished) return forFinishedPhase !== true
  return forFinishedPhase === true && !Object.hasOwn(quietFlowClasses, flowActionType)
}

function addFlowButton(screen: ErrandScreen, group: HTMLElement, flow: PhaseFlowInfo): void {
  const { id, label, flowActionType } = flow
  const addListeners = Object.hasOwn(flowActions, flowActionType) ? flowActions[flowActionType] : undefined
  if (!addListeners) {
    console.error('Could not execute flow button command.', flow)
    return
  }
  const button = newButton(group, {
    id: `${screen.card.id}_flowButton_${id}`,
    label: translateLabel(label),
    styleClass: `flowButton ${quietFlowClasses[flowActionType] ?? ''}`,
  })
  const changesErrand = flowActionType !== 'CLOSE'
  if (changesErrand) errandStateOf(screen.errand.id).addButton(button)
  addListeners(screen, { info: flow, button })
}

/**
 * Sends the whole errand to the server, marked as unread. This counts as a save, so that flows wait for it: the errand
 * that is sent is still in the old phase, and would undo a flow.
 */
function markUnread(card: HTMLElement, errandId: number): void {
  errandStateOf(errandId).queueSave(card, onEnd => {
    const marking = chainResult(errandDataUtils.getErrand(card), errand => {
      putRecord(card, 'old_readByUserInCurrentPhase', null)
      return recheckIfFailed(
        errandDataUtils.saveErrand(card, { ...errand, readByUserInCurrentPhase: false }),
        () => fetchContent(dataSources.errand.get, errand.id, undefined),
        storedErrand => storedErrand.readByUserInCurrentPhase === false,
      ).fail(() => console.error('Could not save errand!'))
    })
    marking.done(onEnd, failed => {
      onEnd()
      reportFailure(errandId, failed, locale.msgMobileCommon.errand.makeUnreadOperationButtonLabel)
    })
  })
}

/** Opens the comments of the errand. If the user has come from there, goes back instead, without loading them again. */
function openComments(errandId: number): void {
  const cameFromComments = document.getElementById('pageErrand')?.getAttribute('prevpage') === 'pageComments'
  if (cameFromComments && screenForm().returnsToComments) {
    activatePage('pageComments', undefined, true)
    return
  }
  const pageComments = findComponent('pageComments')
  pageComments?.(document.getElementById('pageComments'), 'init', refTypes.ERRAND, errandId)
  activatePage('pageComments')
}
