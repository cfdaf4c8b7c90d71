/**
 * Numbers by pattern: "#" is a digit written only where it counts, "0" one that is always written, "," groups the
 * thousands. "#,###.00" writes 1234.5 as "1,234.50" and 0.5 as ".50". What stands around the digits, as in "#,##0.00 kr",
 * is copied.
 */
export interface Separators {
  groupingSeparator: string
  decimalSeparator: string
}

/** An absent value gives an empty text; a text that is no number, such as "(unset)", stays as it is. */
export function formatNumber(value: unknown, pattern: string, separators: Separators): string {
  if (value == null || value === '' || Number.isNaN(value)) return ''
  const number = Number(value)
  if (Number.isNaN(number)) return String(value)
  return pattern.replace(/[#0,]*\.?[#0]+|$/, digits => formatDigits(number, digits, separators))
}

function formatDigits(number: number, pattern: string, separators: Separators): string {
  const [wholePattern = '', decimalPattern = ''] = pattern.split('.')
  const plain = new Intl.NumberFormat('en', {
    useGrouping: wholePattern.includes(','),
    minimumFractionDigits: decimalPattern.replaceAll('#', '').length,
    maximumFractionDigits: decimalPattern.length,
    signDisplay: 'negative',
  }).format(number)
  const [whole = '', decimals] = plain.split('.')
  const grouped = whole.replaceAll(',', separators.groupingSeparator)
  if (!decimals) return grouped
  return (
    (wholePattern.endsWith('0') ? grouped : grouped.replace(/^(-?)0$/, '$1')) + separators.decimalSeparator + decimals
  )
}
