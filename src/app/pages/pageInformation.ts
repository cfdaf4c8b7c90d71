/** What the organisation's servers know about the place where the user stands, or about what is selected there. */
import './pageInformation.css'
import type { Organisation, Person } from '../../catalogue/records.ts'
import { expectContent } from '../../catalogue/responseContent.ts'
import { fetchList } from '../../catalogue/serverCalls.ts'
import { registerComponent } from '../../core/component.ts'
import { componentState } from '../../core/componentState.ts'
import { valueOrUndefined } from '../../core/deferred.ts'
import { format } from '../../core/format/text.ts'
import { locale } from '../../core/locale.ts'
import { getNodeOrSelection, type NodeOrSelection } from '../currentNode.ts'
import { profile } from '../generations.ts'
import { type Block, type Blocks, counting, type Filling, listBlock, setUpBlocks } from './blocks.ts'
import { kpis } from './kpis.ts'
import type { InfoValues } from './mergeWorkspaces.ts'
import * as ask from './nodeRequests.ts'
import { checkUnset, componentRow, type Entry, numbered, organisationRow, personRow, type Row } from './rows.ts'
import { attributeRows, editableRows } from './workspaceAttributes.ts'

const texts = () => locale.messages.roomvio.pages.information

const general: Block<NodeOrSelection> = {
  element: 'infoGeneralBlock',
  startsOpen: true,
  isShownFor: ask.info.isShownFor,
  fill(node, { awaited, add, fail, end }) {
    const show = awaited((info: InfoValues) => {
      if (node.nodeTypeId !== 'workspace') add(areaRows(info))
      else if (profile.canEditWorkspaces) editableRows(info).done(rows => add([...areaRows(info), ...rows]))
      else add(workspaceRows(info))
    })
    const events = { onAnyError: () => fail(), onComplete: end }
    ask.info.get(node, undefined, expectContent(show, events), events)
  },
}

function areaRows(info: InfoValues): Entry[] {
  const { idLabel, nameLabel, grossareaLabel, netareaLabel } = texts()
  return [
    { label: idLabel, text: checkUnset(info.name) },
    { label: nameLabel, text: checkUnset(info.popularName) },
    { label: grossareaLabel, text: checkUnset(info.grossarea), format: 'area' },
    { label: netareaLabel, text: checkUnset(info.netarea), format: 'area' },
  ]
}

function workspaceRows(info: InfoValues): Entry[] {
  return [
    ...areaRows(info),
    ...attributeRows(info),
    { label: 'Cleaning type:', text: checkUnset(info.cleaningTypeName) },
    { label: 'Cleaning frequency:', text: checkUnset(info.cleaningFrequencyName) },
    { label: 'Cleaning quality type:', text: checkUnset(info.cleaningQualityTypeName) },
  ]
}

const extraCleaning = listBlock({
  ...ask.extraCleaningServices,
  element: 'infoExtraCleaningServiceTypeBlock',
  query: { distinct: false, orderBy: 'name' },
  rows: found =>
    found.length === 1
      ? [{ text: found[0]!.name }]
      : found.map(({ name }, index) => ({ label: `#${index + 1}:`, text: name })),
  empty: () => '(No extra cleaning services defined)',
})

const persons = listBlock({
  ...ask.persons,
  element: 'infoPersonBlock',
  header: count => format(texts().personBlockHeader, count ?? '...'),
  query: { orderBy: 'lastname' },
  hasOwnCount: profile.personCountSource === 'info',
  count(node, onCount) {
    if (profile.personCountSource === 'info' && ask.idsOf(node).length === 1) {
      const show = ({ numPlacedPersons: count }: InfoValues) =>
        onCount(count == null || count === '' ? undefined : Number(count))
      const events = { onAnyError: () => onCount() }
      ask.info.get(node, undefined, expectContent(show, events), events)
      return
    }
    ask.countedPersons.get(node, { orderBy: 'lastname' }, ...counting(onCount))
  },
  rows: personRows,
  empty: () => '(No placed persons found)',
})

const personLimit = 5

function personRows(found: Person[], { add }: Filling): Row[] {
  const rows = numberedIfSeveral(found.map(personRow))
  if (rows.length <= personLimit) return rows
  const showAll = (item: HTMLElement) => {
    add(rows.slice(personLimit))
    // The sixth person takes the item's place, and its focus.
    ;(item.nextElementSibling as HTMLElement).focus({ preventScroll: true })
    item.remove()
  }
  return [...rows.slice(0, personLimit), { note: texts().showAllLabel, open: showAll }]
}

const numberedIfSeveral = (entries: Entry[]) => (entries.length > 1 ? numbered(entries) : entries)

/** The owners come first, then the organisations that use the workspaces. */
const organisations: Block<NodeOrSelection> = {
  element: 'infoOrganisationBlock',
  isShownFor: ask.owners.isShownFor,
  async fill(node, { add, fail, end }) {
    const query = { orderBy: 'name' }
    const owners = await valueOrUndefined(fetchList(ask.owners.get, node, query))
    const placed = await valueOrUndefined(fetchList(ask.placedOrganisations.get, node, query))
    const isUnowned = owners?.length === 0 && ask.idsOf(node).length === 1
    const rows = [
      ...(isUnowned ? [{ label: 'Owner:', text: '(unset)' }] : organisationRows('Owner', owners ?? [])),
      ...organisationRows('Placed', placed ?? []),
    ]
    const isComplete = owners && placed
    add(isComplete && rows.length === 0 ? [{ note: '(No organisations defined)' }] : rows)
    if (!isComplete) fail()
    end()
  },
}

function organisationRows(role: string, found: Organisation[]): Entry[] {
  return found.map((organisation, index) => ({
    ...organisationRow(organisation),
    label: found.length === 1 ? `${role}:` : `${role} #${index + 1}:`,
  }))
}

const components = listBlock({
  ...ask.components,
  element: 'infoComponentBlock',
  header: count => format(texts().componentBlockHeader, count ?? '...'),
  keepsCount: true,
  opensFor: ({ nodeTypeId }) => nodeTypeId === 'component',
  count(node, onCount) {
    if (node.nodeTypeId === 'component') onCount(node.nodeId.length)
    else ask.components.get(node, undefined, ...counting(onCount))
  },
  rows: found => numberedIfSeveral(found.map(componentRow)),
  empty: () => '(No components found)',
})

const { startLife, stateOf } = componentState<Blocks<NodeOrSelection>>('pageInformation')

export const pageInformation = registerComponent(
  'pageInformation',
  {
    init(page) {
      startLife(page, () => {
        const shown = [general, extraCleaning, persons, organisations, components]
        return setUpBlocks(page, profile.hasKpis ? [...shown, kpis] : shown)
      })
    },
    /** Turns to the current node; while that is the same one, the page asks only for what could not be read. */
    update(page) {
      const blocks = stateOf(page)
      const node = getNodeOrSelection()
      document.getElementById('infoNothing')!.hidden = node !== undefined
      if (node && blocks.subject && isSameNode(node, blocks.subject)) blocks.readMissing()
      else blocks.turnTo(node)
    },
  },
  {},
  { setUp: 'onceEach' },
)

/** The order in which workspaces were selected does not matter, nor the navigation through which a node was reached. */
function isSameNode(node: NodeOrSelection, other: NodeOrSelection): boolean {
  const ids = ask.idsOf(node)
  const otherIds = new Set(ask.idsOf(other))
  return node.nodeTypeId === other.nodeTypeId && ids.length === otherIds.size && ids.every(id => otherIds.has(id))
}
