/**
 * A button with which the user reports an error. It creates an errand of the organisation's type for error reports, and
 * opens it in a popup. If the user closes the popup, the errand remains on the server. "Cancel" deletes it.
 */

import './errorReportHandler.css'
import { chooseDataSources, dataSources } from '../catalogue/dataSources.ts'
import type { Errand, ErrandDataInfo, ErrandField, ErrorReportSetup } from '../catalogue/records.ts'
import { callServer, fetchContent, fetchList } from '../catalogue/serverCalls.ts'
import { emptyElement, newElementWithRole } from '../components/elements.ts'
import { newButton, newButtonPrepend } from '../components/forms/button.ts'
import { newSpinner } from '../components/frame/spinner.ts'
import { newLoadFailure } from '../components/loadFailure.ts'
import { showErrorPopup } from '../components/overlays/errorPopup.ts'
import { newPopup, popup } from '../components/overlays/popup.ts'
import { setBackHandler } from '../components/overlays/windows.ts'
import { registerComponent } from '../core/component.ts'
import { componentState } from '../core/componentState.ts'
import { chainResult, mapResult, type Result } from '../core/deferred.ts'
import type { FailedResponse } from '../core/failedResponse.ts'
import { format } from '../core/format/text.ts'
import { locale } from '../core/locale.ts'
import { generateElementId } from '../core/siblings.ts'
import { CommonErrands } from './commonErrands.ts'
import { deleteErrand } from './deleteErrand.ts'
import { errandCreator } from './errandCreator.ts'
import { errandDataUtils } from './errandData.ts'
import { loadFields } from './errandScreen.ts'
import { errandStateOf } from './errandState.ts'
import { errandsBehaviour } from './errandsBehaviour.ts'
import { type ErrandUrls, errandOperationsOf, fieldsQuery } from './errandUrls.ts'
import { screenBehaviour } from './screenBehaviour.ts'

/** Values for the fields of the new errand. The keys are the reference types of the fields. */
export type ReferenceTypeData = Record<string, { value: unknown; searchableValue: unknown }>

export interface ErrorReportHandlerOptions {
  id?: string
  referenceTypeData?: ReferenceTypeData
  /** Runs before the report is opened. If it returns false, the report isn't opened. */
  beforeOnClick?(event: MouseEvent): unknown
  /** Whether the button is available without a network. */
  offlineSupport?: boolean
  /** The kind and the id of the record to which the report is linked. Before framework 2.0, reports aren't linked. */
  creatorRefType?: number
  creatorId?: number
}

interface HandlerState extends ErrorReportHandlerOptions {
  referenceTypeData: ReferenceTypeData
  /** The popup of the report, while it is open. */
  $popup?: HTMLElement | undefined
}

const { initState, stateOf } = componentState<HandlerState>('errorReportHandler')

export const errorReportHandler = registerComponent(
  'errorReportHandler',
  {
    init(element, options: ErrorReportHandlerOptions = {}) {
      element.id = options.id || generateElementId('errorReportHandler__')
      element.setAttribute('data-role', 'errorReportHandler')
      initState(element, signal => {
        const query = { orderBy: 'rowIndex,columnIndex', orderAsc: true, lang: locale.languageCode }
        const { errandType } = chooseDataSources(options.offlineSupport)
        errandType.errorReport.setupData.get(query, setup => {
          const acceptsReports = setup && Object.keys(setup).length > 0
          if (acceptsReports && !signal.aborted) addReportButton(element, setup)
        })
        return { referenceTypeData: {}, ...options }
      })
    },
    closeAndReset: element => closeReport(stateOf(element)),
    /** Shows either the loader or the fields and pictures of the report. */
    toggleLoader(element, doShowLoader: boolean) {
      const setHidden = (name: string, isHidden: boolean) => {
        const part = document.getElementById(`${element.id}__${name}`)
        if (part) part.hidden = isHidden
      }
      setHidden('errandLoader', !doShowLoader)
      setHidden('errandContent', doShowLoader)
      setHidden('pictureButtonsContent', doShowLoader)
    },
    backButtonFunction: element => closeReport(stateOf(element)),
  },
  {},
  {
    runInit: 'always',
    destroy: false,
    values: {
      referenceTypeData: {
        nullReads: true,
        read: element => stateOf(element).referenceTypeData,
        write(element, data: ReferenceTypeData) {
          stateOf(element).referenceTypeData = data
        },
      },
    },
  },
)

function addReportButton(element: HTMLElement, setup: ErrorReportSetup): void {
  const label = format(locale.msgMobileCommon.errand.createErrandBtn, setup.errandTypeName)
  const button = newButton(element, { label, styleClass: 'quiet' })
  button.addEventListener('click', event => {
    const { beforeOnClick } = stateOf(element)
    const isCancelled = typeof beforeOnClick === 'function' && beforeOnClick(event) === false
    if (isCancelled) {
      event.preventDefault()
      event.stopPropagation()
    } else {
      openReport(element, setup)
    }
  })
}

/**
 * Adds or removes the listener for the back button that the host page's scripts have put on `$`. While a report is
 * open, this listener is removed, and the back button closes the report instead.
 */
function toggleBackButtonOfHost(isEnabled: boolean): void {
  const { app } = Object(window.$) as { app?: { backButtonFunction?: EventListener } }
  if (!app?.backButtonFunction) return
  if (isEnabled) document.addEventListener('backbutton', app.backButtonFunction)
  else document.removeEventListener('backbutton', app.backButtonFunction)
}

/**
 * Closes the popup with the error report. This also works if the button that has opened the popup doesn't exist any
 * more: reloading the errand behind the popup removes the button.
 */
function closeReport(handler: HandlerState): void {
  const { $popup } = handler
  handler.$popup = undefined
  popup($popup, 'close')
  toggleBackButtonOfHost(true)
}

/** A popup that shows a new error report. */
interface ReportPopup {
  /**
   * The element of the component `errorReportHandler`. The ids of the popup's parts begin with the id of this element.
   */
  element: HTMLElement
  setup: ErrorReportSetup
  $popup: HTMLElement
  isOpen(): boolean
  close(): void
}

/** Creates an error report and opens it. If one is open already, it is shown instead. */
function openReport(element: HTMLElement, setup: ErrorReportSetup): void {
  const handler = stateOf(element)
  if (handler.$popup) {
    popup(handler.$popup, 'show')
    return
  }
  const reportPopup = openReportPopup(element, setup, handler)
  const creation = createErrandOnServer(handler, setup)
  if (!creation) {
    alert('Unsupported ErrandCreator RefType!')
    reportPopup.close()
    return
  }
  const showFailure = () => {
    if (!reportPopup.isOpen()) return
    reportPopup.close()
    showErrorPopup(setup.errandTypeName)
  }
  creation.done(errand => {
    if (reportPopup.isOpen()) showErrand(reportPopup, errand, showFailure)
  }, showFailure)
}

/** Opens the popup with a loader. The errand is added to the popup later. */
function openReportPopup(element: HTMLElement, setup: ErrorReportSetup, handler: HandlerState): ReportPopup {
  const $popup = newPopup({ headerLabel: setup.errandTypeName, height: '90%', type: 'INFO', enableFooter: true })
  handler.$popup = $popup
  const isOpen = () => handler.$popup === $popup
  const close = () => {
    if (isOpen()) closeReport(handler)
  }
  setBackHandler($popup, close)
  toggleBackButtonOfHost(false)

  const content = popup($popup, 'content')!
  content.setAttribute('data-role', 'errorReportHandler')
  if (screenBehaviour().errorReportHasGrid) content.id = 'errandGrid'
  const loader = newElementWithRole('errandLoader', { id: `${element.id}__errandLoader`, class: 'loader' })
  loader.append(newSpinner())
  content.append(loader)
  return { element, setup, $popup, isOpen, close }
}

/**
 * Creates the errand for the report, with a link to the record that `creatorRefType` and `creatorId` identify, if there
 * is one. Returns undefined if errands can't be linked to records of this type.
 */
function createErrandOnServer(
  handler: HandlerState,
  { errandTypeId }: ErrorReportSetup,
): Result<Errand, FailedResponse> | undefined {
  const { creatorRefType: linkedRecordType, creatorId: linkedRecordId, referenceTypeData: fieldValues } = handler
  const hasFieldValues = Object.keys(fieldValues).length > 0
  const query = hasFieldValues ? { referenceTypeData: JSON.stringify(fieldValues) } : {}
  const isLinked = errandsBehaviour().linksErrorReports && linkedRecordType != null && linkedRecordId != null
  if (!isLinked) {
    const createErrand = dataSources.errand.newDefault
    return fetchContent(createErrand, errandTypeId, query)
  }
  const createLinkedErrand = findOperationForLinkedErrand(linkedRecordType)
  return createLinkedErrand && fetchContent(createLinkedErrand, linkedRecordId, errandTypeId, query)
}

/**
 * Returns the operation that creates an errand with a link to a record of the given type, or undefined if errands can't
 * be linked to such records.
 */
function findOperationForLinkedErrand(recordType: number) {
  const { refType: recordTypes } = errandCreator
  const operations = {
    [recordTypes.ERRAND]: dataSources.errand.errand.newDefault,
    [recordTypes.OPERATIONS_MANAGEMENT_TASK_INSTANCE]: dataSources.operationsManagementTaskInstance.errand.newDefault,
    [recordTypes.CLEANING_WORK_SHIFT_INSTANCE]: dataSources.cleaningWorkShiftInstance.errand.newDefault,
    [recordTypes.SURVEY_INSTANCE]: dataSources.surveyInstance.errand.newDefault,
  }
  return operations[recordType as keyof typeof operations]
}

/** Shows a new errand in the popup. Its buttons, fields and pictures appear when the errand's data is loaded. */
function showErrand(reportPopup: ReportPopup, errand: Errand, onFailure: () => void): void {
  const { element, isOpen } = reportPopup
  const { card, pictureContainer } = addErrandElements(reportPopup, errand)
  const controller = new CommonErrands(card, undefined, pictureContainer).setUrls(errorReportUrls())
  const onInfoLoaded = (errandInfo: ErrandDataInfo) => {
    if (!isOpen()) return
    addButtons(reportPopup, controller, errandInfo)
    loadFieldsAndPictures(element, controller, card, pictureContainer)
  }
  errorReportHandler(element, 'toggleLoader', true)
  errandDataUtils.getErrandErrorReportInfo(card, true).done(onInfoLoaded, onFailure)
}

/** Adds the elements for the errand's fields and pictures to the popup. */
function addErrandElements({ element, setup, $popup }: ReportPopup, errand: Errand) {
  const card = newElementWithRole('errandContent', {
    id: `${element.id}__errandContent`,
    class: 'errandContent',
    'data-errandid': String(errand.id),
    'data-errandroleid': String(setup.roleId),
  })
  const pictureContainer = newElementWithRole('pictureButtonsContent', { id: `${element.id}__pictureButtonsContent` })
  popup($popup, 'content')!.append(card, pictureContainer)
  return { card, pictureContainer }
}

/** Adds the buttons of the errand's flows, and "Cancel", to the popup's footer. */
function addButtons(reportPopup: ReportPopup, controller: CommonErrands, errandInfo: ErrandDataInfo): void {
  const { $popup, close: closePopup } = reportPopup
  const footer = popup($popup, 'footer')!
  const hiddenButtons = { unreadButton: false, pictureButton: false, commentButton: false }
  const onFlowButtonsAdded = () => addCancelButton(reportPopup, errandInfo)
  // When a flow has run, the popup is closed instead of reloading the errand.
  controller.initButtons(footer, hiddenButtons, errandInfo, closePopup, closePopup, onFlowButtonsAdded)
}

const errorReportUrls = (): ErrandUrls => ({
  errandTypePhaseTypeFlowGetFunction: dataSources.errandTypePhaseType.errandTypePhaseTypeFlow.errorReport.info.get,
  errandTypePhaseTypeFlowErrandTypeVisibleValueTypeOfPhaseTypeDataInfosGetFunction:
    dataSources.errandTypePhaseTypeFlow.errandTypeVisibleValueTypeOfPhaseType.errorReport.dataInfo.get,
  errandTypeVisibleValueTypeOfPhaseTypeDataInfosGetFunction:
    dataSources.errandType.errandTypeVisibleValueTypeOfPhaseType.errorReport.dataInfos.get,
  errandDataInfoGetFunction: dataSources.errand.errorReport.dataInfo.get,
})

/** Adds the button "Cancel", which deletes the errand from the server. */
function addCancelButton({ $popup, setup, close }: ReportPopup, { id }: ErrandDataInfo): void {
  const deleteReport = () => {
    const sendDeletion = () => callServer(dataSources.errand.del, id)
    deleteErrand(id, errorReportUrls(), sendDeletion).done(close, () => showErrorPopup(setup.errandTypeName))
  }
  const buttonGroup = popup($popup, 'footer')!.querySelector('[data-role="buttonGroup"]')
  const cancelButton = newButtonPrepend(buttonGroup, {
    label: locale.msgMobileCommon.errand.popupCancelButtonLabel,
    styleClass: 'quiet delete',
    onClick: deleteReport,
  })
  errandStateOf(id).disableWhileLocked(cancelButton)
}

/**
 * Loads the fields and pictures. Some fields affect the whole errand: when such a field is saved, everything is loaded
 * again.
 */
function loadFieldsAndPictures(
  element: HTMLElement,
  controller: CommonErrands,
  card: HTMLElement,
  pictureContainer: HTMLElement,
): void {
  const reload = () => loadFieldsAndPictures(element, controller, card, pictureContainer)
  const hideLoader = () => void errorReportHandler(element, 'toggleLoader', false)
  const showFailure = () => {
    card.append(newLoadFailure(reload))
    hideLoader()
  }
  const showFieldsAndPictures = ({ errandInfo, fields }: ReportData) => {
    loadFields(controller, {
      content: card,
      errand: errandInfo,
      fields,
      unlocksReadonlyFields: false,
      reloadErrand: reload,
      onSuccess: hideLoader,
      onFailure: hideLoader,
    })
    if (canHavePictures(errandInfo)) controller.initPictureButton(errandInfo)
  }
  emptyElement(card)
  emptyElement(pictureContainer)
  fetchReportData(controller, card).done(showFieldsAndPictures, showFailure)
}

function canHavePictures({ usePictureButton }: ErrandDataInfo): boolean {
  const canErrandHidePictures = screenBehaviour().errandCanHideParts
  return !canErrandHidePictures || usePictureButton === true
}

interface ReportData {
  errandInfo: ErrandDataInfo
  fields: ErrandField[]
}

function fetchReportData(controller: CommonErrands, card: HTMLElement): Result<ReportData, FailedResponse> {
  const { getPhaseFields } = errandOperationsOf(controller.getUrls())
  return chainResult(errandDataUtils.getErrandErrorReportInfo(card, true), errandInfo => {
    const { id, typeId, currentPhaseTypeId } = errandInfo
    const fieldsResponse = fetchList(getPhaseFields, typeId, currentPhaseTypeId, fieldsQuery(id, card))
    return mapResult(fieldsResponse, fields => ({ errandInfo, fields }))
  })
}
