/** Merges the records of several selected workspaces into one, which the information page shows. */
import type { WorkspaceInfo } from '../../catalogue/records.ts'

const summedFields = new Set(['grossarea', 'netarea'])

/** The fields of which the merged record also contains a list with the value of each workspace. */
const listedFields = [
  'id',
  'typeId',
  'statusId',
  'rentalStatusId',
  'chargeCodeId',
  'qualityCodeId',
  'usageLevelId',
  'cleaningTypeId',
  'cleaningFrequencyId',
  'cleaningQualityTypeId',
] as const

type Value = string | number | null | undefined

/** The fields of a workspace or of another place, which has only some of them. */
export type InfoValues = { [Field in keyof WorkspaceInfo]?: Value }

/** The common values of several workspaces. Fields in which they differ contain "(many)". */
export type MergedWorkspaces = InfoValues & { multiType: true } & {
  [Field in (typeof listedFields)[number] as `${Field}_multi`]?: Value[]
}

/** Returns the merged record, or undefined for an empty list. */
export function mergeWorkspaces(infos: InfoValues[]): MergedWorkspaces | undefined {
  if (infos.length === 0) return undefined
  const merged: Record<string, Value> = {}
  for (const info of infos) {
    for (const [field, value] of Object.entries(info) as [string, Value][]) {
      merged[field] = Object.hasOwn(merged, field) ? mergeValues(field, merged[field], value) : value
    }
  }
  return { multiType: true, ...merged, ...listValues(infos) }
}

function mergeValues(field: string, mergedValue: Value, value: Value): Value {
  if (summedFields.has(field)) return Number(mergedValue) + Number(value)
  return mergedValue === value ? value : '(many)'
}

function listValues(infos: InfoValues[]): Record<string, Value[]> {
  const lists: Record<string, Value[]> = {}
  for (const field of listedFields) {
    const infosWithField = infos.filter(info => field in info)
    lists[`${field}_multi`] = infosWithField.map(info => info[field])
  }
  return lists
}
