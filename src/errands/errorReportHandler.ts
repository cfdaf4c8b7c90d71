/**
 * A button with which people report a follow-up: it makes an errand of the organisation's type for error reports, and
 * opens it in a popup to be filled in. Closing the popup leaves that errand with the server; "Cancel" deletes it.
 */
import './errorReportHandler.css'
import { chooseDataSources, dataSources } from '../catalogue/dataSources.ts'
import type { Errand, ErrorReportSetup } from '../catalogue/records.ts'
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
import { chainResult, type Result } from '../core/deferred.ts'
import type { FailedResponse } from '../core/failedResponse.ts'
import { format } from '../core/format/text.ts'
import { framework } from '../core/framework.ts'
import { locale } from '../core/locale.ts'
import { generateElementId } from '../core/siblings.ts'
import { CommonErrands } from './commonErrands.ts'
import { deleteErrand } from './errandChanges.ts'
import { errandCreator } from './errandCreator.ts'
import { errandDataUtils } from './errandData.ts'
import { screenForm } from './errandScreen.ts'
import { errandsForm } from './errandsForm.ts'
import { type ErrandUrls, fieldsQuery } from './errandUrls.ts'
import { workOn } from './errandWork.ts'

/** What the new errand takes over, by the reference types of its fields. */
export type ReferenceTypeData = Record<string, { value: unknown; searchableValue: unknown }>

export interface ErrorReportHandlerOptions {
  id?: string
  referenceTypeData?: ReferenceTypeData
  /** False keeps the button from doing anything. */
  beforeOnClick?(event: MouseEvent): unknown
  /** The button is there without a network too. */
  offlineSupport?: boolean
  /** What the error report is made from: since framework 2.0. */
  creatorRefType?: number
  creatorId?: number
}

interface Handler extends ErrorReportHandlerOptions {
  referenceTypeData: ReferenceTypeData
  $popup?: HTMLElement | undefined
}

const { startLife, stateOf } = componentState<Handler>('errorReportHandler')

export const errorReportHandler = registerComponent(
  'errorReportHandler',
  {
    init(element, options: ErrorReportHandlerOptions = {}) {
      element.id = options.id || generateElementId('errorReportHandler__')
      element.setAttribute('data-role', 'errorReportHandler')
      startLife(element, life => {
        const query = { orderBy: 'rowIndex,columnIndex', orderAsc: true, lang: locale.languageCode }
        const { errandType } = chooseDataSources(options.offlineSupport)
        errandType.errorReport.setupData.get(query, setup => {
          if (!life.aborted && setup && Object.keys(setup).length > 0) addButton(element, setup)
        })
        return { referenceTypeData: {}, ...options }
      })
    },
    closeAndReset: element => closeReport(stateOf(element)),
    /** Shows the loader in the place of the fields, or the other way round. */
    toggleLoader(element, doShowLoader: boolean) {
      const setHidden = (name: string, hidden: boolean) => {
        const part = document.getElementById(`${element.id}__${name}`)
        if (part) part.hidden = hidden
      }
      setHidden('errandLoader', !doShowLoader)
      setHidden('errandContent', doShowLoader)
      setHidden('pictureButtonsContent', doShowLoader)
    },
    backButtonFunction: element => closeReport(stateOf(element)),
  },
  {},
  {
    setUp: 'always',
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

function addButton(element: HTMLElement, setup: ErrorReportSetup): void {
  const label = format(locale.msgMobileCommon.errand.createErrandBtn, setup.errandTypeName)
  const button = newButton(element, { label, styleClass: 'quiet' })
  button.addEventListener('click', event => {
    const handler = stateOf(element)
    if (typeof handler.beforeOnClick === 'function' && handler.beforeOnClick(event) === false) {
      event.preventDefault()
      event.stopPropagation()
    } else open(element, setup)
  })
}

/** The page's own answer to the back button, which its scripts put on `$`, rests while a report is open. */
function listenToHost(listening: boolean): void {
  const { app } = Object(window.$) as { app?: { backButtonFunction?: EventListener } }
  if (!app?.backButtonFunction) return
  if (listening) document.addEventListener('backbutton', app.backButtonFunction)
  else document.removeEventListener('backbutton', app.backButtonFunction)
}

/** Also when the button has gone: the errand below may have been loaded anew. */
function closeReport(handler: Handler): void {
  const { $popup } = handler
  handler.$popup = undefined
  popup($popup, 'close')
  listenToHost(true)
}

/** One report at a time: a second tap finds the popup open. */
function open(element: HTMLElement, setup: ErrorReportSetup): void {
  const handler = stateOf(element)
  if (handler.$popup) {
    popup(handler.$popup, 'show')
    return
  }
  const $popup = newPopup({ headerLabel: setup.errandTypeName, height: '90%', type: 'INFO', enableFooter: true })
  handler.$popup = $popup
  const isOpen = () => handler.$popup === $popup
  const close = () => {
    if (isOpen()) closeReport(handler)
  }
  setBackHandler($popup, close)
  listenToHost(false)

  const content = popup($popup, 'content')!
  content.setAttribute('data-role', 'errorReportHandler')
  // The place in which the fields scroll.
  if (framework.atLeast('2.2')) content.id = 'errandGrid'
  const loader = newElementWithRole('errandLoader', { id: `${element.id}__errandLoader`, class: 'loader' })
  loader.append(newSpinner())
  content.append(loader)

  const creation = createErrand(handler, setup)
  if (!creation) {
    alert('Unsupported ErrandCreator RefType!')
    close()
    return
  }
  const fail = () => {
    if (!isOpen()) return
    close()
    showErrorPopup(setup.errandTypeName)
  }
  creation.done(errand => {
    if (!isOpen()) return
    const card = newElementWithRole('errandContent', {
      id: `${element.id}__errandContent`,
      class: 'errandContent',
      'data-errandid': String(errand.id),
      'data-errandroleid': String(setup.roleId),
    })
    const pictures = newElementWithRole('pictureButtonsContent', { id: `${element.id}__pictureButtonsContent` })
    content.append(card, pictures)
    errorReportHandler(element, 'toggleLoader', true)
    errandDataUtils.getErrandErrorReportInfo(card, true).done(info => {
      if (!isOpen()) return
      const controller = new CommonErrands(card, undefined, pictures).setUrls(errorReportUrls())
      const footer = popup($popup, 'footer')!
      const buttons = { unreadButton: false, pictureButton: false, commentButton: false }
      controller.initButtons(footer, buttons, info, close, close, () => addCancel(close, $popup, errand, setup))
      load(element, controller, card, pictures)
    }, fail)
  }, fail)
}

/** Undefined for a kind of creator that nobody knows. */
function createErrand(
  handler: Handler,
  { errandTypeId }: ErrorReportSetup,
): Result<Errand, FailedResponse> | undefined {
  const { creatorRefType, creatorId, referenceTypeData } = handler
  const hasData = Object.keys(referenceTypeData).length > 0
  const query = hasData ? { referenceTypeData: JSON.stringify(referenceTypeData) } : {}
  if (!errandsForm().linksErrorReports || creatorRefType == null || creatorId == null) {
    return fetchContent(dataSources.errand.newDefault, errandTypeId, query)
  }
  const { refType } = errandCreator
  const creators = {
    [refType.ERRAND]: dataSources.errand,
    [refType.OPERATIONS_MANAGEMENT_TASK_INSTANCE]: dataSources.operationsManagementTaskInstance,
    [refType.CLEANING_WORK_SHIFT_INSTANCE]: dataSources.cleaningWorkShiftInstance,
    [refType.SURVEY_INSTANCE]: dataSources.surveyInstance,
  }
  const creator = creators[creatorRefType as keyof typeof creators]
  return creator && fetchContent(creator.errand.newDefault, creatorId, errandTypeId, query)
}

const errorReportUrls = (): ErrandUrls => ({
  errandTypePhaseTypeFlowGetFunction: dataSources.errandTypePhaseType.errandTypePhaseTypeFlow.errorReport.info.get,
  errandTypePhaseTypeFlowErrandTypeVisibleValueTypeOfPhaseTypeDataInfosGetFunction:
    dataSources.errandTypePhaseTypeFlow.errandTypeVisibleValueTypeOfPhaseType.errorReport.dataInfo.get,
  errandTypeVisibleValueTypeOfPhaseTypeDataInfosGetFunction:
    dataSources.errandType.errandTypeVisibleValueTypeOfPhaseType.errorReport.dataInfos.get,
  errandDataInfoGetFunction: dataSources.errand.errorReport.dataInfo.get,
})

function addCancel(close: () => void, $popup: HTMLElement, errand: Errand, { errandTypeName }: ErrorReportSetup) {
  const button = newButtonPrepend(popup($popup, 'footer')!.querySelector('[data-role="buttonGroup"]'), {
    label: locale.msgMobileCommon.errand.popupCancelButtonLabel,
    styleClass: 'quiet delete',
    onClick() {
      const del = () => callServer(dataSources.errand.del, errand.id)
      deleteErrand(errand.id, errorReportUrls(), del).done(close, () => showErrorPopup(errandTypeName))
    },
  })
  workOn(errand.id).addButton(button)
}

/** Draws the fields of the new errand, also again after a save that changes them. */
function load(element: HTMLElement, controller: CommonErrands, card: HTMLElement, pictures: HTMLElement): void {
  const reload = () => load(element, controller, card, pictures)
  const end = () => void errorReportHandler(element, 'toggleLoader', false)
  emptyElement(card)
  emptyElement(pictures)
  const info = errandDataUtils.getErrandErrorReportInfo(card, true)
  const fields = chainResult(info, ({ id, typeId, currentPhaseTypeId }) =>
    fetchList(
      controller.getUrls().errandTypeVisibleValueTypeOfPhaseTypeDataInfosGetFunction,
      typeId,
      currentPhaseTypeId,
      fieldsQuery(id, card),
    ),
  )
  const fail = () => {
    card.append(newLoadFailure(reload))
    end()
  }
  info.done(errand => {
    fields.done(list => {
      controller.loadErrandValues(errand, list, undefined, false, reload, end, end)
      if (!screenForm().partsByErrand || errand.usePictureButton === true) controller.initPictureButton(errand)
    }, fail)
  }, fail)
}
