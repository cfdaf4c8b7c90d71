/** One component, a piece of furniture or equipment: where it stands, whose it is, and its attributes. */

import type { Attribute, ComponentInfo, NavigationNode } from '../../catalogue/records.ts'
import { expectContent } from '../../catalogue/responseContent.ts'
import { raise } from '../../core/events.ts'
import { format } from '../../core/format/text.ts'
import { locale } from '../../core/locale.ts'
import { dataSources } from '../dataSources.ts'
import { profile } from '../generations.ts'
import { listBlock } from './blocks.ts'
import { blocksAtOnce } from './componentAtOnce.ts'
import { generalBlock, registerDetailPage } from './detailPage.ts'
import { numbered, personRow, workspaceRow } from './rows.ts'

declare module '../../core/events.ts' {
  interface Events {
    /** The page turns to another component. */
    beforeOpeningComponent: { componentId: number }
  }
}

// The oldest framework knows no persons and organisations of a component.
const { component } = dataSources

const texts = () => locale.messages.roomvio.pages.component

const general = generalBlock({
  element: 'componentGeneralBlock',
  get: component.info.get,
  fields: {
    componentTypeName: ({ typeName }) => typeName,
    componentTypeGroupName: ({ typeGroupName }) => typeGroupName,
  },
})

const placedIn = listBlock<number, NavigationNode>({
  element: 'componentPlacedInBlock',
  header: count => format(texts().placedInDetailHeader, count ?? '...'),
  hasOwnCount: true,
  // A component stands in one place at most, so the number is not asked for.
  count: (_id, onCount) => onCount(1),
  get: (id, query, onSuccess, events) =>
    component.info.get(
      id,
      query,
      expectContent((info: ComponentInfo) => onSuccess(workspacesAround(info)), events),
      events,
    ),
  rows: found => numbered(found.map(workspaceRow)),
})

function workspacesAround(info: ComponentInfo): NavigationNode[] {
  const { containerType, workspaceId, workspaceName, workspacePopularName } = info
  if (containerType !== 'workspace') return []
  return [{ id: workspaceId!, name: workspaceName ?? '', popularName: workspacePopularName }]
}

const organisations = listBlock({
  element: 'componentOrganisationsPlaced',
  header: count => format(texts().placedOrganisationsDetailHeader, count ?? '...'),
  get: component.organisations?.get,
  rows: found => found.map(({ id, name }) => ({ text: name, leadsTo: { type: 'organisation', id } })),
  empty: () => texts().noOrganisationsFoundMessage,
})

const persons = listBlock({
  element: 'componentPersonsPlaced',
  header: count => format(texts().placedPersonsDetailHeader, count ?? '...'),
  get: component.persons?.get,
  rows: found => found.map(personRow),
  empty: () => texts().noPersonsFoundMessage,
})

const attributes = listBlock<number, Attribute>({
  element: 'componentAttributeBlock',
  header: count => format(texts().attributesDetailHeader, count ?? '...'),
  get: (id, _query, onSuccess, events) =>
    component.info.get(
      id,
      { includeAttributes: 'true' },
      expectContent(({ attributes }: ComponentInfo) => onSuccess(attributes ?? []), events),
      events,
    ),
  rows: found => found.map(({ name, value }) => ({ label: name ?? '', text: value ?? '' })),
})

export const pageComponent = registerDetailPage(
  'pageComponent',
  (page, componentId) => raise(page, 'beforeOpeningComponent', { componentId }),
  // In the order in which they are counted.
  [
    ...(profile.componentPageRequests === 'single' ? blocksAtOnce : [general, placedIn, attributes]),
    organisations,
    persons,
  ],
)
