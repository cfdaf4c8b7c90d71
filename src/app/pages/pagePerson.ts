/** The page of one person: contact details, workplaces, and components such as their desk. */
import './pagePerson.css'
import type { ComponentInfo } from '../../catalogue/records.ts'
import { callServer, fetchContent, fetchList } from '../../catalogue/serverCalls.ts'
import { raise } from '../../core/events.ts'
import { format } from '../../core/format/text.ts'
import { locale } from '../../core/locale.ts'
import { dataSources } from '../dataSources.ts'
import { type BlockContent, createListBlock } from './blocks.ts'
import { createGeneralBlock, registerDetailPage } from './detailPage.ts'
import { numberRows, type TextRow, workspaceRow } from './rows.ts'

declare module '../../core/events.ts' {
  interface Events {
    /** The page is about to show another person. */
    beforeOpeningPerson: { personId: number }
  }
}

const { person, component } = dataSources

const texts = () => locale.messages.roomvio.pages.person

const general = createGeneralBlock({
  elementId: 'personGeneralBlock',
  fetch: id => fetchContent(person.get, id, undefined),
  fields: {
    personDetailId: ({ id }) => id,
    personDetailFirstname: ({ firstname }) => firstname,
    personDetailLastname: ({ lastname }) => lastname,
    personDetailMiddlename: ({ middlename }) => middlename,
    personDetailTelephone: ({ telephone }) => telephone,
    personDetailExtension: ({ extension }) => extension,
    personDetailEmail: ({ email }) => email && createEmailLink(email),
    personDetailCategory: ({ category }) => category,
    personDetailType: ({ type }) => type,
    personDetailActivity: ({ activity }) => activity,
  },
  organisationField: {
    idPrefix: 'personDetailOrganisation',
    fetch: id => callServer(person.organisation.get, id, undefined),
    unsetText: () => '(Unset)',
  },
})

function createEmailLink(address: string): HTMLElement {
  const link = document.createElement('a')
  link.className = 'link'
  // If these characters weren't encoded, an address could add further recipients or a text to the email.
  link.href = `mailTo:${address.replace(/[%?&#]/g, encodeURIComponent)}`
  // Allows a line break after the "@". Otherwise, the browser would break a long address anywhere.
  for (const part of address.split(/(?<=@)/)) link.append(part, document.createElement('wbr'))
  return link
}

const placedIn = createListBlock({
  elementId: 'personPlacedInBlock',
  headerText: count => format(texts().placedInDetailHeader, count ?? '...'),
  fetch: (id: number, query) => fetchList(person.placedIn.workspaces.get, id, query),
  query: { orderBy: 'name' },
  createRows: workspaces => numberRows(workspaces.map(workspaceRow)),
  emptyMessage: () => texts().notPlacedInWorkspaceMessage,
})

// Framework 1.7 has no operation for the components of a person.
const personComponents = person.component

const components = createListBlock<number, { id: number }>({
  elementId: 'personComponentsBlock',
  headerText: count => format(texts().personComponentsDetailHeader, count ?? '...'),
  fetch: personComponents && ((id, query) => fetchList(personComponents.get, id, query)),
  createRows(personComponents, content) {
    // The list only contains ids. Each row is added when the component's record is loaded.
    for (const { id } of personComponents) loadComponentRow(id, content)
    return []
  },
  emptyMessage: () => texts().notConnectedToComponentsMessage,
})

function loadComponentRow(id: number, content: BlockContent): void {
  const showRow = content.ifCurrent((info: ComponentInfo) => content.addRows([createComponentRow(id, info)]))
  const retry = () => loadComponentRow(id, content)
  fetchContent(component.info.get, id, undefined).done(showRow, () => content.showFailure(retry))
}

function createComponentRow(id: number, { typeGroupName, typeName, workspaceId }: ComponentInfo): TextRow {
  return {
    text: format('{0} / {1}', typeGroupName, typeName),
    destination: { type: 'placedComponent', id, workspaceId },
  }
}

export const pagePerson = registerDetailPage(
  'pagePerson',
  (page, personId) => raise(page, 'beforeOpeningPerson', { personId }),
  // The headers of the blocks contain numbers, such as "Components (2)". The page requests these numbers in this order.
  [general, components, placedIn],
)
