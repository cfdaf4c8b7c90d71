/**
 * The settings that are compiled into the app. They come from `settings.json` in the build for an organisation, and
 * from `demo/settings.json` in the build for the demo and the tests.
 */
export interface BuildSettings {
  /** The URL of the central Vorhold server: scheme, host and the path `/vorhold`. */
  vorholdHost: string
  /** The scheme and host of the server with the app for desktop browsers. */
  externalHost: string
  /** The app's id on the Vorhold server, which signs users in. */
  applicationId: string
  /**
   * The domain of the app's maker in reverse, such as `org.example`. Storage keys, data-source types and application
   * types begin with it.
   */
  makerDomain: string
  /** The package name of the data server's entity classes. The class names in barcodes begin with it. */
  serverEntityPackage: string
  /** The package name of the data server's exceptions. The exception types in error responses begin with it. */
  serverExceptionPackage: string
  /** The URL of the map tiles, with the placeholders `{z}`, `{x}` and `{y}`. */
  mapTiles: string
  mapAttribution: string
}

declare const BUILD_SETTINGS: BuildSettings

export const buildSettings: BuildSettings = BUILD_SETTINGS
