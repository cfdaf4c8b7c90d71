/** What the buttons of an errand's flows do. */

import { dataSources } from '../catalogue/dataSources.ts'
import type { ErrandDataInfo, ErrandField, PhaseFlowInfo } from '../catalogue/records.ts'
import { callServer, fetchList } from '../catalogue/serverCalls.ts'
import { div, emptyElement, newElementWithRole } from '../components/elements.ts'
import { newButton } from '../components/forms/button.ts'
import { newSpinner } from '../components/frame/spinner.ts'
import { newLoadFailure } from '../components/loadFailure.ts'
import { dialog } from '../components/overlays/dialog.ts'
import { runAfterTyping } from '../components/userActivity.ts'
import { listen } from '../core/events.ts'
import type { FailedResponse } from '../core/failedResponse.ts'
import { sameId } from '../core/ids.ts'
import { locale } from '../core/locale.ts'
import { recheckIfFailed } from '../core/lostResponses.ts'
import { getRecord, putRecord } from '../core/records.ts'
import { renewAll, renewSaved } from './dependentFields.ts'
import { deleteErrand, readAgain } from './errandChanges.ts'
import { contentsOf, pictureWrapperOf, type ScreenController, screenForm } from './errandScreen.ts'
import { workOn } from './errandWork.ts'
import { readRefusal, signalError, tellRefusal } from './flowRefusals.ts'
import { inLanguage } from './labels.ts'
import { editsSaved, tellOfFailure } from './saving.ts'

export interface FlowScreen {
  controller: ScreenController
  errand: ErrandDataInfo
  /** The errand's card. The controller is at another element while a dialog is being filled. */
  card: HTMLElement
  /** Holds the buttons. */
  appendTo: HTMLElement
  goToPreviousPage(): void
  reloadContainerContent(dontTriggerReadUpdate?: boolean): void
}

/** A flow on its button. Once the user has confirmed it, nobody asks again. */
interface Flow {
  info: PhaseFlowInfo
  button: HTMLElement
  isForced?: boolean
}

/** What a tap on the button does, by the flow's type. */
export const flowActions: Record<string, (screen: FlowScreen, flow: Flow) => void> = {
  SCRIPT: executeOnTap,
  DIRECT: executeOnTap,
  FINISH: executeOnTap,
  DIALOG: askInDialog,
  DELETE(screen, flow) {
    const { controller, errand } = screen
    const { button, info } = flow
    button.addEventListener('click', () => {
      if (!confirm(locale.msgMobileCommon.errand.deleteOperationConfirmText)) return
      deleteErrand(errand.id, controller.getUrls(), () => execute(screen, flow)).done(
        () => screen.goToPreviousPage(),
        failed => tellOfFailure(errand.id, failed, inLanguage(info.label)),
      )
    })
  },
  CLOSE(screen, { button }) {
    button.addEventListener('click', () => screen.goToPreviousPage())
  },
  FORCEDEDIT(screen, { button }) {
    button.addEventListener('click', () => {
      putRecord(screen.appendTo, 'forced_edit', true)
      putRecord(screen.card, 'old_readByUserInCurrentPhase', null)
      const work = workOn(screen.errand.id)
      const edits = editsSaved(screen.errand.id)
      work.hold()
      edits.done(() => work.moveOn(() => screen.reloadContainerContent(), false))
    })
  },
}

/** Runs the flow on the server. */
const execute = ({ errand }: FlowScreen, { info, isForced }: Flow) =>
  callServer(dataSources.errand.errandTypePhaseTypeFlow.execute, errand.id, info.id, {
    forceExecute: isForced || undefined,
  })

/** Runs the flow, while the errand rests. When an edit before it can't be saved, only the next tap runs it. */
function run(screen: FlowScreen, flow: Flow, closeDialog?: () => void): void {
  const { controller, card, errand } = screen
  const work = workOn(errand.id)
  const follow = () => {
    closeDialog?.()
    putRecord(card, 'old_readByUserInCurrentPhase', null)
    work.moveOn(() => screen.reloadContainerContent(true))
  }
  const askToConfirm = (question: string) => {
    if (confirm(question)) {
      flow.isForced = true
      run(screen, flow, closeDialog)
    } else work.release()
  }
  const onRefusal = (failed: FailedResponse) => {
    const { kind, body } = readRefusal(failed)
    if (kind === 'unconfirmed') return runAfterTyping(() => askToConfirm(body.message || inLanguage(flow.info.label)))
    work.release()
    // Nobody knows what it has changed.
    if (!kind && body.referenceId == null) renewAll(card)
    // Who has left the errand has no field to look at.
    if (contentsOf(errand).length === 0) return tellOfFailure(errand.id, failed, inLanguage(flow.info.label))
    runAfterTyping(() => {
      signalError(errand, body, closeDialog)
      if (kind && !closeDialog && screenForm().tellsRefusals) tellRefusal(kind)
    })
  }
  const hasMovedOn = (now: ErrandDataInfo | null) =>
    now !== null && (!sameId(now.currentPhaseTypeId, errand.currentPhaseTypeId) || !now.finished !== !errand.finished)
  const edits = editsSaved(errand.id)
  work.hold()
  edits.done(areStored => {
    const now = () => readAgain(errand.id, controller.getUrls())
    if (areStored) recheckIfFailed(execute(screen, flow), now, hasMovedOn).done(follow, onRefusal)
    else work.release()
  })
}

function executeOnTap(screen: FlowScreen, flow: Flow): void {
  flow.button.addEventListener('click', () => run(screen, flow))
}

/** The dialog takes the card's place before the flow's own tap, which fills it anew each time. */
function askInDialog(screen: FlowScreen, flow: Flow): void {
  const { controller, card, errand } = screen
  const { button, info } = flow
  const errandRoleId = card.getAttribute('data-errandroleid')
  const body = newElementWithRole('contentBody', {
    'data-errandid': String(errand.id),
    'data-errandroleid': errandRoleId ?? undefined,
  })
  const footer = newElementWithRole('contentFooter')
  const showRest = (shown: boolean) => {
    for (const part of [controller.getButtonsContent(), pictureWrapperOf(controller)]) if (part) part.hidden = !shown
  }
  const header = inLanguage(info.flowActionHeader)
  dialog(button, 'init', {
    ...(header && { header }),
    parentElementContainer: card,
    contentElement: div('', body, footer),
    onClosed: () => showRest(true),
  })
  const close = () => void dialog(button, 'toggleOpen', false)
  // The card shows what was saved in the dialog when it is back, also if the flow is not run.
  listen(body, `${body.id}_dependancy`, ({ detail: { valueTypeId } }) => renewSaved(card, valueTypeId))

  button.addEventListener('click', () => {
    emptyElement(body)
    emptyElement(footer)
    showRest(false)
    const work = workOn(errand.id)
    work.addContent(body)
    const urls = controller.getUrls()
    const fetch = urls.errandTypePhaseTypeFlowErrandTypeVisibleValueTypeOfPhaseTypeDataInfosGetFunction
    const load = () => {
      // Gone when the dialog was closed: its next opening loads anew.
      const sign = newSpinner()
      body.append(sign)
      const show = (fields: ErrandField[]) => {
        if (!sign.isConnected) return
        sign.remove()
        const isForcedEdit = getRecord(screen.appendTo, 'forced_edit') === true
        // The fields are drawn into what the controller is at now, however late they come.
        controller.setErrandContent(body).loadErrandValues(errand, fields, undefined, isForcedEdit)
        controller.setErrandContent(card)
      }
      const onAnyError = () => sign.replaceWith(newLoadFailure(load))
      const query = { errandId: errand.id, errandRoleId }
      editsSaved(errand.id).done(() => fetchList(fetch, info.id, query).done(show, onAnyError))
    }
    load()
    const label = inLanguage(info.flowActionOkButtonLabel) || 'Default ok btn'
    const ok = newButton(footer, { label, styleClass: 'flowButton' })
    work.addButton(ok)
    ok.addEventListener('click', () => run(screen, flow, close))
  })
}
