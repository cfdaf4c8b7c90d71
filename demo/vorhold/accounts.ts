/** The people who can sign in to the demo: one for each generation of the app, and one for each special case. */

export interface Account {
  email: string
  password: string
  firstname: string
  lastname: string
  /** What the account is there to show. */
  purpose: string
  /** The app generation that the account's organisation runs; null for an organisation without the app. */
  generation: string | null
  userLanguage?: string
  organisationLanguage?: string
  /** The server answers null for the settings, except for the ones that name the app. */
  withoutSettings?: boolean
  isAdministrator?: boolean
  /** The user's group changes nothing. */
  isReadonly?: boolean
  /** The rights under the maker's web product. */
  functionalities: string[]
  /** The rights under the app itself. */
  appFunctionalities?: string[]
}

const generations = ['1_5', '1_6', '1_7', '1_17', '1_18', '1_23', '1_26', '1_30', '2_6']
/** To change an attribute of workspaces. */
const editingRights = ['Type', 'Status', 'RentalStatus', 'ChargeCode', 'QualityCode', 'UsageLevel'].map(
  attribute => `rvInformationChangeWorkspace${attribute}`,
)
const commentRights = ['comment.view', 'comment.create', 'comment.update', 'comment.delete']

function account(name: string, purpose: string, special: Partial<Account> = {}): Account {
  return {
    email: `${name}@example.org`,
    password: 'demo',
    firstname: 'Ingrid',
    lastname: 'Fjeld',
    purpose,
    generation: '2_6',
    functionalities: commentRights,
    ...special,
  }
}

export const accounts: Account[] = [
  ...generations.map(generation =>
    account(generation, `generation ${generation}`, { generation, appFunctionalities: editingRights }),
  ),
  account('outdated', 'an organisation on 1_20, which the app no longer opens', { generation: '1_20' }),
  account('noapp', 'an organisation without the app', { generation: null }),
  account('swedish', 'a Swedish user in a Norwegian organisation', {
    firstname: 'Göran',
    lastname: 'Åberg',
    userLanguage: 'sv',
    organisationLanguage: 'no',
  }),
  account('norwegian', 'a Norwegian organisation', { firstname: 'Øystein', organisationLanguage: 'no' }),
  account('nosettings', 'a user and an organisation without settings beyond the app itself', { withoutSettings: true }),
  account('empty', 'an organisation without any settings, the app included', {
    withoutSettings: true,
    generation: null,
  }),
  account('admin', 'an administrator', { isAdministrator: true, functionalities: [] }),
  account('reader', 'may read comments, not write them', { functionalities: ['comment.view'] }),
  account('readonly', 'a group that may only read errands', { isReadonly: true }),
  account('password', 'a password that needs care: a&b=c+d e', { password: 'a&b=c+d e' }),
  account('types', 'generation 1_5, and may change only the types and statuses of workspaces', {
    generation: '1_5',
    appFunctionalities: editingRights.slice(0, 2),
  }),
]
