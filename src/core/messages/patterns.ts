/**
 * The framework's patterns for numbers, units and names, which are the same in all languages. `format/numbers.ts`
 * explains the patterns for numbers.
 */
import type { Framework } from '../framework.ts'

export function languageIndependentPatterns(framework: Framework) {
  const decimalFormat = framework.atLeast('1.34') ? '#,###.00' : '#,##0.00'
  return {
    integerFormat: '#,###',
    decimalFormat,
    countIntegerFormat: '#,###',
    countDecimalFormat: decimalFormat,
    areaFormat: decimalFormat,
    currencyFormat: decimalFormat,
    /** Unlike the other suffixes, this one is markup. `formatArea` therefore returns markup, too. */
    areaSuffix: 'm<span class="superscript">2</span>',
    countSuffix: '',
    percentSuffix: '%',
    organisationPresentation: '{0} ({1})',
    personPresentation: '{0} {1}',
    workspaceTypePresentation: '{0} / {1}',
  }
}

/** The formats in which fields store their values. They don't depend on the language. */
export const valueFormats = {
  dateFormatValue: 'yyyy-MM-dd',
  monthFormatValue: 'yyyy-MM',
  dateTimeFormatValue: 'yyyy-MM-dd HH:mm',
}
