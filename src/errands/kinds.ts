/** Lists the kinds of fields, and the functions that build them. The names of the kinds are the server's. */

import { div, newElementWithRole } from '../components/elements.ts'
import { newHeader1, newHeader2, newHeader3 } from '../components/forms/header.ts'
import { parseFormattedText } from '../components/markup.ts'
import { findComponent } from '../core/component.ts'
import { buildArticleTable } from './articleTable.ts'
import { buildChoiceField, buildRadioField, buildYesNoField } from './choiceFields.ts'
import { buildCodeRegistryField } from './codeRegistry.ts'
import {
  buildEntryField,
  createDateWidget,
  decimalWidget,
  editableDivWidget,
  integerWidget,
  textAreaWidget,
  textWidget,
  yearWidget,
} from './entryFields.ts'
import { errandCreator } from './errandCreator.ts'
import { errandsBehaviour } from './errandsBehaviour.ts'
import type { Field } from './field.ts'
import { translateLabel, withRequiredMark } from './labels.ts'
import { getReferenceDataforErrorReportHandler } from './referenceData.ts'

export const kindsWithoutRow: ReadonlySet<string> = new Set(['EMPTYBLOCK', 'OPENCARDBUTTON', 'CREATEANDOPENCARDBUTTON'])

/** These functions build a field immediately. The field's row is already empty when they are called. */
const builders = new Map<string, (field: Field) => void>([
  ['HEADER1', field => buildHeader(field, newHeader1)],
  ['HEADER2', field => buildHeader(field, newHeader2)],
  ['HEADER3', field => buildHeader(field, newHeader3)],
  ['LINE', buildLine],
  ['TEXT', field => buildEntryField(field, textWidget)],
  ['EMAIL', field => buildEntryField(field, textWidget)],
  ['PHONENUMBER', field => buildEntryField(field, textWidget)],
  ['TEXTAREA', buildLongTextField],
  ['INTEGER', field => buildEntryField(field, integerWidget)],
  ['FLOAT', field => buildEntryField(field, decimalWidget)],
  ['DATE_YEAR', field => buildEntryField(field, yearWidget)],
  ['DATE', field => buildEntryField(field, createDateWidget('date'))],
  ['DATE_YEAR_MONTH', field => buildEntryField(field, createDateWidget('month'))],
  ['DATE_DATETIME', buildDateTimeField],
  ['BOOLEAN', buildYesNoField],
  ['SELECT', field => buildChoiceField(field, { choices: field.choices })],
  ['MULTISELECT', field => buildChoiceField(field, { choices: field.choices, multiSelect: true })],
  ['RADIOBUTTON_HORIZONTAL', field => buildRadioField(field, true)],
  ['RADIOBUTTON_VERTICAL', field => buildRadioField(field, false)],
  ['ERRORREPORTHANDLERBUTTON', buildErrorReportButton],
])

/**
 * These functions load data first. Then they call `clearRow` to empty the field's row, and build the field. Until then,
 * the row keeps its previous content.
 */
const buildersWithData = new Map<string, (field: Field, clearRow: () => void) => void>([
  ['CODEREGISTRY', buildCodeRegistryField],
  ['ARTICLETABLE', buildArticleTable],
])

/** Builds a field in its row. `clearRow` removes the row's previous content. Fields of an unknown kind stay empty. */
export function buildField(field: Field, clearRow: () => void): void {
  const kind = field.options.valueType
  const loadAndBuild = buildersWithData.get(kind)
  if (loadAndBuild) {
    loadAndBuild(field, clearRow)
    return
  }
  clearRow()
  const build = builders.get(kind)
  build?.(field)
}

function buildLongTextField(field: Field): void {
  const isEditableDiv = errandsBehaviour().longTextWidget === 'editableDiv'
  buildEntryField(field, isEditableDiv ? editableDivWidget : textAreaWidget)
}

function buildDateTimeField(field: Field): void {
  if (errandsBehaviour().hasDateTimeFields) buildEntryField(field, createDateWidget('datetime-local'))
}

type HeaderFactory = typeof newHeader1

function buildHeader(field: Field, createHeader: HeaderFactory): void {
  const { heading, textBelow } = headerTextsOf(field)
  const header = createHeader(field.row, {
    value: heading && withRequiredMark(heading, field.options.isRequired),
    forceAppendValue: true,
  })
  if (textBelow) header.append(div('', parseFormattedText(textBelow)))
  field.setWidget(header)
}

function headerTextsOf({ label, options }: Field): { heading: string; textBelow?: string } {
  // If the field has an output value, `label` already contains that value.
  if (errandsBehaviour().headerWithValue === 'value') return { heading: label }
  const heading = translateLabel(options.label)
  return typeof options.outputValue === 'string'
    ? { heading, textBelow: translateLabel(options.outputValue) }
    : { heading }
}

function buildLine(field: Field): void {
  const line = document.createElement('hr')
  field.row.append(line)
  field.setWidget(line)
}

/** Builds the button that opens an error report. The values of the errand's fields are copied into the report. */
function buildErrorReportButton({ row, context }: Field): void {
  // The component can't be imported, because its file imports this one to build the fields of the error report.
  const errorReportHandler = findComponent('errorReportHandler')
  if (!errorReportHandler) return
  const buttonElement = newElementWithRole('errorReportHandler')
  row.append(buttonElement)
  const linkToErrand = { creatorRefType: errandCreator.refType.ERRAND, creatorId: context.errand.id }
  const copyFieldValues = () => {
    const fieldValues = getReferenceDataforErrorReportHandler(context.controller)
    errorReportHandler(buttonElement, 'referenceTypeData', fieldValues)
  }
  errorReportHandler(buttonElement, 'init', {
    ...(errandsBehaviour().linksErrorReports ? linkToErrand : {}),
    beforeOnClick: copyFieldValues,
  })
}
