/** Saves a document on the device and hands it to the program that the device has for its type. */
import { bridge } from '../platform/bridge.ts'
import { deferred, type Result } from './deferred.ts'
import { framework } from './framework.ts'

const mimeTypes: Record<string, string[]> = {
  'application/pdf': ['pdf'],
  'image/jpeg': ['jpeg', 'jpg', 'jpe'],
  'image/png': ['png'],
  'image/gif': ['gif'],
  'application/msword': ['doc', 'dot'],
  'application/vnd.ms-excel': ['xls', 'xlm', 'xla', 'xlc', 'xlt', 'xlw'],
}

/** Case counts: "photo.JPG" is a plain text, like every extension that isn't listed. */
export function getMimeTypeFromFileName(fileName: string): string {
  const extension = fileName.slice(fileName.lastIndexOf('.') + 1)
  return Object.keys(mimeTypes).find(type => mimeTypes[type]!.includes(extension)) ?? 'text/plain'
}

/** The device's program for the file starts a moment after it was written. */
const openingDelay = 100

/**
 * Answers the file's address on the device, once the file is on its way to be opened. `data` is a data address; before
 * framework 2.2 it is the content itself, one character for each byte. Throws where there is no device to save on.
 */
export function saveAndOpenFile(data: string, fileName: string): Result<string> {
  console.info('SaveFile: requestFileSystem')
  const device = bridge()
  if (!device) {
    console.error('SaveFile_Err: there is no phone bridge')
    throw Object.assign(new Error('unable to save file'), { code: -1401 })
  }

  const result = deferred<string>()
  const name = safeName(fileName)
  const type = getMimeTypeFromFileName(name)
  const open = (address: string) => {
    device.openFile(
      address,
      type,
      () => console.info('success with opening the file'),
      error => {
        console.error(error)
        alert('Unable to open file')
      },
    )
    result.succeed(address)
  }
  const fail = (error: unknown) => {
    console.error('writer error: ', error)
    result.fail(error)
  }

  try {
    const content = new Blob([bytesOf(data)], { type })
    const file = { storage: 'temporary', folder: 'Tandrel', name, content } as const
    device.writeFile(file, address => setTimeout(open, openingDelay, address), fail)
  } catch (error) {
    fail(error)
  }
  return result.result
}

/** The name comes from the server: it must stay a name, and not lead into another folder. */
function safeName(fileName: string): string {
  const name = fileName.replace(/[/\\\p{Cc}]/gu, '_')
  return /^\.*$/.test(name) ? 'file' : name
}

function bytesOf(data: string): Uint8Array<ArrayBuffer> {
  return Uint8Array.from(framework.atLeast('2.2') ? decode(data) : data, character => character.charCodeAt(0))
}

function decode(dataAddress: string): string {
  const [, base64] = dataAddress.split('base64,')
  if (base64 === undefined) throw new Error('The document has no content.')
  return atob(base64)
}
