/**
 * The script `library/errands.js` for organisations' own pages: the screen of an errand with its fields, flows,
 * pictures and documents, and error reports.
 */
import '../../account/namespace.ts'
import '../../components/theme.css'
import { publish } from '../../core/library/publish.ts'
import { getRecord, putRecord } from '../../core/records.ts'
import { getCodeRegistriesBaseUrl } from '../../errands/codeRegistry.ts'
import { CommonErrands } from '../../errands/commonErrands.ts'
import { errandCreator } from '../../errands/errandCreator.ts'
import { errandDataUtils, getErrandData, setErrandData } from '../../errands/errandData.ts'
import { errorReportHandler } from '../../errands/errorReportHandler.ts'

publish({
  CommonErrands,
  errandCreator,
  errandDataUtils,
  errorReportHandler,
  getCodeRegistriesBaseUrl,
  getErrandData,
  // The screen leaves values such as `forced_edit` on its elements, for the page that shows it.
  getRecord,
  putRecord,
  setErrandData,
})
