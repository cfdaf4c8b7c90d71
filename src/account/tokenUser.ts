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

/** Reads the server's record, whose settings are JSON texts within the JSON. Throws when any of it cannot be read. */
export function parseTokenUser(text: string): TokenUser {
  const user = JSON.parse(text)
  for (const field of settingsFields) user[field] = parseSettings(user[field])
  user.userGroupSettings = Object.fromEntries(
    Object.entries<string | null>(user.userGroupSettings ?? {}).map(([key, settings]) => [
      key,
      parseSettings(settings),
    ]),
  )
  return user
}

function parseSettings(text: string | null | undefined): Settings {
  return (text == null ? null : JSON.parse(text)) ?? {}
}
