/**
 * The phone's plug-in bridge, as the app uses it. The phone's web view installs it as `window.bridge` before the page's
 * scripts run; a desktop browser has none.
 */
export interface Bridge {
  /** Calls back once the device is ready, at once when it already is. */
  onDeviceReady(callback: () => void): void
  /** Opens the device's secure store for a service; fails on a device without a screen lock. */
  openSecureStore(service: string, onSuccess: () => void, onFailure: (error: unknown) => void): SecureStore
  /** Starts the barcode scanner once; a cancelled scan answers an empty text. */
  scanBarcode(onSuccess: (text: string) => void, onFailure: (error: unknown) => void): void
  /** Takes one picture with the camera, or lets the user pick one; answers its address. Cancelling is a failure. */
  takePicture(request: PictureRequest, onSuccess: (address: string) => void, onFailure: (error: unknown) => void): void
  /** Reads the file behind an address that the device has answered. */
  readFile(fileAddress: string, onSuccess: (file: File) => void, onFailure: (error: unknown) => void): void
  /** Writes a file on the device, over one of the same name; makes the folder if need be. Answers its address there. */
  writeFile(
    file: FilePlace & { content: Blob },
    onSuccess: (fileAddress: string) => void,
    onFailure: (error: unknown) => void,
  ): void
  /** Answers a file of the device, a new and empty one where there is none. */
  getFile(place: FilePlace, onSuccess: (file: Blob) => void, onFailure: (error: unknown) => void): void
  /** Succeeds as well where there is no such file. */
  removeFile(place: FilePlace, onSuccess: () => void, onFailure: (error: unknown) => void): void
  /** Hands a file to the program that the device has for its type. */
  openFile(fileAddress: string, mimeType: string, onSuccess: () => void, onFailure: (error: unknown) => void): void
  /** Opens an address in the system's own browser. */
  openInBrowser(address: string): void
  /** The device's embedded SQL database; absent where its plug-in is missing. */
  openDatabase?(name: string): SqlDatabase
  /** Puts a handler on the device's back button; answers the function that takes it off again. */
  onBackButton(handler: () => void): () => void
}

export interface PictureRequest {
  source: 'camera' | 'library'
  /** Of the JPEG, from 0 to 100. */
  quality: number
  /** In pixels. Such a picture is also turned upright; without a size it stays as the camera has made it. */
  longestSide?: number | undefined
  /** The picture itself, or the address of its file on the device. */
  answer: 'dataAddress' | 'fileAddress'
}

export interface FilePlace {
  storage: 'temporary' | 'persistent'
  /** Empty for the storage's root. */
  folder: string
  name: string
}

type Report<Value> = (value: Value) => void

export interface SecureStore {
  get(onSuccess: Report<string>, onFailure: Report<unknown>, key: string): void
  set(onSuccess: Report<string>, onFailure: Report<unknown>, key: string, value: string): void
  remove(onSuccess: Report<string>, onFailure: Report<unknown>, key: string): void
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

/** The phone's bridge, or undefined in a desktop browser. */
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

/** How long a page gives the device before it begins, in milliseconds. */
export const deviceWait = 2000

/** Calls back when the device is ready: on the bridge's word, or after the wait where there is no bridge. */
export function whenDeviceReady(callback: () => void): void {
  const device = bridge()
  if (device) device.onDeviceReady(callback)
  else setTimeout(callback, deviceWait)
}
