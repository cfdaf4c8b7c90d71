/**
 * The attributes of workspaces on the information page, which users with the necessary permissions can change. When the
 * server has saved a change, the page's row, the loaded record and the floor plan are updated.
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
import { showActionFailure, signalPageContainerLoading } from '../pendingAction.ts'
import { openSelection } from '../select.ts'
import { type InfoValues, isMergedRecord, type MergedWorkspaces } from './mergeWorkspaces.ts'
import * as nodeRequests from './nodeRequests.ts'
import type { CurrentSelection } from './pageSelection.ts'
import { type TextRow, valueOrUnset } from './rows.ts'

type AttributeName = 'Type' | 'Status' | 'RentalStatus' | 'ChargeCode' | 'QualityCode' | 'UsageLevel'

interface Attribute {
  readonly name: AttributeName
  readonly label: string
  /** The field of a workspace's record that contains the name of the attribute's value. */
  readonly textField: keyof InfoValues
  readonly idField: 'typeId' | 'statusId' | 'rentalStatusId' | 'chargeCodeId' | 'qualityCodeId' | 'usageLevelId'
}

// The app shows these labels in English in every language.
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

/**
 * Returns rows for the category and the attributes. If `user` is given, this user can tap a row to change its value.
 */
export function attributeRows(info: WorkspaceValues, user?: TokenUser): TextRow[] {
  const categoryRow = { label: categoryLabel, text: valueOrUnset(info.categoryName) }
  return [categoryRow, ...attributes.map(attribute => attributeRow(attribute, info, user))]
}

function attributeRow(attribute: Attribute, info: WorkspaceValues, user: TokenUser | undefined): TextRow {
  const row = { label: attribute.label, text: valueOrUnset(info[attribute.textField]) }
  const canChange = user && hasFunctionalityAccess(user, `rvInformationChangeWorkspace${attribute.name}`)
  return canChange ? { ...row, onTap: item => letUserChange(attribute, info, item) } : row
}

/** Loads the signed-in user, and returns rows in which this user can change the attributes. */
export function editableAttributeRows(info: WorkspaceValues): Result<TextRow[]> {
  return mapResult(vorhold.currentUser(), user => attributeRows(info, user))
}

interface Change {
  attribute: Attribute
  /** The value that the user has chosen. Undefined for "(unset)". */
  newValue: WorkspaceTypeInfo | undefined
  /** The loaded record of the workspace, or the merged record of several selected workspaces. */
  info: WorkspaceValues
  /** The row that shows the attribute. */
  item: HTMLElement
}

/** Opens the page on which the user chooses another value, and saves this value for all workspaces in `info`. */
function letUserChange(attribute: Attribute, info: WorkspaceValues, item: HTMLElement): void {
  const { name, idField } = attribute
  const currentValue = isMergedRecord(info) ? info[`${idField}_multi`] : info[idField]
  openSelection(`workspace${name}`, currentValue as CurrentSelection, (newValue, closePage) => {
    saveChange({ attribute, newValue, info, item })
    closePage()
  })
}

function saveChange(change: Change): void {
  const { attribute, newValue, info } = change
  const setAttribute = dataSources[`workspace${attribute.name}`].workspace.add
  signalPageContainerLoading()
  const onSaved = () => {
    showChange(change)
    signalPageContainerLoading(false)
  }
  const onFailure = () => checkIfSaved(change)
  callServer(setAttribute, newValue?.id ?? null, workspaceIdsOf(info)).done(onSaved, onFailure)
}

/** Loads the workspaces after a failed request, because the server may have saved the change before the failure. */
function checkIfSaved(change: Change): void {
  const { attribute, newValue, info, item } = change
  const onLoaded = (savedInfo: InfoValues) => {
    const savedId = savedInfo[attribute.idField] ?? null
    const newId = newValue?.id ?? null
    if (savedId === newId) showChange(change)
    else showActionFailure(() => saveChange(change))
  }
  const onFailure = () => raise(item, 'loadFailed', { again: () => checkIfSaved(change) })
  const removeLoadingScreen = () => signalPageContainerLoading(false)
  const workspaces = { nodeTypeId: 'workspace', navigationId: null, nodeId: workspaceIdsOf(info) } as const
  nodeRequests.info.fetch(workspaces).done(onLoaded, onFailure).done(removeLoadingScreen, removeLoadingScreen)
}

function workspaceIdsOf(info: WorkspaceValues): number[] {
  return (isMergedRecord(info) ? info.id_multi : [info.id]) as number[]
}

/** Updates the loaded record and the page's rows, and notifies the floor plan. */
function showChange(change: Change): void {
  const { attribute, newValue, info, item } = change
  updateRecord(info, attribute, newValue?.id ?? null)
  setRow(item, attribute.label, newValue?.name)
  if (attribute.name === 'Type') setCategoryRow(item, newValue?.categoryName)
  raiseChangeEvent(change)
}

function updateRecord(info: WorkspaceValues, { idField }: Attribute, newId: number | null): void {
  info[idField] = newId
  if (isMergedRecord(info)) info[`${idField}_multi`] = [newId]
}

/** Updates the category, which is in the row above the type. */
function setCategoryRow(typeItem: HTMLElement, category: string | null | undefined): void {
  const categoryItem = typeItem.previousElementSibling as HTMLElement
  setRow(categoryItem, categoryLabel, category)
}

function setRow(item: HTMLElement, label: string, text: string | null | undefined): void {
  gridViewItem(item, 'setValue', createLabeledText(label, valueOrUnset(text), 'text'))
}

/** Raises an event such as `workspaceWorkspaceStatusChanged`. */
function raiseChangeEvent({ attribute, newValue, info, item }: Change): void {
  const eventName = `workspaceWorkspace${attribute.name}Changed` as const
  const workspaceId = isMergedRecord(info) ? workspaceIdsOf(info) : (info.id as number)
  const detail = { workspaceId, [`workspace${attribute.name}`]: newValue } as Events[typeof eventName]
  raise(item, eventName, detail)
}
