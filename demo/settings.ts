/** The names and addresses that the demo's servers share with the build of the app. */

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

/** The types by which the Vorhold service identifies applications and data sources. */
export const applicationType = `${settings.makerDomain}.roomvio`
export const webApplicationType = `${settings.makerDomain}.tandrelweb`
export const dataManagerType = `${settings.makerDomain}.datamanager`
export const vorholdType = `${settings.makerDomain}.vorhold`
