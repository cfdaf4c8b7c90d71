/**
 * The information page. It shows what the servers know about the current node or, if something is selected on the floor
 * page, about the selected rooms or components.
 */
import './pageInformation.css'
import type { Organisation, Person } from '../../catalogue/records.ts'
import { registerComponent } from '../../core/component.ts'
import { componentState } from '../../core/componentState.ts'
import { mapResult, successfulResult, valueOrUndefined } from '../../core/deferred.ts'
import { format } from '../../core/format/text.ts'
import { locale } from '../../core/locale.ts'
import { getSelectionOrCurrentNode, type NodeOrSelection } from '../currentNode.ts'
import { profile } from '../generations.ts'
import { type Block, type BlockContent, type Blocks, createListBlock, setUpBlocks } from './blocks.ts'
import { kpis } from './kpis.ts'
import type { InfoValues } from './mergeWorkspaces.ts'
import * as nodeRequests from './nodeRequests.ts'
import { componentRow, numberRows, organisationRow, personRow, type Row, type TextRow, valueOrUnset } from './rows.ts'
import { attributeRows, editableAttributeRows } from './workspaceAttributes.ts'

const texts = () => locale.messages.roomvio.pages.information

const general: Block<NodeOrSelection> = {
  elementId: 'infoGeneralBlock',
  startsOpen: true,
  isShownFor: nodeRequests.info.isShownFor,
  load(node, content) {
    // One record feeds three layouts. Anything but a workspace gets the four name and area rows. A
    // workspace gets editable attribute rows if the profile allows editing, and otherwise
    // read-only attributes followed by the cleaning rows.
    content.showWhenLoaded(nodeRequests.info.fetch(node), info => {
      if (node.nodeTypeId !== 'workspace') content.addRows(nameAndAreaRows(info))
      else if (profile.canEditWorkspaces) addEditableRows(info, content)
      else content.addRows(workspaceRows(info))
    })
  },
}

function nameAndAreaRows(info: InfoValues): TextRow[] {
  const { idLabel, nameLabel, grossareaLabel, netareaLabel } = texts()
  return [
    { label: idLabel, text: valueOrUnset(info.name) },
    { label: nameLabel, text: valueOrUnset(info.popularName) },
    { label: grossareaLabel, text: valueOrUnset(info.grossarea), format: 'area' },
    { label: netareaLabel, text: valueOrUnset(info.netarea), format: 'area' },
  ]
}

function addEditableRows(info: InfoValues, content: BlockContent): void {
  // The name and area rows wait for the editable rows, so that one call adds them all in a fixed
  // order.
  editableAttributeRows(info).done(rows => content.addRows([...nameAndAreaRows(info), ...rows]))
}

function workspaceRows(info: InfoValues): TextRow[] {
  return [
    ...nameAndAreaRows(info),
    ...attributeRows(info),
    { label: 'Cleaning type:', text: valueOrUnset(info.cleaningTypeName) },
    { label: 'Cleaning frequency:', text: valueOrUnset(info.cleaningFrequencyName) },
    { label: 'Cleaning quality type:', text: valueOrUnset(info.cleaningQualityTypeName) },
  ]
}

const extraCleaning = createListBlock({
  ...nodeRequests.extraCleaningServices,
  elementId: 'infoExtraCleaningServiceTypeBlock',
  query: { distinct: false, orderBy: 'name' },
  createRows: services =>
    services.length === 1
      ? [{ text: services[0]!.name }]
      : services.map(({ name }, index) => ({ label: `#${index + 1}:`, text: name })),
  emptyMessage: () => '(No extra cleaning services defined)',
})

const persons = createListBlock({
  ...nodeRequests.persons,
  elementId: 'infoPersonBlock',
  // Until a count is known, the header shows "..." in its place. A count of 0 is still shown as 0,
  // because ?? only replaces null and undefined.
  headerText: count => format(texts().personBlockHeader, count ?? '...'),
  ignoresListLength: profile.personCountSource === 'info',
  fetchCount(node) {
    // The info record supplies the count only when exactly one id is selected. For several ids, or
    // with another count source in the profile, the count is the length of a separately requested
    // list.
    if (profile.personCountSource === 'info' && nodeRequests.idsOf(node).length === 1) {
      return mapResult(nodeRequests.info.fetch(node), readPersonCount)
    }
    return mapResult(nodeRequests.personsForCount.fetch(node, { orderBy: 'lastname' }), ({ length }) => length)
  },
  query: { orderBy: 'lastname' },
  createRows: personRows,
  emptyMessage: () => '(No placed persons found)',
})

function readPersonCount({ numPlacedPersons }: InfoValues): number | undefined {
  // An unset count must stay undefined. Number(null) and Number('') are both 0, so without this
  // check the block would claim that nobody is placed here.
  return numPlacedPersons == null || numPlacedPersons === '' ? undefined : Number(numPlacedPersons)
}

const maxPersonRows = 5

/** Returns the rows of the first persons. If there are more, the last row adds the others when the user taps it. */
function personRows(persons: Person[], content: BlockContent): Row[] {
  // Rows are numbered before they are split, so the numbering runs on in the rows added later.
  // With 8 persons, rows 1 to 5 and the tappable row come first, and a tap adds 6 to 8. With
  // exactly 5 persons there is no tappable row.
  const rows = numberIfSeveral(persons.map(personRow))
  if (rows.length <= maxPersonRows) return rows
  const showAll = (tappedItem: HTMLElement) => {
    // The remaining rows must be added first: the tapped item was the last one, so without them it
    // would have no next sibling to take the focus.
    content.addRows(rows.slice(maxPersonRows))
    // The focus would be lost when the tapped item is removed.
    const nextItem = tappedItem.nextElementSibling as HTMLElement
    nextItem.focus({ preventScroll: true })
    tappedItem.remove()
  }
  return [...rows.slice(0, maxPersonRows), { message: texts().showAllLabel, onTap: showAll }]
}

const numberIfSeveral = (rows: TextRow[]) => (rows.length > 1 ? numberRows(rows) : rows)

/** The block with the owners of the selected workspaces, followed by the organisations that use these workspaces. */
const organisations: Block<NodeOrSelection> = {
  elementId: 'infoOrganisationBlock',
  isShownFor: nodeRequests.owners.isShownFor,
  async load(node, content) {
    const query = { orderBy: 'name' }
    // The second request starts only after the first has ended. A failed request yields undefined
    // here instead of throwing, so the organisations from the other one still appear.
    const owners = await valueOrUndefined(nodeRequests.owners.fetch(node, query))
    const users = await valueOrUndefined(nodeRequests.placedOrganisations.fetch(node, query))
    const isSingleWorkspace = nodeRequests.idsOf(node).length === 1
    const rows = [...ownerRows(owners, isSingleWorkspace), ...organisationRows('Placed', users)]
    const hasFailed = !owners || !users
    // The message for an empty block needs two successful requests. After a failure, the missing
    // list might have held organisations, so only the failure is shown.
    const isEmpty = rows.length === 0 && !hasFailed
    content.addRows(isEmpty ? [{ message: '(No organisations defined)' }] : rows)
    if (hasFailed) content.showFailure()
    content.removeSpinner()
  },
}

function ownerRows(owners: Organisation[] | undefined, isSingleWorkspace: boolean): TextRow[] {
  // Only a loaded, empty list means that there is no owner; after a failure, owners is undefined
  // and no row is made. Because of this row, the message for an empty block can't appear for a
  // single workspace.
  if (isSingleWorkspace && owners?.length === 0) return [{ label: 'Owner:', text: '(unset)' }]
  return organisationRows('Owner', owners)
}

/**
 * An undefined list, left by a failed request, falls back to no rows. One owner is labelled
 * "Owner:", two are "Owner #1:" and "Owner #2:". The label follows the spread so that it replaces
 * any label in the row.
 */
function organisationRows(role: string, organisations: Organisation[] = []): TextRow[] {
  return organisations.map((organisation, index) => ({
    ...organisationRow(organisation),
    label: organisations.length === 1 ? `${role}:` : `${role} #${index + 1}:`,
  }))
}

const components = createListBlock({
  ...nodeRequests.components,
  elementId: 'infoComponentBlock',
  headerText: count => format(texts().componentBlockHeader, count ?? '...'),
  keepsPreviousCount: true,
  isOpenFor: ({ nodeTypeId }) => nodeTypeId === 'component',
  fetchCount(node) {
    // Selected components are already known by their ids, so their count needs no request.
    if (node.nodeTypeId === 'component') return successfulResult(node.nodeId.length)
    return mapResult(nodeRequests.components.fetch(node), ({ length }) => length)
  },
  createRows: components => numberIfSeveral(components.map(componentRow)),
  emptyMessage: () => '(No components found)',
})

const { initState, stateOf } = componentState<Blocks<NodeOrSelection>>('pageInformation')

export const pageInformation = registerComponent(
  'pageInformation',
  {
    init(page) {
      const blocks = [general, extraCleaning, persons, organisations, components]
      // The list is built anew at each init, so this push can't add the block twice.
      if (profile.hasKpis) blocks.push(kpis)
      initState(page, () => setUpBlocks(page, blocks))
    },
    /** Shows the current node or selection. If the page already shows it, only repeats the failed requests. */
    update(page) {
      const blocks = stateOf(page)
      const node = getSelectionOrCurrentNode()
      document.getElementById('infoNothing')!.hidden = node !== undefined
      if (node && blocks.subject && isSameNode(node, blocks.subject)) blocks.retryFailedLoads()
      else blocks.showSubject(node)
    },
  },
  {},
  { runInit: 'oncePerComponent' },
)

/**
 * Whether the page shows the same for both nodes. The order of the selected ids makes no difference, nor does the
 * navigation in which the user found the node.
 */
function isSameNode(a: NodeOrSelection, b: NodeOrSelection): boolean {
  const idsOfA = nodeRequests.idsOf(a)
  const idsOfB = new Set(nodeRequests.idsOf(b))
  // The ids [3, 5] and [5, 3] match: the sizes are equal and each id of the first is in the set.
  // Equal ids of different node types don't match, such as building 3 and floor 3.
  return a.nodeTypeId === b.nodeTypeId && idsOfA.length === idsOfB.size && idsOfA.every(id => idsOfB.has(id))
}
