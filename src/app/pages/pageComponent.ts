/** The page of one component (furniture or equipment): its place, attributes, organisations and persons. */

import type { ComponentInfo, NavigationNode, Organisation, Person } from '../../catalogue/records.ts'
import { validRecords } from '../../catalogue/responseContent.ts'
import { fetchContent, fetchList } from '../../catalogue/serverCalls.ts'
import { mapResult, successfulResult } from '../../core/deferred.ts'
import { raise } from '../../core/events.ts'
import { format } from '../../core/format/text.ts'
import { locale } from '../../core/locale.ts'
import { dataSources } from '../dataSources.ts'
import { profile } from '../generations.ts'
import { createListBlock } from './blocks.ts'
import { createGeneralBlock, registerDetailPage } from './detailPage.ts'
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

const general = createGeneralBlock({
  elementId: 'componentGeneralBlock',
  fetch: id => fetchContent(info.get, id, undefined),
  fields: {
    componentTypeName: ({ typeName }) => typeName,
    componentTypeGroupName: ({ typeGroupName }) => typeGroupName,
  },
})

const placedIn = createListBlock({
  elementId: 'componentPlacedInBlock',
  headerText: count => format(texts().placedInDetailHeader, count ?? '...'),
  // The header always shows 1, without a request for the number: a component is in one place at most.
  fetchCount: () => successfulResult(1),
  ignoresListLength: true,
  fetch: (id: number, query) => mapResult(fetchContent(info.get, id, query), workspacesOf),
  createRows: workspaces => numberRows(workspaces.map(workspaceRow)),
})

/** Returns a list with the workspace that contains the component, or an empty list. */
function workspacesOf(component: ComponentInfo): NavigationNode[] {
  const { containerType, workspaceId, workspaceName, workspacePopularName } = component
  if (containerType !== 'workspace') return []
  return [{ id: workspaceId!, name: workspaceName ?? '', popularName: workspacePopularName }]
}

const attributesBlock = createListBlock({
  elementId: 'componentAttributeBlock',
  headerText: count => format(texts().attributesDetailHeader, count ?? '...'),
  fetch: (id: number) =>
    mapResult(fetchContent(info.get, id, { includeAttributes: 'true' }), ({ attributes }) => validRecords(attributes)),
  createRows: attributes => attributes.map(({ name, value }) => ({ label: name ?? '', text: value ?? '' })),
})

// Framework 1.7 has no operations for the organisations and persons of a component.
const organisationsBlock = createListBlock<number, Organisation>({
  elementId: 'componentOrganisationsPlaced',
  headerText: count => format(texts().placedOrganisationsDetailHeader, count ?? '...'),
  fetch: organisations && ((id, query) => fetchList(organisations.get, id, query)),
  createRows: entities => entities.map(({ id, name }) => ({ text: name, destination: { type: 'organisation', id } })),
  emptyMessage: () => texts().noOrganisationsFoundMessage,
})

const personsBlock = createListBlock<number, Person>({
  elementId: 'componentPersonsPlaced',
  headerText: count => format(texts().placedPersonsDetailHeader, count ?? '...'),
  fetch: persons && ((id, query) => fetchList(persons.get, id, query)),
  createRows: entities => entities.map(personRow),
  emptyMessage: () => texts().noPersonsFoundMessage,
})

/** The blocks that show the component's own record. */
const componentBlocks =
  profile.componentPageRequests === 'single' ? singleRequestBlocks : [general, placedIn, attributesBlock]

export const pageComponent = registerDetailPage(
  'pageComponent',
  (page, componentId) => raise(page, 'beforeOpeningComponent', { componentId }),
  // The headers of the blocks contain numbers, such as "Components (2)". The page requests these numbers in this order.
  [...componentBlocks, organisationsBlock, personsBlock],
)
