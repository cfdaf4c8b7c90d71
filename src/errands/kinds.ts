/** Builds each kind of field. The keys are the server's names for the kinds. */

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
  type EntryWidget,
  editableDivWidget,
  integerWidget,
  textAreaWidget,
  textWidget,
  yearWidget,
} from './entryFields.ts'
import { errandCreator } from './errandCreator.ts'
import { errandsForm } from './errandsForm.ts'
import type { Field } from './field.ts'
import { translateLabel, withRequiredMark } from './labels.ts'
import { getReferenceDataforErrorReportHandler } from './referenceData.ts'

/** `clearRow` removes the previous content of the row. Fields that load data first call it when the data is there. */
type FieldBuilder = (field: Field, clearRow: () => void) => void

/** Creates a builder that clears the row immediately. */
const withClearedRow =
  (build: (field: Field) => void): FieldBuilder =>
  (field, clearRow) => {
    clearRow()
    build(field)
  }

const entryFieldBuilder = (widget: EntryWidget) => withClearedRow(field => buildEntryField(field, widget))

const builders = new Map<string, FieldBuilder | 'noRow'>([
  ['EMPTYBLOCK', 'noRow'],
  ['OPENCARDBUTTON', 'noRow'],
  ['CREATEANDOPENCARDBUTTON', 'noRow'],
  ['HEADER1', withClearedRow(field => buildHeader(field, newHeader1))],
  ['HEADER2', withClearedRow(field => buildHeader(field, newHeader2))],
  ['HEADER3', withClearedRow(field => buildHeader(field, newHeader3))],
  ['LINE', withClearedRow(buildLine)],
  ['TEXT', entryFieldBuilder(textWidget)],
  ['EMAIL', entryFieldBuilder(textWidget)],
  ['PHONENUMBER', entryFieldBuilder(textWidget)],
  ['TEXTAREA', withClearedRow(buildLongTextField)],
  ['INTEGER', entryFieldBuilder(integerWidget)],
  ['FLOAT', entryFieldBuilder(decimalWidget)],
  ['DATE_YEAR', entryFieldBuilder(yearWidget)],
  ['DATE', entryFieldBuilder(createDateWidget('date'))],
  ['DATE_YEAR_MONTH', entryFieldBuilder(createDateWidget('month'))],
  ['DATE_DATETIME', withClearedRow(buildDateTimeField)],
  ['BOOLEAN', withClearedRow(buildYesNoField)],
  ['SELECT', withClearedRow(field => buildChoiceField(field, { choices: field.choices }))],
  ['MULTISELECT', withClearedRow(field => buildChoiceField(field, { choices: field.choices, multiSelect: true }))],
  ['RADIOBUTTON_HORIZONTAL', withClearedRow(field => buildRadioField(field, true))],
  ['RADIOBUTTON_VERTICAL', withClearedRow(field => buildRadioField(field, false))],
  ['CODEREGISTRY', buildCodeRegistryField],
  ['ARTICLETABLE', buildArticleTable],
  ['ERRORREPORTHANDLERBUTTON', withClearedRow(buildErrorReportButton)],
])

/** Returns the builder of a kind. Fields of an unknown kind get an empty row. */
export const fieldBuilderOf = (valueType: string) => builders.get(valueType) ?? withClearedRow(() => {})

function buildLongTextField(field: Field): void {
  const isEditableDiv = errandsForm().longTextWidget === 'editableDiv'
  buildEntryField(field, isEditableDiv ? editableDivWidget : textAreaWidget)
}

function buildDateTimeField(field: Field): void {
  if (errandsForm().hasDateTimeFields) buildEntryField(field, createDateWidget('datetime-local'))
}

function buildHeader(field: Field, newHeader: typeof newHeader1): void {
  const { isRequired, label, outputValue } = field.options
  const showsValueBelow = errandsForm().headerWithValue === 'labelAndValue'
  const heading = showsValueBelow ? translateLabel(label) : field.label
  const header = newHeader(field.row, {
    value: heading && withRequiredMark(heading, isRequired),
    forceAppendValue: true,
  })
  const valueBelow = showsValueBelow && typeof outputValue === 'string' ? translateLabel(outputValue) : ''
  if (valueBelow) header.append(div('', parseFormattedText(valueBelow)))
  field.setWidget(header)
}

function buildLine(field: Field): void {
  const line = document.createElement('hr')
  field.row.append(line)
  field.setWidget(line)
}

/** Builds the button that opens an error report. The values of the errand's fields are copied into the report. */
function buildErrorReportButton({ row, context }: Field): void {
  // An import would be a cycle, because an error report is an errand with fields of its own.
  const errorReportHandler = findComponent('errorReportHandler')
  if (!errorReportHandler) return
  const handler = newElementWithRole('errorReportHandler')
  row.append(handler)
  const creator = { creatorRefType: errandCreator.refType.ERRAND, creatorId: context.errand.id }
  errorReportHandler(handler, 'init', {
    ...(errandsForm().linksErrorReports && creator),
    beforeOnClick() {
      errorReportHandler(handler, 'referenceTypeData', getReferenceDataforErrorReportHandler(context.controller))
    },
  })
}
