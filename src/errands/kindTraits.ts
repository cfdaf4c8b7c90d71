/**
 * What is special about each kind of field, by the names that the server gives them. Who treats some kinds in a way of
 * their own asks for a trait, never for a name. `kinds.ts` builds them.
 */
import type { ArticleCell, ErrandField } from '../catalogue/records.ts'
import { formatStoredDate } from '../components/forms/dateFieldValue.ts'
import { parseFormattedText } from '../components/markup.ts'
import { formatDateTime, formatDecimal } from '../core/format/values.ts'
import { locale } from '../core/locale.ts'
import { errandsForm } from './errandsForm.ts'

export interface KindTraits {
  /** Its output values are the texts of its choices. In any other kind, one takes the label's place. */
  hasChoices?: boolean
  /** A choice may come in quotation marks, which its first save takes away. */
  isQuoted?: boolean
  /** Nothing is stored for the field itself. */
  hasNoValue?: boolean
  /** How people read the time that is stored. */
  timeText?: (stored: string) => string
  /** What a cell of an article table shows; without it, the time or the searchable value. */
  cellText?: CellText
  /** In the row editor of an article table; without it, the page stays free, and a choice shows when it is saved. */
  whileCellIsSaved?: 'showsChoice' | 'coversPage'
}

type CellText = (searchableValue: string, cell: ArticleCell) => string

const header: KindTraits = { hasNoValue: true, cellText: headerText }
const radioButtons: KindTraits = { hasChoices: true, whileCellIsSaved: 'coversPage' }

/** A kind that is missing has nothing special about it. */
const traits = new Map(
  Object.entries<KindTraits>({
    HEADER1: header,
    HEADER2: header,
    HEADER3: header,
    LINE: { hasNoValue: true },
    FLOAT: { cellText: decimalText },
    DATE: { timeText: timeText(day => formatStoredDate(day, locale.msgMobileCommon.dateFormat)) },
    DATE_YEAR_MONTH: { timeText: timeText(month => formatStoredDate(month, locale.msgMobileCommon.monthFormat)) },
    DATE_YEAR: { timeText: timeText(year => formatStoredDate(year, 'yyyy')) },
    DATE_DATETIME: { timeText: fullDateText },
    BOOLEAN: { cellText: yesOrNo, whileCellIsSaved: 'showsChoice' },
    SELECT: { hasChoices: true, isQuoted: true, cellText: choiceText, whileCellIsSaved: 'showsChoice' },
    MULTISELECT: { hasChoices: true },
    RADIOBUTTON_HORIZONTAL: radioButtons,
    RADIOBUTTON_VERTICAL: radioButtons,
    CODEREGISTRY: { whileCellIsSaved: 'coversPage' },
    ARTICLETABLE: { hasNoValue: true },
  }),
)

export const traitsOf = (valueType: string): KindTraits => traits.get(valueType) ?? {}

function headerText(shown: string, { outputValue, errandValue }: ArticleCell): string {
  if (!errandsForm().articleWords) return shown
  return parseFormattedText(String(outputValue ?? '')).textContent || shown || errandValue.value || ''
}

function decimalText(shown: string, { errandValue }: ArticleCell): string {
  const value = Number.parseFloat(shown)
  return errandValue.value && !Number.isNaN(value) ? formatDecimal(value) : ''
}

function timeText(format: (time: Date) => string): (shown: string) => string {
  return shown => {
    const time = new Date(Number.parseInt(shown, 10))
    return Number.isNaN(time.getTime()) ? '' : format(time)
  }
}

function fullDateText(shown: string): string {
  return errandsForm().fullDates ? timeText(formatDateTime)(shown) : shown
}

function yesOrNo(shown: string, { errandValue }: ArticleCell): string {
  const { yes, no } = locale.msgMobileCommon.input
  const words: Record<string, string> = { true: yes, false: no }
  return (errandsForm().articleWords && words[String(errandValue.value)]) || shown
}

function choiceText(shown: string, { possibleSelectValues }: ArticleCell): string {
  return Object.keys(possibleSelectValues ?? {}).length > 0 ? shown : ''
}

const entities = new Set([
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

/** The kind that a field has in the end: an entity is a choice of one or of several, as the field's extras say. */
export function settledKind({ valueType, extras }: ErrandField): string {
  if (!errandsForm().entityChoices || !entities.has(valueType)) return valueType
  let type: unknown
  try {
    type = extras ? JSON.parse(extras)?.type : undefined
  } catch (failure) {
    console.error('The extras of a field can’t be read.', extras, failure)
  }
  return type === 'MULTISELECT' ? 'MULTISELECT' : 'SELECT'
}
