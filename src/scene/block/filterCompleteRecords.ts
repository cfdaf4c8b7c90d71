import { validRecords } from '../../catalogue/responseContent.ts'

/**
 * Returns the records that have all required fields, and logs a warning about the others. Coordinates that are
 * calculated from missing fields would be NaN, and a single NaN makes the whole floor invisible.
 */
export function filterCompleteRecords<Entity extends object>(
  records: readonly Entity[] | null | undefined,
  ...requiredFields: (keyof Entity & string)[]
): Entity[] {
  const isComplete = (record: Entity) => requiredFields.every(field => record[field] != null)
  const allRecords = validRecords(records)
  const incompleteRecords = allRecords.filter(record => !isComplete(record))
  if (incompleteRecords.length > 0) {
    console.warn(`Left out because ${requiredFields.join(' or ')} is missing:`, incompleteRecords)
  }
  return allRecords.filter(isComplete)
}
