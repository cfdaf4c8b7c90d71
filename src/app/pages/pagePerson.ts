/** One person: how to reach them, where they sit, and what belongs to them. */
import './pagePerson.css'
import type { ComponentInfo } from '../../catalogue/records.ts'
import { expectContent } from '../../catalogue/responseContent.ts'
import { raise } from '../../core/events.ts'
import { format } from '../../core/format/text.ts'
import { locale } from '../../core/locale.ts'
import { dataSources } from '../dataSources.ts'
import { listBlock } from './blocks.ts'
import { generalBlock, registerDetailPage } from './detailPage.ts'
import { type Entry, numbered, workspaceRow } from './rows.ts'

declare module '../../core/events.ts' {
  interface Events {
    /** The page turns to another person. */
    beforeOpeningPerson: { personId: number }
  }
}

// The oldest framework knows no components of a person.
const { person, component } = dataSources

const texts = () => locale.messages.roomvio.pages.person

const general = generalBlock({
  element: 'personGeneralBlock',
  get: person.get,
  fields: {
    personDetailId: ({ id }) => id,
    personDetailFirstname: ({ firstname }) => firstname,
    personDetailLastname: ({ lastname }) => lastname,
    personDetailMiddlename: ({ middlename }) => middlename,
    personDetailTelephone: ({ telephone }) => telephone,
    personDetailExtension: ({ extension }) => extension,
    personDetailEmail: ({ email }) => email && emailLink(email),
    personDetailCategory: ({ category }) => category,
    personDetailType: ({ type }) => type,
    personDetailActivity: ({ activity }) => activity,
  },
  organisation: { name: 'personDetailOrganisation', get: person.organisation.get, unset: () => '(Unset)' },
})

function emailLink(address: string): HTMLElement {
  const link = document.createElement('a')
  link.className = 'link'
  // What these characters mean in an address would add recipients and text to the mail.
  link.href = `mailTo:${address.replace(/[%?&#]/g, encodeURIComponent)}`
  // Where it doesn't fit into a line, it breaks after the "@", not within a name.
  for (const part of address.split(/(?<=@)/)) link.append(part, document.createElement('wbr'))
  return link
}

const placedIn = listBlock({
  element: 'personPlacedInBlock',
  header: count => format(texts().placedInDetailHeader, count ?? '...'),
  get: person.placedIn.workspaces.get,
  query: { orderBy: 'name' },
  rows: workspaces => numbered(workspaces.map(workspaceRow)),
  empty: () => texts().notPlacedInWorkspaceMessage,
})

const components = listBlock({
  element: 'personComponentsBlock',
  header: count => format(texts().personComponentsDetailHeader, count ?? '...'),
  get: person.component?.get,
  // The list holds ids alone, so each component is asked for by itself and shown as its answer comes.
  rows(found, { add, awaited, fail }) {
    const askInfo = (id: number) => {
      const show = awaited((info: ComponentInfo) => add([componentRow(id, info)]))
      const events = { onAnyError: () => fail(() => askInfo(id)) }
      component.info.get(id, undefined, expectContent(show, events), events)
    }
    for (const { id } of found) askInfo(id)
    return []
  },
  empty: () => texts().notConnectedToComponentsMessage,
})

function componentRow(id: number, { typeGroupName, typeName, workspaceId }: ComponentInfo): Entry {
  return { text: format('{0} / {1}', typeGroupName, typeName), leadsTo: { type: 'placedComponent', id, workspaceId } }
}

export const pagePerson = registerDetailPage(
  'pagePerson',
  (page, personId) => raise(page, 'beforeOpeningPerson', { personId }),
  // In the order in which they are counted.
  [general, components, placedIn],
)
