/**
 * Runs the flows of an errand. A flow is a button that, for example, moves the errand to its next phase or deletes it.
 */

import { dataSources } from '../catalogue/dataSources.ts'
import type { ErrandDataInfo, ErrandField, PhaseFlowInfo } from '../catalogue/records.ts'
import { callServer, fetchList } from '../catalogue/serverCalls.ts'
import { div, emptyElement, newElementWithRole } from '../components/elements.ts'
import { newButton } from '../components/forms/button.ts'
import { newSpinner } from '../components/frame/spinner.ts'
import { newLoadFailure } from '../components/loadFailure.ts'
import { dialog } from '../components/overlays/dialog.ts'
import { runAfterTyping } from '../components/userActivity.ts'
import { chainResult, type Result } from '../core/deferred.ts'
import { listen } from '../core/events.ts'
import type { FailedResponse } from '../core/failedResponse.ts'
import { sameId } from '../core/ids.ts'
import { locale } from '../core/locale.ts'
import { checkRecordIfFailed } from '../core/lostResponses.ts'
import { getRecord, putRecord } from '../core/records.ts'
import { deleteErrand, fetchErrandIfExists } from './deleteErrand.ts'
import { refreshAllFields, refreshSavedField } from './dependentFields.ts'
import {
  type ErrandScreen,
  isErrandOpen,
  loadFields,
  pictureWrapperOf,
  resetReadStateForScripts,
  type ScreenController,
} from './errandScreen.ts'
import { errandStateOf } from './errandState.ts'
import { errandOperationsOf } from './errandUrls.ts'
import { retryFailedSaves } from './field.ts'
import { explainInvalidEntry, explainRefusal, isUnexplained, readRefusal } from './flowRefusals.ts'
import { translateLabel } from './labels.ts'
import { reportFailure, saveAllEdits } from './saving.ts'

interface Flow {
  info: PhaseFlowInfo
  button: HTMLElement
  /** Closes the dialog in which the user fills in the fields of the flow. Missing if the flow has no dialog. */
  closeDialog?(): void
  /** Whether the user has confirmed the server's question. The server then doesn't ask again. */
  isForced?: boolean
}

/** For each type of flow, a function that adds the click listener of its button. */
export const flowActions: Record<string, (screen: ErrandScreen, flow: Flow) => void> = {
  SCRIPT: runFlowOnClick,
  DIRECT: runFlowOnClick,
  FINISH: runFlowOnClick,
  DIALOG: openDialogOnClick,
  DELETE: deleteErrandOnClick,
  CLOSE(screen, { button }) {
    button.addEventListener('click', () => screen.goToPreviousPage())
  },
  FORCEDEDIT(screen, { button }) {
    button.addEventListener('click', () => reloadForForcedEdit(screen))
  },
}

const labelOf = ({ info }: Flow) => translateLabel(info.label)

function runFlowOnClick(screen: ErrandScreen, flow: Flow): void {
  flow.button.addEventListener('click', () => runFlow(screen, flow))
}

function deleteErrandOnClick(screen: ErrandScreen, flow: Flow): void {
  const { controller, errand } = screen
  const deleteAndLeave = () => {
    // The server deletes the errand when it runs this flow.
    const sendDeletion = () => sendFlow(errand, flow)
    deleteErrand(errand.id, controller.getUrls(), sendDeletion).done(
      () => screen.goToPreviousPage(),
      failed => reportFailure(errand.id, failed, labelOf(flow)),
    )
  }
  flow.button.addEventListener('click', () => {
    if (confirm(locale.msgMobileCommon.errand.deleteOperationConfirmText)) deleteAndLeave()
  })
}

/** Reloads the errand, so that the user can edit fields that are usually read-only. */
function reloadForForcedEdit({ footer, card, errand, reloadContainerContent }: ErrandScreen): void {
  putRecord(footer, 'forced_edit', true)
  resetReadStateForScripts(card)
  const errandState = errandStateOf(errand.id)
  const edits = saveAllEdits(errand.id)
  errandState.lock()
  edits.done(() => errandState.markOutdated({ reload: () => reloadContainerContent(), isErrandChanged: false }))
}

function sendFlow({ id }: ErrandDataInfo, { info, isForced }: Flow) {
  const query = { forceExecute: isForced || undefined }
  return callServer(dataSources.errand.errandTypePhaseTypeFlow.execute, id, info.id, query)
}

/**
 * Saves all edits, then runs the flow. This includes edits that could not be saved earlier. If an edit is invalid or
 * can't be saved, the flow isn't run: the user sees the reason, and can tap the button again.
 */
function runFlow(screen: ErrandScreen, flow: Flow): void {
  const { errand } = screen
  const errandState = errandStateOf(errand.id)
  retryFailedSaves(errand.id)
  const edits = saveAllEdits(errand.id)
  errandState.lock()
  edits.done(areAllSaved => {
    if (areAllSaved && !explainInvalidEntry(screen, flow)) executeFlow(screen, flow)
    else errandState.unlock()
  })
}

function executeFlow(screen: ErrandScreen, flow: Flow): void {
  const { controller, errand } = screen
  const fetchErrand = () => fetchErrandIfExists(errand.id, controller.getUrls())
  const isInNewPhase = (newErrand: ErrandDataInfo | null) => newErrand !== null && hasChangedPhase(errand, newErrand)
  const reload = () => reloadAfterFlow(screen, flow)
  checkRecordIfFailed(sendFlow(errand, flow), fetchErrand, isInNewPhase).done(reload, failed => {
    const handleFailure = () => handleFailedFlow(screen, flow, failed)
    const reloadIfInNewPhase = (newErrand: ErrandDataInfo | null) => {
      if (isInNewPhase(newErrand)) reload()
      else handleFailure()
    }
    // Another user may have moved the errand to a phase that has other fields and flows. After other failures,
    // `checkRecordIfFailed` has already compared the phases.
    const mayBeInNewPhase = failed.status === 400 && isUnexplained(errand, readRefusal(failed))
    if (mayBeInNewPhase) fetchErrand().done(reloadIfInNewPhase, handleFailure)
    else handleFailure()
  })
}

function hasChangedPhase(oldErrand: ErrandDataInfo, newErrand: ErrandDataInfo): boolean {
  const isSamePhase = sameId(newErrand.currentPhaseTypeId, oldErrand.currentPhaseTypeId)
  return !isSamePhase || Boolean(newErrand.finished) !== Boolean(oldErrand.finished)
}

function reloadAfterFlow({ card, errand, reloadContainerContent }: ErrandScreen, { closeDialog }: Flow): void {
  closeDialog?.()
  resetReadStateForScripts(card)
  errandStateOf(errand.id).markOutdated({ reload: () => reloadContainerContent(true) })
}

function handleFailedFlow(screen: ErrandScreen, flow: Flow, failed: FailedResponse): void {
  const { card, errand } = screen
  const refusal = readRefusal(failed)
  if (refusal.reason === 'unconfirmed') {
    const question = refusal.body.message || labelOf(flow)
    runAfterTyping(() => runFlowIfConfirmed(screen, flow, question))
    return
  }
  errandStateOf(errand.id).unlock()
  const mayHaveChangedFields = !refusal.reason && refusal.body.referenceId == null
  if (mayHaveChangedFields) refreshAllFields(card)
  if (isErrandOpen(errand)) runAfterTyping(() => explainRefusal(errand, refusal, flow))
  else reportFailure(errand.id, failed, labelOf(flow))
}

function runFlowIfConfirmed(screen: ErrandScreen, flow: Flow, question: string): void {
  if (confirm(question)) {
    flow.isForced = true
    runFlow(screen, flow)
  } else {
    errandStateOf(screen.errand.id).unlock()
  }
}

/**
 * Makes the flow's button open a dialog in place of the card. The dialog shows the fields of the flow, and a button
 * that runs the flow.
 */
function openDialogOnClick(screen: ErrandScreen, flow: Flow): void {
  const { controller, card } = screen
  const { button } = flow
  const flowDialog = addDialogToButton(screen, flow)
  const onDialogOpened = () => {
    showButtonsAndPictures(controller, false)
    fillDialog(screen, flow, flowDialog)
  }
  flow.closeDialog = () => void dialog(button, 'toggleOpen', false)
  refreshCardAfterSaves(card, flowDialog.body)
  // The `dialog` component has added its own click listener before. That listener runs first, and opens the dialog.
  button.addEventListener('click', onDialogOpened)
}

interface FlowDialog {
  /** Contains the fields of the flow. */
  body: HTMLElement
  /** Contains the button that runs the flow. */
  footer: HTMLElement
}

/** Adds an empty dialog to the flow's button. A tap on the button opens the dialog. */
function addDialogToButton({ controller, card, errand }: ErrandScreen, { button, info }: Flow): FlowDialog {
  const body = newElementWithRole('contentBody', {
    'data-errandid': String(errand.id),
    'data-errandroleid': card.getAttribute('data-errandroleid') ?? undefined,
  })
  const footer = newElementWithRole('contentFooter')
  const header = translateLabel(info.flowActionHeader)
  dialog(button, 'init', {
    ...(header && { header }),
    parentElementContainer: card,
    contentElement: div('', body, footer),
    onClosed: () => showButtonsAndPictures(controller, true),
  })
  return { body, footer }
}

/** Updates the card after each save in the dialog, because the user can close the dialog without running the flow. */
function refreshCardAfterSaves(card: HTMLElement, dialogBody: HTMLElement): void {
  const saveEvent = `${dialogBody.id}_dependancy` as const
  listen(dialogBody, saveEvent, ({ detail }) => refreshSavedField(card, detail.valueTypeId))
}

function fillDialog(screen: ErrandScreen, flow: Flow, { body, footer }: FlowDialog): void {
  emptyElement(body)
  emptyElement(footer)
  errandStateOf(screen.errand.id).addContent(body)
  loadDialogFields(screen, flow.info, body)
  addOkButton(screen, flow, footer)
}

function showButtonsAndPictures(controller: ScreenController, isVisible: boolean): void {
  const buttons = controller.getButtonsContent()
  const pictures = pictureWrapperOf(controller)
  if (buttons) buttons.hidden = !isVisible
  if (pictures) pictures.hidden = !isVisible
}

function loadDialogFields(screen: ErrandScreen, flow: PhaseFlowInfo, body: HTMLElement): void {
  const spinner = newSpinner()
  body.append(spinner)
  const showFields = (fields: ErrandField[]) => {
    const isDialogClosed = !spinner.isConnected
    if (isDialogClosed) return
    spinner.remove()
    buildDialogFields(screen, fields, body)
  }
  const showFailure = () => spinner.replaceWith(newLoadFailure(() => loadDialogFields(screen, flow, body)))
  saveEditsAndFetchFields(screen, flow).done(showFields, showFailure)
}

/** Requests the fields of the flow. Saves all edits first, so that the response includes them. */
function saveEditsAndFetchFields(screen: ErrandScreen, flow: PhaseFlowInfo): Result<ErrandField[], FailedResponse> {
  const { controller, errand, card } = screen
  const { getFlowFields } = errandOperationsOf(controller.getUrls())
  const query = { errandId: errand.id, errandRoleId: card.getAttribute('data-errandroleid') }
  return chainResult(saveAllEdits(errand.id), () => fetchList(getFlowFields, flow.id, query))
}

function buildDialogFields(screen: ErrandScreen, fields: ErrandField[], body: HTMLElement): void {
  const { controller, errand } = screen
  const unlocksReadonlyFields = getRecord(screen.footer, 'forced_edit') === true
  loadFields(controller, { content: body, errand, fields, unlocksReadonlyFields })
}

function addOkButton(screen: ErrandScreen, flow: Flow, footer: HTMLElement): void {
  const label = translateLabel(flow.info.flowActionOkButtonLabel) || 'Default ok btn'
  const okButton = newButton(footer, { label, styleClass: 'flowButton' })
  errandStateOf(screen.errand.id).disableWhileLocked(okButton)
  okButton.addEventListener('click', () => runFlow(screen, flow))
}
