/** The accounts of the demo: one for each generation of the app, and one for each special case. */

export interface Account {
  email: string
  password: string
  firstname: string
  lastname: string
  /** What the account demonstrates. */
  purpose: string
  /** The generation of the app that the user's organisation has, or null if it doesn't have the app. */
  generation: string | null
  userLanguage?: string
  organisationLanguage?: string
  /** Whether the server returns null for all settings, except for those that contain the app's generation. */
  withoutSettings?: boolean
  isAdministrator?: boolean
  /** Whether the user's group may read data, but not change it. */
  isReadonly?: boolean
  /** The user's permissions in the web application of the same maker. They also apply to comments. */
  functionalities: string[]
  /** The user's permissions in the app itself. */
  appFunctionalities?: string[]
}

const generations = ['1_5', '1_6', '1_7', '1_17', '1_18', '1_23', '1_26', '1_30', '2_6']
/** The permissions to change attributes of workspaces. */
const editingPermissions = ['Type', 'Status', 'RentalStatus', 'ChargeCode', 'QualityCode', 'UsageLevel'].map(
  attribute => `rvInformationChangeWorkspace${attribute}`,
)
const commentPermissions = ['comment.view', 'comment.create', 'comment.update', 'comment.delete']

function createAccount(name: string, purpose: string, specialFields: Partial<Account> = {}): Account {
  return {
    email: `${name}@example.org`,
    password: 'demo',
    firstname: 'Ingrid',
    lastname: 'Fjeld',
    purpose,
    generation: '2_6',
    functionalities: commentPermissions,
    ...specialFields,
  }
}

export const accounts: Account[] = [
  ...generations.map(generation =>
    createAccount(generation, `generation ${generation}`, { generation, appFunctionalities: editingPermissions }),
  ),
  createAccount('outdated', 'an organisation on 1_20, which the app no longer opens', { generation: '1_20' }),
  createAccount('noapp', 'an organisation without the app', { generation: null }),
  createAccount('swedish', 'a Swedish user in a Norwegian organisation', {
    firstname: 'Göran',
    lastname: 'Åberg',
    userLanguage: 'sv',
    organisationLanguage: 'no',
  }),
  createAccount('norwegian', 'a Norwegian organisation', { firstname: 'Øystein', organisationLanguage: 'no' }),
  createAccount('nosettings', 'a user and an organisation without settings beyond the app itself', {
    withoutSettings: true,
  }),
  createAccount('empty', 'an organisation without any settings, the app included', {
    withoutSettings: true,
    generation: null,
  }),
  createAccount('admin', 'an administrator', { isAdministrator: true, functionalities: [] }),
  createAccount('reader', 'may read comments, not write them', { functionalities: ['comment.view'] }),
  createAccount('readonly', 'a group that may only read errands', { isReadonly: true }),
  createAccount('password', 'a password that needs care: a&b=c+d e', { password: 'a&b=c+d e' }),
  createAccount('types', 'generation 1_5, and may change only the types and statuses of workspaces', {
    generation: '1_5',
    appFunctionalities: editingPermissions.slice(0, 2),
  }),
]
