/**
 * Formats numbers by patterns such as "#,##0.00 kr". "0" stands for a digit that is always shown, "#" for a digit that
 * is only shown if necessary, and "," separates the thousands. All other characters are copied. With "#,###.00", 1234.5
 * becomes "1,234.50" and 0.5 becomes ".50".
 */

export interface Separators {
  groupingSeparator: string
  decimalSeparator: string
}

/** Returns an empty string for a missing value. Text that isn't a number, such as "(unset)", is returned unchanged. */
export function formatNumber(value: unknown, pattern: string, separators: Separators): string {
  if (value == null || value === '' || Number.isNaN(value)) return ''
  const number = Number(value)
  if (Number.isNaN(number)) return String(value)
  return pattern.replace(/[#0,]*\.?[#0]+|$/, digitPattern => formatDigits(number, digitPattern, separators))
}

/** Formats the number by its placeholder in a pattern. For example, the placeholder in "#,##0.00 kg" is "#,##0.00". */
function formatDigits(number: number, digitPattern: string, separators: Separators): string {
  const [wholePattern = '', decimalPattern = ''] = digitPattern.split('.')
  const numberFormat = new Intl.NumberFormat('en', {
    useGrouping: wholePattern.includes(','),
    minimumFractionDigits: decimalPattern.replaceAll('#', '').length,
    maximumFractionDigits: decimalPattern.length,
    signDisplay: 'negative',
  })
  const parts = numberFormat.formatToParts(number)
  const hasDecimals = parts.some(({ type }) => type === 'fraction')
  const hidesLeadingZero = hasDecimals && !wholePattern.endsWith('0')
  const texts = parts.map(({ type, value }) => {
    if (type === 'group') return separators.groupingSeparator
    if (type === 'decimal') return separators.decimalSeparator
    const isLeadingZero = type === 'integer' && value === '0'
    return isLeadingZero && hidesLeadingZero ? '' : value
  })
  return texts.join('')
}
