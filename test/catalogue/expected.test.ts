/**
 * The catalogue is checked against the lists of expected requests, so a slip in them would hide one there: here they are
 * held to their own rules.
 */
import { expect, test } from 'vitest'
import { frameworkVersions } from '../../src/catalogue/versions.ts'
import { type Row, rows, versionsOf } from './rows.ts'

/** The rows that break a rule, as they stand in the files, so that a failure shows what to mend. */
const breaking = (rule: (row: Row) => boolean) => rows.filter(row => !rule(row)).map(row => JSON.stringify(row))

test('every row says one thing, in known words', () => {
  const keys = 'op args method path body address uri sends answer server noCallbacks since until'.split(' ')
  expect(breaking(row => Object.keys(row).every(key => keys.includes(key)))).toEqual([])
  expect(breaking(row => [row.path, row.uri, row.address, row.sends].filter(Boolean).length === 1)).toEqual([])
  expect(breaking(row => Boolean(row.path) === Boolean(row.method))).toEqual([])
  expect(breaking(row => row.method !== 'GET' || !('body' in row))).toEqual([])
  expect(
    breaking(row => [row.since, row.until].every(version => !version || frameworkVersions.includes(version))),
  ).toEqual([])
  expect(breaking(row => versionsOf(row).length > 0)).toEqual([])
})

test('in one version a call has one row, and an operation takes one number of arguments', () => {
  const calls = new Set<string>()
  const lengths = new Map<string, number>()
  const twice: string[] = []
  const unequal: string[] = []
  for (const row of rows) {
    for (const version of versionsOf(row)) {
      const operation = `${version} ${row.op}`
      const call = `${operation} ${JSON.stringify(row.args)}`
      if (calls.has(call)) twice.push(call)
      calls.add(call)
      // The callbacks follow the arguments, so a missing one would take a callback's place. Path builders have none.
      const length = lengths.get(operation) ?? row.args.length
      if (!row.uri && length !== row.args.length) unequal.push(call)
      if (!row.uri) lengths.set(operation, length)
    }
  }
  expect(twice).toEqual([])
  expect(unequal).toEqual([])
})

const head = 'ping settings vorhold component components attribute navigation navigations navigationFolder'
const sites = 'navigationFolders building buildings componentTypeModel3D componentTypeIcon floor'
const surveys =
  'surveyTypes surveyGroup surveyGroups surveyStatus surveyNote surveyInstance surveyInstances surveyInstanceObject surveyInstanceQualityControl'
const cleaning =
  'cleaningWorkShift cleaningWorkShiftInstance cleaningWorkShiftInstances cleaningTeamMember cleaningTeam cleaningActivity'
const cleaningShifts =
  'cleaningShift cleaningShiftInstance cleaningShiftInstances cleaningShiftFloorInstance ' +
  'cleaningShiftWorkspaceInstance cleaningShiftInstanceUsername cleaningShiftInstanceUsernames'

test.each([
  ['head', head, { '1.7': 70, '1.17': 71, '1.22': 73, '2.2': 74 }],
  ['sites', sites, { '1.7': 85, '1.17': 87, '1.21': 94, '1.23': 98, '1.34': 102, '2.2': 104, '2.3': 102, '2.6': 103 }],
  ['surveys', surveys, { '1.7': 62, '1.22': 65, '1.23': 68, '1.24': 76, '1.34': 77, '1.35': 80, '2.0': 81 }],
  ['errands', 'errand', { '1.7': 0, '1.22': 17, '1.26': 19, '1.35': 20, '2.0': 21, '2.2': 24, '2.3': 26, '2.6': 27 }],
  ['cleaning', cleaning, { '1.7': 0, '1.21': 35, '1.22': 36, '1.37': 37, '2.0': 38, '2.1': 47 }],
  ['cleaning shifts', cleaningShifts, { '1.7': 0, '1.16': 17, '1.18': 19, '1.19': 27, '1.22': 0 }],
])('the %s have all their operations in every version', (_, sections, changes: Record<string, number>) => {
  const operations = rows.filter(
    row => sections.split(' ').includes(row.op.split('.')[0]!) && (row.path || row.address),
  )
  let expected = 0
  for (const version of frameworkVersions) {
    expected = changes[version] ?? expected
    const present = operations.filter(row => versionsOf(row).includes(version)).map(row => row.op)
    expect(new Set(present).size, version).toBe(expected)
  }
})
