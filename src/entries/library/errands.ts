/** `library/errands.js`: the fields of an errand, for an organisation's own errand page. */
import '../../components/theme.css'
import { publish } from '../../core/library/publish.ts'
import { getCodeRegistriesBaseUrl } from '../../errands/codeRegistry.ts'
import { CommonErrands } from '../../errands/commonErrands.ts'
import { errandDataUtils, getErrandData, setErrandData } from '../../errands/errandData.ts'

publish({ CommonErrands, errandDataUtils, getCodeRegistriesBaseUrl, getErrandData, setErrandData })
