/** The signed-in user, with the organisation's and the user's settings, as returned by the Vorhold server. */
export interface TokenUser {
  userFirstname: string
  userLastname: string
  userEmail: string
  userOrganisationAdmin: boolean
  userGroupAdministrator: boolean
  userGroupReadonly: boolean
  /** The functionalities that the user may use, by application type. */
  userGroupApplicationFunctionalities: Record<string, string[]>
  userGroupApplicationModules: Record<string, string[]>
  /** The base URL of each server, by data-source type. */
  organisationDatasourceUris: Record<string, string>
  organisationSystemSettings: {
    applications?: { type: string; version: string }[] | null
    dataSources?: { type: string; uri: string }[] | null
  }
  organisationOrganisationSettings: PersonalSettings
  userUserSettings: PersonalSettings
  userOrganisationSettings: Settings
  applicationSystemSettings: Settings
  userGroupSettings: Record<string, Settings>
}

export type Settings = Record<string, unknown>

export interface PersonalSettings extends Settings {
  global?: { uiLang?: string }
}

const settingsFields = [
  'applicationSystemSettings',
  'organisationSystemSettings',
  'organisationOrganisationSettings',
  'userOrganisationSettings',
  'userUserSettings',
] as const

/**
 * Parses the server's response. All settings in it are strings that contain JSON. Settings that can't be parsed become
 * empty objects. The organisation's system settings are an exception: the app can't start without them, so this throws.
 */
export function parseTokenUser(text: string): TokenUser {
  const user = JSON.parse(text)
  for (const field of settingsFields) user[field] = parseSettings(field, user[field])
  const groupSettings = Object.entries<string | null>(user.userGroupSettings ?? {})
  user.userGroupSettings = Object.fromEntries(groupSettings.map(([name, text]) => [name, parseSettings(name, text)]))
  return user
}

function parseSettings(name: string, text: string | null | undefined): Settings {
  try {
    return JSON.parse(text ?? 'null') ?? {}
  } catch (failure) {
    console.error(`The settings ${name} can't be read.`)
    // These settings contain the app's generation. If they were empty, the launcher would say that the app is out of
    // date.
    if (name === 'organisationSystemSettings') throw failure
    return {}
  }
}
