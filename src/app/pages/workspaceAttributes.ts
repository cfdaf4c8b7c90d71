/**
 * The attributes of workspaces on the information page. Users with the necessary rights can change them. A change is
 * saved on the server first; then the row, the loaded record and the floor plan are updated.
 */
import { hasFunctionalityAccess } from '../../account/access.ts'
import { type TokenUser, vorhold } from '../../account/vorhold.ts'
import type { WorkspaceTypeInfo } from '../../catalogue/records.ts'
import { callServer } from '../../catalogue/serverCalls.ts'
import { createLabeledText } from '../../components/lists/factories.ts'
import { gridViewItem } from '../../components/lists/gridViewItem.ts'
import { mapResult, type Result } from '../../core/deferred.ts'
import { type Events, raise } from '../../core/events.ts'
import { dataSources } from '../dataSources.ts'
import { showFailureSign, signalPageContainerLoading } from '../pendingAction.ts'
import { openSelection } from '../select.ts'
import type { InfoValues, MergedWorkspaces } from './mergeWorkspaces.ts'
import * as nodeRequests from './nodeRequests.ts'
import type { CurrentSelection } from './pageSelection.ts'
import { type TextRow, valueOrUnset } from './rows.ts'

type AttributeName = 'Type' | 'Status' | 'RentalStatus' | 'ChargeCode' | 'QualityCode' | 'UsageLevel'

interface Attribute {
  readonly name: AttributeName
  readonly label: string
  /** The field of a workspace's record that contains the text of the attribute's value. */
  readonly textField: keyof InfoValues
  readonly idField: 'typeId' | 'statusId' | 'rentalStatusId' | 'chargeCodeId' | 'qualityCodeId' | 'usageLevelId'
}

// These labels are English in every language.
const attributes: readonly Attribute[] = [
  { name: 'Type', label: 'Type:', textField: 'typeName', idField: 'typeId' },
  { name: 'Status', label: 'Status:', textField: 'statusName', idField: 'statusId' },
  { name: 'RentalStatus', label: 'Rental status:', textField: 'rentalStatusName', idField: 'rentalStatusId' },
  { name: 'ChargeCode', label: 'Charge code:', textField: 'chargeCodeName', idField: 'chargeCodeId' },
  { name: 'QualityCode', label: 'Quality code:', textField: 'qualityCodeName', idField: 'qualityCodeId' },
  { name: 'UsageLevel', label: 'Usage:', textField: 'usageName', idField: 'usageLevelId' },
]
const categoryLabel = 'Category:'

type WorkspaceValues = InfoValues | MergedWorkspaces

/** Returns rows for the category and the attributes. If a user is given, a tap lets that user change an attribute. */
export function attributeRows(info: WorkspaceValues, user?: TokenUser): TextRow[] {
  const categoryRow = { label: categoryLabel, text: valueOrUnset(info.categoryName) }
  return [categoryRow, ...attributes.map(attribute => attributeRow(attribute, info, user))]
}

function attributeRow(attribute: Attribute, info: WorkspaceValues, user: TokenUser | undefined): TextRow {
  const row = { label: attribute.label, text: valueOrUnset(info[attribute.textField]) }
  const canChange = user && hasFunctionalityAccess(user, `rvInformationChangeWorkspace${attribute.name}`)
  return canChange ? { ...row, onTap: item => letUserChange(attribute, info, item) } : row
}

/** Returns the rows with which the signed-in user can change the attributes. */
export function editableAttributeRows(info: WorkspaceValues): Result<TextRow[]> {
  return mapResult(vorhold.currentUser(), user => attributeRows(info, user))
}

interface Change {
  attribute: Attribute
  /** Undefined if the user has chosen "(unset)". */
  newValue: WorkspaceTypeInfo | undefined
  /** The loaded record of the workspace, or of all selected ones. */
  info: WorkspaceValues
  /** The item that shows the attribute. */
  item: HTMLElement
}

/** Opens the page on which the user chooses another value, and saves that for all workspaces in `info`. */
function letUserChange(attribute: Attribute, info: WorkspaceValues, item: HTMLElement): void {
  const { name, idField } = attribute
  const currentValue = 'multiType' in info ? info[`${idField}_multi`] : info[idField]
  openSelection(`workspace${name}`, currentValue as CurrentSelection, (newValue, closePage) => {
    saveChange({ attribute, newValue, info, item })
    closePage()
  })
}

function saveChange(change: Change): void {
  const { attribute, newValue, info } = change
  const setAttribute = dataSources[`workspace${attribute.name}`].workspace.add
  signalPageContainerLoading()
  callServer(setAttribute, newValue?.id ?? null, workspaceIdsOf(info)).done(
    () => {
      showChange(change)
      signalPageContainerLoading(false)
    },
    () => checkChange(change),
  )
}

/** Checks whether a change was made although its request has failed: maybe only the response was lost. */
function checkChange(change: Change): void {
  const { attribute, newValue, info, item } = change
  const onLoaded = (savedInfo: InfoValues) => {
    const isSaved = (savedInfo[attribute.idField] ?? null) === (newValue?.id ?? null)
    if (isSaved) showChange(change)
    else showFailureSign(() => saveChange(change))
  }
  const onFailure = () => raise(item, 'loadFailed', { again: () => checkChange(change) })
  const uncoverPage = () => signalPageContainerLoading(false)
  const workspaces = { nodeTypeId: 'workspace', navigationId: null, nodeId: workspaceIdsOf(info) } as const
  nodeRequests.info.fetch(workspaces).done(onLoaded, onFailure).done(uncoverPage, uncoverPage)
}

function workspaceIdsOf(info: WorkspaceValues): number[] {
  return ('multiType' in info ? info.id_multi : [info.id]) as number[]
}

/** Updates the loaded record and its rows, and notifies the floor plan. */
function showChange({ attribute, newValue, info, item }: Change): void {
  const { name, label, idField } = attribute
  const newId = newValue?.id ?? null
  info[idField] = newId
  if ('multiType' in info) info[`${idField}_multi`] = [newId]
  setRow(item, label, newValue?.name)
  // The row above the type shows the type's category.
  if (name === 'Type') setRow(item.previousElementSibling as HTMLElement, categoryLabel, newValue?.categoryName)
  raiseChangeEvent(item, name, info, newValue)
}

function setRow(item: HTMLElement, label: string, text: string | null | undefined): void {
  gridViewItem(item, 'setValue', createLabeledText(label, valueOrUnset(text), 'text'))
}

function raiseChangeEvent(
  item: HTMLElement,
  name: AttributeName,
  info: WorkspaceValues,
  newValue: WorkspaceTypeInfo | undefined,
): void {
  const eventName = `workspaceWorkspace${name}Changed` as const
  const workspaceId = 'multiType' in info ? workspaceIdsOf(info) : (info.id as number)
  raise(item, eventName, { workspaceId, [`workspace${name}`]: newValue } as Events[typeof eventName])
}
