/** Builds each kind of field, by the names that the server gives them. */
import { div, newElementWithRole } from '../components/elements.ts'
import { newHeader1, newHeader2, newHeader3 } from '../components/forms/header.ts'
import { parseFormattedText } from '../components/markup.ts'
import { findComponent } from '../core/component.ts'
import { buildArticleTable } from './articleTable.ts'
import { buildChoiceField, buildRadioField, yesAndNo } from './choiceFields.ts'
import { buildCodeRegistryField } from './codeRegistry.ts'
import {
  buildEntryField,
  date,
  decimalNumber,
  type EntryKind,
  text,
  textArea,
  textBlock,
  wholeNumber,
  year,
} from './entryFields.ts'
import { errandCreator } from './errandCreator.ts'
import { errandsForm } from './errandsForm.ts'
import type { Field } from './field.ts'
import { inLanguage, withRequiredMark } from './labels.ts'
import { getReferenceDataforErrorReportHandler } from './referenceData.ts'

/** `clear` takes out what stands in the row: fields that wait for data of their own call it when these are there. */
type Build = (field: Field, clear: () => void) => void

const atOnce =
  (build: (field: Field) => unknown): Build =>
  (field, clear) => {
    clear()
    build(field)
  }

const entry = (kind: EntryKind): Build => atOnce(field => buildEntryField(field, kind))

const builders = new Map<string, Build | 'noRow'>([
  ['EMPTYBLOCK', 'noRow'],
  ['OPENCARDBUTTON', 'noRow'],
  ['CREATEANDOPENCARDBUTTON', 'noRow'],
  ['HEADER1', atOnce(field => buildHeader(field, newHeader1))],
  ['HEADER2', atOnce(field => buildHeader(field, newHeader2))],
  ['HEADER3', atOnce(field => buildHeader(field, newHeader3))],
  ['LINE', atOnce(buildLine)],
  ['TEXT', entry(text)],
  ['EMAIL', entry(text)],
  ['PHONENUMBER', entry(text)],
  ['TEXTAREA', atOnce(field => buildEntryField(field, errandsForm().longText === 'block' ? textBlock : textArea))],
  ['INTEGER', entry(wholeNumber)],
  ['FLOAT', entry(decimalNumber)],
  ['DATE_YEAR', entry(year)],
  ['DATE', entry(date('date'))],
  ['DATE_YEAR_MONTH', entry(date('month'))],
  ['DATE_DATETIME', atOnce(field => errandsForm().fullDates && buildEntryField(field, date('datetime-local')))],
  ['BOOLEAN', atOnce(field => buildChoiceField(field, yesAndNo()))],
  ['SELECT', atOnce(field => buildChoiceField(field, { choices: field.choices }))],
  ['MULTISELECT', atOnce(field => buildChoiceField(field, { choices: field.choices, multiSelect: true }))],
  ['RADIOBUTTON_HORIZONTAL', atOnce(field => buildRadioField(field, true))],
  ['RADIOBUTTON_VERTICAL', atOnce(field => buildRadioField(field, false))],
  ['CODEREGISTRY', buildCodeRegistryField],
  ['ARTICLETABLE', buildArticleTable],
  ['ERRORREPORTHANDLERBUTTON', atOnce(buildErrorReportButton)],
])

/** A kind that nobody knows has an empty row. */
export const builderOf = (valueType: string) => builders.get(valueType) ?? atOnce(() => {})

function buildHeader(field: Field, newHeader: typeof newHeader1): void {
  const { row, label, options } = field
  const { isRequired, outputValue } = options
  const hasBlock = errandsForm().headerWithValue === 'both'
  const heading = hasBlock ? inLanguage(options.label) : label
  const header = newHeader(row, {
    value: heading && withRequiredMark(heading, isRequired),
    forceAppendValue: true,
  })
  const block = hasBlock && typeof outputValue === 'string' && inLanguage(outputValue)
  if (block) header.append(div('', parseFormattedText(block)))
  field.finish(header)
}

function buildLine(field: Field): void {
  const line = document.createElement('hr')
  field.row.append(line)
  field.finish(line)
}

/** Its component uses these fields, and so registers itself above them. */
function buildErrorReportButton({ row, frame }: Field): void {
  const errorReportHandler = findComponent('errorReportHandler')
  if (!errorReportHandler) return
  const handler = newElementWithRole('errorReportHandler')
  row.append(handler)
  const creator = { creatorRefType: errandCreator.refType.ERRAND, creatorId: frame.errand.id }
  errorReportHandler(handler, 'init', {
    ...(errandsForm().linksErrorReports && creator),
    beforeOnClick() {
      errorReportHandler(handler, 'referenceTypeData', getReferenceDataforErrorReportHandler(frame.controller))
    },
  })
}
