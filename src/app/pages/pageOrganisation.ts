/** The page of one organisation: its parent and children, its persons, and the workspaces that it owns or uses. */
import { callServer, fetchContent, fetchList } from '../../catalogue/serverCalls.ts'
import { raise } from '../../core/events.ts'
import { format } from '../../core/format/text.ts'
import { locale } from '../../core/locale.ts'
import { dataSources } from '../dataSources.ts'
import { type Block, createListBlock } from './blocks.ts'
import { createGeneralBlock, registerDetailPage } from './detailPage.ts'
import { numberRows, organisationRow, personRow, workspaceRow } from './rows.ts'

/**
 * Merges the event into the shared Events interface, which gives the raise call at the end of this
 * module a typed payload.
 */
declare module '../../core/events.ts' {
  interface Events {
    /** The page is about to show another organisation. */
    beforeOpeningOrganisation: { organisationId: number }
  }
}

const { organisation } = dataSources

const texts = () => locale.messages.roomvio.pages.organisation

/**
 * An undefined count is shown as "?", while 0 stays 0. The header of each list block is built here
 * from its own label and count.
 */
const headerWithCount = (label: string, count?: number) => format(texts().countingDetailHeader, label, count ?? '?')

const blocks: Block<number>[] = [
  createGeneralBlock({
    elementId: 'organisationGeneralBlock',
    // No query goes along, because the id alone picks the record.
    fetch: id => fetchContent(organisation.get, id, undefined),
    fields: {
      organisationDetailCode: ({ code }) => code,
      organisationDetailName: ({ name }) => name,
    },
    organisationField: {
      idPrefix: 'organisationDetailParent',
      // The parent isn't read from the organisation's record but requested separately with the
      // same id.
      fetch: id => callServer(organisation.parent.get, id, undefined),
      unsetText: () => texts().unsetLabel,
    },
  }),
  createListBlock({
    elementId: 'organisationChildrenBlock',
    headerText: count => headerWithCount(texts().childrenDetailHeader, count),
    fetch: (id, query) => fetchList(organisation.children.get, id, query),
    query: { orderBy: 'name' },
    // Even a single child goes through numberRows; an empty list has its own message below.
    createRows: children => numberRows(children.map(organisationRow)),
    emptyMessage: () => texts().noChildOrganisationsDefinedMessage,
  }),
  createListBlock({
    elementId: 'organisationPersonsBlock',
    headerText: count => headerWithCount(texts().personsDetailHeader, count),
    fetch: (id, query) => fetchList(organisation.persons.get, id, query),
    query: { orderBy: 'lastname' },
    createRows: persons => numberRows(persons.map(personRow)),
    emptyMessage: () => texts().noPersonsDefinedMessage,
  }),
  createListBlock({
    elementId: 'organisationOwningWorkspacesBlock',
    headerText: count => headerWithCount(texts().owningWorkspacesDetailHeader, count),
    // Owned workspaces and those in the next block come from two separate requests, and nothing
    // here filters one by the other. A workspace that the organisation both owns and uses can
    // therefore appear in both blocks.
    fetch: (id, query) => fetchList(organisation.workspaces.owning.get, id, query),
    query: { orderBy: 'name' },
    createRows: workspaces => numberRows(workspaces.map(workspaceRow)),
    emptyMessage: () => texts().notOwningWorkspaceMessage,
  }),
  createListBlock({
    elementId: 'organisationPlacedInWorkspacesBlock',
    headerText: count => headerWithCount(texts().placedInWorkspacesDetailHeader, count),
    fetch: (id, query) => fetchList(organisation.workspaces.placedIn.get, id, query),
    query: { orderBy: 'name' },
    createRows: workspaces => numberRows(workspaces.map(workspaceRow)),
    emptyMessage: () => texts().notPlacedInWorkspaceMessage,
  }),
]

/**
 * The callback turns the opened id into the payload of the event. The blocks are passed in the
 * order of the array above, with the general block first.
 */
export const pageOrganisation = registerDetailPage(
  'pageOrganisation',
  (page, organisationId) => raise(page, 'beforeOpeningOrganisation', { organisationId }),
  blocks,
)
