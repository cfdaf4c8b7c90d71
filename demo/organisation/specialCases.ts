/** The odd records that a real organisation has as well: empty fields, strange names, uids that need care. */
import type { Organisation } from './records.ts'

export function addSpecialCases(organisation: Organisation) {
  organisation.components[1]!.uid = 'chair/2?a=1%'
}
