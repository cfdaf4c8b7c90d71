/** The settings that the demo's build and its servers share: the maker's names and the stand-in addresses. */
import { readFileSync } from 'node:fs'

export interface Settings {
  vorholdHost: string
  externalHost: string
  applicationId: string
  makerDomain: string
  serverEntityPackage: string
  serverExceptionPackage: string
  mapTiles: string
}

export const settings: Settings = JSON.parse(readFileSync(new URL('settings.json', import.meta.url), 'utf8'))

/** The identifiers by which the token user names applications and data sources. */
export const applicationType = `${settings.makerDomain}.roomvio`
export const webApplicationType = `${settings.makerDomain}.tandrelweb`
export const dataManagerType = `${settings.makerDomain}.datamanager`
export const vorholdType = `${settings.makerDomain}.vorhold`
