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
  /** The base address of each server, by data-source type. */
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
 * Parses the server's response, in which all settings are JSON strings within the JSON. Settings that can't be parsed
 * become empty, except the organisation's system settings: the app can't start without them, so this throws.
 */
export function parseTokenUser(text: string): TokenUser {
  const user = JSON.parse(text)
  for (const field of settingsFields) user[field] = parseSettings(field, user[field])
  user.userGroupSettings = Object.fromEntries(
    Object.entries<string | null>(user.userGroupSettings ?? {}).map(([key, settings]) => [
      key,
      parseSettings(key, settings),
    ]),
  )
  return user
}

function parseSettings(name: string, text: string | null | undefined): Settings {
  try {
    return JSON.parse(text ?? 'null') ?? {}
  } catch (failure) {
    console.error(`The settings ${name} can't be read.`)
    // These settings name the app's generation. Without them, the launcher would tell users that their app is out of
    // date.
    if (name === 'organisationSystemSettings') throw failure
    return {}
  }
}
