/** The page of one component (furniture or equipment): its place, its attributes, and who it belongs to. */
import type { ComponentInfo, NavigationNode, Organisation, Person } from '../../catalogue/records.ts'
import { fetchContent, fetchList } from '../../catalogue/serverCalls.ts'
import { mapResult, successfulResult } from '../../core/deferred.ts'
import { raise } from '../../core/events.ts'
import { format } from '../../core/format/text.ts'
import { locale } from '../../core/locale.ts'
import { dataSources } from '../dataSources.ts'
import { profile } from '../generations.ts'
import { listBlock } from './blocks.ts'
import { generalBlock, registerDetailPage } from './detailPage.ts'
import { numberRows, personRow, workspaceRow } from './rows.ts'
import { singleRequestBlocks } from './singleRequestBlocks.ts'

declare module '../../core/events.ts' {
  interface Events {
    /** The page is about to show another component. */
    beforeOpeningComponent: { componentId: number }
  }
}

const { info, organisations, persons } = dataSources.component

const texts = () => locale.messages.roomvio.pages.component

const general = generalBlock({
  elementId: 'componentGeneralBlock',
  fetch: id => fetchContent(info.get, id, undefined),
  fields: {
    componentTypeName: ({ typeName }) => typeName,
    componentTypeGroupName: ({ typeGroupName }) => typeGroupName,
  },
})

const placedIn = listBlock({
  elementId: 'componentPlacedInBlock',
  headerText: count => format(texts().placedInDetailHeader, count ?? '...'),
  // A component is in one place at most, so the header shows 1 without a request.
  fetchCount: () => successfulResult(1),
  ignoresListLength: true,
  fetch: (id: number, query) => mapResult(fetchContent(info.get, id, query), workspacesOf),
  rows: workspaces => numberRows(workspaces.map(workspaceRow)),
})

function workspacesOf(component: ComponentInfo): NavigationNode[] {
  const { containerType, workspaceId, workspaceName, workspacePopularName } = component
  if (containerType !== 'workspace') return []
  return [{ id: workspaceId!, name: workspaceName ?? '', popularName: workspacePopularName }]
}

const attributesBlock = listBlock({
  elementId: 'componentAttributeBlock',
  headerText: count => format(texts().attributesDetailHeader, count ?? '...'),
  fetch: (id: number) =>
    mapResult(fetchContent(info.get, id, { includeAttributes: 'true' }), ({ attributes }) => attributes ?? []),
  rows: attributes => attributes.map(({ name, value }) => ({ label: name ?? '', text: value ?? '' })),
})

// Framework 1.7 has no operations for the organisations and persons of a component.
const organisationsBlock = listBlock<number, Organisation>({
  elementId: 'componentOrganisationsPlaced',
  headerText: count => format(texts().placedOrganisationsDetailHeader, count ?? '...'),
  fetch: organisations && ((id, query) => fetchList(organisations.get, id, query)),
  rows: found => found.map(({ id, name }) => ({ text: name, destination: { type: 'organisation', id } })),
  emptyMessage: () => texts().noOrganisationsFoundMessage,
})

const personsBlock = listBlock<number, Person>({
  elementId: 'componentPersonsPlaced',
  headerText: count => format(texts().placedPersonsDetailHeader, count ?? '...'),
  fetch: persons && ((id, query) => fetchList(persons.get, id, query)),
  rows: found => found.map(personRow),
  emptyMessage: () => texts().noPersonsFoundMessage,
})

const ownBlocks =
  profile.componentPageRequests === 'single' ? singleRequestBlocks : [general, placedIn, attributesBlock]

export const pageComponent = registerDetailPage(
  'pageComponent',
  (page, componentId) => raise(page, 'beforeOpeningComponent', { componentId }),
  // The numbers in the headers are requested in this order.
  [...ownBlocks, organisationsBlock, personsBlock],
)
