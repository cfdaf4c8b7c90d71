/** Values as text, in the patterns of the active language. */
import { locale } from '../locale.ts'
import { formatLocal, formatUTC } from './dates.ts'
import { formatNumber } from './numbers.ts'
import { escapeMarkup } from './text.ts'

/** A point in time: a date, milliseconds since 1970, or a text that names a date. */
export type Moment = Date | number | string

const formatters = {
  integer: formatInteger,
  decimal: formatDecimal,
  countInteger: formatCountInteger,
  countDecimal: formatCountDecimal,
  percentInteger: formatPercentInteger,
  percentDecimal: formatPercentDecimal,
  area: formatArea,
  currency: formatCurrency,
  date: (value: Moment) => formatDate(value),
  dateTime: (value: Moment) => formatDateTime(value),
}

/**
 * A value as its kind is shown ("integer", "area", "date" …); "text", no kind and an unknown one leave it as it is.
 * Only an area is markup; whatever else comes back goes into the page as text.
 */
export function formatAs<Value>(formatType: string | null | undefined, value: Value): Value | string {
  if (!formatType || !Object.hasOwn(formatters, formatType)) return value
  return formatters[formatType as keyof typeof formatters](value as never)
}

/** A missing value counts as 0 here, and only here. */
export function formatInteger(value: unknown): string {
  return numberIn('integerFormat', value === null || value === '' ? 0 : value)
}

export function formatDecimal(value: unknown): string {
  return numberIn('decimalFormat', value)
}

export function formatCurrency(value: unknown): string {
  return numberIn('currencyFormat', value)
}

export function formatCountInteger(value: unknown): string {
  return withUnit(numberIn('countIntegerFormat', value), locale.msgMobileCommon.countSuffix)
}

export function formatCountDecimal(value: unknown): string {
  return withUnit(numberIn('countDecimalFormat', value), locale.msgMobileCommon.countSuffix)
}

/** The value is the percentage: 12.5 shows as 12.50 %, not as 1,250 %. */
export function formatPercentInteger(value: unknown): string {
  return withUnit(numberIn('integerFormat', value), locale.msgMobileCommon.percentSuffix)
}

export function formatPercentDecimal(value: unknown): string {
  return withUnit(numberIn('decimalFormat', value), locale.msgMobileCommon.percentSuffix)
}

/** Answers markup, for the unit's superscript. */
export function formatArea(value: unknown): string {
  return `${escapeMarkup(numberIn('areaFormat', value))} ${locale.msgMobileCommon.areaSuffix}`
}

/** In the device's time, as are `formatDateTime` and `formatTime`. */
export function formatDate(value: Moment | null | undefined, pattern?: string | null): string {
  return localMoment(value, pattern ?? locale.msgMobileCommon.dateFormat)
}

export function formatDateTime(value: Moment | null | undefined, pattern?: string | null): string {
  return localMoment(value, pattern ?? locale.msgMobileCommon.dateTimeFormat)
}

export function formatTime(value: Moment | null | undefined): string {
  return localMoment(value, locale.msgMobileCommon.timeFormat)
}

/** Throws when there is no such moment, as do `formatUTCDateTime` and `formatUTCTime`. */
export function formatUTCDate(value: Moment | null, pattern?: string): string {
  return utcMoment(value, pattern || locale.msgMobileCommon.momentDateFormat)
}

export function formatUTCDateTime(value: Moment | null, pattern?: string): string {
  return utcMoment(value, pattern || locale.msgMobileCommon.momentDateTimeFormat)
}

export function formatUTCTime(value: Moment | null, pattern?: string): string {
  return utcMoment(value, pattern || locale.msgMobileCommon.momentTimeFormat)
}

type NumberPattern =
  'integerFormat' | 'decimalFormat' | 'countIntegerFormat' | 'countDecimalFormat' | 'areaFormat' | 'currencyFormat'

function numberIn(pattern: NumberPattern, value: unknown): string {
  return formatNumber(value, locale.msgMobileCommon[pattern], locale.msgMobileCommon)
}

function withUnit(number: string, unit: string): string {
  return unit ? `${number} ${unit}` : number
}

/** No moment gives an empty text; a text that names no date stays as it is. */
function localMoment(value: Moment | null | undefined, pattern: string): string {
  if (value == null || value === '') return ''
  const date = new Date(value)
  return Number.isNaN(date.getTime()) ? String(value) : formatLocal(date, pattern)
}

function utcMoment(value: Moment | null, pattern: string): string {
  const date = new Date(value ?? 0)
  if (value === undefined || Number.isNaN(date.getTime())) throw new RangeError(`Not a point in time: ${value}`)
  return formatUTC(date, pattern)
}
