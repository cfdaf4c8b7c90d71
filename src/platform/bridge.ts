/**
 * The phone's functions that the app uses, such as the camera. On a phone, the app's web view sets `window.bridge`
 * before the page's scripts run. In a desktop browser there is no bridge.
 */
export interface Bridge {
  /** Calls back when the device is ready, or right away if it already is. */
  onDeviceReady(callback: () => void): void
  /** Opens the device's secure store, with separate entries for each `service`. Fails if there is no screen lock. */
  openSecureStore(service: string, onSuccess: () => void, onFailure: (error: unknown) => void): SecureStore
  /** Scans one barcode. If the user cancels, the text is empty. */
  scanBarcode(onSuccess: (text: string) => void, onFailure: (error: unknown) => void): void
  /** Takes a picture with the camera, or lets the user choose one. If the user cancels, `onFailure` is called. */
  takePicture(request: PictureRequest, onSuccess: (address: string) => void, onFailure: (error: unknown) => void): void
  /** Reads the file at an address that the device has returned, such as the address of a picture. */
  readFile(fileAddress: string, onSuccess: (file: File) => void, onFailure: (error: unknown) => void): void
  /** Writes a file on the device. Creates the folder if it doesn't exist, and overwrites a file of the same name. */
  writeFile(
    file: FilePlace & { content: Blob },
    onSuccess: (fileAddress: string) => void,
    onFailure: (error: unknown) => void,
  ): void
  /** Reads a file on the device. If it doesn't exist, an empty file is created. */
  getFile(place: FilePlace, onSuccess: (file: Blob) => void, onFailure: (error: unknown) => void): void
  /** Deletes a file on the device. Also succeeds if the file doesn't exist. */
  removeFile(place: FilePlace, onSuccess: () => void, onFailure: (error: unknown) => void): void
  /** Opens a file in the app that the device uses for this type. */
  openFile(fileAddress: string, mimeType: string, onSuccess: () => void, onFailure: (error: unknown) => void): void
  /** Opens a web address in the device's browser, outside the app. */
  openInBrowser(address: string): void
  /** Opens an SQL database on the device. This method is missing if the phone app lacks the plug-in for it. */
  openDatabase?(name: string): SqlDatabase
  /** Listens to the device's back button. Call the returned function to stop listening. */
  onBackButton(handler: () => void): () => void
}

export interface PictureRequest {
  source: 'camera' | 'library'
  /** The JPEG quality, from 0 to 100. */
  quality: number
  /**
   * The length of the picture's longer side in pixels. If it is given, the device also rotates the picture upright.
   * Otherwise the picture stays as the camera has taken it.
   */
  longestSide?: number | undefined
  /** What `onSuccess` gets: a data URL that contains the picture, or the address of a file on the device. */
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
  return window.bridge
}

export type ClientType = 'app' | 'desktop'

export function getClientType(): ClientType {
  return bridge() ? 'app' : 'desktop'
}

export function isAppClientType(): boolean {
  return getClientType() === 'app'
}

/** Milliseconds that a page waits for the device before it starts. */
export const deviceTimeout = 2000

/** Calls back when the bridge reports that the device is ready. Without a bridge, calls back after `deviceTimeout`. */
export function whenDeviceReady(callback: () => void): void {
  const device = bridge()
  if (device) device.onDeviceReady(callback)
  else setTimeout(callback, deviceTimeout)
}
