/** Formats values in the current language. */
import { locale } from '../locale.ts'
import { formatLocal, formatUTC } from './dates.ts'
import { formatNumber } from './numbers.ts'
import { escapeMarkup } from './text.ts'

/** A point in time: a date, milliseconds since 1970, or text that `Date` can parse. */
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
 * Formats a value as "integer", "area", "date" or another type in `formatters`. For all other types, such as "text",
 * the value is returned unchanged. The result for "area" is markup; the others are plain text.
 */
export function formatAs<Value>(formatType: string | null | undefined, value: Value): Value | string {
  if (!formatType || !Object.hasOwn(formatters, formatType)) return value
  const formatValue = formatters[formatType as keyof typeof formatters]
  return formatValue(value as never)
}

/** Formats null and the empty string as 0, unlike the other functions. */
export function formatInteger(value: unknown): string {
  return formatByPattern('integerFormat', value === null || value === '' ? 0 : value)
}

export function formatDecimal(value: unknown): string {
  return formatByPattern('decimalFormat', value)
}

export function formatCurrency(value: unknown): string {
  return formatByPattern('currencyFormat', value)
}

export function formatCountInteger(value: unknown): string {
  return appendUnit(formatByPattern('countIntegerFormat', value), locale.msgMobileCommon.countSuffix)
}

export function formatCountDecimal(value: unknown): string {
  return appendUnit(formatByPattern('countDecimalFormat', value), locale.msgMobileCommon.countSuffix)
}

/** Formats a percentage: 12 becomes "12 %", and not "1,200 %". */
export function formatPercentInteger(value: unknown): string {
  return appendUnit(formatByPattern('integerFormat', value), locale.msgMobileCommon.percentSuffix)
}

export function formatPercentDecimal(value: unknown): string {
  return appendUnit(formatByPattern('decimalFormat', value), locale.msgMobileCommon.percentSuffix)
}

/** Returns markup, because the unit contains an element for the superscript. */
export function formatArea(value: unknown): string {
  return `${escapeMarkup(formatByPattern('areaFormat', value))} ${locale.msgMobileCommon.areaSuffix}`
}

/** Formats a date in the device's time zone, as do `formatDateTime` and `formatTime`. */
export function formatDate(value: Moment | null | undefined, pattern?: string | null): string {
  return formatLocalMoment(value, pattern ?? locale.msgMobileCommon.dateFormat)
}

export function formatDateTime(value: Moment | null | undefined, pattern?: string | null): string {
  return formatLocalMoment(value, pattern ?? locale.msgMobileCommon.dateTimeFormat)
}

export function formatTime(value: Moment | null | undefined): string {
  return formatLocalMoment(value, locale.msgMobileCommon.timeFormat)
}

/** Formats a date in UTC. Like `formatUTCDateTime` and `formatUTCTime`, throws if the value can't be parsed. */
export function formatUTCDate(value: Moment | null, pattern?: string): string {
  return formatUTCMoment(value, pattern || locale.msgMobileCommon.momentDateFormat)
}

export function formatUTCDateTime(value: Moment | null, pattern?: string): string {
  return formatUTCMoment(value, pattern || locale.msgMobileCommon.momentDateTimeFormat)
}

export function formatUTCTime(value: Moment | null, pattern?: string): string {
  return formatUTCMoment(value, pattern || locale.msgMobileCommon.momentTimeFormat)
}

type NumberPattern =
  'integerFormat' | 'decimalFormat' | 'countIntegerFormat' | 'countDecimalFormat' | 'areaFormat' | 'currencyFormat'

function formatByPattern(pattern: NumberPattern, value: unknown): string {
  return formatNumber(value, locale.msgMobileCommon[pattern], locale.msgMobileCommon)
}

function appendUnit(number: string, unit: string): string {
  return unit ? `${number} ${unit}` : number
}

/** Returns an empty string for a missing value. Text that can't be parsed is returned unchanged. */
function formatLocalMoment(value: Moment | null | undefined, pattern: string): string {
  if (value == null || value === '') return ''
  const date = new Date(value)
  return Number.isNaN(date.getTime()) ? String(value) : formatLocal(date, pattern)
}

function formatUTCMoment(value: Moment | null, pattern: string): string {
  const date = new Date(value ?? 0)
  if (value === undefined || Number.isNaN(date.getTime())) throw new RangeError(`Not a point in time: ${value}`)
  return formatUTC(date, pattern)
}
