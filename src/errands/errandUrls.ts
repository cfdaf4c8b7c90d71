/** The operations of the catalogue by which an errand's screen asks for its fields and flows. */
import { dataSources } from '../catalogue/dataSources.ts'
import { locale } from '../core/locale.ts'

export const defaultUrls = () => ({
  errandTypePhaseTypeFlowGetFunction: dataSources.errandTypePhaseType.errandTypePhaseTypeFlow.info.get,
  errandTypePhaseTypeFlowErrandTypeVisibleValueTypeOfPhaseTypeDataInfosGetFunction:
    dataSources.errandTypePhaseTypeFlow.errandTypeVisibleValueTypeOfPhaseType.dataInfo.get,
  errandTypeVisibleValueTypeOfPhaseTypeDataInfosGetFunction:
    dataSources.errandType.errandTypeVisibleValueTypeOfPhaseType.dataInfos.get,
})

/** An error report puts operations of its own in their place, which take the same arguments. */
export interface ErrandUrls extends ReturnType<typeof defaultUrls> {
  /** Without it, the errand's own is asked. */
  errandDataInfoGetFunction?: typeof dataSources.errand.dataInfo.get
}

/** What the server has to know to answer an errand's fields: for whom they are, and in which language. */
export const fieldsQuery = (errandId: number, content: Element) => ({
  orderBy: 'rowIndex,columnIndex',
  orderAsc: true,
  errandId,
  lang: locale.languageCode,
  errandRoleId: content.getAttribute('data-errandroleid'),
  forMobileApplication: true,
})
