/** The signed-in user, with the organisation's and the user's settings, as the Vorhold server describes them. */
export interface TokenUser {
  userFirstname: string
  userLastname: string
  userEmail: string
  userOrganisationAdmin: boolean
  userGroupAdministrator: boolean
  userGroupReadonly: boolean
  /** By application type: the keys of what the user may do. */
  userGroupApplicationFunctionalities: Record<string, string[]>
  userGroupApplicationModules: Record<string, string[]>
  /** By data-source type: the base address of that server. */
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

/** Reads the server's record, whose settings are JSON texts within the JSON. Throws when the app can't start with it. */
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
    // They name the app's generation: without them people would be told that their app is out of date.
    if (name === 'organisationSystemSettings') throw failure
    return {}
  }
}
