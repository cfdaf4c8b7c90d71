/**
 * The Vorhold service: signs people in and tells the app who they are and where their data lives. The central server
 * only knows where the organisation's own is.
 */
import { Content, Refusal } from '../http/answers.ts'
import type { Call, Routes } from '../http/call.ts'
import { newServer, recordingRoute } from '../http/server.ts'
import { applicationType, dataManagerType, vorholdType, webApplicationType } from '../settings.ts'
import { resource } from '../tables/resource.ts'
import { Table } from '../tables/table.ts'
import { type Account, accounts } from './accounts.ts'
import type { Sessions } from './sessions.ts'

const service = '/vorhold/rest/vorhold/v1'

const signInPath = `${service}/authenticate`

export interface Addresses {
  vorholdUrl: string
  dataUrl: string
}

const users = accounts.map(({ email, firstname, lastname }, index) => {
  return { id: index + 1, uid: `user-${index + 1}`, email, firstname, lastname }
})
const serverConnectionPath = `${service}/serverconnection/login`

export function newCentralVorhold(addresses: Addresses) {
  return newServer({
    routes: {
      [`POST ${serverConnectionPath}`]: () => ({ vorholdUrl: addresses.vorholdUrl + service, name: 'Fjordvik' }),
    },
    signInPaths: [serverConnectionPath],
    isRefused: () => false,
    expireTokens() {},
    reset() {},
  })
}

const userGroups = [{ id: 1, uid: 'usergroup-1', name: 'Employees' }]
const organisations = [{ id: 1, uid: 'organisation-1', name: 'Fjordvik Municipality' }]

export function newVorhold(sessions: Sessions, addresses: Addresses) {
  const tables = { user: new Table(users), usergroup: new Table(userGroups), organisation: new Table(organisations) }
  const routes: Routes = {
    [`POST ${signInPath}`]: call => new Content('text/plain', sessions.open(signIn(call))),
    [`GET ${service}/token/validate`]: () => new Content('text/plain', 'true'),
    [`GET ${service}/token/user`]: ({ headers }) => tokenUser(sessions.accountOf(headers)!, addresses),
    [`DELETE ${service}/token`]: ({ headers }) => {
      sessions.close(headers)
      return new Content('text/plain', 'true')
    },
    ...resource(`${service}/user`, tables.user),
    ...resource(`${service}/usergroup`, tables.usergroup),
    ...resource(`${service}/organisation`, tables.organisation),
    'ANY *': recordingRoute,
  }
  return newServer({
    routes,
    signInPaths: [signInPath],
    isRefused: ({ headers, path }) => path !== signInPath && !sessions.accountOf(headers),
    expireTokens: () => sessions.expire(),
    reset: () => {
      for (const table of Object.values(tables)) table.reset()
    },
  })
}

function signIn({ bytes }: Call): Account {
  const form = new URLSearchParams(bytes.toString())
  const email = form.get('vorhold_useremail')?.toLowerCase()
  const account = accounts.find(known => known.email === email)
  if (!account || account.password !== form.get('vorhold_userpassword')) {
    throw new Refusal(401, 'Unknown user or wrong password.')
  }
  return account
}

function tokenUser(account: Account, { vorholdUrl, dataUrl }: Addresses) {
  const { generation } = account
  const text = (settings: unknown) => (account.withoutSettings ? null : JSON.stringify(settings))
  const system = {
    applications: generation ? [{ type: applicationType, version: generation }] : [],
    dataSources: [{ type: dataManagerType, uri: dataUrl }],
  }
  return {
    userId: accounts.indexOf(account) + 1,
    userFirstname: account.firstname,
    userLastname: account.lastname,
    userEmail: account.email,
    userOrganisationAdmin: account.isAdministrator ?? false,
    userGroupAdministrator: false,
    userGroupReadonly: account.isReadonly ?? false,
    userGroupApplicationFunctionalities: {
      [applicationType]: ['roomvio.view', ...(account.appFunctionalities ?? [])],
      [webApplicationType]: account.functionalities,
    },
    userGroupApplicationModules: { [applicationType]: ['floorplan'] },
    userGroupSettings: account.withoutSettings ? null : { employees: '{}', guests: null },
    applicationSystemSettings: text({}),
    organisationSystemSettings: generation ? JSON.stringify(system) : text(system),
    organisationOrganisationSettings: text({ global: { uiLang: account.organisationLanguage } }),
    userOrganisationSettings: text({}),
    userUserSettings: text({ global: { uiLang: account.userLanguage } }),
    organisationDatasourceUris: { [dataManagerType]: dataUrl, [vorholdType]: `${vorholdUrl}/vorhold` },
  }
}
