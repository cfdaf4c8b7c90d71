/**
 * The special properties of each kind of field, such as a text or a choice. Code that treats some kinds differently
 * reads a property from here instead of comparing the name of the kind. `kinds.ts` builds the fields.
 */

import type { ArticleCell, ErrandField } from '../catalogue/records.ts'
import { formatStoredDate } from '../components/forms/dateFieldValue.ts'
import { parseFormattedText } from '../components/markup.ts'
import { formatDateTime, formatDecimal } from '../core/format/values.ts'
import { locale } from '../core/locale.ts'
import { errandsBehaviour } from './errandsBehaviour.ts'

export interface KindTraits {
  /**
   * Whether the user selects from choices. The texts of the choices are in the field's `outputValue`. In fields without
   * choices, `outputValue` is a text that replaces the label.
   */
  hasChoices?: boolean
  /**
   * Whether the field's value can be in quotation marks. These are removed when the first value of a field is saved.
   */
  isQuoted?: boolean
  /** Whether the server stores no value for the field. This is true for headings, lines and article tables. */
  hasNoValue?: boolean
  /** Formats a stored time for the user. Only kinds for dates have this function. */
  timeText?: (stored: string) => string
  /**
   * Returns the text for a cell of an article table. By default, a cell shows its `searchableValue`. Dates are
   * formatted by `timeText` instead.
   */
  cellText?: CellText
  /**
   * What happens while a cell in the row editor is being saved: `showsChoice` shows the new choice immediately, and
   * `coversPage` covers the page. By default, the page stays usable, and the choice is shown when it is saved.
   */
  whileCellIsSaved?: 'showsChoice' | 'coversPage'
}

type CellText = (searchableValue: string, cell: ArticleCell) => string

const header: KindTraits = { hasNoValue: true, cellText: headerText }
const radioButtons: KindTraits = { hasChoices: true, whileCellIsSaved: 'coversPage' }

/**
 * The special properties of each kind of field. The keys are the server's names for the kinds. Most kinds have none.
 */
const traitsByKind = new Map(
  Object.entries<KindTraits>({
    HEADER1: header,
    HEADER2: header,
    HEADER3: header,
    LINE: { hasNoValue: true },
    FLOAT: { cellText: decimalText },
    DATE: { timeText: formatTime(day => formatStoredDate(day, locale.msgMobileCommon.dateFormat)) },
    DATE_YEAR_MONTH: { timeText: formatTime(month => formatStoredDate(month, locale.msgMobileCommon.monthFormat)) },
    DATE_YEAR: { timeText: formatTime(year => formatStoredDate(year, 'yyyy')) },
    DATE_DATETIME: { timeText: dateTimeText },
    BOOLEAN: { cellText: yesNoText, whileCellIsSaved: 'showsChoice' },
    SELECT: { hasChoices: true, isQuoted: true, cellText: choiceText, whileCellIsSaved: 'showsChoice' },
    MULTISELECT: { hasChoices: true },
    RADIOBUTTON_HORIZONTAL: radioButtons,
    RADIOBUTTON_VERTICAL: radioButtons,
    CODEREGISTRY: { whileCellIsSaved: 'coversPage' },
    ARTICLETABLE: { hasNoValue: true },
  }),
)

export const traitsOf = (valueType: string): KindTraits => traitsByKind.get(valueType) ?? {}

function headerText(searchableValue: string, { outputValue, errandValue }: ArticleCell): string {
  if (!errandsBehaviour().showsHeadersInCells) return searchableValue
  const heading = parseFormattedText(String(outputValue ?? '')).textContent
  return heading || searchableValue || errandValue.value || ''
}

function decimalText(searchableValue: string, { errandValue }: ArticleCell): string {
  const value = Number.parseFloat(searchableValue)
  return errandValue.value && !Number.isNaN(value) ? formatDecimal(value) : ''
}

/** Returns a function that formats stored milliseconds, or returns an empty text if they are invalid. */
function formatTime(format: (time: Date) => string): (milliseconds: string) => string {
  return milliseconds => {
    const time = new Date(Number.parseInt(milliseconds, 10))
    return Number.isNaN(time.getTime()) ? '' : format(time)
  }
}

function dateTimeText(milliseconds: string): string {
  return errandsBehaviour().formatsDateTimes ? formatTime(formatDateTime)(milliseconds) : milliseconds
}

function yesNoText(searchableValue: string, { errandValue }: ArticleCell): string {
  if (!errandsBehaviour().translatesYesNoCells) return searchableValue
  const { yes, no } = locale.msgMobileCommon.input
  const value = String(errandValue.value)
  if (value === 'true') return yes
  return value === 'false' ? no : searchableValue
}

function choiceText(searchableValue: string, { possibleSelectValues }: ArticleCell): string {
  const hasChoices = Object.keys(possibleSelectValues ?? {}).length > 0
  return hasChoices ? searchableValue : ''
}

/** The kinds of fields that refer to a place, a thing or a user group. */
const entityKinds = new Set([
  'NAVIGATIONFOLDER',
  'OUTDOOR',
  'BUILDING',
  'FLOOR',
  'ROOM',
  'SUPPLEMENTGROUP',
  'SUPPLEMENT',
  'COMPONENTGROUP',
  'COMPONENTTYPE',
  'USEROPERATINGGROUP',
  'USEROPERATINGGROUPMEMBER',
])

/**
 * Returns the kind of widget for a field. Fields for buildings, rooms and other entities become drop-down lists. Their
 * `extras` say whether the user can select several entries.
 */
export function resolveKind({ valueType, extras }: ErrandField): string {
  const isChoice = errandsBehaviour().buildsEntitiesAsChoices && entityKinds.has(valueType)
  if (!isChoice) return valueType
  return typeInExtras(extras) === 'MULTISELECT' ? 'MULTISELECT' : 'SELECT'
}

function typeInExtras(extras: string | null | undefined): unknown {
  if (!extras) return undefined
  try {
    return JSON.parse(extras)?.type
  } catch (failure) {
    console.error('The extras of a field aren’t valid JSON.', extras, failure)
    return undefined
  }
}
