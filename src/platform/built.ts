/**
 * The values that a build puts into the app: `settings.json` for an organisation's own, `demo/settings.json` for the
 * demo and the tests.
 */
export interface BuiltSettings {
  /** The central Vorhold server: scheme, host and the path `/vorhold`. */
  vorholdHost: string
  /** The external web host: scheme and host. */
  externalHost: string
  /** The app's id at the Vorhold service. */
  applicationId: string
  /** The maker's reverse-domain name: it begins storage keys, data-source types and application types. */
  makerDomain: string
  /** The package of the data server's entity classes, as barcodes name them. */
  serverEntityPackage: string
  /** The package of the data server's REST exceptions, as refusals name them. */
  serverExceptionPackage: string
  /** Address of the map's tiles, with `{z}`, `{x}` and `{y}`. */
  mapTiles: string
  mapAttribution: string
}

declare const BUILT_SETTINGS: BuiltSettings

export const built: BuiltSettings = BUILT_SETTINGS
