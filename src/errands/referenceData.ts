/** Collects the values of an errand's fields for an error report. */

import { type EnteredValue, type ErrandController, fieldIn, rowsIn } from './field.ts'

/**
 * Returns the values by reference type. If several fields have the same reference type, the last one that isn't empty
 * is used.
 */
export function getReferenceDataforErrorReportHandler(controller: ErrandController): Record<string, EnteredValue> {
  const referenceData: Record<string, EnteredValue> = {}
  for (const row of rowsIn(controller.getErrandContent()!)) {
    const field = fieldIn(row)
    const referenceType = field?.options.referenceType
    const entry = field?.widgetFunctions.readEntry?.()
    if (referenceType && entry?.value) referenceData[referenceType] = entry
  }
  return referenceData
}
