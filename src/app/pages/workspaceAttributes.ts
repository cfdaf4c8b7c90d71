/**
 * The attributes of workspaces on the information page, and their change by the users who have the right to it. A change
 * goes to the server first; then the row, the shown record and the floor plan follow.
 */
import { hasFunctionalityAccess } from '../../account/access.ts'
import { type TokenUser, vorhold } from '../../account/vorhold.ts'
import type { WorkspaceTypeInfo } from '../../catalogue/records.ts'
import { callServer, fetchContent } from '../../catalogue/serverCalls.ts'
import { createLabeledText } from '../../components/lists/factories.ts'
import { gridViewItem } from '../../components/lists/gridViewItem.ts'
import { mapResult, type Result } from '../../core/deferred.ts'
import { type Events, raise } from '../../core/events.ts'
import type { Id } from '../../core/ids.ts'
import { dataSources } from '../dataSources.ts'
import { showFailureSign, signalPageContainerLoading } from '../pendingAction.ts'
import { openSelection } from '../select.ts'
import type { InfoValues, MergedWorkspaces } from './mergeWorkspaces.ts'
import { info as nodeInfo } from './nodeRequests.ts'
import type { CurrentSelection } from './pageSelection.ts'
import { checkUnset, type Entry } from './rows.ts'

type Name = 'Type' | 'Status' | 'RentalStatus' | 'ChargeCode' | 'QualityCode' | 'UsageLevel'

interface Attribute {
  readonly name: Name
  readonly label: string
  /** The fields of a workspace's record. */
  readonly shown: keyof InfoValues
  readonly id: 'typeId' | 'statusId' | 'rentalStatusId' | 'chargeCodeId' | 'qualityCodeId' | 'usageLevelId'
}

const attributes: readonly Attribute[] = [
  { name: 'Type', label: 'Type:', shown: 'typeName', id: 'typeId' },
  { name: 'Status', label: 'Status:', shown: 'statusName', id: 'statusId' },
  { name: 'RentalStatus', label: 'Rental status:', shown: 'rentalStatusName', id: 'rentalStatusId' },
  { name: 'ChargeCode', label: 'Charge code:', shown: 'chargeCodeName', id: 'chargeCodeId' },
  { name: 'QualityCode', label: 'Quality code:', shown: 'qualityCodeName', id: 'qualityCodeId' },
  { name: 'UsageLevel', label: 'Usage:', shown: 'usageName', id: 'usageLevelId' },
]

/** The labels are English in every language. */
const categoryLabel = 'Category:'

/** The category and the attributes below it, as links where the given user may change them. */
export function attributeRows(info: InfoValues | MergedWorkspaces, user?: TokenUser): Entry[] {
  return [
    { label: categoryLabel, text: checkUnset(info.categoryName) },
    ...attributes.map((attribute): Entry => {
      const entry = { label: attribute.label, text: checkUnset(info[attribute.shown]) }
      const mayChange = user && hasFunctionalityAccess(user, `rvInformationChangeWorkspace${attribute.name}`)
      return mayChange ? { ...entry, open: item => change(attribute, info, item) } : entry
    }),
  ]
}

export const editableRows = (info: InfoValues | MergedWorkspaces): Result<Entry[]> =>
  mapResult(vorhold.currentUser(), user => attributeRows(info, user))

function change({ name, label, id }: Attribute, info: InfoValues | MergedWorkspaces, item: HTMLElement) {
  const classification = `workspace${name}` as const
  const several = 'multiType' in info ? info : undefined
  const ids = (several ? several.id_multi : [info.id]) as number[]
  const current = several ? several[`${id}_multi`] : info[id]
  openSelection(classification)(current as CurrentSelection, (value, close) => {
    const newId = value?.id ?? null
    const follow = () => {
      info[id] = newId
      if (several) several[`${id}_multi`] = [newId]
      show(item, label, value?.name)
      // The category stands above the type.
      if (name === 'Type') show(item.previousElementSibling as HTMLElement, categoryLabel, value?.categoryName)
      tell(item, name, several ? ids : ids[0]!, value)
    }
    const end = () => signalPageContainerLoading(false)
    /** The server may have made the change, and only its answer was lost. */
    const readAgain = () => {
      const compare = (found: InfoValues) => {
        if ((found[id] ?? null) === newId) follow()
        else showFailureSign(save)
      }
      const fail = () => raise(item, 'loadFailed', { again: readAgain })
      const workspaces = { nodeTypeId: 'workspace', navigationId: null, nodeId: ids } as const
      fetchContent(nodeInfo.get, workspaces, undefined).done(compare, fail).done(end, end)
    }
    const save = () => {
      signalPageContainerLoading()
      // One request for all the workspaces, which gives them the value or takes theirs away.
      callServer(dataSources[classification].workspace.add, newId, ids).done(follow, readAgain).done(end)
    }
    save()
    close()
  })
}

function show(item: HTMLElement, label: string, name: string | null | undefined): void {
  gridViewItem(item, 'setValue', createLabeledText(label, checkUnset(name), 'text'))
}

function tell(item: HTMLElement, name: Name, workspaceId: Id | Id[], value: WorkspaceTypeInfo | undefined): void {
  const event = `workspaceWorkspace${name}Changed` as const
  raise(item, event, { workspaceId, [`workspace${name}`]: value } as Events[typeof event])
}
