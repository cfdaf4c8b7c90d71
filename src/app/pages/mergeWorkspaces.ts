/** Several selected workspaces as one record: their areas summed, and of every other field the value that all share. */
import type { WorkspaceInfo } from '../../catalogue/records.ts'

const areas = new Set(['grossarea', 'netarea'])

/** Who changes an attribute of all the workspaces needs to know what each one has. */
const idFields = [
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

/** The fields of a workspace's info, or of fewer. */
export type InfoValues = { [Field in keyof WorkspaceInfo]?: Value }

/** Reads "(many)" where the workspaces differ. */
export type MergedWorkspaces = InfoValues & { multiType: true } & {
  [Field in (typeof idFields)[number] as `${Field}_multi`]?: Value[]
}

/** Of none there is nothing to tell. */
export function mergeWorkspaces(infos: InfoValues[]): MergedWorkspaces | undefined {
  if (infos.length === 0) return undefined
  const merged: Record<string, Value> = {}
  for (const [field, value] of infos.flatMap(info => Object.entries(info) as [string, Value][])) {
    if (!Object.hasOwn(merged, field)) merged[field] = value
    else if (areas.has(field)) merged[field] = Number(merged[field]) + Number(value)
    else if (merged[field] !== value) merged[field] = '(many)'
  }
  const lists = idFields.map(field => [`${field}_multi`, infos.filter(info => field in info).map(info => info[field])])
  return { multiType: true, ...merged, ...Object.fromEntries(lists) }
}
