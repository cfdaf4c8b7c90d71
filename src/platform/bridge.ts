/**
 * The functions of the phone that the app uses, such as the camera. On a phone, the app's web view sets `window.bridge`
 * before the page's scripts run. In a desktop browser, there is no bridge.
 */
export interface Bridge {
  /** Calls back when the device is ready. If it already is, calls back immediately. */
  onDeviceReady(callback: () => void): void
  /** Opens the device's secure store, with separate entries for each `service`. Fails if there is no screen lock. */
  openSecureStore(service: string, onSuccess: () => void, onFailure: (error: unknown) => void): SecureStore
  /** Scans one barcode. If the user cancels, the text is empty. */
  scanBarcode(onSuccess: (text: string) => void, onFailure: (error: unknown) => void): void
  /** Takes a picture with the camera, or lets the user choose one. If the user cancels, `onFailure` is called. */
  takePicture(
    request: PictureRequest,
    onSuccess: (pictureUrl: string) => void,
    onFailure: (error: unknown) => void,
  ): void
  /** Reads a file whose URL the device has returned, such as a picture. */
  readFile(fileUrl: string, onSuccess: (file: File) => void, onFailure: (error: unknown) => void): void
  /** Writes a file on the device. Creates the folder if it doesn't exist, and overwrites a file of the same name. */
  writeFile(
    file: FilePlace & { content: Blob },
    onSuccess: (fileUrl: string) => void,
    onFailure: (error: unknown) => void,
  ): void
  /** Reads a file on the device. If it doesn't exist, an empty file is created. */
  getFile(place: FilePlace, onSuccess: (file: Blob) => void, onFailure: (error: unknown) => void): void
  /** Deletes a file on the device. Also succeeds if the file doesn't exist. */
  removeFile(place: FilePlace, onSuccess: () => void, onFailure: (error: unknown) => void): void
  /** Opens a file in the app that the device uses for this type. */
  openFile(fileUrl: string, mimeType: string, onSuccess: () => void, onFailure: (error: unknown) => void): void
  /** Opens a URL in the device's browser, outside the app. */
  openInBrowser(url: string): void
  /** Opens an SQL database on the device. This method is missing in phone apps without the plug-in for databases. */
  openDatabase?(name: string): SqlDatabase
  /** Calls the handler when the user presses the device's back button. The returned function removes the handler. */
  onBackButton(handler: () => void): () => void
}

export interface PictureRequest {
  source: 'camera' | 'library'
  /** The JPEG quality, from 0 to 100. */
  quality: number
  /**
   * The length of the picture's longer side in pixels. If it is given, the device resizes the picture and rotates it
   * upright. Otherwise the picture stays as the camera has taken it.
   */
  longestSide?: number | undefined
  /** The kind of URL for `onSuccess`: a data URL that contains the picture, or the URL of a file on the device. */
  answer: 'dataAddress' | 'fileAddress'
}

export interface FilePlace {
  storage: 'temporary' | 'persistent'
  /** Empty for the root folder of the storage. */
  folder: string
  name: string
}

type Callback<Value> = (value: Value) => void

export interface SecureStore {
  get(onSuccess: Callback<string>, onFailure: Callback<unknown>, key: string): void
  set(onSuccess: Callback<string>, onFailure: Callback<unknown>, key: string, value: string): void
  remove(onSuccess: Callback<string>, onFailure: Callback<unknown>, key: string): void
}

export interface SqlDatabase {
  execute(
    sql: string,
    values: (string | number | null)[],
    onSuccess: (rows: Record<string, unknown>[]) => void,
    onFailure: (error: unknown) => void,
  ): void
}

declare global {
  interface Window {
    bridge?: Bridge
  }
}

export function bridge(): Bridge | undefined {
  // `window.bridge` can also be an element with the id "bridge", which isn't an own property.
  return Object.hasOwn(window, 'bridge') ? window.bridge : undefined
}

export type ClientType = 'app' | 'desktop'

export function getClientType(): ClientType {
  return bridge() ? 'app' : 'desktop'
}

export function isAppClientType(): boolean {
  return getClientType() === 'app'
}

/** Milliseconds that a page waits before it starts, to give the phone time to get ready. */
export const deviceTimeout = 2000

/** Calls back when the bridge reports that the device is ready. Without a bridge, calls back after `deviceTimeout`. */
export function whenDeviceReady(callback: () => void): void {
  const device = bridge()
  if (device) device.onDeviceReady(callback)
  else setTimeout(callback, deviceTimeout)
}
