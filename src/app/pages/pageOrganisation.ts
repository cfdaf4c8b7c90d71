/** The page of one organisation: its parent and children, its persons, and the workspaces that it owns or uses. */
import { callServer, fetchContent, fetchList } from '../../catalogue/serverCalls.ts'
import { raise } from '../../core/events.ts'
import { format } from '../../core/format/text.ts'
import { locale } from '../../core/locale.ts'
import { dataSources } from '../dataSources.ts'
import { type Block, listBlock } from './blocks.ts'
import { generalBlock, registerDetailPage } from './detailPage.ts'
import { numberRows, organisationRow, personRow, workspaceRow } from './rows.ts'

declare module '../../core/events.ts' {
  interface Events {
    /** The page is about to show another organisation. */
    beforeOpeningOrganisation: { organisationId: number }
  }
}

const { organisation } = dataSources

const texts = () => locale.messages.roomvio.pages.organisation

const headerWithCount = (label: string, count?: number) => format(texts().countingDetailHeader, label, count ?? '?')

const blocks: Block<number>[] = [
  generalBlock({
    elementId: 'organisationGeneralBlock',
    fetch: id => fetchContent(organisation.get, id, undefined),
    fields: {
      organisationDetailCode: ({ code }) => code,
      organisationDetailName: ({ name }) => name,
    },
    organisation: {
      idPrefix: 'organisationDetailParent',
      fetch: id => callServer(organisation.parent.get, id, undefined),
      unsetText: () => texts().unsetLabel,
    },
  }),
  listBlock({
    elementId: 'organisationChildrenBlock',
    headerText: count => headerWithCount(texts().childrenDetailHeader, count),
    fetch: (id, query) => fetchList(organisation.children.get, id, query),
    query: { orderBy: 'name' },
    rows: children => numberRows(children.map(organisationRow)),
    emptyMessage: () => texts().noChildOrganisationsDefinedMessage,
  }),
  listBlock({
    elementId: 'organisationPersonsBlock',
    headerText: count => headerWithCount(texts().personsDetailHeader, count),
    fetch: (id, query) => fetchList(organisation.persons.get, id, query),
    query: { orderBy: 'lastname' },
    rows: persons => numberRows(persons.map(personRow)),
    emptyMessage: () => texts().noPersonsDefinedMessage,
  }),
  listBlock({
    elementId: 'organisationOwningWorkspacesBlock',
    headerText: count => headerWithCount(texts().owningWorkspacesDetailHeader, count),
    fetch: (id, query) => fetchList(organisation.workspaces.owning.get, id, query),
    query: { orderBy: 'name' },
    rows: workspaces => numberRows(workspaces.map(workspaceRow)),
    emptyMessage: () => texts().notOwningWorkspaceMessage,
  }),
  listBlock({
    elementId: 'organisationPlacedInWorkspacesBlock',
    headerText: count => headerWithCount(texts().placedInWorkspacesDetailHeader, count),
    fetch: (id, query) => fetchList(organisation.workspaces.placedIn.get, id, query),
    query: { orderBy: 'name' },
    rows: workspaces => numberRows(workspaces.map(workspaceRow)),
    emptyMessage: () => texts().notPlacedInWorkspaceMessage,
  }),
]

export const pageOrganisation = registerDetailPage(
  'pageOrganisation',
  (page, organisationId) => raise(page, 'beforeOpeningOrganisation', { organisationId }),
  blocks,
)
