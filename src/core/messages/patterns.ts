/**
 * The framework's number patterns, units and name patterns: the same in every language. "#" is a digit written only
 * where it counts, "0" one that is always written, "," groups the thousands.
 */
import type { Framework } from '../framework.ts'

export function patterns(framework: Framework) {
  const decimals = framework.atLeast('1.34') ? '#,###.00' : '#,##0.00'
  return {
    integerFormat: '#,###',
    decimalFormat: decimals,
    countIntegerFormat: '#,###',
    countDecimalFormat: decimals,
    areaFormat: decimals,
    currencyFormat: decimals,
    /** Markup, so a formatted area is markup too. */
    areaSuffix: 'm<span class="superscript">2</span>',
    countSuffix: '',
    percentSuffix: '%',
    organisationPresentation: '{0} ({1})',
    personPresentation: '{0} {1}',
    workspaceTypePresentation: '{0} / {1}',
  }
}

/** How inputs hold their values, whatever the language. */
export const valueFormats = {
  dateFormatValue: 'yyyy-MM-dd',
  monthFormatValue: 'yyyy-MM',
  dateTimeFormatValue: 'yyyy-MM-dd HH:mm',
}
