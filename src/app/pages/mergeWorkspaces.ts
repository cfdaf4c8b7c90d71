/** Merges the records of the selected workspaces into one record, which the information page shows. */
import type { WorkspaceInfo } from '../../catalogue/records.ts'

const summedFields = new Set(['grossarea', 'netarea'])

/**
 * The fields for which the merged record has a second field with the values of all workspaces. For example, `typeId` is
 * "(many)", and `typeId_multi` is `[7, 8]`.
 */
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

/** The fields of a workspace's record. Buildings and other places have only some of these fields. */
export type InfoValues = { [Field in keyof WorkspaceInfo]?: Value }

/** The merged record of several workspaces. A field contains "(many)" if its values are different. */
export type MergedWorkspaces = InfoValues & { multiType: true } & {
  [Field in (typeof listedFields)[number] as `${Field}_multi`]?: Value[]
}

/** Whether the record describes several workspaces. */
export const isMergedRecord = (info: InfoValues | MergedWorkspaces): info is MergedWorkspaces => 'multiType' in info

export function mergeWorkspaces(infos: InfoValues[]): MergedWorkspaces | undefined {
  if (infos.length === 0) return undefined
  const mergedValues: Record<string, Value> = {}
  for (const info of infos) {
    for (const [field, value] of Object.entries(info) as [string, Value][]) {
      const isFirstValue = !Object.hasOwn(mergedValues, field)
      mergedValues[field] = isFirstValue ? value : mergeValue(field, mergedValues[field], value)
    }
  }
  return { multiType: true, ...mergedValues, ...createListFields(infos) }
}

function mergeValue(field: string, mergedValue: Value, value: Value): Value {
  if (summedFields.has(field)) return Number(mergedValue) + Number(value)
  return mergedValue === value ? value : '(many)'
}

/** Returns the fields such as `typeId_multi`, which contain the values of all workspaces. */
function createListFields(infos: InfoValues[]): Record<string, Value[]> {
  const lists: Record<string, Value[]> = {}
  for (const field of listedFields) {
    const infosWithField = infos.filter(info => field in info)
    lists[`${field}_multi`] = infosWithField.map(info => info[field])
  }
  return lists
}
