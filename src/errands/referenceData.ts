/** What an errand's fields hold, for an error report that is made from them. */
import { type EnteredValue, type ErrandController, fieldIn, rowsIn } from './field.ts'

/** By reference type. Of two fields with the same one, the later one counts, unless it is empty. */
export function getReferenceDataforErrorReportHandler(controller: ErrandController): Record<string, EnteredValue> {
  const referenceData: Record<string, EnteredValue> = {}
  for (const row of rowsIn(controller.getErrandContent()!)) {
    const field = fieldIn(row)
    const entered = field?.state.entered?.()
    if (field?.options.referenceType && entered?.value) referenceData[field.options.referenceType] = entered
  }
  return referenceData
}
