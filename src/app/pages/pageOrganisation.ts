/** One organisation: its place in the tree, its people, and the workspaces that it owns or uses. */
import { raise } from '../../core/events.ts'
import { format } from '../../core/format/text.ts'
import { locale } from '../../core/locale.ts'
import { dataSources } from '../dataSources.ts'
import { listBlock } from './blocks.ts'
import { generalBlock, registerDetailPage } from './detailPage.ts'
import { numbered, organisationRow, personRow, workspaceRow } from './rows.ts'

declare module '../../core/events.ts' {
  interface Events {
    /** The page turns to another organisation. */
    beforeOpeningOrganisation: { organisationId: number }
  }
}

const { organisation } = dataSources

const texts = () => locale.messages.roomvio.pages.organisation

const header = (label: string, count?: number) => format(texts().countingDetailHeader, label, count ?? '?')

const blocks = [
  generalBlock({
    element: 'organisationGeneralBlock',
    get: organisation.get,
    fields: {
      organisationDetailCode: ({ code }) => code,
      organisationDetailName: ({ name }) => name,
    },
    organisation: {
      name: 'organisationDetailParent',
      get: organisation.parent.get,
      unset: () => texts().unsetLabel,
    },
  }),
  listBlock({
    element: 'organisationChildrenBlock',
    header: count => header(texts().childrenDetailHeader, count),
    get: organisation.children.get,
    query: { orderBy: 'name' },
    rows: children => numbered(children.map(organisationRow)),
    empty: () => texts().noChildOrganisationsDefinedMessage,
  }),
  listBlock({
    element: 'organisationPersonsBlock',
    header: count => header(texts().personsDetailHeader, count),
    get: organisation.persons.get,
    query: { orderBy: 'lastname' },
    rows: persons => numbered(persons.map(personRow)),
    empty: () => texts().noPersonsDefinedMessage,
  }),
  listBlock({
    element: 'organisationOwningWorkspacesBlock',
    header: count => header(texts().owningWorkspacesDetailHeader, count),
    get: organisation.workspaces.owning.get,
    query: { orderBy: 'name' },
    rows: workspaces => numbered(workspaces.map(workspaceRow)),
    empty: () => texts().notOwningWorkspaceMessage,
  }),
  listBlock({
    element: 'organisationPlacedInWorkspacesBlock',
    header: count => header(texts().placedInWorkspacesDetailHeader, count),
    get: organisation.workspaces.placedIn.get,
    query: { orderBy: 'name' },
    rows: workspaces => numbered(workspaces.map(workspaceRow)),
    empty: () => texts().notPlacedInWorkspaceMessage,
  }),
]

export const pageOrganisation = registerDetailPage(
  'pageOrganisation',
  (page, organisationId) => raise(page, 'beforeOpeningOrganisation', { organisationId }),
  blocks,
)
