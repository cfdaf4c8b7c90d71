/**
 * The Vorhold services: they sign users in, and return who a user is and which servers have the organisation's data.
 */

import type { RouteRequest, Routes } from '../http/request.ts'
import { ContentResponse, HttpError } from '../http/responses.ts'
import { createServer, fallbackHandler } from '../http/server.ts'
import { applicationType, dataManagerType, vorholdType, webApplicationType } from '../settings.ts'
import { resourceRoutes } from '../tables/resourceRoutes.ts'
import { Table } from '../tables/table.ts'
import { type Account, accounts } from './accounts.ts'
import type { Sessions } from './sessions.ts'

/** The URLs of the organisation's servers. They are empty until the servers have started. */
export interface ServerUrls {
  vorholdUrl: string
  dataUrl: string
}

const servicePath = '/vorhold/rest/vorhold/v1'
const signInPath = `${servicePath}/authenticate`
const serverConnectionPath = `${servicePath}/serverconnection/login`

const users = accounts.map(({ email, firstname, lastname }, index) => {
  return { id: index + 1, uid: `user-${index + 1}`, email, firstname, lastname }
})
const userGroups = [{ id: 1, uid: 'usergroup-1', name: 'Employees' }]
const organisations = [{ id: 1, uid: 'organisation-1', name: 'Fjordvik Municipality' }]

/** Creates the central service. It only returns the URL of the organisation's own Vorhold service. */
export function createCentralVorhold(urls: ServerUrls) {
  return createServer({
    routes: {
      [`POST ${serverConnectionPath}`]: () => ({ vorholdUrl: urls.vorholdUrl + servicePath, name: 'Fjordvik' }),
    },
    signInPaths: [serverConnectionPath],
    lacksValidToken: () => false,
    expireTokens() {},
    reset() {},
  })
}

/** Creates the organisation's own service, with which the app signs in. */
export function createVorhold(sessions: Sessions, urls: ServerUrls) {
  const userTable = new Table(users)
  const userGroupTable = new Table(userGroups)
  const organisationTable = new Table(organisations)
  const routes: Routes = {
    [`POST ${signInPath}`]: request => new ContentResponse('text/plain', sessions.open(authenticate(request))),
    [`GET ${servicePath}/token/validate`]: () => new ContentResponse('text/plain', 'true'),
    [`GET ${servicePath}/token/user`]: ({ headers }) => tokenUser(sessions.findAccount(headers)!, urls),
    [`DELETE ${servicePath}/token`]: ({ headers }) => {
      sessions.close(headers)
      return new ContentResponse('text/plain', 'true')
    },
    ...resourceRoutes(`${servicePath}/user`, userTable),
    ...resourceRoutes(`${servicePath}/usergroup`, userGroupTable),
    ...resourceRoutes(`${servicePath}/organisation`, organisationTable),
    'ANY *': fallbackHandler,
  }
  return createServer({
    routes,
    signInPaths: [signInPath],
    lacksValidToken: ({ headers, path }) => path !== signInPath && !sessions.findAccount(headers),
    expireTokens: () => sessions.closeAll(),
    reset() {
      for (const table of [userTable, userGroupTable, organisationTable]) table.reset()
    },
  })
}

/** Returns the account whose email address and password are in the form. */
function authenticate({ body }: RouteRequest): Account {
  const form = new URLSearchParams(body.toString())
  const email = form.get('vorhold_useremail')?.toLowerCase()
  const account = accounts.find(candidate => candidate.email === email)
  if (!account || account.password !== form.get('vorhold_userpassword')) {
    throw new HttpError(401, 'Unknown user or wrong password.')
  }
  return account
}

/** Returns what the app needs to know about the user: name, permissions, settings and the data servers. */
function tokenUser(account: Account, { vorholdUrl, dataUrl }: ServerUrls) {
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
    ...settingsOf(account, dataUrl),
    organisationDatasourceUris: { [dataManagerType]: dataUrl, [vorholdType]: `${vorholdUrl}/vorhold` },
  }
}

/**
 * Returns the settings as JSON texts. For accounts without settings, they are null, except for the settings that
 * contain the app's generation.
 */
function settingsOf(account: Account, dataUrl: string) {
  const { generation, withoutSettings, organisationLanguage, userLanguage } = account
  const toJson = (settings: unknown) => (withoutSettings ? null : JSON.stringify(settings))
  const systemSettings = {
    applications: generation ? [{ type: applicationType, version: generation }] : [],
    dataSources: [{ type: dataManagerType, uri: dataUrl }],
  }
  return {
    userGroupSettings: withoutSettings ? null : { employees: '{}', guests: null },
    applicationSystemSettings: toJson({}),
    organisationSystemSettings: generation ? JSON.stringify(systemSettings) : toJson(systemSettings),
    organisationOrganisationSettings: toJson({ global: { uiLang: organisationLanguage } }),
    userOrganisationSettings: toJson({}),
    userUserSettings: toJson({ global: { uiLang: userLanguage } }),
  }
}
