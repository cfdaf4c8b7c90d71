/** Saves a document on the phone and opens it in the app that the phone uses for its type. */
import { type Bridge, bridge } from '../platform/bridge.ts'
import { deferred, type Result } from './deferred.ts'
import { framework } from './framework.ts'

const extensionsByMimeType: Record<string, string[]> = {
  'application/pdf': ['pdf'],
  'image/jpeg': ['jpeg', 'jpg', 'jpe'],
  'image/png': ['png'],
  'image/gif': ['gif'],
  'application/msword': ['doc', 'dot'],
  'application/vnd.ms-excel': ['xls', 'xlm', 'xla', 'xlc', 'xlt', 'xlw'],
}

/** Returns `text/plain` if the extension is unknown or in upper case, such as in "photo.JPG". */
export function getMimeTypeFromFileName(fileName: string): string {
  const extension = fileName.slice(fileName.lastIndexOf('.') + 1)
  const mimeTypes = Object.keys(extensionsByMimeType)
  return mimeTypes.find(type => extensionsByMimeType[type]!.includes(extension)) ?? 'text/plain'
}

/** Milliseconds between writing a file and opening it. */
const openingDelay = 100

/**
 * Saves a document on the phone and opens it. `data` is a data URL or, before framework 2.2, the content itself with
 * one character for each byte. The result is the file's URL on the phone. Throws in a desktop browser, where there is
 * no phone.
 */
export function saveAndOpenFile(data: string, fileName: string): Result<string> {
  console.info('SaveFile: requestFileSystem')
  const device = bridge()
  if (!device) {
    console.error('SaveFile_Err: there is no phone bridge')
    throw Object.assign(new Error('unable to save file'), { code: -1401 })
  }

  const { result, succeed, fail } = deferred<string>()
  const name = toSafeFileName(fileName)
  const mimeType = getMimeTypeFromFileName(name)
  const openSavedFile = (fileUrl: string) => {
    openFile(device, fileUrl, mimeType)
    succeed(fileUrl)
  }
  saveFile(device, data, name, mimeType).done(fileUrl => setTimeout(openSavedFile, openingDelay, fileUrl), fail)
  return result
}

function saveFile(device: Bridge, data: string, name: string, mimeType: string): Result<string> {
  const { result, succeed, fail } = deferred<string>()
  const onFailure = (error: unknown) => {
    console.error('writer error: ', error)
    fail(error)
  }
  try {
    const content = new Blob([toBytes(data)], { type: mimeType })
    device.writeFile({ storage: 'temporary', folder: 'Tandrel', name, content }, succeed, onFailure)
  } catch (error) {
    onFailure(error)
  }
  return result
}

function openFile(device: Bridge, fileUrl: string, mimeType: string): void {
  const onSuccess = () => console.info('success with opening the file')
  const onFailure = (error: unknown) => {
    console.error(error)
    alert('Unable to open file')
  }
  device.openFile(fileUrl, mimeType, onSuccess, onFailure)
}

/** Replaces slashes and control characters, so that a name from the server can't lead into another folder. */
function toSafeFileName(fileName: string): string {
  const safeName = fileName.replace(/[/\\\p{Cc}]/gu, '_')
  const hasOnlyDots = /^\.*$/.test(safeName)
  return hasOnlyDots ? 'file' : safeName
}

function toBytes(data: string): Uint8Array<ArrayBuffer> {
  const binaryString = framework.atLeast('2.2') ? decodeDataUrl(data) : data
  return Uint8Array.from(binaryString, character => character.charCodeAt(0))
}

function decodeDataUrl(dataUrl: string): string {
  const [, base64] = dataUrl.split('base64,')
  if (base64 === undefined) throw new Error('The document has no content.')
  return atob(base64)
}
