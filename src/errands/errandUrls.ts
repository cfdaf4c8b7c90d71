/** The operations by which an errand's screen requests its fields and flows. */

import { dataSources } from '../catalogue/dataSources.ts'
import { locale } from '../core/locale.ts'

export const defaultUrls = () => ({
  errandTypePhaseTypeFlowGetFunction: dataSources.errandTypePhaseType.errandTypePhaseTypeFlow.info.get,
  errandTypePhaseTypeFlowErrandTypeVisibleValueTypeOfPhaseTypeDataInfosGetFunction:
    dataSources.errandTypePhaseTypeFlow.errandTypeVisibleValueTypeOfPhaseType.dataInfo.get,
  errandTypeVisibleValueTypeOfPhaseTypeDataInfosGetFunction:
    dataSources.errandType.errandTypeVisibleValueTypeOfPhaseType.dataInfos.get,
})

/**
 * The operations that load the fields and flows of an errand. For an error report, the server has other operations with
 * the same arguments.
 */
export interface ErrandUrls extends ReturnType<typeof defaultUrls> {
  /** Requests the errand's record. The default is `dataSources.errand.dataInfo.get`. */
  errandDataInfoGetFunction?: typeof dataSources.errand.dataInfo.get
}

/** Returns the same operations under short names. The names in `ErrandUrls` can't change, because scripts use them. */
export const errandOperationsOf = (urls: ErrandUrls) => ({
  getErrandInfo: urls.errandDataInfoGetFunction ?? dataSources.errand.dataInfo.get,
  /** Requests the fields of the errand's current phase. */
  getPhaseFields: urls.errandTypeVisibleValueTypeOfPhaseTypeDataInfosGetFunction,
  /** Requests the flows that the current phase offers. */
  getFlows: urls.errandTypePhaseTypeFlowGetFunction,
  /** Requests the fields that a flow shows in its dialog. */
  getFlowFields: urls.errandTypePhaseTypeFlowErrandTypeVisibleValueTypeOfPhaseTypeDataInfosGetFunction,
})

/** The query of a request for fields. The response depends on the user's role in the errand, and on the language. */
export const fieldsQuery = (errandId: number, card: Element) => ({
  orderBy: 'rowIndex,columnIndex',
  orderAsc: true,
  errandId,
  lang: locale.languageCode,
  errandRoleId: card.getAttribute('data-errandroleid'),
  forMobileApplication: true,
})
