/**
 * The script `library/errands.js` for organisations' own pages: the screen of an errand with its fields, flows,
 * pictures and documents, and error reports.
 */
import '../../account/namespace.ts'
import '../../components/theme.css'
import { publish } from '../../core/library/publish.ts'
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
  setErrandData,
})
