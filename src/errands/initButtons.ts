/** The buttons below an errand's fields: mark it unread, comment on it, and move it on. */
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
import { lifeOf, type ScreenController, screenForm, whileShown } from './errandScreen.ts'
import { workOn } from './errandWork.ts'
import { type FlowScreen, flowActions } from './flowActions.ts'
import { inLanguage } from './labels.ts'
import { tellOfFailure } from './saving.ts'

type Flag = boolean | null | undefined

/** What is left out is as the errand says; null and false switch a part off. */
export interface ButtonsToInit {
  pictureButton?: Flag
  unreadButton?: Flag
  commentButton?: Flag
  errandTypePhaseTypeFlowButton?: Flag
}

/**
 * Builds the buttons at the end of the element, with the pictures before them. Answers the controller at once. `onSuccess`
 * comes when all that can be had stands there: what can't be loaded says so, and is asked for again with a tap.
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
  const life = lifeOf(card)
  const work = workOn(errand.id)
  const { phase } = work
  // A new card that doesn't come after all leaves people with the former one.
  life.addEventListener('abort', () => work.giveBack(phase))
  const container = div('buttonContainer')
  container.style.width = '100%'
  this.setButtonsContent(container)
  const screen = {
    controller: this,
    errand,
    card,
    appendTo,
    goToPreviousPage: whileShown(errand, goToPreviousPage),
    reloadContainerContent: whileShown(errand, reloadContainerContent),
  }

  const begin = (mayViewComments: boolean) => {
    const wanted = wantedParts(buttonsToInit ?? {}, errand, mayViewComments)
    const ready = deferred()
    ready.result.done(() => {
      if (!life.aborted) onSuccess?.()
    })
    if (!Object.values(wanted).includes(true)) ready.succeed()
    const load = () => {
      errandDataUtils.getErrandInfo(card).done(
        info => !life.aborted && build(screen, container, wanted, info, ready.succeed),
        () => {
          appendTo.append(newLoadFailure(load))
          ready.succeed()
        },
      )
    }
    load()
  }
  vorhold.currentUser().done(
    user => begin(getCommentPermissionByUser(user).view),
    () => begin(false),
  )
  return this
}

type Parts = Record<'pictures' | 'unread' | 'comments' | 'flows', boolean>

function wantedParts(asked: ButtonsToInit, errand: ErrandDataInfo, mayViewComments: boolean): Parts {
  const { partsByErrand, comments } = screenForm()
  const ofErrand = (flag: Flag) => !partsByErrand || (flag ?? true)
  const {
    pictureButton = ofErrand(errand.usePictureButton),
    unreadButton = ofErrand(errand.useUnreadButton),
    commentButton = true,
    errandTypePhaseTypeFlowButton = true,
  } = asked
  const hasComments = comments !== 'none' && (mayViewComments || comments !== 'whereAllowed')
  return {
    pictures: Boolean(pictureButton),
    unread: Boolean(unreadButton),
    comments: Boolean(commentButton) && hasComments,
    flows: Boolean(errandTypePhaseTypeFlowButton),
  }
}

function build(screen: FlowScreen, container: HTMLElement, wanted: Parts, info: ErrandDataInfo, end: () => void) {
  const { controller, card, appendTo } = screen
  const { makeUnreadOperationButtonLabel, commentButtonLabel } = locale.msgMobileCommon.errand
  const { buttonRule, flowsJoinButtons } = screenForm()
  if (wanted.pictures) {
    if (!controller.getPictureButtonsContent()) controller.setPictureButtonsContent(appendTo)
    controller.initPictureButton(screen.errand)
  }

  appendTo.append(container)
  const newFlowGroup = () => newButtonGroup(container, { styleClass: 'flowButtonGroup marginTop' })
  const rule = wanted.unread ? [document.createElement('hr')] : []
  if (buttonRule === 'above') container.append(...rule)
  const hasGroup = wanted.unread || wanted.comments
  const group = hasGroup ? (buttonRule === 'above' ? newFlowGroup() : newButtonGroup(container)) : null
  if (buttonRule === 'below') container.append(...rule)
  const addButton = (name: string, label: string, onClick: () => void) =>
    newButton(group, { id: `${card.id}_${name}`, label, styleClass: 'flowButton quiet', onClick })
  if (wanted.unread) {
    workOn(info.id).addButton(
      addButton('unreadButton', makeUnreadOperationButtonLabel, () => markUnread(card, info.id)),
    )
  }
  if (wanted.comments) addButton('commentButton', commentButtonLabel, () => openComments(info.id))
  if (wanted.flows) addFlows(screen, (flowsJoinButtons && group) || newFlowGroup(), info, end)
  else end()
}

function addFlows(screen: FlowScreen, group: HTMLElement, info: ErrandDataInfo, end: () => void): void {
  const { controller, card, errand } = screen
  if (!hasFlows(errand)) {
    end()
    return
  }
  const errandRoleId = card.getAttribute('data-errandroleid')
  const query = { errandId: info.id, errandRoleId, forMobileApplication: true }
  const load = () => {
    const flows = fetchList(controller.getUrls().errandTypePhaseTypeFlowGetFunction, errand.currentPhaseTypeId, query)
    flows.done(
      flows => {
        for (const flow of flows) if (isOffered(flow, errand)) addFlow(screen, group, flow)
      },
      () => group.append(newLoadFailure(load)),
    )
    flows.done(end, end)
  }
  load()
}

function hasFlows({ finished }: ErrandDataInfo): boolean {
  const { partsByErrand, flowsWithoutFinished } = screenForm()
  if (!partsByErrand) return finished === false
  return flowsWithoutFinished || typeof finished === 'boolean'
}

/** The looks of those that don't move the errand on. */
const quietFlows: Record<string, string> = { CLOSE: 'quiet', FORCEDEDIT: 'quiet', DELETE: 'quiet delete' }

/** A finished errand can only be taken further, by the flows that are meant for it. */
function isOffered({ forFinishedPhase, flowActionType }: PhaseFlowInfo, { finished }: ErrandDataInfo): boolean {
  if (!screenForm().partsByErrand) return true
  if (!finished) return forFinishedPhase !== true
  return forFinishedPhase === true && !Object.hasOwn(quietFlows, flowActionType)
}

function addFlow(screen: FlowScreen, group: HTMLElement, info: PhaseFlowInfo): void {
  const { id, label, flowActionType } = info
  const action = Object.hasOwn(flowActions, flowActionType) && flowActions[flowActionType]
  if (!action) {
    console.error('Could not execute flow button command.', info)
    return
  }
  const button = newButton(group, {
    id: `${screen.card.id}_flowButton_${id}`,
    label: inLanguage(label),
    styleClass: `flowButton ${quietFlows[flowActionType] ?? ''}`,
  })
  // "Close" only leads away.
  if (flowActionType !== 'CLOSE') workOn(screen.errand.id).addButton(button)
  action(screen, { info, button })
}

/** Stores the whole errand: a flow waits for it, or would be taken back. */
function markUnread(card: HTMLElement, errandId: number): void {
  workOn(errandId).save(card, onEnd => {
    const marking = chainResult(errandDataUtils.getErrand(card), errand => {
      putRecord(card, 'old_readByUserInCurrentPhase', null)
      const saved = errandDataUtils.saveErrand(card, { ...errand, readByUserInCurrentPhase: false })
      const read = () => fetchContent(dataSources.errand.get, errand.id, undefined)
      return recheckIfFailed(saved, read, now => now.readByUserInCurrentPhase === false).fail(() =>
        console.error('Could not save errand!'),
      )
    })
    marking.done(onEnd, failed => {
      onEnd()
      tellOfFailure(errandId, failed, locale.msgMobileCommon.errand.makeUnreadOperationButtonLabel)
    })
  })
}

/** Back to the comments where the user came from them. */
function openComments(errandId: number): void {
  const cameFromComments = document.getElementById('pageErrand')?.getAttribute('prevpage') === 'pageComments'
  if (cameFromComments && screenForm().comments !== 'open') {
    activatePage('pageComments', undefined, true)
    return
  }
  findComponent('pageComments')?.(document.getElementById('pageComments'), 'init', refTypes.ERRAND, errandId)
  activatePage('pageComments')
}
