import { validRecords } from '../../catalogue/responseContent.ts'

/**
 * Returns the records that have all required fields, and reports the others in the console. Without this check, a wall
 * or a desk without a position would give NaN coordinates, and the whole floor would disappear.
 */
export function completeRecords<Entity extends object>(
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
