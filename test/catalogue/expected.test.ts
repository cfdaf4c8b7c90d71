/**
 * Checks the lists of expected requests themselves: a mistake in them would hide the same mistake in the catalogue.
 */
import { expect, test } from 'vitest'
import { frameworkVersions } from '../../src/catalogue/versions.ts'
import { type Row, rows, versionsOf } from './rows.ts'

/** Returns the rows that are invalid as JSON, so that they can be found in the files. */
const findInvalidRows = (isValid: (row: Row) => boolean) =>
  rows.filter(row => !isValid(row)).map(row => JSON.stringify(row))

test('every row has a single expected result, and only known fields and versions', () => {
  const fields = 'op args method path body fullUrl uri sends responseFormat server noCallbacks since until'.split(' ')
  // `versionsOf` would ignore a misspelled `since` or `until`, and apply the row to too many
  // versions.
  expect(findInvalidRows(row => Object.keys(row).every(field => fields.includes(field)))).toEqual([])
  // The check is for truthy values, so an empty `path` counts as missing.
  expect(findInvalidRows(row => [row.path, row.uri, row.fullUrl, row.sends].filter(Boolean).length === 1)).toEqual([])
  expect(findInvalidRows(row => Boolean(row.path) === Boolean(row.method))).toEqual([])
  // The key itself is forbidden: a GET row with `"body": null` is invalid too.
  expect(findInvalidRows(row => row.method !== 'GET' || !('body' in row))).toEqual([])
  const isKnownVersion = (version: Row['since']) => !version || frameworkVersions.includes(version)
  // `versionsOf` doesn't notice unknown versions. `indexOf` returns -1 for them, so an unknown
  // `since` would start at the last version, and an unknown `until` would leave no versions.
  expect(findInvalidRows(row => isKnownVersion(row.since) && isKnownVersion(row.until))).toEqual([])
  // A row whose `since` comes after its `until` applies to no version, so its request would never
  // be compared.
  expect(findInvalidRows(row => versionsOf(row).length > 0)).toEqual([])
})

test('in each version, a call has only one row, and all rows of an operation have the same number of arguments', () => {
  const calls = new Set<string>()
  // The keys contain the version, because an operation may take other arguments in another
  // version.
  const argumentCounts = new Map<string, number>()
  const repeatedCalls: string[] = []
  const callsWithOtherCounts: string[] = []
  for (const row of rows) {
    for (const version of versionsOf(row)) {
      const operation = `${version} ${row.op}`
      // Ranges include both ends. If one row ends with `until` 1.22 and another with the same
      // arguments starts with `since` 1.22, the call is repeated in 1.22.
      const call = `${operation} ${JSON.stringify(row.args)}`
      if (calls.has(call)) repeatedCalls.push(call)
      calls.add(call)
      // The callbacks follow the arguments, so a missing argument would shift them. Functions that return a path have
      // no callbacks.
      if (row.uri) continue
      // The first row of an operation in a version sets the count, and later rows don't change it.
      // Of rows with 2, 3 and 2 arguments, only the second is reported.
      const argumentCount = argumentCounts.get(operation) ?? row.args.length
      if (argumentCount !== row.args.length) callsWithOtherCounts.push(call)
      argumentCounts.set(operation, argumentCount)
    }
  }
  expect(repeatedCalls).toEqual([])
  expect(callsWithOtherCounts).toEqual([])
})

/**
 * These are the first parts of operation names. Operations whose first part is in none of the
 * lists aren't counted.
 */
const head = 'ping settings vorhold component components attribute navigation navigations navigationFolder'
const sites = 'navigationFolders building buildings componentTypeModel3D componentTypeIcon floor'
const surveys =
  'surveyTypes surveyGroup surveyGroups surveyStatus surveyNote surveyInstance surveyInstances ' +
  'surveyInstanceObject surveyInstanceQualityControl'
const cleaning =
  'cleaningWorkShift cleaningWorkShiftInstance cleaningWorkShiftInstances cleaningTeamMember cleaningTeam ' +
  'cleaningActivity'
const cleaningShifts =
  'cleaningShift cleaningShiftInstance cleaningShiftInstances cleaningShiftFloorInstance ' +
  'cleaningShiftWorkspaceInstance cleaningShiftInstanceUsername cleaningShiftInstanceUsernames'

// The last column has the number of operations from a version on, until the next version in the list.
test.each([
  ['head', head, { '1.7': 70, '1.17': 71, '1.22': 73, '2.2': 74 }],
  ['sites', sites, { '1.7': 85, '1.17': 87, '1.21': 94, '1.23': 98, '1.34': 102, '2.2': 104, '2.3': 102, '2.6': 103 }],
  ['surveys', surveys, { '1.7': 62, '1.22': 65, '1.23': 68, '1.24': 76, '1.34': 77, '1.35': 80, '2.0': 81 }],
  ['errands', 'errand', { '1.7': 0, '1.22': 17, '1.26': 19, '1.35': 20, '2.0': 21, '2.2': 24, '2.3': 26, '2.6': 27 }],
  ['cleaning', cleaning, { '1.7': 0, '1.21': 35, '1.22': 36, '1.37': 37, '2.0': 38, '2.1': 47 }],
  ['cleaning shifts', cleaningShifts, { '1.7': 0, '1.16': 17, '1.18': 19, '1.19': 27, '1.22': 0 }],
])('the rows for %s cover all operations in every version', (_, resources, counts: Record<string, number>) => {
  // Only the part before the first dot decides: "building.floors.get" belongs to `building`, not
  // to `floor`. Rows with `uri` or `sends` don't count.
  const requestRows = rows.filter(
    row => resources.split(' ').includes(row.op.split('.')[0]!) && (row.path || row.fullUrl),
  )
  let expectedCount = 0
  for (const version of frameworkVersions) {
    // A version without a count keeps the previous one. A count of 0 must replace it, as for the
    // cleaning shifts in 1.22, so `||` wouldn't work here.
    expectedCount = counts[version] ?? expectedCount
    const operations = requestRows.filter(row => versionsOf(row).includes(version)).map(row => row.op)
    // The set counts an operation once, however many rows with different arguments it has.
    expect(new Set(operations).size, version).toBe(expectedCount)
  }
})
